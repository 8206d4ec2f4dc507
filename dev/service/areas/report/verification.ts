/*
 * Answers three requests about a week's questions: a person's own list, the comparison across
 * companies, and a submission. Each finds its questions through `questions`, and `answerOf`
 * supplies the answer to each, either submitted or from the sample data. `matched`, `streakOf` and
 * `wire` all build on `answerOf`, so a submission shows in each reply from then on. The only state
 * is the `answers` map, which lives as long as the object that `createVerification` returns.
 */
import { addDays, isoDate, mondayOf } from '../../../../src/core/tools/days'
import { obj, str } from '../../../../src/core/tools/readers'
import { verificationFields } from '../../../../src/renderer/areas/report/verification/verification_records'
import { enteredValues } from '../../../../src/renderer/areas/report/verification/verification_rules'
import type { Call, Viewer } from '../../calls'
import { companyOf, COMPANIES } from '../../data/companies'
import type { Company } from '../../data/companies'
import { colleagueOf } from '../../data/staff'
import type { Colleague } from '../../data/staff'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { dayOf, momentOf, stamp } from '../../time'
import { firstAnswer, placeOf, questionsOf } from './questions'
import type { Question, Values } from './questions'

interface Answer {
  readonly values: Values
  readonly by: Colleague
  readonly at: number
}

/** The company whose data are invalid this week. */
const BROKEN = '远帆'
/**
 * Also guarantees that the count in `streakOf` ends: a week without questions counts as right, so
 * a company without any would otherwise be counted back forever.
 */
const STREAK_MAX = 12

export interface VerificationDeps {
  readonly now: () => number
  /** Called when a company has answered all questions of this week. */
  readonly onComplete: (company: Company) => void
}

/**
 * Weekly questions about each company's figures. Its boss answers them, and head office sees how
 * the answers compare with the service's own figures.
 */
