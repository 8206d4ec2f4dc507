/** Texts and counts that the team screens share. */
import { compareChinese } from '../../../../core/tools/collation'
import { dateOnly, daysSince } from '../../../../core/tools/days'
import { groupBy } from '../../../../core/tools/group_by'
import { DASH } from '../../../../core/tools/numbers'
import { textByStatus } from '../../../base/requests/status_text'
import type { Failure, StatusTexts } from '../../../base/requests/status_text'
import { isCollectedShop } from '../../../base/top_bar_state/shops'
import type { PoolTask } from './board'

const DOWN = '数据服务暂时不可用'
export const failureTextOf = textByStatus({ 403: '没有权限查看', 404: '接口未开通' }, DOWN)

/**
 * Messages for refused writes. For a status without a message here, such as 409, the service's own
 * message is used.
 */
export const refusalText = (texts: StatusTexts) =>
  textByStatus({ 0: DOWN, 404: '接口未开通', '5xx': DOWN, ...texts }, DOWN, true)

/**
 * Messages for failed requests: from `texts`, else the service's own message. `failed` is used for
 * server errors and if there is no other message.
 */
export const whyFailed = (failed: string, texts: StatusTexts = {}) =>
  textByStatus({ '5xx': failed, ...texts }, failed, true)

/** Whether a colleague has changed the task first, so that it has to be reloaded. */
export const isOutdated = ({ status }: Failure) => status === 409

export const countText = (count: number | null): string => (count === null ? DASH : String(count))

export const waitDaysOf = (createdAt: unknown, today: string): number | null =>
  daysSince(createdAt, dateOnly(today))

type Waiting = Pick<PoolTask, 'createdAt'>
const waits = (tasks: readonly Waiting[], today: string) =>
  tasks.flatMap(({ createdAt }) => waitDaysOf(createdAt, today) ?? [])

export function maxWaitOf(tasks: readonly Waiting[], today: string): number | null {
  const known = waits(tasks, today)
  return known.length === 0 ? null : known.reduce((most, days) => Math.max(most, days))
}

export const overDaysOf = (tasks: readonly Waiting[], today: string, days: number): number =>
  waits(tasks, today).filter((each) => each >= days).length

export const NO_SHOP = 'none'
export const OFFLINE = 'offline'

export const shopKeyOf = ({ shopCode }: Pick<PoolTask, 'shopCode'>): string => {
  if (shopCode === null) return NO_SHOP
  return isCollectedShop(shopCode) ? shopCode : OFFLINE
}

export interface ShopGroup {
  readonly key: string
  readonly label: string
  readonly count: number
  readonly maxWait: number | null
}

function labelOf(key: string, first: PoolTask | undefined): string {
  if (key === OFFLINE) return '线下代发与其他'
  return first?.shopName?.trim() || (key === NO_SHOP ? '不分店铺' : '店铺名称缺数')
}

const LAST_KEYS = [OFFLINE, NO_SHOP]

export function shopGroupsOf(tasks: readonly PoolTask[], today: string): ShopGroup[] {
  const groups = [...groupBy(tasks, shopKeyOf)].map(([key, own]) => ({
    key,
    label: labelOf(key, own[0]),
    count: own.length,
    maxWait: maxWaitOf(own, today),
  }))
  const rank = ({ key }: ShopGroup) => LAST_KEYS.indexOf(key)
  return groups.sort((a, b) => rank(a) - rank(b) || compareChinese(a.label, b.label))
}

export interface CountGroup {
  readonly key: string
  readonly count: number
}

/** Counts equal values, the most frequent first. */
export const countGroupsOf = (values: readonly string[]): CountGroup[] =>
  [...groupBy(values.map((value) => value.trim()).filter(Boolean), (value) => value)]
    .map(([key, own]) => ({ key, count: own.length }))
    .sort((a, b) => b.count - a.count || compareChinese(a.key, b.key))
