import { api } from '../../../base/requests/api'

/** The most entries of the operation log that are loaded. */
export const LOG_SIZE = 20

/** The service's requests for administrators. */
export const systemApi = Object.freeze({
  monitor: () => api.get('/api/admin/monitor/status'),
  heldBack: () => api.get('/api/admin/hub/quarantine'),
  log: (day: string) => api.get('/api/admin/oplog', { start: day, end: day, limit: LOG_SIZE }),
  ownerGaps: (company: string) => api.get('/api/plan/shop-owner/gaps', { company }),
})
export type SystemApi = typeof systemApi
