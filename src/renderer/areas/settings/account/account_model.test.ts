/*
 * Runs the account model against a fake service, link opener and passport address, and checks what
 * the user gets: exported rows, the load state and messages. `setUp` keeps the fakes' answers in a
 * mutable `world`, which they read at each call, so a test can change them after the model exists.
 * Logins have to be loaded before they are exported.
 */
import { expect, test } from 'vitest'
import type { ApiResult, LinkAction } from '../../../../shared/records'
import { okResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import { createAccount } from './account_model'

const session = (id: unknown, fields: object = {}) => ({
  id,
  kind_label: 'OA 客户端',
  device_label: `电脑 ${String(id)}`,
  created_at: '2026-03-02T08:30:00+08:00',
  expires_at: '2026-04-01T08:30:00+08:00',
  active: true,
  ...fields,
})

/**
 * Returns `saved`, the exported files, and `recorded`, the messages as 'level: text', next to the
 * model.
 */
function setUp(response: Partial<ApiResult>) {
  const { deps, recorded, saved } = createTestDeps(undefined, '2026-03-10T23:30:00+08:00')
  const world = {
    response: { ...okResponse(), ...response } as ApiResult | Promise<ApiResult>,
    url: 'https://id.lanhe.example/account' as string | null,
    opens: 'browser',
  }
  // The response may be a pending promise, which lets a test decide when a load finishes.
  const model = createAccount({
    api: { get: () => Promise.resolve(world.response) },
    openLink: () =>
      world.opens === 'nothing'
        ? Promise.reject(new Error('no browser'))
        : Promise.resolve({ kind: world.opens } as LinkAction),
    passportUrl: () => world.url,
    ...deps,
  })
  return { world, model, saved, recorded }
}

// Login 5 comes first as the current device although it has expired. Login 2 expires at exactly
// the time given to `createTestDeps` and already counts as 已过期. Login 7 has no dates, so it is
// valid but comes after the dated ones. Login 6 has a text id and is left out without failing the
// list.
test('the exported logins are sorted by state, then newest first', async () => {
  const past = '2026-03-10T23:30:00+08:00'
  const { model, saved, recorded } = setUp({
    data: {
      items: [
        session(1, { active: false }),
        session(2, { expires_at: past, device_label: '' }),
        session(3),
        session(4, { created_at: '2026-03-03T00:00:00+08:00', kind_label: null }),
        session(5, { current: true, expires_at: past }),
        session('6'),
        session(7, { created_at: null, expires_at: null }),
      ],
      note: '7 天没用会退出',
    },
  })
  await model.devices.load()
  model.exportDevices()
  expect(saved).toEqual([
    [
      '登录设备_2026-03-10.csv',
      ['设备', '登录方式', '登录时间', '有效期到', '状态'],
      ['电脑 5', 'OA 客户端', '2026-03-02 08:30', '2026-03-10', '当前设备'],
      ['电脑 4', '登录方式暂时没有', '2026-03-03 00:00', '2026-04-01', '有效'],
      ['电脑 3', 'OA 客户端', '2026-03-02 08:30', '2026-04-01', '有效'],
      ['电脑 7', 'OA 客户端', '暂时没有', '暂时没有', '有效'],
      ['未知设备', 'OA 客户端', '2026-03-02 08:30', '2026-03-10', '已过期'],
      ['电脑 1', 'OA 客户端', '2026-03-02 08:30', '2026-04-01', '已退出'],
    ],
  ])
  expect(recorded).toEqual(['success: 已导出登录设备'])
})

// A single malformed login among good ones is dropped, but a list with no usable login fails as a
// whole. A 404 has its own text.
test.each<[string, Partial<ApiResult>, string]>([
  ['a missing endpoint', { ok: false, status: 404 }, '这项功能还没开通'],
  ['a response without a list', { data: { items: 'none' } }, '登录设备暂时取不到，请刷新重试'],
  [
    'a list of malformed logins',
    { data: { items: [{ id: 'x' }] } },
    '登录设备暂时取不到，请刷新重试',
  ],
])('%s shows the error $2 instead of logins', async (_, response, text) => {
  const { model, saved, recorded } = setUp(response)
  await model.devices.load()
  expect(model.devices.state).toMatchObject({ kind: 'failed', text })
  model.exportDevices()
  // After a failed load the export writes no file and reports an error.
  expect([saved, recorded]).toEqual([[], ['error: 还没有可导出的登录设备']])
})

test('a late response of an earlier load does not replace newer logins', async () => {
  const { world, model } = setUp({ data: { items: [session(2)] } })
  const { response: newer } = world
  // The promise below runs its callback at once, so this placeholder is replaced before the first
  // load starts.
  let respondLate: (now: ApiResult) => void = () => undefined
  world.response = new Promise((resolve) => (respondLate = resolve))
  // Not awaited yet, since this load can't finish until `respondLate` is called.
  const late = model.devices.load()
  world.response = newer
  await model.devices.load()
  respondLate(okResponse({ items: [session(1)] }))
  // Waits until the older load has handled its response; checking earlier would pass even if it
  // overwrote the newer logins.
  await late
  expect(model.devices.state.data?.rows.map(({ id }) => id)).toEqual([2])
})

// Four attempts give three messages, because the first one opens the browser and reports nothing.
// A link that opens as 'blocked' and a rejected call give the same error, while a missing address
// is only a warning.
test('the passport site opens in the browser, and a failure or a missing address is reported', async () => {
  const { world, model, recorded } = setUp({})
  await model.openPassport()
  for (world.opens of ['blocked', 'nothing']) await model.openPassport()
  world.url = null
  await model.openPassport()
  expect(recorded).toEqual([
    'error: 通行证设置暂时打不开，请稍后再试',
    'error: 通行证设置暂时打不开，请稍后再试',
    'warning: 通行证设置地址还没登记，暂时打不开',
  ])
})
