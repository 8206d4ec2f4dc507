/** Earlier questions for the list of conversations, newest first. */
import { V2_EXPERTS } from '../../../../src/core/ai_experts'
import { CUSTOMERS, GOODS } from '../../data/filler'
import { DAY, HOUR, MINUTE } from '../../time'

const QUESTIONS: readonly (readonly [question: string, expert?: string])[] = [
  ['这周扣推广后利润为什么掉了？先做哪几件事'],
  ['年前还有哪些客户没下单，先联系谁', 'kehu'],
  ['厨具批发店的退货集中在哪几款'],
  ['冬季场还要不要继续投', 'tuiguang'],
  ['列出逾期未付款的订单和需要跟进的事项'],
  ['礼品定制店的客单价和上个月比怎么样'],
  ['查看昨天的经营情况，并说明还缺哪些数据'],
  ['哪几款商品 60 天没有动销'],
  ['保温餐盒明年一月备多少货', 'shangpin'],
  ['上周哪些代发客户掉得最厉害'],
  ['本周新增客户有几个已经下第二单'],
  ['双十二之后的退款率正常吗'],
  ...CUSTOMERS.map((name) => [`${name}去年这时候订了多少`] as const),
  ...GOODS.map((name) => [`${name}最近卖得怎么样`] as const),
  ...GOODS.map((name) => [`${name}还要不要补货`, 'shangpin'] as const),
]

/** How long ago a question was asked: two are recent, the others spread over the last six weeks. */
const agoOf = (at: number) => (at < 2 ? 3 * MINUTE + at * HOUR : (at - 1) * 0.8 * DAY)

export const SAMPLE_QUESTIONS = QUESTIONS.map(([question, expert = null], at) => ({
  question,
  expert,
  ago: agoOf(at),
}))

/** The title of a conversation: its first question, after the name of the expert who was asked. */
export function titleOf(question: string, expert: string | null) {
  const title = V2_EXPERTS.find(({ key }) => key === expert)?.title
  return title ? `${title} · ${question.slice(0, 16)}` : question.slice(0, 20)
}
