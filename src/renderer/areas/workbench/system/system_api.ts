import { api } from '../../../base/requests/api'

/** The maximum number of entries to load from the operation log. */
export const LOG_SIZE = 20

/** The requests for the home page of administrators. */
export const systemApi = Object.freeze({
  monitor: () => api.get('/api/admin/monitor/status'),
  heldBack: () => api.get('/api/admin/hub/quarantine'),
  log: (day: string) => api.get('/api/admin/oplog', { start: day, end: day, limit: LOG_SIZE }),
  ownerGaps: (company: string) => api.get('/api/plan/shop-owner/gaps', { company }),
})
export type SystemApi = typeof systemApi
