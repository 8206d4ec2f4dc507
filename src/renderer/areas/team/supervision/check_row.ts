/** Something that waits for acceptance, from the board or from the list of tasks. */
import { dateOnly } from '../../../../core/tools/days'
import { filled, kept, num, obj, str } from '../../../../core/tools/readers'
import { text, yes } from '../../../../core/tools/shapes'
import { allowedOf, isDropRequest, shopTextOf } from './board'
import type { Allowed, BoardItem } from './board'
import { checkProgramOf } from './program_check'
import type { ProgramCheck } from './program_check'

/**
 * The common form of both sources. Missing values are already replaced by display texts, except
 * `shopCode`, which stays null.
 */
export interface CheckRow {
  readonly id: number
  readonly title: string
  readonly list: string
  readonly companyId: string
  readonly company: string
  readonly shopCode: string | null
  readonly shop: string
  readonly submitter: string
  readonly feedback: string
  readonly status: string
  readonly dispatchedAt: string
  readonly overdue: boolean
  readonly overdueDays: number
  readonly checkKind: string
  readonly program: ProgramCheck
  /**
   * A key that is absent means the same as false: the action isn't known to be allowed.
   */
  readonly actions: Allowed
}

const UNASSIGNED = '未分配'
const NO_REPORT = '尚无文字回报'
const WAITING = '待验收'
const SUBMITTED = 'submit'

/**
 * The board has already worked out permissions and the program's check, so both are taken over
 * unchanged.
 */
export const checkRowOfBoard = (item: BoardItem): CheckRow => ({
  id: item.id,
  title: item.title,
  list: item.module || '程序提醒',
  companyId: item.companyId,
  company: item.companyName,
  shopCode: item.shopCode,
  shop: shopTextOf(item),
  submitter: item.owner?.name ?? UNASSIGNED,
  feedback: (isDropRequest(item) ? item.dropReason : null) ?? item.submitNote ?? NO_REPORT,
  status: item.stageLabel || WAITING,
  dispatchedAt: dateOnly(item.dispatchedAt),
  overdue: item.overdue,
  overdueDays: item.overdueDays,
  checkKind: item.checkKind ?? SUBMITTED,
  program: item.program,
  actions: item.can,
})

/**
 * Reads the service's own record with its snake_case keys. The permissions are merged so that
 * later sources win: with `can.accept` false but the status `check`, `accept` ends up true.
 */
export function checkRowOfTask(raw: unknown): CheckRow | null {
  const task = obj(raw)
  const id = num(task?.id)
  const title = filled(task?.title)
  // Without an id or a title there is no usable row, so the whole record is rejected; every other
  // field has a fallback.
  if (task === null || id === null || title === null) return null
  const owner = obj(task.owner)
  const actions = kept(task.actions, str)
  const mayDecide = task.status === 'check' || actions.includes('done')
  // The fallback must be set before the next line, which tests the kind for a drop request.
  const checkKind = text(task.check_kind) || SUBMITTED
  const isTold = yes(task.reported) || isDropRequest({ checkKind })
  // Both are needed for the shop text: a code without a name gives "店铺名称缺数", and neither gives
  // "不分店铺".
  const [shopCode, shopName] = [filled(task.shop_code), filled(task.shop_name)]
  return {
    id,
    title,
    list: text(task.module) || '办公待办',
    companyId: text(task.company_id),
    company: text(task.company_name),
    shopCode,
    shop: shopTextOf({ shopCode, shopName }),
    submitter: (num(owner?.id) !== null && filled(owner?.name)) || UNASSIGNED,
    feedback: isTold ? '回报见详情' : NO_REPORT,
    status: text(task.status_label) || WAITING,
    dispatchedAt: dateOnly(task.created_at),
    overdue: yes(task.overdue),
    overdueDays: num(task.overdue_days) ?? 0,
    checkKind,
    program: checkProgramOf(task),
    actions: {
      ...allowedOf(task.can),
      ...Object.fromEntries(actions.map((action) => [action, true])),
      ...(mayDecide && { accept: true, reject: true }),
    },
  }
}
