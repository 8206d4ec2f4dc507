import { api } from '../../../base/requests/api'

/** How reminders are sent, as the service tells its administrators. */
export const deliveryApi = Object.freeze({
  rules: () => api.get('/api/admin/hub/routes'),
  heldBack: () => api.get('/api/admin/hub/quarantine'),
  release: (id: number) => api.post(`/api/admin/hub/quarantine/${String(id)}/release`),
})
export type DeliveryApi = typeof deliveryApi
