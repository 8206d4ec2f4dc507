/** The three key figures of an answer. They are copied from its tables, never calculated. */
import type { V2Block } from '../answer/ai_answer'

export interface KeyFigure {
  readonly label: string
  /** As written in the table; null if it is missing. */
  readonly value: string | null
  /** ID of the table; empty if the answer has no table of key figures. */
  readonly source: string
}

interface Wanted {
  readonly label: string
  /** Shows `label` even if the table has another name for the row. */
  readonly fixed?: boolean
  readonly row: RegExp
}

const named = (names: string) => new RegExp(`^(?:${names})(?:（[^）]*）)?$`)

const PROFIT: Wanted = {
  label: '扣推广后利润（发货口径）',
  fixed: true,
  row: named('扣推广后利润'),
}
const ORDERS: Wanted = { label: '发货订单', row: named('(?:发货|付款)(?:订单数?|单数)') }
const AMOUNT: Wanted = {
  label: '发货金额',
  row: named('发货金额|发货成交额|已发货成交额|付款金额|平台付款金额'),
}
const NEW_DROPSHIPPING: Wanted = {
  label: '新增代发（拆分缺数）',
  row: /^新增代发（拆分缺数）$/,
}

const KEY_TABLES = ['关键数', '关键指标']
const MISSING = ['', '—', '缺数', '暂未提供']

/**
 * `financial` replaces 新增代发 with the profit, which only head office and company managers may
 * see.
 */
export function answerFiguresOf(blocks: readonly V2Block[], financial: boolean): KeyFigure[] {
  const table = blocks.find(({ kind, title }) => kind === 'table' && KEY_TABLES.includes(title))
  const source = table?.ref.trim() ?? ''
  const wanted = financial ? [PROFIT, ORDERS, AMOUNT] : [ORDERS, AMOUNT, NEW_DROPSHIPPING]
  return wanted.map(({ label, fixed, row }) => {
    const [name = label, value = ''] =
      table?.rows.find(([first = '']) => row.test(first.trim())) ?? []
    const isMissing = source === '' || MISSING.includes(value.trim())
    return { label: fixed ? label : name, value: isMissing ? null : value, source }
  })
}
