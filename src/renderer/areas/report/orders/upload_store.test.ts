/*
 * Runs the upload store with a faked service, login and toasts, but with real encryption, hence
 * the generated RSA key. `open` builds a store around a mutable `world`, which the fakes read at
 * each call, so a test can change a response or the login after the store exists. What the store
 * sends, checks and shows collects in `sent`, `checks` and `recorded`, where closing a toast
 * appears as "gone: " and its text.
 */
import { expect, test, vi } from 'vitest'
import type { OrderSendInput } from '../../../../shared/order_upload'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { recordToasts } from '../../../base/model_kit/testing'
import type { ChosenFile } from './order_batch'
import { createUploadStore } from './upload_store'

async function publicKey() {
  const rsa = {
    name: 'RSA-OAEP',
    hash: 'SHA-256',
    modulusLength: 3072,
    publicExponent: new Uint8Array([1, 0, 1]),
  }
  const { publicKey: key } = await crypto.subtle.generateKey(rsa, true, ['encrypt', 'decrypt'])
  const der = new Uint8Array(await crypto.subtle.exportKey('spki', key))
  return btoa(String.fromCharCode(...der))
}
/**
 * The id is not derived from the key; the store only compares it with the one in the overview.
 */
const KEY = { key_id: '00112233aabbccdd', public_key_spki_base64: await publicKey() }
/**
 * The id is in upper case here and in lower case in `KEY`, so uploads work only if the reader
 * ignores case.
 */
const OVERVIEW = {
  max_mb: 20,
  key_id: '00112233AABBCCDD',
  tasks: [{ shop_name: 'cx1', overdue: 1 }],
}

const fileOf = (name: string): ChosenFile => ({
  name,
  size: name.length,
  lastModified: 1,
  // The content is the name, so files with different names have different digests.
  arrayBuffer: async () => new TextEncoder().encode(name).buffer,
})

function open() {
  const { recorded, toast } = recordToasts()
  const world = {
    overview: okResponse(OVERVIEW),
    check: okResponse(null),
    allowed: true,
    readOnly: false,
    login: () => Promise.resolve(),
  }
  const sent: OrderSendInput[] = []
  const checks: number[] = []
  const send = vi.fn(async (file: OrderSendInput) => {
    sent.push(file)
    return okResponse({ ok: true })
  })
  const ask = vi.fn(async () => false)
  const uploads = createUploadStore({
    api: {
      get: async () => world.overview,
      post: async (_, body) => {
        checks.push((body as { sha256s: string[] }).sha256s.length)
        return world.check
      },
    },
    sendFile: send,
    keys: () => [KEY],
    allowed: () => world.allowed,
    readOnly: () => world.readOnly,
    ask,
    toast,
    // Acts as if the window were visible, so toasts are recorded at once.
    whenShown: (show) => show(),
    login: () => world.login(),
    removeToast: (text) => void recorded.push(`gone: ${text}`),
  })
  const texts = () => uploads.files.value.map(({ text }) => text)
  return { uploads, world, sent, send, checks, ask, recorded, texts }
}

// Each case fails while the terms are loaded, before any file is sent, so both files of the batch
// get the same text.
test.each([
  [
    'the service does not respond',
    errorResponse(0, '服务器响应超时，请稍后重试'),
    '服务器响应超时，请稍后重试',
  ],
  [
    'the upload settings are malformed',
    okResponse({ ...OVERVIEW, max_mb: 1.5 }),
    '订单上传暂时不可用，请稍后再试',
  ],
  [
    'the service expects another key',
    okResponse({ ...OVERVIEW, key_id: 'ffffffffffffffff' }),
    '上传证书与客户端不一致，请联系管理员',
  ],
])('no file is sent if %s', async (_, overview, text) => {
  const { uploads, world, sent, texts, recorded } = open()
  world.overview = overview
  await uploads.add([fileOf('a.xlsx'), fileOf('b.xlsx')])
  expect([texts(), sent]).toEqual([[text, text], []])
  const message = '2 个没上传成功，原因和重试按钮见「订单上传」'
  expect(recorded).toEqual(['gone: ', `error: ${message}`])
  // A retry closes the toast of the previous upload first. Above, "gone: " had no text because
  // there was no earlier toast.
  await uploads.retry([1])
  expect(recorded[2]).toBe(`gone: ${message}`)
})

test('files are encrypted, checked for duplicates in requests of up to 200, and the overview is reloaded afterwards', async () => {
  const { uploads, sent, checks, recorded, world } = open()
  // The value is a number instead of a message, which makes the response malformed: no file counts
  // as known, and all 201 are sent.
  world.check = okResponse({ exists: { x: 1 } })
  await uploads.add(Array.from({ length: 201 }, (_, at) => fileOf(`${at}.xlsx`)))
  expect([checks, sent.length]).toEqual([[200, 1], 201])
  expect(sent[0]?.cipher.length).toBe((sent[0]?.size ?? 0) + 427)
  expect(recorded).toEqual([
    'gone: ',
    'success: 201 个文件已上传，等数据中心处理，到「上传历史」里看结果',
  ])
  // The store doesn't wait for this reload before `add` resolves, so the test has to poll.
  await expect.poll(() => uploads.overview.state.data?.segments[0]?.overdue).toBe(true)
  expect(uploads.isKeyMissing()).toBe(false)
})

test('leaving during an upload asks for confirmation', async () => {
  const { uploads, send, ask } = open()
  expect([await uploads.mayLeave(), ask.mock.calls.length]).toEqual([true, 0])
  // This upload never ends, so `add` below must not be awaited.
  send.mockReturnValue(new Promise(() => undefined))
  void uploads.add([fileOf('a.xlsx'), fileOf('b.xlsx')])
  await expect.poll(() => send).toHaveBeenCalled()
  expect(await uploads.mayLeave()).toBe(false)
  // The file being sent and the one not yet finished both count.
  expect(ask).toHaveBeenCalledWith(expect.objectContaining({ title: '还有 2 个订单文件没传完' }))
})

test('an upload continues after a new login, but not if another person takes over', async () => {
  const { uploads, world, send, texts } = open()
  send.mockResolvedValueOnce(errorResponse(401, '未登录'))
  await uploads.add([fileOf('a.xlsx')])
  // The first request gets the 401, the repeated one succeeds: two calls for one file.
  expect([send.mock.calls.length, texts()]).toEqual([2, ['']])

  send.mockResolvedValueOnce(errorResponse(401, '未登录'))
  world.login = async () => {
    // A reset during the login stands for a change of person. The refused request is then not
    // repeated and the queue is emptied, so the calls rise only from 2 to 3 and c.xlsx is never
    // sent.
    uploads.reset()
  }
  await uploads.add([fileOf('b.xlsx'), fileOf('c.xlsx')])
  expect([send.mock.calls.length, texts()]).toEqual([3, []])
})

test('nothing can be uploaded while viewing the client as somebody else', async () => {
  const { uploads, world, recorded } = open()
  world.readOnly = true
  await uploads.add([fileOf('a.xlsx')])
  // The refusal comes before the queue is touched, so not even an earlier toast is closed.
  expect([uploads.files.value, recorded]).toEqual([[], ['error: 切换视角时只能看，不能改']])
})
