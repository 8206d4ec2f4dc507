/** Details about a customer who has to be contacted. */
import { addDays } from '../../../../src/core/tools/days'
import { lookup, str } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { GOODS } from '../../data/filler'
import { createRandom, seedOf } from '../../data/random'
import { daysFrom } from '../../data/sales'
import { dataDay } from '../../scope'
import { dayOf } from '../../time'
import { isEnded } from './todo'
import type { Todo } from './todo'
import type { TodoStore } from './todo_store'

/**
 * The order trend ends this many days before the day of the latest data, so the customer appears
 * to have stopped ordering.
 */
const SILENT_DAYS = 9

/**
 * The seed comes from the name, so a customer keeps the same amounts. The draws depend on their
 * order: adding one in between changes those after it.
 */
function receivables(name: string, day: string) {
  const random = createRandom(seedOf(`${name}应收`))
  // A draw of 200 gives 20000 open, of which 12000 is overdue.
  const open = random.integer(20, 400) * 100
  const receipt = (ago: number) => ({
    date: addDays(day, -ago),
    amount: random.integer(10, 90) * 100,
  })
  // Newest first, because `last_receipt_date` is taken from the first row.
  const rows = [receipt(21), receipt(48)]
  return {
    available: true,
    open_amount: open,
    overdue_amount: Math.round(open * 0.6),
    paid_amount: rows.reduce((sum, { amount }) => sum + amount, 0),
    oldest_open_date: addDays(day, -random.integer(15, 60)),
    last_receipt_date: rows[0]?.date,
    promise_date: random.happens(0.5) ? addDays(day, 4) : '',
    bills_text: `${String(random.integer(2, 5))} 张账单没结清`,
    term_days: random.happens(0.5) ? 30 : undefined,
    receipts: { available: true, rows },
  }
}

/** The customer's ended tasks, newest first. */
const historyOf = (todos: readonly Todo[], name: string) =>
  todos
    .filter((todo) => todo.customer === name && isEnded(todo))
    .sort((one, other) => other.updatedAt - one.updatedAt)
    .map((todo) => ({
      date: dayOf(todo.updatedAt),
      kind: todo.module,
      result: todo.status === 'done' ? '办完了' : '没办',
      note: str(todo.trail.findLast(({ note }) => note)?.note) ?? '',
      returned_7d: createRandom(todo.id).happens(0.5),
    }))

/**
 * The customer is the one named in the requested row or, if no row has that key, the task's own. A
 * row that is found but names no customer gives `not_found`, without falling back to the task.
 */
export function customerReport({ viewer, query }: Call, todos: TodoStore, now: number) {
  const todo = todos.find(viewer, query.get('todo_id') ?? '')
  const row = todo.rows.find(({ key }) => key === query.get('row_key'))
  const name = row ? str(lookup(row.columns, '客户')) : todo.customer
  if (!name)
    return { ok: false, reason: 'not_found', message: '这件事不是关于一个客户的', data: null }

  // Seeded by the name and not by the task, so that different tasks about one customer show the
  // same picture.
  const random = createRandom(seedOf(name))
  // Retail customers have no unpaid bills.
  const isBuyer = random.happens(0.3)
  const day = dataDay(now)
  // About 60% of the days have no orders, and their amount is then 0 as well.
  const orders = () => (random.happens(0.4) ? random.integer(1, 6) : 0)
  const days = daysFrom(addDays(day, -29), addDays(day, -SILENT_DAYS)).map((date) => {
    const count = orders()
    return { date, orders: count, amount: count * random.integer(180, 420) }
  })
  // Between 0.55 and 0.9. The second platform gets the rest, so a share of 0.7 leaves about 0.3.
  const share = random.integer(55, 90) / 100
  // Only tasks that the viewer may see are searched, so the notes of other tasks stay hidden.
  const history = historyOf(todos.visible(viewer), name)
  const data = {
    kind: isBuyer ? 'buyer' : 'wholesale',
    as_of: day,
    customer: { name },
    trend: { available: true, days },
    platforms: {
      available: true,
      rows: [
        { platform: '1688', share },
        { platform: '微信', share: 1 - share },
      ],
    },
    items: { available: true, rows: [random.pick(GOODS), { name: random.pick(GOODS) }] },
    history:
      history.length > 0
        ? { available: true, rows: history }
        : { available: false, reason: '还没有联系记录' },
    ...(!isBuyer && { ar: receivables(name, day) }),
  }
  return { ok: true, reason: '', message: '', data }
}
