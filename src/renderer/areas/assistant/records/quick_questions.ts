/** Frequent questions, and built-in suggestions for the composer. */
import { allEntries, nonBlank, idOf, obj } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { withMalformedText } from '../../../base/requests/status_text'
import type { AiRole } from './ai_roles'
import { serviceFailure } from './ai_v2_api'

const questionOf = shape({
  id: (value) => idOf(value) ?? nonBlank(value),
  title: nonBlank,
  question: nonBlank,
})
export type QuickQuestion = Accepted<typeof questionOf>

/** Null if any entry is invalid: an incomplete list would look complete. */
export const quickQuestionsOf = (data: unknown) => allEntries(obj(data)?.items, questionOf)

export const quickFailure = withMalformedText(
  serviceFailure,
  '数据服务暂时不可用，常用问题内容不完整',
)

/** Operators may not see profits, so questions about these aren't offered to them. */
const PROFITS = /利润|成本|毛利|亏损|分红/

export const offeredTo = <Q extends Pick<QuickQuestion, 'title' | 'question'>>(
  role: AiRole | null,
  questions: readonly Q[],
) =>
  role === 'operator'
    ? questions.filter(({ title, question }) => !PROFITS.test(`${title}\n${question}`))
    : questions

const prompt = (id: string, title: string, question: string): QuickQuestion =>
  Object.freeze({ id: `prompt-${id}`, title, question })

const QUICK_PROMPTS: readonly QuickQuestion[] = Object.freeze([
  prompt('business', '昨天经营情况', '查看昨天的经营情况，并说明还缺哪些数据'),
  prompt('customers', '本周新增客户', '查看本周新增客户及其订单情况'),
  prompt('overdue', '逾期未付款订单', '列出逾期未付款的订单和需要跟进的事项'),
  prompt('promotion', '推广效果变化', '查看最近推广效果的变化和需要关注的事项'),
])
const MOST_PROMPTS = 4

/** Up to four suggestions: the service's own first, then the built-in ones. */
export function quickPromptsOf(questions: readonly QuickQuestion[]): readonly QuickQuestion[] {
  const known = new Set(questions.map(({ question }) => question))
  const others = QUICK_PROMPTS.filter(({ question }) => !known.has(question))
  return [...questions, ...others].slice(0, MOST_PROMPTS)
}
