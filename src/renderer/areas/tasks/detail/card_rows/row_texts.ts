/** What is said about one row of a task, and what can be done with it. */
import { lookup } from '../../../../../core/tools/readers'
import { CARD_ROW_ACTION, jstResultText, rowValue } from '../../shared/card_rows'
import type { CardAction, CardRow } from '../../shared/card_rows'
import type { Task } from '../../shared/task'
import { dateTimeText } from '../texts/task_texts'

/** What was answered; a form of the rule's own may have said it all. */
export const resultText = (row: CardRow): string =>
  [jstResultText(row), row.result].filter(Boolean).join(' · ') ||
  (row.handledAt ? '没有写说明' : '尚未填写')

export const taskText = (row: CardRow): string => row.action || '这一行没有写要做什么'

const YEAR = '2026-'.length

/** Who did something, and when; a list leaves the year out. */
function doneBy(name: string, at: string, nobody: string, short: boolean): string {
  const time = at && dateTimeText(at).slice(short ? YEAR : 0)
  return [name || nobody, time].filter(Boolean).join(' · ')
}
export const handlerText = ({ handlerName, handledAt }: CardRow, short = false): string =>
  doneBy(handlerName, handledAt, '还没人办', short)
export const acceptorText = ({ acceptorName, acceptedAt }: CardRow, short = false): string =>
  doneBy(acceptorName, acceptedAt, '还没验收', short)

/** The business data of a row, in the order of the whole task. */
export const cellsOf = ({ columns }: CardRow, names: readonly string[]) =>
  names
    .filter((name) => Object.hasOwn(columns, name))
    .map((name) => ({ name, text: rowValue(lookup(columns, name)) }))

export const CARD_ACTIONS = Object.keys(CARD_ROW_ACTION) as CardAction[]

/** What can be done with all of these rows at once. */
export const commonActions = (rows: readonly CardRow[]): CardAction[] =>
  CARD_ACTIONS.filter((action) => rows.every(({ actions }) => actions.includes(action)))

/** Beside a row there is little room. */
export const ROW_BUTTONS: Readonly<Record<CardAction, string>> = Object.freeze({
  ...CARD_ROW_ACTION,
  reject: '退回',
})

export const READ_ONLY: Readonly<Record<CardAction, string>> = Object.freeze({
  handle: '只读视角，不能办理',
  accept: '只读视角，不能验收',
  reject: '只读视角，不能退回',
})

/** How many rows are done. The service's own count comes first: it may send fewer rows than there are. */
export function progressText(
  { rowProgress: told }: Pick<Task, 'rowProgress'>,
  rows: readonly CardRow[],
): string {
  const count = (status: 'done' | 'check') =>
    told?.[status] ?? rows.filter((row) => row.status === status).length
  const check = count('check')
  return [
    `已完成 ${count('done')} / ${told?.total ?? rows.length} 行`,
    ...(check > 0 ? [`待验收 ${check} 行`] : []),
  ].join('，')
}
