import { api } from '../../../base/requests/api'

const BASE = '/api/plan/duban'

type Value = string | null | undefined

/** A query of the values that are there; none at all when there is no value. */
function query(values: Readonly<Record<string, Value>>) {
  const given = Object.entries(values).filter(([, value]) => value)
  return given.length > 0 ? Object.fromEntries(given) : undefined
}

/** Who works on what, and how far they got. */
export const dubanApi = Object.freeze({
  board: (company: Value, source?: Value) => api.get(`${BASE}/board`, query({ company, source })),
  person: (id: string | number, company: Value, source?: Value) =>
    api.get(`${BASE}/person/${encodeURIComponent(id)}`, query({ company, source })),
  scorecard: (company: Value, from: Value, to: Value) =>
    api.get(`${BASE}/scorecard`, query({ company, from, to })),
  personDaily: (company: Value, from: Value, to: Value) =>
    api.get(`${BASE}/person-daily`, query({ company, from, to })),
  mine: () => api.get(`${BASE}/mine`),
  summary: () => api.get(`${BASE}/summary`),
  nudge: (ids: readonly number[]) => api.post(`${BASE}/nudge`, { ids }),
  acceptBatch: (ids: readonly number[]) => api.post(`${BASE}/accept-batch`, { ids, note: '' }),
})
export type DubanApi = typeof dubanApi
