import type { GroupKey } from '../../../../core/message_groups'
import { api } from '../../../base/requests/api'

/** The company and shop to filter by; an empty string means all of them. */
export interface HubScope {
  readonly company: string
  readonly shop: string
}

/** Rows per page of the folded inbox, where similar reminders share a row. */
const PAGE_SIZE = 50
/** Reminders per page of the plain inbox. */
export const INBOX_PAGE = 50

const named = ({ company, shop }: HubScope) => ({
  ...(company && { company }),
  ...(shop && { shop }),
})

/** Requests to the reminder hub: the inbox, marking as read or done, and the receive settings. */
export const hubApi = Object.freeze({
  /**
   * Single reminders, newest first. `before` is the id of the last reminder on the previous page;
   * null for the first page.
   */
  inbox: (before: string | number | null) =>
    api.get('/api/hub/inbox', { limit: INBOX_PAGE, before_id: before }),
  inboxPage: (scope: HubScope, offset: number) =>
    api.get('/api/hub/inbox/folded', { status: 'all', offset, limit: PAGE_SIZE, ...named(scope) }),
  inboxClasses: (scope: HubScope) => api.get('/api/hub/inbox/classes', named(scope)),
  /** Marks all reminders of a group as read, except urgent ones. */
  readGroup: (group: string, scope: HubScope) =>
    api.post('/api/hub/inbox/read-group', { group, ...named(scope) }),

  sameKind: (id: number) => api.get(`/api/hub/messages/${id}/same`),
  markRead: (id: number) => api.post(`/api/hub/messages/${id}/read`),
  markDone: (id: number) => api.post(`/api/hub/messages/${id}/done`),

  channels: () => api.get('/api/hub/preferences/channels'),
  setChannels: (group: GroupKey, switches: Readonly<Record<string, boolean>>) =>
    api.put(`/api/hub/preferences/channels/${group}`, switches),
  setMute: (group: GroupKey, mute: boolean) =>
    api.put(`/api/hub/preferences/groups/${group}`, { mute }),
  setUrgentVoice: (voice: boolean) => api.put('/api/hub/preferences/urgent', { voice }),
})

export type HubApi = typeof hubApi
