/** Generates the sample rows of a theme list, and their tasks. */
import { addDays } from '../../../../../src/core/tools/days'
import { pickShop } from '../../../data/companies'
import type { Company } from '../../../data/companies'
import { createFiller } from '../../../data/filler'
import { customerAt, goodsAt } from '../../../data/names'
import type { Random } from '../../../data/random'
import { colleagueFrom, colleagueOf, workersOf } from '../../../data/staff'
import type { Colleague } from '../../../data/staff'
import { DAY, HOUR, MINUTE, momentOf } from '../../../time'
import { cellsOf, newRow } from '../../tasks/samples/blank'
import { playHistory } from '../../tasks/samples/task_histories'
import type { TaskHistory } from '../../tasks/samples/task_histories'
import type { Todo, TodoRow } from '../../tasks/todo'
import { writeTrail } from '../../tasks/todo_steps'
import type { ThemeRow, Work } from '../theme_list'
import { MARKS } from './theme_kinds'
import type { Theme } from './theme_kinds'

const HISTORIES: readonly TaskHistory[] = [
  'open',
  'given',
  'given',
  'claimed',
  'submitted',
  'accepted',
]
/** Only the first rows of a list can have an earlier task. */
const EARLIER_TASK_ROWS = 40
/** Every eighth row is about a customer or product that other lists contain, too. */
const SHARED = 8

type Rule = Pick<Work, 'rule' | 'action'>

export interface RowDeps {
  readonly now: number
  readonly company: Company
  readonly theme: Theme
  readonly day: string
  readonly random: Random
  readonly addTodo: (fields: Partial<Todo> & Pick<Todo, 'title'>) => Todo
  /** The task for the whole list. Null if each row is its own task, and on earlier days. */
  readonly listTask: Todo | null
  readonly isToday: boolean
  /** The first index of this theme's own names in `customerAt` and `goodsAt`. */
  readonly ownNames: number
}

/**
 * Picks the person who handles a row. The company's first worker gets more than half of the rows,
 * so that at least one person has a long list.
 */
function pickWorker(random: Random, { id }: Company): Colleague {
  const workers = workersOf(id).map(colleagueFrom)
  return random.pick(random.happens(0.5) ? workers.slice(0, 1) : workers)
}

/** The progress of a row: few of today's rows are done, and most of the earlier ones. */
function progress(deps: RowDeps, at: number): Partial<TodoRow> {
  const { random, company, now, theme, listTask, isToday } = deps
  if (listTask?.unapproved) return {}
  const worker = pickWorker(random, company)
  const owner = random.happens(isToday ? 0.3 : 1) ? worker : null
  if (random.happens(isToday ? 0.75 : 0.1)) return { owner }
  const handled = {
    owner,
    handler: owner ?? listTask?.owner ?? worker,
    handledAt: now - 3 * HOUR + Math.min(at, 100) * MINUTE,
    result: theme.result,
    revision: 2,
  }
  if (isToday && random.happens(0.5)) return { ...handled, status: 'check' }
  const acceptor = colleagueOf('branch_boss', company.id)
  return { ...handled, status: 'done', revision: 3, acceptor, acceptedAt: now - HOUR }
}

export function writeRow(deps: RowDeps, id: number, at: number): ThemeRow {
  const { now, company, theme, day, random, listTask, addTodo, isToday, ownNames } = deps
  const shop = pickShop(random, company)
  const place = at % SHARED === SHARED - 1 ? at : ownNames + at
  const names = { customer: customerAt(place), goods: goodsAt(place) }
  const fill = createFiller(random, company, shop, names)
  const customer = theme.about === 'customer' ? names.customer : null
  const name = customer ?? names.goods
  const [mark, tier] = [random.pick(MARKS), random.pick(theme.tiers)]
  const due = addDays(day, random.integer(-1, 5))
  const sections = {
    conclusion: fill(theme.conclusion),
    evidence: fill(theme.evidence),
    action_steps: theme.action,
    how_calc: theme.sum,
    footer: `数据截至 ${day} 06:20`,
  }
  const columns = cellsOf(theme.columns, fill)
  const works: Work[] = []

  const addWork = (work: Pick<Work, 'todo' | 'row'>, { rule, action }: Rule = theme) =>
    works.push({ id: id * 10 + works.length, rule, action, ...work })

  function addRow(rule: Rule) {
    const key = [theme.key, at + 1, ...(works.length > 0 ? [rule.rule] : [])].join('-')
    const asks = random.pick(theme.asks)
    const row = newRow({ key, columns, ...rule, asks, shop, ...progress(deps, at) })
    listTask?.rows.push(row)
    if (listTask && row.handler && row.handledAt)
      writeTrail(listTask, 'handle', '办理 1 行', row.handler, row.handledAt, { note: row.result })
    addWork({ todo: listTask, row }, rule)
  }

  function addTask(title: string, history: TaskHistory, ago = 0) {
    const todo = addTodo({
      title: `${theme.label}：${title}`,
      detail: `看到：${sections.evidence}\n判断：${sections.conclusion}\n怎么做：${theme.action}`,
      shop,
      customer,
      tier,
      due: ago > 0 ? null : due,
      createdAt: momentOf(day, '06:30') - ago * DAY,
    })
    const worker = pickWorker(random, company)
    const boss = colleagueOf('branch_boss', company.id)
    playHistory(todo, history, { random, worker, boss, result: fill(theme.result), now })
    addWork({ todo, row: null })
  }

  if (theme.single && isToday) addTask(fill(`${name}，{goods} {many} 件`), random.pick(HISTORIES))
  else addRow({ rule: theme.rule, action: theme.action })
  if (theme.also && random.happens(0.15)) addRow(theme.also)
  // A recurring problem has an earlier task, accepted long enough ago for a check of its effect.
  if (isToday && mark === 'recur' && at < EARLIER_TASK_ROWS)
    addTask(name, 'accepted', random.integer(12, 30))

  const score = random.integer(10, 99)
  return {
    id,
    name: `${theme.about}:${String(at + 1)}`,
    shop,
    columns,
    sections,
    mark,
    tier,
    score,
    due,
    works,
  }
}
