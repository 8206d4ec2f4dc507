/** What people have to tell about their work; the client's own rules say whether it is enough. */
import { kept, str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import { text } from '../../../../src/core/tools/shapes'
import { clearanceBody } from '../../../../src/renderer/areas/tasks/action/bodies/clearance'
import {
  isLightRecall,
  recallBody,
} from '../../../../src/renderer/areas/tasks/action/bodies/recall'
import {
  outcomeBody,
  reasonBody,
  reportBody,
} from '../../../../src/renderer/areas/tasks/action/bodies/task_bodies'
import type { BodyCheck } from '../../../../src/renderer/areas/tasks/shared/body_check'
import { Refusal } from '../../router'
import type { Asks } from './todo'

/** Refuses with what is missing; answers what is kept of a body that is whole. */
export function checked({ body, issue }: BodyCheck<string>): Rec {
  if (issue) throw new Refusal(422, issue.message)
  return body
}

const recallOf = (body: Rec, today: string, trigger: unknown) =>
  recallBody(
    {
      contact: text(body.recall_contact),
      reason: text(body.recall_reason),
      reason_note: text(body.recall_reason_note),
      actions: kept(body.recall_actions, str),
      response: text(body.recall_response),
      next_date: text(body.recall_next_date),
    },
    today,
    isLightRecall([trigger]),
  )

const clearanceOf = (body: Rec) =>
  clearanceBody({
    clear_action: text(body.clear_action),
    clear_reason: text(body.clear_reason),
    execute_date: text(body.execute_date),
    execute_method: text(body.execute_method),
    seasonal: body.seasonal === true,
    peak_months: text(body.peak_months),
  })

/** Whoever handles a customer or stock tells what came of it; a note alone is not enough. */
export function checkAsked({ recall, outcome, clearance }: Asks, body: Rec, today: string) {
  if (recall) checked(recallOf(body, today, recall))
  else if (outcome)
    checked(
      outcomeBody({
        outcome_code: text(body.outcome_code),
        outcome_note: text(body.outcome_note),
        promise_date: text(body.promise_date),
      }),
    )
  if (clearance && body.partial !== true) checked(clearanceOf(body))
}

export const checkReport = (body: Rec, today: string) =>
  checked(
    reportBody(
      {
        note: text(body.note),
        evidence: text(body.evidence),
        acted_on: text(body.acted_on),
        partial: body.partial === true,
      },
      today,
    ),
  )

export const checkReason = (kind: 'block' | 'drop', body: Rec) =>
  checked(reasonBody(kind, text(body.reason_code), text(body.reason)))
