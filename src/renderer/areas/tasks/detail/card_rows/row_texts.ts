/** The texts and actions for rows of a task. */
import { lookup } from '../../../../../core/tools/readers'
import { CARD_ROW_ACTION, jstResultText, rowValue } from '../../shared/card_rows'
import type { CardAction, CardRow } from '../../shared/card_rows'
import type { Task } from '../../shared/task'
import { dateTimeText } from '../texts/task_texts'

/**
 * The result of a row. A handled row can have none, for example if its rule asks for a form instead
 * of a note (see `rule_forms.ts`).
 */
export const resultText = (row: CardRow): string =>
  [jstResultText(row), row.result].filter(Boolean).join(' · ') ||
  (row.handledAt ? '没有写说明' : '尚未填写')

export const taskText = (row: CardRow): string => row.action || '这一行没有写要做什么'

const YEAR = '2026-'.length

/** A name and a time, such as 程小溪 · 2026-12-30 17:02. `short` leaves out the year. */
function doneBy(name: string, at: string, fallback: string, short: boolean): string {
  const time = at && dateTimeText(at).slice(short ? YEAR : 0)
  return [name || fallback, time].filter(Boolean).join(' · ')
}
export const handlerText = ({ handlerName, handledAt }: CardRow, short = false): string =>
  doneBy(handlerName, handledAt, '还没人办', short)
export const acceptorText = ({ acceptorName, acceptedAt }: CardRow, short = false): string =>
  doneBy(acceptorName, acceptedAt, '还没验收', short)

/** The data of a row as names and texts, in the column order of the task. */
export const cellsOf = ({ columns }: CardRow, names: readonly string[]) =>
  names
    .filter((name) => Object.hasOwn(columns, name))
    .map((name) => ({ name, text: rowValue(lookup(columns, name)) }))

export const CARD_ACTIONS = Object.keys(CARD_ROW_ACTION) as CardAction[]

/** The actions that all of these rows allow. */
export const commonActions = (rows: readonly CardRow[]): CardAction[] =>
  CARD_ACTIONS.filter((action) => rows.every(({ actions }) => actions.includes(action)))

/** Short labels for the buttons in a row. */
export const ROW_BUTTONS: Readonly<Record<CardAction, string>> = Object.freeze({
  ...CARD_ROW_ACTION,
  reject: '退回',
})

export const READ_ONLY: Readonly<Record<CardAction, string>> = Object.freeze({
  handle: '只读视角，不能办理',
  accept: '只读视角，不能验收',
  reject: '只读视角，不能退回',
})

/**
 * The progress, such as 已完成 3 / 7 行. Prefers the counts of the service, which may send only some of
 * the rows.
 */
export function progressText(
  { rowProgress: counts }: Pick<Task, 'rowProgress'>,
  rows: readonly CardRow[],
): string {
  const count = (status: 'done' | 'check') =>
    counts?.[status] ?? rows.filter((row) => row.status === status).length
  const check = count('check')
  return [
    `已完成 ${count('done')} / ${counts?.total ?? rows.length} 行`,
    ...(check > 0 ? [`待验收 ${check} 行`] : []),
  ].join('，')
}
