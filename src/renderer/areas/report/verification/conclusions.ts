/** The results of a week's data verification (数据核验), by company and for the whole group. */
import { DASH } from '../../../../core/tools/numbers'
import type { Tone } from '../../../kit/status_texts'
import { verificationFields } from './verification_records'
import type {
  Cell,
  VerificationCompany,
  VerificationSummary,
  VerificationSummaryItem,
} from './verification_records'
import { verificationNumber, verificationPeriod, verificationResult } from './verification_rules'
import type { VerificationResult } from './verification_rules'

/** Counts the questions: all, answered, matching and not matching. */
export function tallyOf(items: readonly VerificationSummaryItem[]) {
  // `ok` and `bad` needn't add up to `total`, as a question can have another result. With 5
  // questions, all answered, 3 matching and 1 not, one still waits for the system's figure.
  const results = items.map(verificationResult)
  const having = (wanted: VerificationResult) => results.filter((each) => each === wanted).length
  return {
    total: items.length,
    filled: items.filter(({ submitted }) => submitted).length,
    ok: having('对得上'),
    bad: having('对不上'),
  }
}
export type Tally = ReturnType<typeof tallyOf>

export interface CompanyRow extends Tally {
  readonly key: string
  readonly company: VerificationCompany
  readonly who: string
  readonly result: string
}

/** A company without questions counts as 全对上, unless its data are missing. */
function companyResult(invalid: boolean, { total, filled, ok, bad }: Tally): string {
  if (invalid) return '缺数'
  // Open questions come before mismatches here, unlike in `standingOf`: with 5 questions, 4
  // answered and 1 of them wrong, the company shows 1 项待填写.
  if (filled < total) return `${total - filled} 项待填写`
  if (bad > 0) return `${bad} 项对不上`
  return ok < total ? `${total - ok} 项待补系统数` : '全对上'
}

/**
 * Takes the first question that names a person; if several people answered, the others aren't
 * shown.
 */
const companyWho = ({ items }: VerificationCompany) =>
  items.find(({ submittedBy }) => submittedBy)?.submittedBy ?? '还没人填写'

export const companyRows = ({ companies }: VerificationSummary): CompanyRow[] =>
  companies.map((company) => {
    const tally = tallyOf(company.items)
    return {
      ...tally,
      key: company.companyId,
      company,
      who: companyWho(company),
      result: companyResult(company.invalid, tally),
    }
  })

/** The state of the whole group: the first of these kinds that applies, with its count. */
export interface Standing {
  readonly kind: 'bad' | 'unfilled' | 'unknown' | 'invalid' | 'none' | 'right'
  readonly count: number
}

export function standingOf({ companies }: VerificationSummary): Standing {
  // Pools the questions of all companies, so a single mismatch in one company outranks any number
  // of unanswered questions in the others.
  const { total, filled, ok, bad } = tallyOf(companies.flatMap(({ items }) => items))
  // Counts companies, whereas the other counts are of questions.
  const invalid = companies.filter((company) => company.invalid).length
  if (bad > 0) return { kind: 'bad', count: bad }
  if (filled < total) return { kind: 'unfilled', count: total - filled }
  if (ok < total) return { kind: 'unknown', count: total - ok }
  // Has to precede the check for no questions: otherwise a group without questions but with
  // missing data would be reported as 还没有核对结论.
  if (invalid > 0) return { kind: 'invalid', count: invalid }
  return total === 0 ? { kind: 'none', count: 0 } : { kind: 'right', count: total }
}

/**
 * Needs a text for each kind, so adding a kind to `Standing` fails type checking until both
 * wordings cover it.
 */
type Wording = Readonly<Record<Standing['kind'], (count: number) => string>>

const STANDINGS: Wording = {
  bad: (count) => `有 ${count} 项对不上`,
  unfilled: (count) => `还有 ${count} 项没填`,
  unknown: (count) => `有 ${count} 项待补系统数`,
  invalid: (count) => `有 ${count} 家缺数`,
  none: () => '还没有核对结论',
  right: () => '都对上了',
}
const TONES: Readonly<Record<Standing['kind'], Tone>> = {
  bad: 'danger',
  unfilled: 'warning',
  unknown: 'warning',
  invalid: 'warning',
  none: 'default',
  right: 'success',
}
export const standingTag = ({ kind, count }: Standing) => ({
  label: STANDINGS[kind](count),
  tone: TONES[kind],
})

const IN_SENTENCE: Wording = {
  bad: (count) => `有 ${count} 道和系统数对不上`,
  unfilled: (count) => `各家还有 ${count} 道待填写`,
  unknown: (count) => `有 ${count} 道待补系统数`,
  invalid: (count) => `有 ${count} 家缺数`,
  none: () => '还没有核对结论',
  right: () => '都和系统数对上了',
}
export const standingText = ({ kind, count }: Standing) => IN_SENTENCE[kind](count)

/**
 * One figure of one question: a question with two fields gives two rows. The figures are already
 * formatted as text.
 */
export interface DetailRow {
  readonly key: string
  readonly name: string
  readonly entered: string
  readonly system: string
  readonly difference: string
  /**
   * Whether the figures differ and the service reports the question as a mismatch: it tolerates
   * small differences.
   */
  readonly differs: boolean
  readonly note: string
}

/**
 * Rounding to whole cents before subtracting avoids floating-point remainders: 1.15 * 100 is
 * 114.99999999999999, which becomes 115. Callers must rule out null first, as `Number(null)` would
 * be 0.
 */
const cents = (cell: Cell) => Math.round(Number(cell) * 100)

/** Compares a company's figures with those of the service. */
export const detailRows = ({ items }: VerificationCompany): DetailRow[] =>
  items.flatMap((item) =>
    verificationFields(item.kind).map(({ key, label, type }) => {
      // A question without an answer has no values, so each of its fields becomes null.
      const entered = item.values?.[key] ?? null
      const system = item.systemValues[key] ?? null
      // Null means that a figure is missing and is shown as a dash, while 0 means that both are
      // equal. If 12.50 was entered and the system has 12.30, this is 1250 - 1230 = 20, shown as
      // 0.2 in the field's format. A positive difference means that the entered figure is higher.
      const apart = entered === null || system === null ? null : cents(entered) - cents(system)
      // `differs` is false for null and 0 alike, so in a mismatching question only the fields that
      // are apart are marked.
      return {
        key: `${item.id} ${key}`,
        name: `${item.title} · ${label}`,
        entered: verificationNumber(entered, type),
        system: verificationNumber(system, type),
        difference: apart === null ? DASH : verificationNumber(apart / 100, type),
        differs: Boolean(apart) && verificationResult(item) === '对不上',
        note: [verificationPeriod(item), item.sourceNote].filter(Boolean).join(' · '),
      }
    }),
  )
