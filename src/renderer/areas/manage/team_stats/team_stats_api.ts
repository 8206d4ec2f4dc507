import { api } from '../../../base/requests/api'

/**
 * The scope and days of a statistic. The service has other periods, too, but "custom" covers any
 * days.
 */
export interface TeamQuery {
  readonly scope: string
  readonly period: 'custom'
  readonly start: string
  readonly end: string
}

const ask = (path: string) => (query: TeamQuery) => api.get(path, { ...query })

export const teamStatsApi = Object.freeze({
  /** The scopes that the user may see, and the current date of the service. */
  scopes: () => api.get('/api/team/scopes'),
  overview: ask('/api/team/overview'),
  members: ask('/api/team/members'),
  companies: ask('/api/team/companies'),
  tasks: (id: number, query: TeamQuery) => ask(`/api/team/members/${id}/tasks`)(query),
})

export type TeamStatsApi = typeof teamStatsApi
