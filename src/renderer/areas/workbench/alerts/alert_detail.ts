/** The details of one reminder, with the rows that the analysis site sent along. */
import { tsvText } from '../../../../core/tools/csv'
import { fmtNum } from '../../../../core/tools/numbers'
import { nonBlank, validEntries, num, obj } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { withMalformedText } from '../../../base/requests/status_text'
import type { TodoApi } from '../../tasks/shared/todo_api'
import type { AlertGroup } from './alert_groups'
import { alertFailure } from './alerts_model'

/** The cells by the name of their column. */
export type DetailRow = ReadonlyMap<string, string>

/**
 * The rows keep all their cells, while `columns` names only those to be shown, so a row may hold
 * cells that no column refers to.
 */
export interface AlertDetail {
  readonly text: string
  readonly link: string | null
  readonly rows: readonly DetailRow[]
  readonly columns: readonly string[]
}

const MOST_COLUMNS = 8

/**
 * Makes a cell of any JSON value: 1234.5 becomes 1,234.5, true becomes 是, and nested objects or
 * lists are written as JSON. Null gives an empty cell, not the word null.
 */
export function cellText(value: unknown): string {
  if (value === null || value === undefined) return ''
  if (typeof value === 'string') return value
  if (typeof value === 'number') return fmtNum(value)
  if (typeof value === 'boolean') return value ? '是' : '否'
  return JSON.stringify(value)
}

/**
 * Reads a task more leniently than the task screens do: rows from the analysis site are accepted
 * without a key, which only the task screens need.
 */
export function detailOf(data: unknown): AlertDetail | null {
  const task = obj(data)
  // A task without a numeric id is rejected as a whole, whereas an unusable row below is merely
  // left out.
  if (task === null || num(task.id) === null) return null
  // A row whose `columns` isn't an object yields null here and is dropped.
  const rows = validEntries(task.rows, (raw) => {
    const columns = obj(obj(raw)?.columns)
    return (
      columns && new Map(Object.entries(columns).map(([name, value]) => [name, cellText(value)]))
    )
  })
  // The title stands in for an empty detail, and a blank link becomes null. Column names are
  // collected over all rows in order of first appearance, then cut to MOST_COLUMNS: 客户 in one row
  // and 列0 to 列9 in the next give 客户 and 列0 to 列6.
  return {
    text: text(task.detail) || text(task.title),
    link: nonBlank(task.detail_url)?.trim() ?? null,
    rows,
    columns: [...new Set(rows.flatMap((row) => [...row.keys()]))].slice(0, MOST_COLUMNS),
  }
}

export function detailText(group: AlertGroup, { text: body, rows, columns }: AlertDetail): string {
  const { label, companyNames, desc, count, memberCount } = group
  // The column names form the first line. A cell that a row lacks is filled with an empty text, so
  // that later cells stay under their own column.
  const table = [columns, ...rows.map((row) => columns.map((name) => row.get(name) ?? ''))]
  return [
    label,
    companyNames,
    desc,
    `提醒 ${count} 条；清单 ${fmtNum(memberCount)} 个`,
    '',
    body,
    ...(rows.length > 0 ? ['', tsvText(table)] : []),
  ].join('\n')
}

const failure = withMalformedText(alertFailure, '明细返回不完整，请重试')

/**
 * The request is made inside `ask`, so each call of it fetches the task again.
 */
export const createAlertDetail = (id: number, todos: Pick<TodoApi, 'get'>) =>
  createLoad({ ask: async () => readResponse(await todos.get(id), detailOf, failure) })
