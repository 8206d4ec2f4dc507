/*
 * Checks the parsers for questions to the two versions of the assistant. Both take unknown input
 * and return either the question as read or null. The tests start from a valid question and spoil
 * one field at a time, so a refusal can be put down to that field.
 */
import { expect, test } from 'vitest'
import { parseAiV2AskInput } from './ai_question'
import { parseAiAskInput } from './ai_v1_question'

const NO_CONTEXT = {
  company: null,
  object: null,
  date: null,
  objectType: null,
  objectKey: null,
  evidenceId: null,
}
const QUESTION = {
  requestId: '5f0c1b1e-90ab-4c55-8a41-2f0d6f0f3c11',
  conversationId: null,
  text: ' 昨天利润为什么掉了 ',
  tier: 'eco',
  companies: null,
}
/**
 * A key given here overrides the valid one, even with undefined, which is how a missing field is
 * imitated.
 */
const parseWith = (more: object) => parseAiV2AskInput({ ...QUESTION, ...more })

test('a valid question is read with its text unchanged, and missing fields become null', () => {
  expect(parseAiV2AskInput(QUESTION)).toEqual({
    ...QUESTION,
    expert: null,
    context: null,
    taskId: null,
    evidence: null,
  })
  // The text keeps its outer spaces while `evidence` loses them; the unknown context key is
  // dropped and the absent ones are filled with null.
  const more = { conversationId: 8, companies: ['suyan'], expert: 'kehu', taskId: 3 }
  expect(
    parseWith({ ...more, evidence: ' 依据 ', context: { object: '店铺：A店', unknown: 1 } }),
  ).toEqual({
    ...QUESTION,
    ...more,
    evidence: '依据',
    context: { ...NO_CONTEXT, object: '店铺：A店' },
  })
})

// Rows without undefined belong to optional fields. 'constructor' is a name that every plain
// object inherits, so it must not pass as a known expert. A context with nothing but nulls is
// refused, and so is 30 February, although it has the form of a date.
test.each<[field: string, ...faults: unknown[]]>([
  ['requestId', undefined, 'short', 'x'.repeat(65), 'under_score', 12345678],
  ['conversationId', undefined, 0, 1.5, '8'],
  ['text', undefined, ' \n', '长'.repeat(20_001)],
  ['tier', undefined, null, 'max'],
  ['companies', undefined, 'suyan', ['SH01'], [''], Array(11).fill('suyan')],
  ['expert', 'constructor', ''],
  ['taskId', 0, '3'],
  ['evidence', ' ', 'x'.repeat(1001)],
  [
    'context',
    [],
    'shop',
    NO_CONTEXT,
    { company: 'SH01' },
    { date: '2026-02-30' },
    { objectType: 'man' },
  ],
  ['context', { object: 'x'.repeat(201) }, { objectKey: ' ' }, { evidenceId: 'x'.repeat(81) }],
])('a question is refused if its field %s is invalid', (field, ...faults) => {
  for (const fault of faults)
    expect(parseWith({ [field]: fault }), JSON.stringify(fault)).toBeNull()
})

test('a question to version 1 of the assistant with a missing or invalid field is refused', () => {
  const question = {
    requestId: 'request-1',
    conversationId: null,
    content: '',
    templateId: 4,
    shopCode: null,
    blocks: null,
    window: '30d',
    mode: 'results',
    modelTier: 'eco',
    model: 'model-1',
    company: null,
    todoId: null,
  }
  expect(parseAiAskInput(question)).toEqual(question)
  // Here null doesn't excuse leaving a field out: `shopCode: null` is accepted, `shopCode:
  // undefined` is not.
  for (const field of Object.keys(question))
    expect(parseAiAskInput({ ...question, [field]: undefined }), field).toBeNull()
  for (const fault of [
    { window: '60d' },
    { window: { from: '2026-03-01' } },
    { shopCode: '' },
    { blocks: ['Sales'] },
    { model: 'a b' },
    { mode: 'both' },
  ])
    expect(parseAiAskInput({ ...question, ...fault }), JSON.stringify(fault)).toBeNull()
})
