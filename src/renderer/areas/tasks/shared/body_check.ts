import type { Rec } from '../../../../core/tools/readers'

/**
 * What a request carries, or the one thing that is missing or wrong in what a person entered.
 * `Field` are the names that it may blame, which the form has to have.
 */
export type BodyCheck<Field extends string> =
  | { readonly body: Rec; readonly issue: null }
  | { readonly body: null; readonly issue: BodyIssue<Field> }

export interface BodyIssue<Field extends string> {
  /** The input at fault; null where it isn't one. */
  readonly field: Field | null
  readonly message: string
}

export const bodyOf = (body: Rec): BodyCheck<never> => ({ body, issue: null })

export const issueOf = <Field extends string>(
  field: Field | null,
  message: string,
): BodyCheck<Field> => ({ body: null, issue: { field, message } })

/** The same check of a group of fields: `contact` becomes `recall.contact`. */
export function within<Group extends string, Field extends string>(
  group: Group,
  { body, issue }: BodyCheck<Field>,
): BodyCheck<`${Group}.${Field}`> {
  if (issue === null) return bodyOf(body)
  return issueOf(issue.field && (`${group}.${issue.field}` as const), issue.message)
}

/** All of them in one request, or what is wrong first. */
export const joined = <Field extends string>(
  ...checks: readonly BodyCheck<Field>[]
): BodyCheck<Field> =>
  checks.find(({ issue }) => issue) ??
  bodyOf(Object.assign({}, ...checks.map(({ body }) => body)) as Rec)
