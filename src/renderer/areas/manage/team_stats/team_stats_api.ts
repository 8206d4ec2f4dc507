import { api } from '../../../base/requests/api'

/** Whose work of which days; the service has more periods, but sums up any days. */
export interface TeamQuery {
  readonly scope: string
  readonly period: 'custom'
  readonly start: string
  readonly end: string
}

const ask = (path: string) => (query: TeamQuery) => api.get(path, { ...query })

export const teamStatsApi = Object.freeze({
  /** Whose work one may see, and which day it is for the service. */
  scopes: () => api.get('/api/team/scopes'),
  overview: ask('/api/team/overview'),
  members: ask('/api/team/members'),
  companies: ask('/api/team/companies'),
  tasks: (id: number, query: TeamQuery) => ask(`/api/team/members/${id}/tasks`)(query),
})

export type TeamStatsApi = typeof teamStatsApi
