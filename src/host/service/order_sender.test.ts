/*
 * Runs the order sender against a fake upload that the tests control, so nothing goes over the
 * network. Bad input must come back as a refusal with its own message while the list of sent
 * requests stays empty. Valid input must arrive as a multipart form with a digest of the encrypted
 * bytes, and a second file is refused until the first upload settles. The last test covers a
 * configuration that reports a problem.
 */
import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import type { ApiResult } from '../../shared/records'
import { okResponse } from '../../shared/testing'
import type { UploadRequest } from './api_client'
import { createOrderSender } from './order_sender'

const KEY = '0123456789abcdef'
const CONFIG = { keys: [{ key_id: KEY, public_key_spki_base64: '' }], problem: null }

/** An encrypted file with `size` bytes of content; `head` is the start of its header, in hex. */
function encryptedFile(size: number, head = `4c484f3101${KEY}0180`) {
  // A size of 5 gives 432 bytes. The case "one byte too few" declares 5 but passes the 431 bytes
  // made for 4, so the sizes no longer agree.
  const bytes = new Uint8Array(size + 427).fill(7)
  bytes.set(Buffer.from(head, 'hex'))
  return bytes
}
const FILE = {
  name: '橙溪 12-30.XLSX',
  size: 5,
  sha256: 'a'.repeat(64),
  hint_shop: '',
  hint_start: '',
  hint_end: '',
  cipher: encryptedFile(5),
}

function setUp(config: Parameters<typeof createOrderSender>[0]['config'] = CONFIG) {
  const sent: UploadRequest[] = []
  const resolvers: ((result: ApiResult) => void)[] = []
  const warned: string[] = []
  const send = createOrderSender({
    config,
    warn: (text) => void warned.push(text),
    upload: (request) => {
      sent.push(request)
      // Stays pending until a test calls the stored resolver, which keeps the sender busy for as
      // long as the test needs.
      return new Promise((resolve) => resolvers.push(resolve))
    },
  })
  return { send, sent, resolvers, warned }
}

const BAD = '上传内容格式不对，请重新选择文件'
const SIZE = '加密后大小对不上，请重新上传'

// Each case changes one property of a valid file, so the message shows which check refused it. The
// long name has 296 + 5 = 301 characters when surrogate pairs count as one. The short file also
// has a wrong header, yet must get the size message: the length is checked before the header.
test.each<[string, unknown, string]>([
  ['no file', undefined, BAD],
  ['a CSV file', { ...FILE, name: 'a.csv' }, '只收 .xlsx 文件'],
  ['a temporary file', { ...FILE, name: '~$a.xlsx' }, '只收 .xlsx 文件'],
  ['a line break in the name', { ...FILE, name: 'a\r\nb.xlsx' }, '只收 .xlsx 文件'],
  ['a name of 301 characters', { ...FILE, name: `${'𠮷'.repeat(296)}.xlsx` }, '只收 .xlsx 文件'],
  ['a size of 0', { ...FILE, size: 0 }, BAD],
  ['a fractional size', { ...FILE, size: 5.5 }, BAD],
  ['an uppercase digest', { ...FILE, sha256: 'A'.repeat(64) }, BAD],
  ['a line break in a hint', { ...FILE, hint_shop: 'a\nb' }, BAD],
  ['a long hint', { ...FILE, hint_shop: 'x'.repeat(41) }, BAD],
  ['a missing hint', { ...FILE, hint_end: undefined }, BAD],
  ['text instead of bytes', { ...FILE, cipher: 'LHO1' }, BAD],
  ['one byte too few', { ...FILE, cipher: encryptedFile(4, '00') }, SIZE],
  [
    'unencrypted content',
    { ...FILE, cipher: encryptedFile(5, '504b') },
    '不是本系统加密的文件，请重新上传',
  ],
  [
    'an unknown format version',
    { ...FILE, cipher: encryptedFile(5, '4c484f3102') },
    '加密格式版本不对，请重新上传',
  ],
  [
    'an unknown key',
    { ...FILE, cipher: encryptedFile(5, '4c484f3101ff') },
    '上传证书与客户端不一致，请联系管理员',
  ],
  [
    'a damaged header',
    { ...FILE, cipher: encryptedFile(5, `4c484f3101${KEY}0181`) },
    '加密文件头损坏，请重新上传',
  ],
])('an order upload with %s is refused and not sent', async (_, input, error) => {
  const { send, sent } = setUp()
  expect(await send(input)).toMatchObject({ ok: false, status: 0, error })
  expect(sent).toEqual([])
})

test('order files are sent as multipart forms, one at a time', async () => {
  const { send, sent, resolvers } = setUp()
  const hints = { hint_shop: '', hint_start: '2026-12-29', hint_end: '2026-12-30' }
  // Not awaited, as it can't finish yet. The sender marks itself busy before its first wait, so
  // the call on the next line is already refused.
  const first = send({ ...FILE, ...hints })
  expect(await send(FILE)).toMatchObject({ error: '上一个文件还在上传，请等它结束' })

  // The digest is computed asynchronously before `upload` is called, so the request appears a
  // little later.
  await expect.poll(() => sent).toHaveLength(1)
  const [request] = sent
  const { body, contentType, headers } = request as UploadRequest
  const form = await new Response(body, { headers: { 'Content-Type': contentType } }).formData()
  const { name, size, sha256 } = FILE
  const file = form.get('file') as File
  form.delete('file')
  expect(Object.fromEntries(form)).toEqual({ name, size: String(size), sha256, ...hints })
  expect([file.name, new Uint8Array(await file.arrayBuffer())]).toEqual(['upload.enc', FILE.cipher])
  const digest = createHash('sha256').update(FILE.cipher).digest('hex')
  expect(headers).toEqual({ 'X-Cipher-Sha256': digest })

  resolvers[0]?.(okResponse({ ok: true }))
  expect(await first).toMatchObject({ ok: true })
  void send(FILE)
  await expect.poll(() => sent).toHaveLength(2)
  // The boundary contains 16 new random bytes for each upload.
  expect(sent[1]?.contentType).not.toBe(contentType)
  expect(Buffer.from(sent[1]?.body ?? []).toString()).not.toContain('hint_')
})

test('without valid keys the order upload is disabled, with a warning', async () => {
  const { send, warned } = setUp({ keys: [], problem: 'order_upload.keys 不能为空' })
  // Null would be refused as input too, so this message shows that the configuration is checked
  // first.
  expect(await send(null)).toMatchObject({ error: '订单上传暂未开放，请联系管理员' })
  expect(warned).toHaveLength(1)
})
