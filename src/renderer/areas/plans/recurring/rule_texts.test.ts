/*
 * Checks both directions of the rule texts: from the form's fields to a cron expression or a
 * refusal, and from a cron expression to words. Both are tables of cases without shared state, so
 * a new case is just another row.
 */
import { expect, test } from 'vitest'
import { buildRule, ruleText } from './rule_texts'
import type { Repeat } from './rule_texts'

const LIST = '请用逗号分隔的数字，例如 1,3,5'

// Each row holds the repeat, the time, the extra field and the outcome. The `x` for `workday`
// shows that the extra field is ignored there, and `5，1 3, 1` mixes separators and repeats a
// number.
test.each<[Repeat, string, string, string]>([
  ['daily', '09:00', '', '0 9 * * *'],
  ['workday', '18:30', 'x', '30 18 * * 1-5'],
  ['weekly', '08:05', '5，1 3, 1', '5 8 * * 1,3,5'],
  ['monthly', '09:00', '15,1', '0 9 1,15 * *'],
  ['custom', '', ' 0  9 1，15 * * ', '0 9 1,15 * *'],
  ['custom', '', '0 9 */2 * *', '0 9 */2 * *'],
  ['daily', '9:00', '', '请填写钟点，例如 09:00'],
  ['weekly', '09:00', '', LIST],
  ['weekly', '09:00', '一', LIST],
  ['monthly', '09:00', '100', LIST],
  ['weekly', '09:00', '8', '周几只能是 0-7（0 和 7 都是周日）'],
  ['monthly', '09:00', '0', '日期只能是 1-31'],
  [
    'custom',
    '',
    '0 9 * *',
    '要按顺序填 5 项，用空格隔开：分钟 小时 日期 月份 星期，例如 30 8 * * 1-5',
  ],
  ['custom', '', '60 8 * * *', '分钟和小时要写具体数字（分钟 0-59，小时 0-23），例如 30 8 * * 1-5'],
  [
    'custom',
    '',
    '0 9 32 * 8',
    '日期这一项没看懂：可以写 *（不限）、单个数字、1-5 这样的范围，或用逗号隔开几个数；日期只能是 1-31',
  ],
])(
  'the form for recurring tasks with repeat %s, time "%s" and extra field "%s" gives "%s"',
  (repeat, time, extra, outcome) => {
    const built = buildRule({ repeat, time, extra })
    // A refusal has a null `rule`, so its text is compared instead.
    expect(built.rule ?? ('text' in built && built.text)).toBe(outcome)
  },
)

// Weekday 8 has no name, so that rule is quoted whole instead of being described in part.
test.each([
  ['0 9 * * *', '每天 09:00'],
  ['30 8 * * 1-5', '工作日 08:30'],
  ['0 9 * * 1,3,5', '每周一、三、五 09:00'],
  ['0 9 * * 0,7', '每周日、日 09:00'],
  ['0 9 1,15 * *', '每月 1、15 号 09:00'],
  ['0 9 * * 8', '自定义规则（0 9 * * 8）'],
  ['0 9 * 1 *', '自定义规则（0 9 * 1 *）'],
  ['0 9 1 * 1', '自定义规则（0 9 1 * 1）'],
  ['*/5 * * * *', '自定义规则（*/5 * * * *）'],
  ['', '自定义规则（）'],
])('the recurring rule "%s" is shown as %s', (rule, text) => expect(ruleText(rule)).toBe(text))
