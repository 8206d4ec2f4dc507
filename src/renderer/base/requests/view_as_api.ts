import { api } from './api'

/** Lets the user view the client as somebody else. The page has to be reloaded after a change. */
export const viewAsApi = Object.freeze({
  options: () => api.get('/api/auth/view-as/options'),
  begin: (company_id: string, role: string) => api.post('/api/auth/view-as', { company_id, role }),
  stop: () => api.post('/api/auth/view-as/stop', {}),
})
export type ViewAsApi = typeof viewAsApi
