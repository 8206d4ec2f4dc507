import { api } from './api'

/** As whom a manager views the client. After a change the window has to start anew. */
export const viewAsApi = Object.freeze({
  options: () => api.get('/api/auth/view-as/options'),
  begin: (company_id: string, role: string) => api.post('/api/auth/view-as', { company_id, role }),
  stop: () => api.post('/api/auth/view-as/stop', {}),
})
export type ViewAsApi = typeof viewAsApi
