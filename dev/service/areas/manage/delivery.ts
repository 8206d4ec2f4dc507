import type { Call, Viewer } from '../../calls'
import { companyOf, pickShop } from '../../data/companies'
import { createRandom, seedOf } from '../../data/random'
import { staffOf } from '../../data/staff'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { HOUR, stamp } from '../../time'
import { draftOf } from '../messages/history'
import type { Inbox } from '../messages/inbox'
import { SHOP_KINDS } from '../messages/reminder_kinds'

/**
 * Who receives which reminders: [source, category, company, receivers]. A "-" before a receiver
 * disables the rule for them.
 */
const RULES = [
  ['dingdan', '订单', '*', 'operator service'],
  ['dingdan', '售后', '*', 'service branch_boss'],
  ['fenxi', '推广', '*', 'operator -branch_boss'],
  ['fenxi', '商品', '*', 'operator'],
  ['fenxi', '财务', '*', 'branch_boss hq'],
  ['fenxi', '财务', 'SH03', 'person:许青'],
  ['plan', '日常工作', '*', 'operator service branch_boss'],
  ['plan', '日常工作', 'SH04', '-service'],
  ['ai', 'AI', '*', 'operator branch_boss hq'],
  ['feedback', '反馈', 'HQ', 'hq platform_admin'],
  ['hub', '系统通知', '*', 'platform_admin -hq'],
] as const

/** Reminders that couldn't be delivered: [hours ago, source, company, reason]. */
const HELD_BACK = [
  [2, 'fenxi', 'SH02', '没有找到能收这条提醒的人'],
  [5, 'fenxi', 'SH04', '企业微信没有绑定'],
  [26, 'dingdan', 'SH02', '店铺没有负责人'],
] as const

function ruleRows() {
  const rules = RULES.flatMap(([source_code, category, company_id, receivers]) =>
    receivers.split(' ').map((receiver) => {
      const [target = '', type = 'role'] = receiver.replace('-', '').split(':').reverse()
      const enabled = !receiver.startsWith('-')
      return { source_code, category, company_id, target_type: type, target, enabled }
    }),
  )
  return rules.map((rule, at) => ({ id: at + 1, ...rule }))
}

/** The rules by which reminders are delivered, and the reminders that were held back. */
export function createDeliveryRoutes(now: () => number, inbox: Inbox): Routes<Call> {
  const started = now()
  const random = createRandom(seedOf('held back'))
  const heldBack = new Map(
    HELD_BACK.map(([hours, source_code, company_id, reason], at) => [
      String(at + 1),
      { id: at + 1, source_code, company_id, reason, created_at: stamp(started - hours * HOUR) },
    ]),
  )

  function admit({ role }: Viewer) {
    if (role !== 'platform_admin') throw new Refusal(403, '只有平台管理员能看')
  }

  return {
    'GET /api/admin/hub/routes': ({ viewer }) => {
      admit(viewer)
      return ruleRows()
    },
    'GET /api/admin/hub/quarantine': ({ viewer }) => {
      admit(viewer)
      return [...heldBack.values()]
    },

    /**
     * Releases a held-back reminder. These samples have no text, so a random reminder for the same
     * company is sent.
     */
    'POST /api/admin/hub/quarantine/:id/release': ({ viewer }, id = '') => {
      admit(viewer)
      const reminder = heldBack.get(id)
      const company = companyOf(reminder?.company_id)
      if (!reminder || !company) throw notFound()
      heldBack.delete(id)
      inbox.deliver(draftOf(random, random.pick(SHOP_KINDS), company, pickShop(random, company)))
      return { recipients: staffOf(company.id).length }
    },
  }
}
