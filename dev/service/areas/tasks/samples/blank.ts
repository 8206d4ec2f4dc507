/** Creates tasks and rows with default values. */
import type { Todo, TodoRow } from '../todo'
import { writeTrail } from '../todo_steps'

export function newTodo(
  fields: Pick<Todo, 'id' | 'title' | 'company' | 'createdAt' | 'createdBy'> & Partial<Todo>,
): Todo {
  const todo: Todo = {
    detail: '',
    module: '办公',
    tier: 'week',
    source: 'oa',
    ai: false,
    asks: {},
    confirmed: false,
    category: '',
    shop: null,
    customer: null,
    due: null,
    parent: null,
    link: null,
    rows: [],
    owner: null,
    unapproved: false,
    status: 'open',
    checking: null,
    syncing: false,
    closedBy: null,
    updatedAt: fields.createdAt,
    trail: [],
    ...fields,
  }
  writeTrail(todo, 'dispatch', '派出', fields.createdBy, fields.createdAt, {})
  return todo
}

/**
 * Revisions start at 1. changeRows adds 1 with each change, and rowsOf refuses a request whose
 * number differs.
 */
export const newRow = (
  fields: Pick<TodoRow, 'key' | 'columns' | 'rule' | 'action'> & Partial<TodoRow>,
): TodoRow => ({
  shop: null,
  asks: {},
  owner: null,
  status: 'open',
  revision: 1,
  result: '',
  answer: {},
  handler: null,
  handledAt: null,
  acceptor: null,
  acceptedAt: null,
  ...fields,
})

/** Fills the cells of a row. Cells that contain only digits become numbers. */
export const cellsOf = (
  columns: Readonly<Record<string, string>>,
  fill: (text: string) => string,
): Readonly<Record<string, string | number>> =>
  Object.fromEntries(
    Object.entries(columns).map(([name, text]) => {
      // '37' becomes 37, and '037' would lose its zero. '￥3.45' and an empty cell stay text,
      // because the pattern needs digits from start to end.
      const cell = fill(text)
      return [name, /^\d+$/.test(cell) ? Number(cell) : cell]
    }),
  )
