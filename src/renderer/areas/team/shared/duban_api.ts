/*
 * Builds the requests below the supervision path and hands them to the shared `api` helper. Reads
 * pass their optional parameters through `query`, while the two writes post a list of ids.
 */
import { api, pathsBelow } from '../../../base/requests/api'

const path = pathsBelow('/api/plan/duban')

type Value = string | null | undefined

/** Removes empty parameters; returns undefined if none are left. */
function query(values: Readonly<Record<string, Value>>) {
  // Drops null, undefined and the empty string alike, so callers can pass an unset filter as it
  // is.
  const given = Object.entries(values).filter(([, value]) => value)
  return given.length > 0 ? Object.fromEntries(given) : undefined
}

/** Requests for supervision (督办): who works on which tasks, and how far they are. */
export const dubanApi = Object.freeze({
  board: (company: Value, source?: Value) => api.get(path('board'), query({ company, source })),
  person: (id: string | number, company: Value, source?: Value) =>
    api.get(path('person', id), query({ company, source })),
  scorecard: (company: Value, from: Value, to: Value) =>
    api.get(path('scorecard'), query({ company, from, to })),
  personDaily: (company: Value, from: Value, to: Value) =>
    api.get(path('person-daily'), query({ company, from, to })),
  mine: () => api.get(path('mine')),
  summary: () => api.get(path('summary')),
  // Uses no `this`, so it can be handed over detached, as `createNudging` does.
  nudge: (ids: readonly number[]) => api.post(path('nudge'), { ids }),
  acceptBatch: (ids: readonly number[]) => api.post(path('accept-batch'), { ids, note: '' }),
})
export type DubanApi = typeof dubanApi
