/*
 * Tells the service which messages were shown in the popup, with requests sent one after another
 * for at most 200 distinct ids each.
 */
import { idOf } from '../../core/tools/readers'
import type { Request } from '../service/api_client'

const DELIVERED_MAX = 200

function popupDeliveredBodies(ids: readonly number[]) {
  // Repeated ids are sent once, and no request is made if no usable id is left.
  const distinct = [...new Set(ids)].filter((id) => idOf(id) !== null)
  const bodies = []
  // 450 ids give batches of 200, 200 and 50.
  for (let start = 0; start < distinct.length; start += DELIVERED_MAX) {
    const batch = distinct.slice(start, start + DELIVERED_MAX)
    const channels = batch.map((id) => ({ id, channel: 'popup', status: 'sent' }))
    bodies.push({ ids: batch, channels })
  }
  return bodies
}

/** Reports to the service which messages the popup has shown. Stops at the first failed request. */
export async function reportPopupDelivered(request: Request, ids: readonly number[]) {
  for (const body of popupDeliveredBodies(ids)) {
    const { ok } = await request({ method: 'POST', path: '/api/hub/inbox/delivered', body })
    if (!ok) return
  }
}
