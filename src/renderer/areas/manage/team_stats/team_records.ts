/** Parses a team's statistics, and the scopes that the user may see. */
import { isoDate } from '../../../../core/tools/days'
import {
  allEntries,
  countOrNull,
  nonBlank,
  bool,
  idOf,
  validEntries,
  num,
  obj,
  lookup,
} from '../../../../core/tools/readers'
import { from, shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

const scopeOf = shape({ key: nonBlank, label: nonBlank }, { kind: text })
/** `key` is "all" for every company, "company:SH03" for one, and "self" for the user's own work. */
export type TeamScope = Accepted<typeof scopeOf>

export const scopesOf = shape({
  today: isoDate,
  canExport: bool,
  scopes(value) {
    const scopes = validEntries(value, scopeOf)
    return scopes.length > 0 ? scopes : null
  },
})

export interface CompanyInView {
  /** Empty for the whole group. */
  readonly id: string
  readonly label: string
  readonly isOwn: boolean
}

/** The scope for the selected company; null if the user may not see it. */
export function scopeFor(
  scopes: readonly TeamScope[],
  { id, label, isOwn }: CompanyInView,
): TeamScope | null {
  const byKey = (wanted: string) => scopes.find(({ key }) => key === wanted)
  const all = byKey('all')
  if (id === '') return all ?? scopes.find(({ kind }) => kind !== 'self') ?? scopes[0] ?? null
  const key = `company:${id}`
  return (
    (byKey(key) ?? (all && { key, label, kind: 'company' }) ?? (isOwn && byKey('self'))) || null
  )
}

const percent = (value: unknown) => {
  const number = num(value)
  return number !== null && number >= 0 && number <= 100 ? number : null
}

const metricsOf = shape(
  {},
  {
    completed: countOrNull,
    overdue: countOrNull,
    total: countOrNull,
    onTime: from('on_time_rate', percent),
    /** Percentage of the daily notes (morning and evening) that were written. */
    feedback: from('daily_filled_rate', percent),
  },
)
export type Metrics = Accepted<typeof metricsOf>

export const totalsOf = shape({ metrics: metricsOf }, { generatedAt: nonBlank })

const companyOf = shape({ id: nonBlank, name: nonBlank })
export interface RankedCompany {
  /** Empty if no single company was requested. */
  readonly id: string
  /** Null for a single company, whose name is the label of the scope. */
  readonly name: string | null
}
export const teamCompaniesOf = (response: unknown) =>
  allEntries(obj(response)?.items, (entry) => companyOf(obj(entry)?.company))

const memberOf = shape(
  { person: shape({ id: idOf, name: nonBlank }), metrics: metricsOf, sampleEnough: bool },
  /** The rank within the person's company, as given by the service. */
  { rank: countOrNull },
)
export type RankRow = Metrics &
  Omit<Accepted<typeof memberOf>, 'person' | 'metrics'> & {
    readonly id: number
    readonly name: string
    readonly company: RankedCompany
  }

export const membersOf =
  (company: RankedCompany) =>
  (response: unknown): readonly RankRow[] | null =>
    allEntries(obj(response)?.items, memberOf)?.map(({ person, metrics, ...more }) => ({
      ...person,
      ...metrics,
      ...more,
      company,
    })) ?? null

const taskOf = shape({ id: countOrNull, title: nonBlank }, { planDate: text, status: text })
export type MemberTask = Accepted<typeof taskOf>

export const memberTasksOf = shape(
  { items: (value) => allEntries(value, taskOf) },
  { truncated: isTrue },
)

const TASK_STATES: Readonly<Record<string, string>> = {
  pending: '待办',
  completed: '已完成',
  cancelled: '已取消',
  expired: '已过期',
}
export const taskState = ({ status, planDate }: MemberTask, today: string) =>
  status === 'pending' && planDate !== '' && planDate < today
    ? '逾期'
    : (lookup(TASK_STATES, status) ?? '未知')
