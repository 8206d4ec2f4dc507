/** The companies' tasks at the start of the sample day. */
import type { Amounts } from '../../../area'
import { companyOf, COMPANIES } from '../../../data/companies'
import { createRandom, seedOf } from '../../../data/random'
import type { Random } from '../../../data/random'
import { colleagueOf, teamOf } from '../../../data/staff'
import type { Todo } from '../todo'
import { ROW_KINDS } from './row_kinds'
import { OPEN_HISTORIES, ENDED_HISTORIES } from './task_histories'
import type { TaskHistory } from './task_histories'
import { TODO_KINDS } from './todo_kinds'
import { todoOfKind, todosWithRows } from './write_todo'

/** How many people per company have tasks of all kinds. Sample persons come first. */
const BUSY = 4

const turn = <T>(list: readonly T[], at: number) => list[at % list.length] as T

/**
 * How many days ago an ended task was created. Most were created over a week ago, so that the
 * effect of the work has been checked.
 */
const pastDays = (random: Random, history: TaskHistory) =>
  random.happens(history === 'done' ? 0.5 : 0.06) ? random.integer(2, 6) : random.integer(8, 38)

/** Additional tasks: `tasks` of one person, and `pool` without an owner. */
function moreTodos(now: number, { person, tasks, pool }: Amounts): Todo[] {
  const company = companyOf(person.company)
  if (!company || tasks + pool === 0) return []
  const random = createRandom(seedOf(person.key))
  const worker = colleagueOf(person.role, person.company)
  const own = OPEN_HISTORIES.filter((history) => history !== 'open' && history !== 'waiting')
  return Array.from({ length: tasks + pool }, (_, at) => {
    const history = at < tasks ? random.pick(own) : 'open'
    const sample = { id: 100_000 + at, now, company, random }
    return todoOfKind(sample, random.pick(TODO_KINDS), history, random.integer(0, 30), worker)
  })
}

/**
 * Creates all sample tasks. Several people of each company get an open and an ended task of each
 * kind. Each kind has its own random numbers, so that a new kind doesn't change the tasks of other
 * kinds.
 */
export function writeTodos(now: number, amounts: Amounts): Todo[] {
  const usual = COMPANIES.flatMap((company, place) => {
    const firstId = 5000 + place * 1000
    const chanceOf = (kind: string) => createRandom(seedOf(company.id + kind))
    const team = teamOf(company.id).slice(0, BUSY)
    const single = TODO_KINDS.flatMap((kind, at) => {
      const random = chanceOf(kind.title)
      return team.flatMap(({ id: person, name }, index) => {
        const worker = { id: person, name }
        const deps = { now, company, random, id: firstId + at * 10 + index * 2 }
        const history = turn(kind.histories, at + index * 2 + place)
        const end = turn(ENDED_HISTORIES, at + index)
        const past = { ...deps, id: deps.id + 1 }
        return [
          todoOfKind(deps, kind, history, random.integer(1, 9), worker),
          todoOfKind(past, kind, end, pastDays(random, end), worker),
        ]
      })
    })
    const withRows = ROW_KINDS.flatMap((kind, at) =>
      todosWithRows(
        { now, company, random: chanceOf(kind.key), id: firstId + 900 + at * 10 },
        kind,
      ),
    )
    return [...single, ...withRows]
  })
  return [...usual, ...moreTodos(now, amounts)]
}
