/**
 * Follow-up (跟进) of products that sell well at competitors: a boss decides whether to sell them
 * too, and an operator reports the actions taken.
 */
import { bodyOf, issueOf } from './body_check'
import { choices, isChoice } from './choices'

/** The category of tasks whose rows need a boss's decision. */
export const JST_BOSS_CATEGORY = 'jst_peer_rise'
/** The category of tasks whose rows need an operator's report. */
export const JST_OPS_CATEGORY = 'jst_product_follow'

export const JST_DECISIONS = choices({
  follow: '跟进',
  not_follow: '不跟',
  already_owned: '我们已有同款',
})

export const JST_SKIP_REASONS = choices({
  no_margin: '价格没空间',
  category_mismatch: '品类不合（含资质）',
  supply_risk: '供货风险（没货、履约差）',
  not_same_item: '不是同一个货',
  wrong_season: '季节不对',
  data_stale: '数据不对或过时',
  other: '其他（写说明）',
})

export const JST_ACTIONS = choices({
  listed: '上架同款',
  contact_supplier: '先联系供应商',
  change_source: '换货源',
  no_action: '暂不动作',
})

export interface ProductFollowForm {
  readonly decision_code: string
  readonly skip_reason_code: string
  readonly assigned_shop_code: string
  readonly action_codes: readonly string[]
  readonly link_id: string
}

const LINK_ID = /^\d{6,20}$/

function decisionBody(
  { decision_code, skip_reason_code, assigned_shop_code }: ProductFollowForm,
  result: string,
) {
  if (!isChoice(JST_DECISIONS, decision_code))
    return issueOf('decision_code', '请选择跟进、不跟或我们已有同款')
  if (decision_code === 'follow')
    return assigned_shop_code === ''
      ? issueOf('assigned_shop_code', '跟进请指定交给本公司哪家店')
      : bodyOf({ decision_code, assigned_shop_code })
  if (decision_code === 'already_owned') return bodyOf({ decision_code })
  if (!isChoice(JST_SKIP_REASONS, skip_reason_code))
    return issueOf('skip_reason_code', '不跟请选择理由')
  return skip_reason_code === 'other' && result === ''
    ? issueOf('note', '理由选「其他」时请写明说明')
    : bodyOf({ decision_code, skip_reason_code })
}

function followUpBody({ action_codes, link_id }: ProductFollowForm) {
  const codes = [...new Set(action_codes)]
  if (codes.length === 0 || !codes.every((code) => isChoice(JST_ACTIONS, code)))
    return issueOf('action_codes', '请至少选一项做了什么')
  if (codes.includes('no_action') && codes.length > 1)
    return issueOf('action_codes', '「暂不动作」不能和其他动作一起选')
  if (!codes.includes('listed')) return bodyOf({ action_codes: codes })
  const link = link_id.trim()
  if (link === '')
    return issueOf('link_id', '勾了上架同款，要填我方链接编号（1688 商品 ID，6～20 位数字）')
  return LINK_ID.test(link)
    ? bodyOf({ action_codes: codes, link_id: link })
    : issueOf('link_id', '链接编号要填我方 1688 商品 ID（6～20 位数字）')
}

/** Checks the answer to a row and returns its request body: the decision, or the actions taken. */
export const jstBody = (category: string, form: ProductFollowForm, result: string) =>
  category === JST_BOSS_CATEGORY ? decisionBody(form, result) : followUpBody(form)
