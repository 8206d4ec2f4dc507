/** Turns the form's fields into cron expressions, and cron expressions into words. */
import { clockOfRule, fieldsOf, readField } from '../../../../core/recurrence'
import { isClock, minutesOf } from '../../../../core/tools/clocks'

export const REPEATS = Object.freeze([
  { value: 'daily', label: '每天' },
  { value: 'workday', label: '工作日（周一到周五）' },
  { value: 'weekly', label: '每周几' },
  { value: 'monthly', label: '每月几号' },
  { value: 'custom', label: '高级：自己写重复规则' },
] as const)
export type Repeat = (typeof REPEATS)[number]['value']

export interface ExtraField {
  readonly label: string
  readonly placeholder: string
  readonly hint: string
}

/**
 * Repeats without an entry here, `daily` and `workday`, need nothing beyond the time.
 */
export const EXTRA_FIELDS: Readonly<Partial<Record<Repeat, ExtraField>>> = {
  weekly: {
    label: '每周哪几天',
    placeholder: '例如 1,3,5',
    hint: '填数字，多个用逗号隔开：1 是周一 … 6 是周六，0 或 7 是周日',
  },
  monthly: {
    label: '每月哪几号',
    placeholder: '例如 1,15',
    hint: '填 1-31 的数字，多个用逗号隔开',
  },
  custom: {
    label: '重复规则',
    placeholder: '例如 30 8 * * 1-5',
    hint: '按顺序填 5 项，用空格隔开：分钟 小时 日期 月份 星期。分钟、小时写具体数字；后三项写 * 表示不限，也可以写 1-5（一段范围）或 1,15（几个数）；星期 0 和 7 都是周日。例如「30 8 * * 1-5」是周一到周五 8:30，「0 9 1 * *」是每月 1 号 9:00，「0 18 * * 5」是每周五 18:00',
  },
}

export interface RuleChoice {
  readonly repeat: Repeat
  readonly time: string
  /** The text of the extra field that some kinds of repeat have, such as the weekdays. */
  readonly extra: string
}

/**
 * Test `rule` for null to tell the two apart; only then are `field` and `text` there.
 */
export type BuiltRule =
  | { readonly rule: string }
  | { readonly rule: null; readonly field: 'time' | 'extra'; readonly text: string }

const refused = (text: string, field: 'time' | 'extra' = 'extra'): BuiltRule => ({
  rule: null,
  field,
  text,
})

const SHORT_NUMBER = /^\d{1,2}$/

/** Parses and sorts a typed list of one- or two-digit numbers; null if it is empty or invalid. */
export function numbersOf(typed: string): number[] | null {
  // Accepts ASCII and Chinese commas as well as spaces, in any mixture. `filter` drops the empty
  // pieces that separators at either end leave behind.
  const entries = typed.split(/[,，\s]+/).filter(Boolean)
  // One bad entry rejects the whole list, so no typed number is silently ignored.
  if (entries.length === 0 || !entries.every((entry) => SHORT_NUMBER.test(entry))) return null
  // Sorted as numbers, since the default order compares text and would put 15 before 5.
  return [...new Set(entries)].map(Number).sort((a, b) => a - b)
}

const EXAMPLE = '例如 30 8 * * 1-5'
const WEEKDAYS = '0-7（0 和 7 都是周日）'
/**
 * Must stay in the order of the last three cron fields, because `customRule` pairs the two by
 * position.
 */
const DAY_FIELDS = [
  { field: 'dom', name: '日期', range: '1-31' },
  { field: 'month', name: '月份', range: '1-12' },
  { field: 'dow', name: '星期', range: WEEKDAYS },
] as const

