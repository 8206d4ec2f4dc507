/*
 * Checks what the upload screen tells the user, from single texts up to the whole screen model.
 * The first tests pass file states, failure reasons and permissions straight to the text
 * functions. The later ones send raw service fields through `overviewOf` and check the counts, the
 * returned files and, with `openScreen`, the sentences and exports of the model. Times and names
 * are fixed, so whole sentences can be compared.
 */
import { expect, test } from 'vitest'
import { createLoad } from '../../../base/model_kit/load'
import { loaded } from '../../../base/model_kit/load_result'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import type { OrderStatus } from '../../../routes/order_status'
import type { OrderFile, OrderFileState } from './order_file'
import { createOrderUpload } from './order_upload_model'
import { overviewOf } from './overview'
import type { OrderOverview } from './overview'
import { countSegments, returnedFiles } from './segments'
import type { UploadStore } from './upload_store'
import { adviceOf, batchToast, denialOf, progressOf } from './upload_texts'

/**
 * The key of each file is its position in the list, and none is marked as left from an earlier
 * upload.
 */
const filesOf = (...states: OrderFileState[]): OrderFile[] =>
  states.map((state, key) => ({
    key,
    name: '',
    size: 1,
    state,
    text: '',
    hint: null,
    isOld: false,
  }))

// Two of three files finished is 66.7 percent, shown as 67. The second row shows 62 rather than
// 33, so a file under way counts in part. The toast takes the most serious result, and there is
// none while nothing has finished.
test.each<[OrderFileState[], string, number, string | undefined]>([
  [['done', 'dup', 'waiting'], '已处理 2 / 3 个：成功 1、已传过 1，还有 1 个在传', 67, 'warning'],
  [['done', 'uploading', 'waiting'], '已处理 1 / 3 个：成功 1，还有 2 个在传', 62, 'success'],
  [['encrypting', 'waiting'], '已处理 0 / 2 个，还有 2 个在传', 28, undefined],
  [['done', 'failed', 'invalid'], '已处理 3 / 3 个：成功 1、失败 1、不能上传 1', 100, 'error'],
])(
  'files in the states %j show "%s", a progress of %i percent and a toast of the kind %s',
  (states, text, percent, kind) => {
    expect(progressOf(filesOf(...states))).toMatchObject({ text, percent })
    expect(batchToast(filesOf(...states))?.kind).toBe(kind)
  },
)

// If the old file counted, one of two would be finished and the progress would be 50 percent
// instead of 0.
test('files that failed in an earlier upload do not count towards the progress', () => {
  const [old, now] = filesOf('failed', 'waiting') as [OrderFile, OrderFile]
  expect(progressOf([now, { ...old, isOld: true }])).toMatchObject({ percent: 0, left: 1 })
})

// The action is derived from the wording of the reason, so a changed text can change the button.
// Single words don't decide it: '请不要重试' contains 重试 but offers nothing, and only one of the two
// texts with 请重新选择 offers 'choose'.
test.each([
  ['文件在上传前被改动了，请重新选择', 'choose'],
  ['读不到这个文件，请重新选择', 'retry'],
  ['上一个文件还在上传，请等它结束', 'retry'],
  ['上传证书与客户端不一致，请联系管理员', null],
  ['请稍后再试，还不行联系管理员', 'retry'],
  ['没有给本分公司分配店铺，请联系管理员', null],
  ['请不要重试', null],
  ['加密失败，请重试', 'retry'],
])('a file that failed with "%s" offers the action %s', (reason, offers) => {
  expect(adviceOf(reason).offers).toBe(offers)
})

// The rows also fix the order of the checks: a client that can't encrypt is reported even if the
// permission is there, and a missing permission comes before 暂未开放 when the reason contains both.
test.each<[string, boolean, OrderStatus | null, string | undefined]>([
  [
    'a client that cannot encrypt files is too old',
    false,
    { allowed: true, reason: null },
    '当前版本的客户端还不能直接上传订单',
  ],
  ['a permission that failed to load is unknown', true, null, '暂时查不到你的订单上传权限'],
  ['a user with the permission gets no notice', true, { allowed: true, reason: null }, undefined],
  [
    'a denial without a reason counts as a missing permission',
    true,
    { allowed: false, reason: null },
    '你还没有订单上传权限',
  ],
  [
    'a missing permission is named before the reason 暂未开放',
    true,
    { allowed: false, reason: '没有订单上传权限，暂未开放' },
    '你还没有订单上传权限',
  ],
  [
    'the reason 暂未开放 is named',
    true,
    { allowed: false, reason: '订单上传暂未开放，请联系管理员' },
    '订单上传暂未开放',
  ],
  [
    'an unknown reason gets a general title',
    true,
    { allowed: false, reason: '系统维护' },
    '暂时不能使用订单上传',
  ],
])('notice about the permission to upload orders: %s', (_, canSeal, status, title) => {
  expect(denialOf(canSeal, status)?.title).toBe(title)
})

