/** Parses the assistant's usage and cost, by model and by person. Conversations aren't included. */
import { DASH, fmtMoney } from '../../../../core/tools/numbers'
import { countOrNull, nonBlank, validEntries, num, obj, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { shortTime } from '../shared/manage_texts'

export interface PersonUsage {
  /**
   * The person_no, or empty if the service sends none.
   */
  readonly key: string
  readonly name: string
  readonly companyId: string
  readonly company: string
  /**
   * Null if neither asks nor calls is a number, which keeps missing data apart from a real 0.
   */
  readonly calls: number | null
  /**
   * Already formatted, with a dash if no amount could be read.
   */
  readonly cost: string
  readonly last: string
}

export interface ModelUsage {
  readonly key: string
  readonly name: string
  readonly use: string
  readonly calls: number | null
  readonly input: number | null
  readonly output: number | null
  readonly cost: string
}

export interface AiUsage {
  readonly calls: number
  readonly cost: string
  readonly people: readonly PersonUsage[]
  /** Null if the service doesn't report usage by model. */
  readonly models: readonly ModelUsage[] | null
}

/** Formats an amount that the service sends as a number or as text, such as "￥1,234.5". */
export function moneyText(value: unknown): string {
  // Removes the currency sign and the commas, so "￥1,234.5" becomes 1234.5 and then ￥1,234.50.
  // Text without digits, such as 免费, leaves nothing here, and num then finds no number either,
  // which gives the dash.
  const digits = str(value)?.replace(/[^\d.-]/g, '')
  return fmtMoney(digits ? Number(digits) : num(value))
}

const callsOf = (raw: Rec) => num(raw.asks) ?? num(raw.calls)
/**
 * Takes the first amount that can be read, preferring cost_text. With no cost_text and a cost of
 * 12, the result is ￥12.00. moneyText reports failure as a dash, not null, hence the comparison.
 */
const costOf = (raw: Rec) =>
  [raw.cost_text, raw.cost].map(moneyText).find((text) => text !== DASH) ?? DASH

/**
 * Distinguishes a person without a company from one whose company isn't in by_company, such as
 * SH09 in the test.
 */
function companyOf(id: string, names: ReadonlyMap<string, string>): string {
  return names.get(id) ?? (id === '' ? '未归属公司' : '未登记公司')
}

const personOf = (raw: Rec, names: ReadonlyMap<string, string>): PersonUsage => {
  const companyId = str(raw.company_id) ?? ''
  return {
    key: str(raw.person_no) ?? '',
    name: nonBlank(raw.name) ?? '姓名缺数',
    companyId,
    company: companyOf(companyId, names),
    calls: callsOf(raw),
    cost: costOf(raw),
    last: shortTime(nonBlank(raw.last_at) ?? nonBlank(raw.last_used_at) ?? nonBlank(raw.last_time)),
  }
}

/**
 * Without a name the model's identifier is shown, and the placeholder appears only if both are
 * missing.
 */
const modelOf = (raw: Rec): ModelUsage => ({
  key: str(raw.model) ?? '',
  name: nonBlank(raw.name) ?? nonBlank(raw.model) ?? '模型名称缺数',
  use: nonBlank(raw.use) ?? nonBlank(raw.usage) ?? '暂时没有这项数据',
  calls: callsOf(raw),
  input: num(raw.prompt_tokens),
  output: num(raw.completion_tokens),
  cost: costOf(raw),
})

export function aiUsageOf(response: unknown): AiUsage | null {
  const raw = obj(response)
  const total = obj(raw?.total)
  const calls = countOrNull(total?.asks)
  // The total and the list of people are required; without them the whole response counts as
  // unreadable. by_company and by_model may be missing.
  if (raw === null || total === null || calls === null || !Array.isArray(raw.by_person)) return null
  const names = new Map(
    validEntries(raw.by_company, obj).flatMap((company) => {
      const name = nonBlank(company.company_name)
      // A company without a name is left out, so its people get the placeholder for an
      // unregistered company, not a blank.
      return name === null ? [] : [[str(company.company_id) ?? '', name] as const]
    }),
  )
  return {
    calls,
    cost: moneyText(total.cost_text),
    people: validEntries(raw.by_person, obj).map((person) => personOf(person, names)),
    models: Array.isArray(raw.by_model) ? validEntries(raw.by_model, obj).map(modelOf) : null,
  }
}
