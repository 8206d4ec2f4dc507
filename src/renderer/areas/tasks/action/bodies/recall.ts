/**
 * The recall record: an attempt to win back a customer who buys less or has stopped buying, and the
 * customer's response.
 */
import { isoDate } from '../../../../../core/tools/days'
import { bodyOf, issueOf } from '../../shared/body_check'
import type { BodyCheck, BodyIssue } from '../../shared/body_check'
import { choices, isChoice } from '../../shared/choices'

export const RECALL_CONTACTS = choices({
  wangwang: '旺旺',
  phone: '电话',
  wechat: '微信',
  unreachable: '没联系上',
})

export const RECALL_REASONS = choices({
  price: '价格',
  out_of_stock: '断货',
  quality: '质量',
  slow_delivery: '物流慢',
  switched_supplier: '换了供应商',
  stopped_product: '不做这个品了',
  seasonal: '季节',
  temporary: '只是这两天没单',
  other: '其他',
})

export const RECALL_ACTIONS = choices({
  coupon: '发优惠',
  restock: '补货',
  explain: '解释',
  reprice: '改价',
  none: '没做',
})

export const RECALL_RESPONSES = choices({
  return: '会回来',
  consider: '再看看',
  lost: '不回来了',
  no_response: '尚未收到回复',
})

/** The responses that fit the contact: 尚未收到回复 if the customer wasn't reached, else all others. */
export const responsesFor = (contact: string) =>
  RECALL_RESPONSES.filter(({ value }) => (value === 'no_response') === (contact === 'unreachable'))

/**
 * Returns the fields after a change of contact. A response that no longer fits is cleared, or
 * replaced if only one response fits.
 */
export function changeContact({ response }: Pick<RecallForm, 'response'>, contact: string) {
  const [first, ...others] = responsesFor(contact).map(({ value }) => value)
  if (others.length === 0) return { contact, response: first ?? '' }
  return { contact, response: response === 'no_response' ? '' : response }
}

const LIGHT_RECALL_TRIGGERS = ['cliff', 'no_order', 'decline']

/**
 * Whether the light record, which has fewer required fields, is enough: all triggers are only early
 * signs of losing the customer.
 */
export const isLightRecall = (triggers: readonly unknown[]): boolean =>
  triggers.length > 0 &&
  triggers.every((trigger) => LIGHT_RECALL_TRIGGERS.some((light) => light === trigger))

export interface RecallForm {
  readonly contact: string
  readonly reason: string
  /** The customer's own words, or how the user tried to reach the customer. */
  readonly reason_note: string
  readonly actions: readonly string[]
  readonly response: string
  readonly next_date: string
}

export const emptyRecall = () => ({
  contact: '',
  reason: '',
  reason_note: '',
  actions: [] as string[],
  response: '',
  next_date: '',
})

export const RECALL_NOTE_MAX = 200

type Check = readonly [field: keyof RecallForm, passes: boolean, message: string]

/**
 * Returns the first problem. A light record needs only contact and response, but its other fields
 * must be valid if they are filled.
 */
function problemOf(
  form: RecallForm,
  today: string,
  light: boolean,
): BodyIssue<keyof RecallForm> | null {
  const { contact, reason, actions, response, next_date } = form
  const note = form.reason_note.trim()
  const isLeftOut = (value: { readonly length: number }) => light && value.length === 0

  const contacted: Check = [
    'contact',
    isChoice(RECALL_CONTACTS, contact),
    light ? '请选择联系了没；没联系上也要记' : '请选择联系渠道，没联系上也要记录',
  ]
  const recordChecks: Check[] = [
    ['reason', isLeftOut(reason) || isChoice(RECALL_REASONS, reason), '请选择客户说的原因'],
    ['reason_note', light || note !== '', '请用一句话记录客户原话；没联系上请说明联系情况'],
    ['reason_note', note.length <= RECALL_NOTE_MAX, `说明最多 ${RECALL_NOTE_MAX} 个字`],
    [
      'actions',
      isLeftOut(actions) ||
        (actions.length > 0 && actions.every((action) => isChoice(RECALL_ACTIONS, action))),
      '请选择做了什么；没做也要明确选择',
    ],
    [
      'actions',
      !actions.includes('none') || new Set(actions).size === 1,
      '“没做”不能和其他动作一起选',
    ],
  ]
  const responseChecks: Check[] = [
    ['response', isChoice(RECALL_RESPONSES, response), '请选择客户怎么说；未收到回复也要明确记录'],
    [
      'response',
      isChoice(responsesFor(contact), response),
      '没联系上须记录尚未收到回复；联系上后请记录客户答复',
    ],
  ]
  const dateChecks: Check[] = [
    ['next_date', isLeftOut(next_date) || isoDate(next_date) !== null, '请选择有效的下次跟进日期'],
    ['next_date', isLeftOut(next_date) || next_date >= today, '下次跟进日须为今天或以后'],
  ]
  const checks = light
    ? [...responseChecks, ...recordChecks, ...dateChecks]
    : [...recordChecks, ...responseChecks, ...dateChecks]
  const failed = [contacted, ...checks].find(([, passes]) => !passes)
  return failed ? { field: failed[0], message: failed[2] } : null
}

export function recallBody(
  form: RecallForm,
  today: string,
  light = false,
): BodyCheck<keyof RecallForm> {
  const problem = problemOf(form, today, light)
  if (problem) return issueOf(problem.field, problem.message)
  return bodyOf({
    recall_contact: form.contact,
    recall_reason: form.reason || null,
    recall_reason_note: form.reason_note.trim() || null,
    recall_actions: form.actions.length > 0 ? [...new Set(form.actions)] : null,
    recall_response: form.response,
    recall_next_date: form.next_date || null,
  })
}
