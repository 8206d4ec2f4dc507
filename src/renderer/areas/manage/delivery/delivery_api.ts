/*
 * Maps the three administrator requests to their paths; `release` is the one that changes
 * something, addressed by the reminder's id.
 */
import { api } from '../../../base/requests/api'

/** Delivery rules and held-back reminders, for administrators. */
export const deliveryApi = Object.freeze({
  rules: () => api.get('/api/admin/hub/routes'),
  heldBack: () => api.get('/api/admin/hub/quarantine'),
  release: (id: number) => api.post(`/api/admin/hub/quarantine/${String(id)}/release`),
})
export type DeliveryApi = typeof deliveryApi
