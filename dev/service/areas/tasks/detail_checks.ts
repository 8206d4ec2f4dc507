/** Checks what people report about their work, using the client's own rules. */
import { validEntries, str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import { text } from '../../../../src/core/tools/shapes'
import {
  clearanceBody,
  emptyClearance,
} from '../../../../src/renderer/areas/tasks/action/bodies/clearance'
import {
  isLightRecall,
  recallBody,
} from '../../../../src/renderer/areas/tasks/action/bodies/recall'
import {
  emptyOutcome,
  emptyReport,
  outcomeBody,
  reasonBody,
  reportBody,
} from '../../../../src/renderer/areas/tasks/action/bodies/task_bodies'
import type { BodyCheck } from '../../../../src/renderer/areas/tasks/shared/body_check'
import { Refusal } from '../../router'
import type { Asks } from './todo'

/** Returns the body if it is complete. Otherwise refuses the request and names what is missing. */
export function bodyOrRefusal({ body, issue }: BodyCheck<string>): Rec {
  if (issue) throw new Refusal(422, issue.message)
  return body
}

/**
 * Fills a form with the values of a request. Numbers become text where the form has a text field.
 * Missing values and those of a wrong type keep their default.
 */
const filledIn = <Form extends Rec>(empty: Form, body: Rec) =>
  Object.fromEntries(
    Object.entries(empty).map(([field, start]) => {
      const sent = body[field]
      const value = typeof start === 'string' && typeof sent === 'number' ? String(sent) : sent
      return [field, typeof value === typeof start ? value : start]
    }),
  ) as Form

const recallOf = (body: Rec, today: string, trigger: unknown) =>
  recallBody(
    {
      contact: text(body.recall_contact),
      reason: text(body.recall_reason),
      reason_note: text(body.recall_reason_note),
      actions: validEntries(body.recall_actions, str),
      response: text(body.recall_response),
      next_date: text(body.recall_next_date),
    },
    today,
    isLightRecall([trigger]),
  )

/**
 * Refuses a request that lacks the details listed in `Asks`. Reports on a part of the work need no
 * clearance record.
 */
export function checkDetails({ recall, outcome, clearance }: Asks, body: Rec, today: string) {
  if (recall) bodyOrRefusal(recallOf(body, today, recall))
  else if (outcome) bodyOrRefusal(outcomeBody(filledIn(emptyOutcome(), body)))
  if (clearance && body.partial !== true)
    bodyOrRefusal(clearanceBody(filledIn(emptyClearance(), body)))
}

export const checkReport = (body: Rec, today: string) =>
  bodyOrRefusal(reportBody(filledIn(emptyReport(), body), today))

export const checkReason = (kind: 'block' | 'drop', body: Rec) =>
  bodyOrRefusal(reasonBody(kind, text(body.reason_code), text(body.reason)))
