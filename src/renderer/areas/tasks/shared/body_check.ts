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
