/*
 * Collects opinions on lists in memory, and returns them as a summary or a CSV table. A posted
 * opinion takes its company and category from the list that it refers to. Both ways of reading go
 * through `visible`, so they follow the same rule on who sees what.
 */
import { nonBlank, str } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { csvReply } from '../../csv'
import type { Company } from '../../data/companies'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { stamp } from '../../time'
import { supervises } from '../tasks/rights'
import type { ThemeStore } from './theme_store'

const CHOICES = ['keep', 'drop', 'suggest'] as const
const NAMES = { keep: '要', drop: '不要', suggest: '建议' }
const SUGGESTIONS_MAX = 20

interface Opinion {
  readonly id: number
  readonly company: Company
  readonly category: string
  readonly scope: 'row' | 'category'
  readonly choice: (typeof CHOICES)[number]
  readonly reason: string
  readonly person: string
  readonly at: number
}

/** Feedback on whether people want to keep a kind of list, or a row of it. */
export function createOpinionRoutes(now: () => number, themes: ThemeStore): Routes<Call> {
  const opinions: Opinion[] = []

  // Supervisors see the opinions on companies whose lists they can see; others see just their own
  // among these, matched by name. The set compares company objects by identity, so an equal copy
  // wouldn't match.
  function visible({ viewer }: Call) {
    const companies = new Set(themes.visible(viewer).map(({ company }) => company))
    return opinions.filter(
      ({ company, person }) =>
        companies.has(company) && (supervises(viewer) || person === viewer.self.name),
    )
  }

  // `suggest` counts all the suggestions, but the texts stop at the limit: 25 suggestions give a
  // count of 25 and the 20 newest texts.
  function summaryOf(rows: readonly Opinion[], { company, category }: Opinion) {
    const own = rows.filter((each) => each.company === company && each.category === category)
    const having = (choice: string) => own.filter((each) => each.choice === choice)
    return {
      category,
      company_id: company.id,
      company_name: company.name,
      keep: having('keep').length,
      drop: having('drop').length,
      suggest: having('suggest').length,
      suggestions: having('suggest')
        .slice(0, SUGGESTIONS_MAX)
        .map(({ id, reason, scope, person, at }) => ({
          id,
          reason,
          scope,
          person_name: person,
          created_at: stamp(at),
        })),
    }
  }

  return {
    'POST /api/plan/todo-workbench/reminder-feedback': ({ viewer, session, body }) => {
      const list = themes.find(viewer, String(body.theme_list_id))
      const choice = CHOICES.find((each) => each === body.choice)
      const reason = nonBlank(body.reason)?.trim() ?? ''
      // A reason is required for a suggestion and optional for the other choices, where it may
      // stay empty.
      if (!choice || (choice === 'suggest' && !reason)) throw new Refusal(422, '请写一句建议')
      const opinion: Opinion = {
        id: opinions.length + 1,
        company: list.company,
        category: list.theme.key,
        scope: str(body.scope) === 'row' ? 'row' : 'category',
        choice,
        reason,
        person: session.person.name,
        at: now(),
      }
      // Newest first, which the summary's cut and the order of the export rely on.
      opinions.unshift(opinion)
      return { id: opinion.id, created_at: stamp(opinion.at) }
    },

    'GET /api/plan/todo-workbench/reminder-feedback/summary': (call) => {
      const rows = visible(call)
      // Keeps the first row of each pair of company and category, so a pair gets one summary. Rows
      // A, B, A leave A and B, ordered by their latest opinion.
      const first = rows.filter(
        (row, at) =>
          at ===
          rows.findIndex(
            ({ company, category }) => company === row.company && category === row.category,
          ),
      )
      return { items: first.map((row) => summaryOf(rows, row)) }
    },

    'GET /api/plan/todo-workbench/reminder-feedback/export': (call) =>
      csvReply([
        ['公司', '类别', '选择', '建议', '谁', '时间'],
        ...visible(call).map((row) => [
          row.company.name,
          row.category,
          NAMES[row.choice],
          row.reason,
          row.person,
          stamp(row.at),
        ]),
      ]),
  }
}
