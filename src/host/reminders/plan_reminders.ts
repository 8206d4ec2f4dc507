import { validEntries, obj, str, wholeNumber } from '../../core/tools/readers'
import { nullable, required, strictRecord } from '../../core/tools/strict_record'
import type { Request } from '../service/api_client'
import type { PopupItem } from './popup_model'

const PLAN_SOURCE = 'plan'
const REMINDER_LIMIT = 200

/** A reminder of the work plan, and the id of the inbox message that announced it. */
export interface ReminderRow {
  readonly id: number
  readonly status: string
  readonly hub_message_id: number | null
}

const readRow = strictRecord<ReminderRow>({
  id: required(wholeNumber),
  status: required(str),
  hub_message_id: nullable(wholeNumber),
})

/** Loads the plan reminders if any item comes from the work plan. Empty if the request fails. */
export async function remindersOf(
  request: Request,
  items: readonly PopupItem[],
): Promise<readonly ReminderRow[]> {
  if (!items.some(({ source }) => source === PLAN_SOURCE)) return []
  const params = { limit: String(REMINDER_LIMIT) }
  const { ok, data } = await request({ method: 'GET', path: '/api/plan/reminders', params })
  return ok ? validEntries(obj(data)?.items, readRow) : []
}

/** The id of the item's plan reminder. Null if there is none or its status rules out the action. */
export function reminderFor(
  rows: readonly ReminderRow[],
  { id, source }: PopupItem,
  allows: (status: string) => boolean,
): number | null {
  if (source !== PLAN_SOURCE) return null
  return rows.find((row) => row.hub_message_id === id && allows(row.status))?.id ?? null
}
