/** Loads that take several requests: the ranking of all companies, and a period by week. */
import { failed, loaded, readResponse } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'
import { failureText, MALFORMED } from '../shared/manage_texts'
import { reasonOf, withoutRepeats } from './ranking'
import { membersOf, teamCompaniesOf, totalsOf } from './team_records'
import type { RankedCompany, RankRow, TeamScope } from './team_records'
import type { TeamQuery, TeamStatsApi } from './team_stats_api'
import { weekPoint, weeksWithin } from './weeks'
import type { WeekPoint } from './weeks'

const PREFIX = 'company:'

/**
 * An id of SH03 gives the scope "company:SH03"; an empty id leaves the scope of the query as it
 * is.
 */
export const inCompany = (query: TeamQuery, { id }: RankedCompany): TeamQuery =>
  id === '' ? query : { ...query, scope: PREFIX + id }

async function companiesOf(
  stats: TeamStatsApi,
  query: TeamQuery,
  scope: TeamScope | null,
): Promise<LoadResult<readonly RankedCompany[]>> {
  if (scope?.kind === 'all')
    return readResponse(await stats.companies(query), teamCompaniesOf, failureText)
  // A scope without the prefix gives an empty id, so `inCompany` later sends the query unchanged.
  const id = query.scope.startsWith(PREFIX) ? query.scope.slice(PREFIX.length) : ''
  return loaded([{ id, name: null }])
}

/**
 * Empty texts are dropped first, so the outcome is empty if no result reports a problem.
 */
const lacksOf = (results: readonly { readonly text: string }[]) =>
  reasonOf(results.map(({ text }) => text).filter(Boolean))

/** Requests the ranking of each company, as the service ranks people only within a company. */
export async function readRanking(
  stats: TeamStatsApi,
  query: TeamQuery,
  scope: TeamScope | null,
  isCurrent: () => boolean,
): Promise<LoadResult<readonly RankRow[]>> {
  if (scope?.kind === 'self') return failed('当前范围只允许查看本人统计', 403)
  const companies = await companiesOf(stats, query, scope)
  if (companies.data === null) return failed(reasonOf([companies.text]), companies.status)
  // The selection may have changed while the companies were loading; stopping here saves one
  // request per company.
  if (!isCurrent()) return failed('')
  // `Promise.all` keeps the order of the companies, which decides whose row `withoutRepeats` keeps
  // for a person listed in several.
  const responses = await Promise.all(
    companies.data.map(async (company) =>
      readResponse(await stats.members(inCompany(query, company)), membersOf(company), failureText),
    ),
  )
  // A company whose request failed adds no rows here; its text goes into `lacks`.
  const rows = withoutRepeats(responses.flatMap(({ data }) => data ?? []))
  if (rows === null) return failed(reasonOf([MALFORMED]))
  const lacks = lacksOf(responses)
  // Rows from some companies are still shown, together with the reason why others are missing. If
  // no rows are left, the highest status is reported, such as 503 for 403 and 503.
  return lacks && rows.length === 0
    ? failed(lacks, Math.max(...responses.map(({ status }) => status)))
    : loaded(rows, lacks)
}

export async function readWeeks(
  stats: TeamStatsApi,
  query: TeamQuery,
): Promise<LoadResult<readonly WeekPoint[]>> {
  const results = await Promise.all(
    weeksWithin({ from: query.start, to: query.end }).map(async (week) => {
      const response = await stats.overview({ ...query, start: week.from, end: week.to })
      const { data, text } = readResponse(response, totalsOf, failureText)
      // A week that failed still yields a point, built from null metrics, so that the other weeks
      // keep their places.
      return { text, point: weekPoint(week, data?.metrics ?? null) }
    }),
  )
  const lacks = lacksOf(results)
  // Fails only if no week could be read. This also holds for an empty list of weeks, where the
  // text is empty.
  if (results.every(({ text }) => text)) return failed(lacks)
  return loaded(
    results.map(({ point }) => point),
    lacks,
  )
}