export function createVerification({ now, onComplete }: VerificationDeps) {
  // Submitted answers by question id. An entry is never replaced, since the submit route refuses a
  // question that already has an answer.
  const answers = new Map<number, Answer>()

  // Worked out anew on each call, so that a running service moves on to the next week by itself.
  const latestWeek = () => mondayOf(dayOf(now()))
  const isLatest = (week: string) => week === latestWeek()
  // Weeks are ISO dates, which sort as text in date order. Weeks that haven't begun have no
  // questions.
  const questions = (company: Company, week: string) =>
    week > latestWeek() ? [] : questionsOf(company, week, isLatest(week))

  // A submitted answer takes precedence over the sample one. The sample answer is dated 10:20 on
  // the week's first day, but never later than now: at 09:00 that Monday it is dated 09:00.
  function answerOf(question: Question): Answer | null {
    const values = firstAnswer(question, isLatest(question.week))
    const first = values && {
      values,
      by: colleagueOf('branch_boss', question.company.id),
      at: Math.min(now(), momentOf(question.week, '10:20')),
    }
    return answers.get(question.id) ?? first
  }

  /**
   * Whether the answer matches the service's figures; amounts may differ by one yuan. Null if
   * either is missing.
   */
  function matched(question: Question): boolean | null {
    const entered = answerOf(question)?.values
    const { kind, system } = question
    const fields = verificationFields(kind)
    // `Number(null)` is 0, so without this check a missing figure would match an entered 0. A
    // figure that really is 0 still counts as present.
    if (!entered || fields.some(({ key }) => (system[key] ?? null) === null)) return null
    // With a system amount of 100, an entered 101 matches and 102 doesn't. Counts have to be
    // equal. Text that isn't a number becomes NaN, which fails the comparison.
    return fields.every(
      ({ key, type }) =>
        Math.abs(Number(entered[key]) - Number(system[key])) <= (type === 'money' ? 1 : 0),
    )
  }

  /** The number of weeks in a row, up to last week, in which all answers matched. */
  function streakOf(company: Company) {
    let weeks = 0
    // An unanswered question gives null, which ends the streak just as a wrong answer does.
    const isRight = (week: string) => questions(company, week).every((each) => matched(each))
    // With `weeks` at 0 this looks at last week, 7 days back, and at 1 it looks 14 days back. The
    // current week is left out, since it can still be answered.
    while (weeks < STREAK_MAX && isRight(addDays(latestWeek(), -7 * (weeks + 1)))) weeks += 1
    return weeks
  }

  const mayAnswer = ({ role, company }: Viewer, question: Question) =>
    role === 'branch_boss' && company === question.company.id

  // The form in which the client gets a question. `can_submit` follows the same conditions that
  // the submit route enforces, so change both together.
  function wire(viewer: Viewer, question: Question) {
    const { id, kind, title, instructions, company, shop, from, to, source } = question
    const answer = answerOf(question)
    return {
      id,
      kind,
      title,
      instructions,
      company_id: company.id,
      company_name: company.name,
      shop_name: shop?.name ?? null,
      period: { from, to },
      submitted: answer !== null,
      values: answer?.values ?? null,
      submitted_at: answer && stamp(answer.at),
      can_submit: answer === null && isLatest(question.week) && mayAnswer(viewer, question),
      source_note: source,
    }
  }

  function weekIn({ query }: Call) {
    const week = isoDate(query.get('week_start'))
    // Questions belong to a week by its Monday. 2026-03-02 is accepted, while 2026-03-04 is
    // refused because its Monday is another day.
    if (week === null || mondayOf(week) !== week) throw new Refusal(422, '要给出一周的星期一')
    return week
  }

  const routes: Routes<Call> = {
    'GET /api/plan/data-verification/mine': (call) => {
      const { viewer } = call
      const company = companyOf(viewer.company)
      if (!company || (viewer.role !== 'hq' && viewer.role !== 'branch_boss'))
        throw new Refusal(403, '只有总部和分公司老板可以填写')
      const week = weekIn(call)
      const isBoss = viewer.role === 'branch_boss'
      // Head office gets the number of questions across the companies, but an empty list of items.
      // The streak is that of the viewer's own company in both cases.
      const all = (isBoss ? [company] : COMPANIES).flatMap((each) => questions(each, week))
      return {
        week_start: week,
        due_date: addDays(week, 6),
        streak: streakOf(company),
        total: all.length,
        company_count: isBoss ? 1 : COMPANIES.length,
        items: isBoss ? all.map((question) => wire(viewer, question)) : [],
      }
    },

    /** Checks the account's own role, not the role that it is viewing the client as. */
    'GET /api/plan/data-verification/summary': (call) => {
      if (call.session.person.role !== 'hq') throw new Refusal(403, '只有总部可以看各家的核对结论')
      const week = weekIn(call)
      return {
        companies: COMPANIES.map((company) => ({
          company_id: company.id,
          company_name: company.name,
          streak: streakOf(company),
          invalid: isLatest(week) && company.name === BROKEN,
          items: questions(company, week).map((question) => ({
            ...wire(call.viewer, question),
            system_values: question.system,
            matched: matched(question),
            submitted_by: answerOf(question)?.by.name ?? null,
          })),
        })),
      }
    },

    'POST /api/plan/data-verification/:id/submit': ({ viewer, body }, id = '') => {
      const place = placeOf(Number(id))
      const company = place && questions(place.company, place.week)
      // The id must occur among the questions of its own company and week, so an id from a week
      // that hasn't begun is not found.
      const question = company?.find((each) => each.id === Number(id))
      if (!company || !question) throw notFound()
      if (!mayAnswer(viewer, question)) throw new Refusal(403, '这道题不归你填')
      // Whether the question is still open is checked after the right to answer it, so someone
      // else's question gives 403 even when it has been answered.
      if (answerOf(question) || !isLatest(question.week))
        throw new Refusal(409, '这道题已经交过，或者过了到期日')
      // Numbers become text before the client's rule reads them: 3 turns into '3'. A body without
      // values gives an empty record, which the rule then has to judge.
      const typed = Object.entries(obj(body.values) ?? {}).map(([key, value]) => [
        key,
        str(value) ?? String(value),
      ])
      const values = enteredValues(question.kind, Object.fromEntries(typed))
      if (!values) throw new Refusal(422, '填的数不完整')
      answers.set(question.id, { values, by: viewer.self, at: now() })
      // Must come after the answer is stored, so that it counts too. With five open questions,
      // only the fifth submission calls `onComplete`.
      if (company.every((each) => answerOf(each))) onComplete(question.company)
      return wire(viewer, question)
    },
  }

  return Object.freeze({
    routes,
    /** The number of questions that a company still has to answer this week. */
    open: (company: Company) =>
      questions(company, latestWeek()).filter((each) => !answerOf(each)).length,
  })
}
