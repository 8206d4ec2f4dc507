import { lookup } from '../../../core/tools/readers'

/** The names of the periods. "today" is the latest day with data. */
const PERIODS = Object.freeze({
  today: '今日',
  '3d': '近 3 天',
  '7d': '近 7 天',
  '14d': '近 14 天',
  '15d': '近 15 天',
  '30d': '近 30 天',
  month: '本月',
  quarter: '本季',
  year: '本年',
} as const)
export type Period = keyof typeof PERIODS

export const isPeriod = (value: unknown): value is Period => lookup(PERIODS, value) !== undefined

/** The periods that the top bar offers. */
export const TOP_PERIODS = ['today', '3d', '7d', '15d', '30d', 'month'] as const
export type TopPeriod = (typeof TOP_PERIODS)[number]

export const periodLabelOf = (period: string): string => lookup(PERIODS, period) ?? ''
