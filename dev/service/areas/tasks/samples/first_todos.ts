/** Each company's work as the daily run left it this morning. */
import { addDays } from '../../../../../src/core/tools/days'
import type { Work } from '../../../area'
import { createChance, seedOf } from '../../../data/chance'
import type { Chance } from '../../../data/chance'
import { companyOf, COMPANIES } from '../../../data/companies'
import type { Company } from '../../../data/companies'
import { createFiller } from '../../../data/filler'
import { colleagueOf, nameOf, teamOf, workersOf } from '../../../data/staff'
import type { Colleague } from '../../../data/staff'
import { dayOf, momentOf } from '../../../time'
import type { Todo } from '../todo'
import { cellsOf, newRow, newTodo } from './blank'
import { live, LIVES, PAST_LIVES } from './lives'
import type { Life } from './lives'
import { ROW_KINDS } from './row_kinds'
import type { RowKind } from './row_kinds'
import { TODO_KINDS } from './todo_kinds'
import type { TodoKind } from './todo_kinds'

const OPEN_OF_EACH = 3
const PAST_OF_EACH = 3

interface Sample {
  readonly id: number
  readonly now: number
  readonly company: Company
  readonly chance: Chance
}

/** Mostly those who are there for it; often enough a boss does something himself. */
const someone = (chance: Chance, { id }: Company): Colleague =>
  chance.pick(chance.happens(0.55) ? workersOf(id) : teamOf(id).map(nameOf))

function todoOfKind(
  { id, now, company, chance }: Sample,
  kind: TodoKind,
  life: Life,
  ago: number,
  worker = someone(chance, company),
) {
  const shop = chance.pick(company.shops)
  const fill = createFiller(chance, company, shop)
  const boss = colleagueOf('branch_boss', company.id)
  const day = addDays(dayOf(now), -ago)
  const todo = newTodo({
    id,
    title: fill(kind.title),
    detail: fill(kind.detail),
    module: kind.module,
    tier: kind.tier ?? (chance.happens(0.3) ? 'must' : 'week'),
    source: kind.source,
    ai: kind.ai,
    asks: kind.asks,
    confirmed: kind.confirmed,
    company: company.id,
    shop,
    customer: kind.customer ? fill('{customer}') : null,
    due: kind.tier === 'info' ? null : addDays(day, chance.whole(1, 9)),
    createdAt: momentOf(day, '06:30'),
    createdBy: kind.source === 'oa' && chance.happens(0.3) ? colleagueOf('hq', 'HQ') : boss,
    unapproved: kind.ai && life === 'open' && chance.happens(0.25),
  })
  live(todo, life, { chance, worker, boss, result: fill(kind.result), now })
  return todo
}

function todoWithRows({ id, now, company, chance }: Sample, kind: RowKind): Todo {
  const rows = Array.from({ length: chance.whole(6, 14) }, (_, at) =>
    newRow({
      key: `${kind.key}-${String(at + 1)}`,
      columns: cellsOf(kind.columns, createFiller(chance, company, null)),
      rule: kind.key,
      action: kind.action,
    }),
  )
  const day = dayOf(now)
  const owner =
    kind.owner === 'branch_boss'
      ? colleagueOf('branch_boss', company.id)
      : colleagueOf('operator', company.id)
  return newTodo({
    id,
    title: `${kind.label}：${company.name}今天有 ${String(rows.length)} 行要办`,
    detail: `看到：数据日跑查出 ${String(rows.length)} 行。\n怎么做：${kind.action}`,
    module: kind.label,
    tier: 'must',
    source: 'biz',
    category: kind.category,
    company: company.id,
    due: addDays(day, 2),
    createdAt: momentOf(day, '06:30'),
    createdBy: colleagueOf('branch_boss', company.id),
    owner,
    rows,
  })
}

/** A long list of one person's, and one of what nobody has taken. */
function moreTodos(now: number, { person, tasks, pool }: Work): Todo[] {
  const company = companyOf(person.company)
  if (!company || tasks + pool === 0) return []
  const chance = createChance(seedOf(person.key))
  const worker = colleagueOf(person.role, person.company)
  return Array.from({ length: tasks + pool }, (_, at) => {
    const life = at < tasks ? chance.pick(LIVES.filter((each) => each !== 'open')) : 'open'
    const sample = { id: 100_000 + at, now, company, chance }
    return todoOfKind(sample, chance.pick(TODO_KINDS), life, chance.whole(0, 30), worker)
  })
}

/**
 * Each kind has a chance and numbers of its own in each company, so that a new one changes nobody's
 * figures.
 */
export function writeTodos(now: number, work: Work): Todo[] {
  const usual = COMPANIES.flatMap((company, place) => {
    const firstId = 5000 + place * 1000
    const sample = (kind: string, id: number): Sample => ({
      id: firstId + id,
      now,
      company,
      chance: createChance(seedOf(company.id + kind)),
    })
    const single = TODO_KINDS.flatMap((kind, at) => {
      const { chance, ...means } = sample(kind.title, at * 10)
      const make = (index: number, life: Life, ago: number) =>
        todoOfKind({ ...means, chance, id: means.id + index }, kind, life, ago)
      return [
        ...Array.from({ length: OPEN_OF_EACH }, (_, index) =>
          make(index, chance.pick(LIVES), chance.whole(1, 9)),
        ),
        ...Array.from({ length: PAST_OF_EACH }, (_, index) =>
          make(OPEN_OF_EACH + index, chance.pick(PAST_LIVES), chance.whole(10, 38)),
        ),
      ]
    })
    const withRows = ROW_KINDS.map((kind, at) => todoWithRows(sample(kind.key, 900 + at), kind))
    return [...single, ...withRows]
  })
  return [...usual, ...moreTodos(now, work)]
}
