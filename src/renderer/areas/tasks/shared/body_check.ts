import type { Rec } from '../../../../core/tools/readers'

/** What a request carries, or the one thing that is missing or wrong in what a person entered. */
export type BodyCheck =
  { readonly body: Rec; readonly issue: null } | { readonly body: null; readonly issue: BodyIssue }

export interface BodyIssue {
  /** The input at fault. */
  readonly field: string
  readonly message: string
}

export const bodyOf = (body: Rec): BodyCheck => ({ body, issue: null })

export const issueOf = (field: string, message: string): BodyCheck => ({
  body: null,
  issue: { field, message },
})

/** The same check of a group of fields: `contact` becomes `recall.contact`. */
export const within = (group: string, check: BodyCheck): BodyCheck =>
  check.issue ? issueOf(`${group}.${check.issue.field}`, check.issue.message) : check

/** All of them in one request, or what is wrong first. */
export const joined = (...checks: readonly BodyCheck[]): BodyCheck =>
  checks.find(({ issue }) => issue) ??
  bodyOf(Object.assign({}, ...checks.map(({ body }) => body)) as Rec)
