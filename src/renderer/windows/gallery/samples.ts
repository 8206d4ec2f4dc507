/*
 * Generates rows and column definitions for showing tables with sample data. Each value follows
 * from the row's index alone, so the same count gives the same rows every time. Grouped rows are
 * built from the plain ones, and some of them also carry a heading.
 */
import { fmtNum } from '../../../core/tools/numbers'
import type { TableColumn } from '../../kit/table/table_columns'

export interface SampleRow {
  id: number
  time: string
  title: string
  company: string
  shop: string
  amount: number | null
  state: string
}

const TITLES = [
  '退款率连续三天高于 8%',
  '冬季围巾主推款库存只够卖四天，请确认补货数量和到仓日期，别等断货再催供应商',
  '客服首次响应超时',
  '12 月推广费对账差 1,280 元',
]
const COMPANIES = ['lanhe', 'suyan', 'chengxi', 'motang', 'yuanfan']
const STATES = ['待处理', '进行中', '已完成', '已逾期', '待验收']

/**
 * Wraps around at the end of the list, so the list must not be empty: an index modulo 0 is NaN and
 * would give undefined despite the cast.
 */
const pick = <T>(list: readonly T[], index: number) => list[index % list.length] as T

/**
 * Index 4 gives id 5, time "12-24 09:04" and the first title again, as 4 % 4 is 0. Its amount is
 * null, like that of every sixth row after it, so that tables also show an empty amount.
 */
export const sampleRows = (count: number): SampleRow[] =>
  Array.from({ length: count }, (_, index) => ({
    id: index + 1,
    time: `12-${String(28 - (index % 28)).padStart(2, '0')} 09:${String(index % 60).padStart(2, '0')}`,
    title: pick(TITLES, index),
    company: pick(COMPANIES, index),
    shop: pick(['天猫旗舰店', '京东自营', '抖音小店'], index),
    amount: index % 6 === 4 ? null : 1280.5 * (index + 1),
    state: pick(STATES, index),
  }))

export const SAMPLE_COLUMNS: readonly TableColumn<SampleRow>[] = [
  { key: 'time', title: '收到时间', width: 110, text: (row) => row.time },
  { key: 'title', title: '对象 / 要做的事', minWidth: 240, text: (row) => row.title },
  { key: 'company', title: '公司', width: 90 },
  { key: 'shop', title: '店铺', width: 110, text: (row) => row.shop },
  {
    key: 'amount',
    title: '涉及金额',
    width: 110,
    align: 'right',
    text: (row) => fmtNum(row.amount),
  },
  { key: 'state', title: '状态', width: 84 },
  { key: 'ops', title: '操作', width: 136, fixed: 'right' },
]

/** A row, or the heading of a group. */
export interface GroupedRow extends SampleRow {
  group?: string
}

const IN_GROUP = 5

/**
 * Indexes 0, 5, 10 and so on become headings in place, so ten rows contain two headings and no row
 * is added.
 */
export const groupedRows = (count: number): GroupedRow[] =>
  sampleRows(count).map((row, at) =>
    at % IN_GROUP === 0 ? { ...row, group: `催发货 · ${row.shop}` } : row,
  )

export const GROUPED_COLUMNS: readonly TableColumn<GroupedRow>[] = [
  { key: 'title', title: '任务标题', minWidth: 200 },
  { key: 'company', title: '公司', width: 90, narrow: 70, text: (row) => row.company },
  { key: 'time', title: '收到时间', width: 120, narrow: 96, text: (row) => row.time },
  { key: 'state', title: '状态', width: 90, narrow: 76 },
]
