/*
 * Runs the service's weekly figure questions and its stopped-source tasks end to end. Requests go
 * through `openService`, and the client's own parsers and conclusions read the replies, so both
 * sides must agree on the format. The first test depends on its order, because submitting answers
 * changes what later requests return.
 */
import { expect, test } from 'vitest'
import {
  companyRows,
  standingOf,
} from '../../../../src/renderer/areas/report/verification/conclusions'
import {
  parseVerificationMine,
  parseVerificationSummary,
} from '../../../../src/renderer/areas/report/verification/verification_records'
import { openService } from '../../testing'

const BASE = '/api/plan/data-verification'
const WEEK = '?week_start=2026-03-02'

test('a boss answers each question once, and head office sees which companies have wrong answers', () => {
  const { as } = openService()
  const [boss, hq] = [as('boss'), as('hq')]
  const mine = () => parseVerificationMine(boss(`GET ${BASE}/mine${WEEK}`))
  const results = () => {
    const summary = parseVerificationSummary(hq(`GET ${BASE}/summary${WEEK}`))
    return summary && [companyRows(summary).map(({ result }) => result), standingOf(summary).kind]
  }
  expect(results()).toEqual([
    ['全对上', '5 项待填写', '2 项对不上', '1 项待补系统数', '缺数'],
    'bad',
  ])

  const unread = () => boss('GET /api/hub/inbox?unread_only=true').unread_count as number
  const before = unread()
  // If the reply can't be parsed, this loop runs zero times, and the check of `submitted` after it
  // fails.
  for (const { id, kind } of mine()?.items ?? []) {
    const values = kind === 'pending_shipment' ? { count: 3 } : { count: 3, amount: '12.50' }
    const path = `POST ${BASE}/${String(id)}/submit`
    // The refused attempts must leave the question open, or the valid one after them would get 409
    // too.
    expect(boss(path, { values: {} })).toBe(422)
    expect(hq(path, { values })).toBe(403)
    expect(boss(path, { values })).toMatchObject({ submitted: true, can_submit: false })
    expect(boss(path, { values })).toBe(409)
  }
  expect(mine()?.items.every(({ submitted }) => submitted)).toBe(true)
  expect(results()?.[0]?.[1]).toBe('5 项对不上')
  // The count falls by one for the whole set of questions, not by one for each answer.
  expect(unread()).toBe(before - 1)
  expect(as('operator')(`GET ${BASE}/mine${WEEK}`)).toBe(403)
  expect(boss(`GET ${BASE}/summary${WEEK}`)).toBe(403)
})

test('data sources that stopped appear as tasks of the people in charge', () => {
  const { as } = openService()
  const tasksOf = (person: string, scope: string) =>
    as(person)(`GET /api/plan/todo?scope=${scope}&module=缺数提醒`).total as number
  expect(tasksOf('hq', 'all')).toBeGreaterThan(tasksOf('operator', 'mine'))
  expect(tasksOf('operator', 'mine')).toBeGreaterThan(0)
})
