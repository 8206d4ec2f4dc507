import type { Rec } from '../../../../core/tools/readers'

/**
 * The body of a request, or the first problem with what the user entered. `Field` lists the form
 * fields that a problem can be about.
 */
export type BodyCheck<Field extends string> =
  | { readonly body: Rec; readonly issue: null }
  | { readonly body: null; readonly issue: BodyIssue<Field> }

export interface BodyIssue<Field extends string> {
  /** The invalid field; null if the problem isn't about a single field. */
  readonly field: Field | null
  readonly message: string
}

export const bodyOf = (body: Rec): BodyCheck<never> => ({ body, issue: null })

export const issueOf = <Field extends string>(
  field: Field | null,
  message: string,
): BodyCheck<Field> => ({ body: null, issue: { field, message } })

/** Adds the name of a field group to the invalid field: `contact` becomes `recall.contact`. */
export function within<Group extends string, Field extends string>(
  group: Group,
  { body, issue }: BodyCheck<Field>,
): BodyCheck<`${Group}.${Field}`> {
  if (issue === null) return bodyOf(body)
  return issueOf(issue.field && (`${group}.${issue.field}` as const), issue.message)
}

/** Merges the bodies into one, or returns the first problem. */
export const joined = <Field extends string>(
  ...checks: readonly BodyCheck<Field>[]
): BodyCheck<Field> =>
  checks.find(({ issue }) => issue) ??
  bodyOf(Object.assign({}, ...checks.map(({ body }) => body)) as Rec)
