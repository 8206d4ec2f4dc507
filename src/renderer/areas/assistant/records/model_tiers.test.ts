/*
 * Checks how uneven service data is read: model tiers through `parseTiers`, the opening suggestion
 * through `tipOf`, and streamed events through `parseAiEvent`.
 */
import { expect, test } from 'vitest'
import { parseAiEvent } from '../../../../core/ai_events'
import { tipOf } from './ai_v2_api'
import { FALLBACK_TIERS, parseTiers } from './model_tiers'

test('model tiers are read with their models, and a malformed response gives the built-in tiers', () => {
  // The blank name is replaced by the ID, and the entry with a blank ID is dropped.
  const models = [{ id: 'm1', name: ' ' }, { id: ' ' }, { id: 'm2', name: '小模型' }]
  // `available: 0` still reads as true, because only a literal `false` turns a tier off.
  const pro = { tier: 'pro', label: '', available: 0, supports_image: true, models }
  expect(parseTiers({ tiers: [{ ...pro, default_model: 'm2' }, { tier: 'max' }] })).toEqual({
    defaultTier: 'eco',
    tiers: [
      {
        tier: 'pro',
        label: '顶级模型',
        available: true,
        supportsImage: true,
        models: [
          { id: 'm1', name: 'm1' },
          { id: 'm2', name: '小模型' },
        ],
        defaultModel: 'm2',
      },
    ],
    loaded: true,
  })
  // `toBe` demands the shared fallback object itself, so `default_tier: 'pro'` is ignored when no
  // tier is valid.
  expect(parseTiers({ tiers: [null], default_tier: 'pro' })).toBe(FALLBACK_TIERS)
  expect(FALLBACK_TIERS.tiers).toMatchObject([
    { tier: 'pro', supportsImage: true, defaultModel: null },
    { tier: 'eco', supportsImage: false, models: [] },
  ])
})

test.each([
  ['the first two lines of a longer text', { text: ' 甲 \n\n乙\n丙' }, '甲\n乙'],
  ['a response that is a plain string', '甲', '甲'],
  [
    'a default text if the response is blank',
    { text: ' ' },
    '先问一句今天最要紧的事，或者点下面的常用分析。',
  ],
])('the suggestion for the first question is %s', (_, response, tip) => {
  expect(tipOf(response)).toBe(tip)
})

test('an event of the first API version is accepted only if its name is known', () => {
  // The number in `data` is no obstacle, but an event wrapped in an array is rejected.
  const event = { requestId: 'a', event: 'citations', data: 7 }
  expect([event, { ...event, event: 'step' }, [event]].map(parseAiEvent)).toEqual([
    event,
    null,
    null,
  ])
})
