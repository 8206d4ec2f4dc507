import { beforeEach, expect, test, vi } from 'vitest'
import type { Me } from '../../../../shared/records'
import { okResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import type { SiteOpening } from '../../../routes/external_sites/sites'
import { intentsText, parseIntents, parseProducts, productsText } from './selection_data'
import { createSelection } from './selection_model'

const stored = new Map<string, string>()
const KEY = 'mv_oa_v5_external_recent_P1'

beforeEach(() => {
  stored.clear()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
  })
})

function create(me: Me | null = personOf('operator'), result: SiteOpening = 'ok') {
  const nothing = () => Promise.resolve(okResponse({ state: 'ok', items: [] }))
  return createSelection({
    ...createTestDeps(me).deps,
    requests: { products: nothing, intents: nothing },
    entryUrl: (site) => (site === 'ai' ? 'https://ai.example' : null),
    openSite: () => Promise.resolve(result),
  })
}

const row = (at: number, more = {}) => ({
  key: 'xuanpin',
  entry: '选品中心',
  at,
  result: 'ok',
  ...more,
})

test('the last 8 openings of sites are stored for each person, even failed ones', async () => {
  const old = Array.from({ length: 9 }, (_, at) => row(at))
  stored.set(KEY, JSON.stringify([{ ...row(0), result: 'good' }, 'x', ...old]))
  const model = create(personOf('operator'), 'failed')
  expect(model.state.recent).toHaveLength(8)
  await model.open()
  expect(model.state.recent.map(({ result }) => result)).toEqual(['failed', ...Array(7).fill('ok')])
  expect(create().state.recent).toEqual(model.state.recent)
  expect(create(personOf('operator', { person_no: 'P2' })).state.recent).toEqual([])
})

test.each(['{', '{}'])('an unreadable list of openings (%s) is reported as lost', async (text) => {
  stored.set(KEY, text)
  const model = create()
  expect(model.state.isRecentLost).toBe(true)
  await model.open()
  expect([model.state.isRecentLost, model.state.recent.length]).toEqual([false, 1])
})

test('only sites with an address are recorded, and administrators can’t open 选品中心', async () => {
  const model = create(personOf('operator'), 'unknown')
  await model.open()
  expect(model.state.recent).toEqual([])
  expect([model.state.disabledReason, model.disabledReasonOf('passport')]).toEqual([
    null,
    '通行证设置地址还没登记，暂时打不开',
  ])
  expect(create(personOf('platform_admin')).state.disabledReason).toContain(
    '平台管理员没有这个入口',
  )
  const viewing = { viewing_as: true, view_role: 'operator' }
  expect(create(personOf('platform_admin', viewing)).state.disabledReason).toBeNull()
})

test('products and intents (选品意向) without an id or with invalid fields are not counted', () => {
  const products = parseProducts({
    state: 'ok',
    items: [{ id: 1, name: '杯' }, { id: 2, name: '盘' }, { id: 0, name: '碗' }, { id: 3 }],
  })
  expect(products && productsText(products)).toBe('商品资料：读取到 2 个商品（最多 2 个）')
  const intent = { id: 1, product_id: 5, product_name: '杯', intent: 'want' }
  const intents = parseIntents({
    state: 'partial',
    items: [
      { ...intent, receipt: {} },
      { ...intent, id: 1.5, receipt_id: 'r1', receipt: null },
      { ...intent, id: null },
      { ...intent, intent: 'maybe' },
    ],
  })
  expect(intents && intentsText(intents)).toBe(
    '最近读取到 2 条意向，其中 1 条带回执；部分公司回执暂时缺数',
  )
  expect(parseIntents({ state: 'stale', items: [] })).toBeNull()
})
