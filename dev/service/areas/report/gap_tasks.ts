/**
 * A task for each data source that stopped, for the person in charge of it, until its data are
 * back.
 */
import { addDays } from '../../../../src/core/tools/days'
import type { Company } from '../../data/companies'
import { COMPANIES } from '../../data/companies'
import { colleagueOf } from '../../data/staff'
import { dataDay } from '../../scope'
import { momentOf } from '../../time'
import { dueOf, gapsOf } from '../dashboard_data/lights'
import { newTodo } from '../tasks/samples/blank'
import type { Todo } from '../tasks/todo'

const FIRST_ID = 90_000
/** Operators upload the orders. All other data come from systems that the boss is in charge of. */
const UPLOADED = '订单'

interface DataGap {
  readonly company: Company
  readonly source: string
  readonly until: string
}

/**
 * The owner depends on the source: the company's operator for order data, its boss for everything
 * else.
 */
const ownerOf = ({ company, source }: DataGap) =>
  colleagueOf(source === UPLOADED ? 'operator' : 'branch_boss', company.id)

/**
 * `at` must differ for each task, because the id is `FIRST_ID + at`. A task is created at 06:30 on
 * the day after the last day with data. `more` is spread last and can override any field.
 */
function taskOf(gap: DataGap, at: number, more: Partial<Todo>): Todo {
  const { company, source, until } = gap
  return newTodo({
    id: FIRST_ID + at,
    title: `缺数：${company.name}的${source}数据停在 ${until}`,
    detail: '补齐以后，下一批数据到了会自动关单。',
    module: '缺数提醒',
    source: 'biz',
    tier: 'must',
    company: company.id,
    due: dueOf(until),
    createdAt: momentOf(addDays(until, 1), '06:30'),
    createdBy: colleagueOf('branch_boss', company.id),
    owner: ownerOf(gap),
    ...more,
  })
}

export function writeGapTasks(now: number): Todo[] {
  const day = dataDay(now)
  // A gap that names several sources becomes one task per source, so each can have its own owner.
  const gaps = COMPANIES.flatMap((company) =>
    gapsOf(company, day).flatMap(({ until, sources }) =>
      sources.map((source): DataGap => ({ company, source, until })),
    ),
  )
  // Adds one finished example per company: an order gap whose data stopped 12 days before the data
  // day.
  const filled = COMPANIES.map((company): DataGap => ({
    company,
    source: UPLOADED,
    until: addDays(day, -12),
  }))
  // The finished tasks continue the numbering after the gaps: with 3 gaps, those take 90000 to
  // 90002 and the finished ones start at 90003. Gaps alternate between open and in progress. A
  // finished task is last updated three days after its data stopped, which is nine days before the
  // data day.
  return [
    ...gaps.map((gap, at) => taskOf(gap, at, { status: at % 2 === 0 ? 'open' : 'in_progress' })),
    ...filled.map((gap, at) =>
      taskOf(gap, gaps.length + at, {
        status: 'done',
        closedBy: 'source',
        updatedAt: momentOf(addDays(gap.until, 3), '06:20'),
      }),
    ),
  ]
}