function customRule(typed: string): BuiltRule {
  // Chinese commas become ASCII ones first, since the result is stored as a cron expression.
  const fields = fieldsOf(typed.replaceAll('，', ','))
  const [minute, hour, ...days] = fields
  // Comes before the other checks, so that `days` is known to hold exactly three entries below.
  if (fields.length !== 5)
    return refused(`要按顺序填 5 项，用空格隔开：分钟 小时 日期 月份 星期，${EXAMPLE}`)
  if (clockOfRule(minute, hour) === null)
    return refused(`分钟和小时要写具体数字（分钟 0-59，小时 0-23），${EXAMPLE}`)
  // `undefined` marks a field that can't be read. Only the first one is reported: `0 9 32 * 8`
  // complains about the date, though the weekday is wrong too.
  const wrong = DAY_FIELDS.find(({ field }, at) => readField(days[at] ?? '', field) === undefined)
  // Joined again from its fields, which evens out the spaces: ` 0  9 1，15 * * ` becomes `0 9 1,15
  // * *`.
  if (!wrong) return { rule: fields.join(' ') }
  const { name, range } = wrong
  return refused(
    `${name}这一项没看懂：可以写 *（不限）、单个数字、1-5 这样的范围，或用逗号隔开几个数；${name}只能是 ${range}`,
  )
}

export function buildRule({ repeat, time, extra }: RuleChoice): BuiltRule {
  // Must come before the check of the clock, as a custom rule carries its own time and `time` may
  // be empty.
  if (repeat === 'custom') return customRule(extra)
  if (!isClock(time)) return refused('请填写钟点，例如 09:00', 'time')
  const minute = minutesOf(time)
  // Cron puts the minute first and needs no leading zeros: 18:30 is 1110 minutes, which gives `30
  // 18`.
  const clock = `${minute % 60} ${Math.floor(minute / 60)}`
  if (repeat === 'daily') return { rule: `${clock} * * *` }
  if (repeat === 'workday') return { rule: `${clock} * * 1-5` }
  const numbers = numbersOf(extra)
  if (numbers === null) return refused('请用逗号分隔的数字，例如 1,3,5')
  // No lower limit is needed, as `numbersOf` lets only digits through and so yields nothing below
  // 0.
  if (repeat === 'weekly')
    return numbers.every((day) => day <= 7)
      ? { rule: `${clock} * * ${numbers.join()}` }
      : refused(`周几只能是 ${WEEKDAYS}`)
  return numbers.every((day) => day >= 1 && day <= 31)
    ? { rule: `${clock} ${numbers.join()} * *` }
    : refused('日期只能是 1-31')
}

/**
 * Indexed by the cron weekday. 日 stands at both ends because 0 and 7 each mean Sunday.
 */
const WEEKDAY_NAMES = '日一二三四五六日'
const isListed = (field: string) => field.split(',').every((entry) => SHORT_NUMBER.test(entry))

/** Describes a daily, weekly or monthly cron expression in words. Others are quoted as 自定义规则. */
export function ruleText(rule: string): string {
  // The fallback for whatever the phrases below can't express in full, so that no condition of a
  // rule is lost in the wording.
  const own = `自定义规则（${rule}）`
  // The empty defaults for `dom` and `dow` match neither `*` nor a list, so a rule with too few
  // fields is quoted.
  const [minute, hour, dom = '', month, dow = '', ...rest] = fieldsOf(rule)
  const clock = clockOfRule(minute, hour)
  // A rule limited to certain months has no phrase here, nor has one with more than five fields.
  if (clock === null || month !== '*' || rest.length > 0) return own
  if (dom === '*' && dow === '*') return `每天 ${clock}`
  if (dom === '*' && dow === '1-5') return `工作日 ${clock}`
  if (dom === '*' && isListed(dow)) {
    const names = dow.split(',').map((day) => WEEKDAY_NAMES[Number(day)])
    // A number above 7 has no name and yields `undefined`, in which case the whole rule is quoted.
    return names.includes(undefined) ? own : `每周${names.join('、')} ${clock}`
  }
  // Requires `*` for the weekday, so `0 9 1 * 1`, which limits both date and weekday, is quoted.
  return dow === '*' && isListed(dom) ? `每月 ${dom.replaceAll(',', '、')} 号 ${clock}` : own
}
