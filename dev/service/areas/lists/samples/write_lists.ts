/** Creates the lists of the last three days, and the tasks of today's lists. */
import { addDays } from '../../../../../src/core/tools/days'
import type { Amounts } from '../../../area'
import { COMPANIES } from '../../../data/companies'
import type { Company } from '../../../data/companies'
import { createRandom } from '../../../data/random'
import { colleagueOf } from '../../../data/staff'
import { dayOf, momentOf } from '../../../time'
import { settleRows } from '../../tasks/rows/row_changes'
import { newTodo } from '../../tasks/samples/blank'
import type { Todo } from '../../tasks/todo'
import type { ThemeList } from '../theme_list'
import { THEMES } from './theme_kinds'
import type { Theme } from './theme_kinds'
import { writeRow } from './write_rows'
import type { RowDeps } from './write_rows'

const DAYS = 3
/** How many customer and product names each theme has to itself. */
const NAMES = 200
const FIRST_TODO = 20_000

/** Returns `wanted` themes. If fewer exist, they repeat with a number in their name. */
const themesFor = (wanted: number) =>
  Array.from({ length: Math.ceil(wanted / THEMES.length) }, (_, round) =>
    THEMES.map((theme): Theme => {
      const key = `${theme.key}_${String(round)}`
      return round === 0 ? theme : { ...theme, key, label: `${theme.label} ${String(round + 1)}` }
    }),
  )
    .flat()
    .slice(0, wanted)

export function writeLists(now: number, { person, lists, rows }: Amounts) {
  const today = dayOf(now)
  const todos: Todo[] = []

  function writeList(company: Company, theme: Theme, day: string, id: number, size: number) {
    const random = createRandom(id)
    const count = size || random.integer(4, 34)
    const isToday = day === today
    const addTodo: RowDeps['addTodo'] = (fields) => {
      const todo = newTodo({
        id: FIRST_TODO + todos.length,
        module: theme.label,
        source: 'biz',
        company: company.id,
        createdAt: momentOf(day, '06:30'),
        createdBy: colleagueOf('branch_boss', company.id),
        ...fields,
      })
      todos.push(todo)
      return todo
    }
    const listTask =
      isToday && !theme.single
        ? addTodo({
            title: `${theme.label}：${company.name}今天有 ${String(count)} 行要办`,
            detail: `看到：数据日跑查出 ${String(count)} 行。\n怎么做：${theme.action}`,
            tier: theme.tiers[0],
            due: addDays(day, 2),
            link: `https://fenxi.lanhe.example/lists/${theme.key}`,
            owner: colleagueOf('operator', company.id),
            unapproved: theme.confirmed,
          })
        : null
    const ownNames = THEMES.findIndex(({ rule }) => rule === theme.rule) * NAMES
    const deps = { now, company, theme, day, random, addTodo, listTask, isToday, ownNames }
    const list: ThemeList = {
      id,
      theme,
      company,
      day,
      rows: Array.from({ length: count }, (_, at) => writeRow(deps, id * 10_000 + at, at)),
    }
    if (listTask?.rows.some(({ handler }) => handler)) settleRows(listTask)
    return list
  }

  const written = COMPANIES.flatMap((company, place) => {
    const isLong = company.id === person.company
    return themesFor((isLong && lists) || THEMES.length).flatMap((theme, at) =>
      Array.from({ length: DAYS }, (_, ago) =>
        writeList(
          company,
          theme,
          addDays(today, -ago),
          (place + 1) * 1000 + at * DAYS + ago,
          isLong && ago === 0 ? rows : 0,
        ),
      ),
    )
  })
  return { lists: written, todos }
}
