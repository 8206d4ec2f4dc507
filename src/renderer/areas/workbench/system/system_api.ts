import { api } from '../../../base/requests/api'

/** So many entries of the operation log are read at most. */
export const LOG_SIZE = 20

/** What the service tells administrators of itself. */
export const systemApi = Object.freeze({
  monitor: () => api.get('/api/admin/monitor/status'),
  heldBack: () => api.get('/api/admin/hub/quarantine'),
  log: (day: string) => api.get('/api/admin/oplog', { start: day, end: day, limit: LOG_SIZE }),
  ownerGaps: (company: string) => api.get('/api/plan/shop-owner/gaps', { company }),
})
export type SystemApi = typeof systemApi
