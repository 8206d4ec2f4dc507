/*
 * Sends the requests of the 数据核验 screen and returns the responses unparsed; `createVerification`
 * checks their shape when it loads them.
 */
import { api } from '../../../base/requests/api'
import type { EnteredValues } from './verification_rules'

const BASE = '/api/plan/data-verification'

/** `week` is the date of a Monday. */
export const dataVerificationApi = Object.freeze({
  mine: (week: string) => api.get(`${BASE}/mine`, { week_start: week }),
  summary: (week: string) => api.get(`${BASE}/summary`, { week_start: week }),
  // Amounts in `values` are still text, so they are sent exactly as typed.
  submit: (id: number, values: EnteredValues) => api.post(`${BASE}/${id}/submit`, { values }),
})
export type DataVerificationApi = typeof dataVerificationApi
