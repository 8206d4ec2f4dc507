/** The shops of a company with their owners and open tasks. */
import { nonBlank, isObj, validEntries, num, obj } from '../../../../core/tools/readers'
import { shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { companiesOf } from '../../manage/shared/people'
import type { Company } from '../../manage/shared/people'
import { OPEN_STATUSES, taskOf } from '../../tasks/shared/task'
import type { Task } from '../../tasks/shared/task'

/** Head office, which has no shops. */
const GROUP = 'HQ'
export const companiesWithShops = (response: unknown): readonly Company[] | null =>
  companiesOf(response)?.filter(({ id }) => id !== GROUP) ?? null

const ownerOf = shape(
  { personNo: nonBlank },
  { name: (value) => nonBlank(value) ?? '姓名暂时没有', valid: isTrue },
)
const shopOf = shape(
  { shopCode: nonBlank },
  {
    shopName: (value) => nonBlank(value) ?? '店铺名称缺数',
    /** False for a shop that has owners but is missing from the shop directory. */
    inList: isTrue,
    /** The staff number of the main owner, who gets the shop's new tasks. */
    primary: text,
    owners: (value) => validEntries(value, ownerOf),
  },
)
export type ShopOwnerRow = Accepted<typeof shopOf>

const personOf = shape({ personNo: nonBlank, name: nonBlank })

const readView = shape(
  {},
  {
    /** False if the shop directory can't be read; only shops with owners are listed then. */
    shopsOk: isTrue,
    shopsMessage: text,
    shops: (value) => validEntries(value, shopOf),
    people: (value) => validEntries(value, personOf),
  },
)
export type ShopOwnerView = Accepted<typeof readView>
export const shopOwnerViewOf = (response: unknown): ShopOwnerView | null =>
  isObj(response) ? readView(response) : null

type ShopTask = Pick<Task, 'id' | 'shopCode' | 'status' | 'pastDue' | 'ownerName'>

export interface ShopTaskPage {
  readonly items: readonly ShopTask[]
  readonly total: number | null
  readonly next: string | null
}
export function shopTaskPageOf(response: unknown): ShopTaskPage | null {
  const page = obj(response)
  return (
    page && {
      items: validEntries(page.items, taskOf),
      total: num(page.total),
      next: nonBlank(page.next_cursor),
    }
  )
}

export interface ShopCounts {
  readonly doing: number
  readonly overdue: number
}

/** Counts open and overdue tasks by shop. Leaves out unassigned tasks and those without a shop. */
export function taskStats(tasks: readonly ShopTask[]): ReadonlyMap<string, ShopCounts> {
  const open = OPEN_STATUSES.split(',')
  const stats = new Map<string, ShopCounts>()
  for (const { shopCode, status, pastDue, ownerName } of tasks) {
    if (shopCode === null || ownerName === '') continue
    const now = stats.get(shopCode) ?? { doing: 0, overdue: 0 }
    stats.set(shopCode, {
      doing: now.doing + Number(open.includes(status)),
      overdue: now.overdue + Number(pastDue),
    })
  }
  return stats
}

export const UNOWNED = '未分配'

export const ownerText = ({ owners }: ShopOwnerRow): string =>
  owners.map(({ name, valid }) => (valid ? name : `${name}（已停用）`)).join('、') || UNOWNED

export const primaryText = ({ owners, primary }: ShopOwnerRow): string =>
  owners.find(({ personNo }) => personNo === primary)?.name ?? UNOWNED

/** Returns `primary` if it is one of the owners, else the owner if there is only one, else ''. */
export function primaryAmong(owners: readonly string[], primary: string): string {
  if (owners.includes(primary)) return primary
  return owners.length === 1 ? (owners[0] ?? '') : ''
}