/**
 * Going through `overviewOf` means that the tests below depend on its reading of the raw fields as
 * well. The cast holds only as long as these fields are accepted.
 */
const overview = (more: object) =>
  overviewOf({ max_mb: 20, key_id: '0'.repeat(16), ...more }) as OrderOverview

// 'pending' and 'imported' count as sent, 'none' and 'partial' as open, which makes 2 of 4, or 50
// percent. Only the first task is overdue, because the other two marked ones have been sent.
test('order segments that have been uploaded are counted neither as open nor as overdue', () => {
  const tasks = [
    { upload: 'none', overdue: true },
    { upload: 'partial' },
    { upload: 'pending', overdue: 1 },
    { upload: 'imported', overdue: '1' },
  ]
  expect(countSegments(overview({ tasks }).segments)).toEqual({
    total: 4,
    sent: 2,
    todo: 2,
    overdue: 1,
    percent: 50,
  })
})

test('a returned file is listed until a newer one with its name has been uploaded', () => {
  const file = (file_name: string, uploaded_at: string, status: string, batch_no = '1') => ({
    file_name,
    uploaded_at,
    status,
    batch_no,
  })
  // The upload on 03-02 settles 'a', but 'b' failed after its import and stays. 'c' was rejected
  // without a time, which counts as older than its import. The two nameless entries share batch 7
  // and are listed once.
  const history = [
    file('a', '2026-03-01', 'rejected'),
    file('a', '2026-03-02', 'uploaded'),
    file('b', '2026-03-02', 'failed'),
    file('b', '2026-03-01', 'imported'),
    file('c', '', 'rejected'),
    file('c', '2026-03-01', 'imported'),
    file('', '2026-03-01', 'rejected', '7'),
    file('', '2026-03-01', 'rejected', '7'),
  ]
  const left = returnedFiles(overview({ history }).history)
  expect(left.map(({ fileName, batchNo }) => fileName || batchNo)).toEqual(['b', '7'])
})

async function openScreen(loadedOverview: OrderOverview, me = personOf('operator')) {
  const { deps, recorded, saved } = createTestDeps(me)
  const load = createLoad({ ask: async () => loaded(loadedOverview) })
  const status = createLoad<OrderStatus>({
    ask: async () => loaded({ allowed: true, reason: null }),
  })
  // The model uses only these two members of the store, hence the cast.
  const uploads = { overview: load, isKeyMissing: () => false } as unknown as UploadStore
  const model = createOrderUpload({ ...deps, uploads, status, canSeal: () => true })
  // Read before `recheck`, while the permission is still loading; the array keeps these values.
  const before = [model.disabledReason, model.denial]
  await model.recheck()
  return { model, before, recorded, saved }
}

const TASKS = [
  {
    shop_name: 'a',
    start_date: '2026-03-01',
    end_date: '2026-03-01',
    kind: 'daily',
    part: '午间批',
  },
  {
    shop_name: 'b',
    start_date: '2026-02-27',
    end_date: '2026-03-01',
    kind: 'other',
    deadline: '2026-03-04',
    note: '=1+1',
  },
]

test('choosing a shop filters the exported segments', async () => {
  const { model, before, saved, recorded } = await openScreen(
    overview({ tasks: TASKS, shops: ['c', 'a'], shop_short: { a: '旗舰店', b: '童品店' } }),
  )
  expect(before).toEqual(['正在查询你的订单上传权限', null])
  expect(model.disabledReason).toBeNull()
  // The choices combine the shops of the tasks with the assigned ones: 'b' appears though it isn't
  // in `shops`, and 'c' appears with 0 segments and, lacking a short name, under its code.
  expect(model.shops.map(({ label, count }) => `${label} ${count}`)).toEqual([
    '全部店铺 2',
    '旗舰店 1',
    '童品店 1',
    'c 0',
  ])
  model.state.shop = 'b'
  model.exportSegments()
  expect(saved[0]?.slice(2)).toEqual([
    ['童品店', '02-27 ~ 03-01', 'other', '2026-03-04', '', '=1+1'],
  ])
  expect(recorded).toEqual(['success: 已导出 1 段'])
  // The sentence still counts both segments, as the shop filter affects only the list and its
  // export.
  expect(model.conclusion).toBe('要传 2 段：待传 2 段、逾期 0 段；0 个文件被退回。')
})

test('head office sees its company and shops, and the files that wait for processing', async () => {
  const loadedOverview = overview({
    branch: '集团',
    shops: ['a'],
    tasks_pushed_at: '2026-03-02 06:20:00',
    pending: { count: 2, last_at: '2026-03-02 06:30:00', last_user: '林' },
  })
  const { model } = await openScreen(loadedOverview, personOf('hq'))
  expect(model.conclusion).toBe('今天（2026-03-02）集团（a）没有要传的段；清单更新于 03-02 06:20。')
  expect(model.waiting).toMatch(/^另有 2 个文件已上传，最近一个由 林 在 03-02 06:30 上传/)
})
