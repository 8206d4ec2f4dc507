/*
 * Runs the queue, and through it the batch upload, against a small in-memory service. The text of
 * a file serves as its digest and, since `seal` returns its input, also as its cipher, so files
 * with equal text are duplicates. `open` builds a fresh queue for each test, and scripted
 * responses are used up in the order of sending, so the order of the files passed to `add` decides
 * which file gets which response. The tests then compare the displayed rows with the names that
 * reached `send`.
 */
import { expect, test } from 'vitest'
import type { OrderSendInput } from '../../../../shared/order_upload'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, responseOf, errorResponse } from '../../../../shared/testing'
import type { ChosenFile, OrderBatchDeps } from './order_batch'
import { createOrderQueue } from './order_queue'

type Content = string | Error
/**
 * `read` tells a changed file from other failures by the error's `name`, so that property has to
 * be set along with the message.
 */
const named = (name: string) => Object.assign(new Error(name), { name })

/** A file whose reads return these contents, one after another. */
function fileOf(name: string, ...contents: Content[]): ChosenFile {
  // A file that can't be read still needs a size between 1 byte and the limit. Otherwise
  // `fileProblem` would reject it before its first read.
  const first = contents[0] ?? ''
  let reads = 0
  return {
    name,
    size: typeof first === 'string' ? first.length : 9,
    lastModified: 1,
    async arrayBuffer() {
      // Once the contents run out, the last one is repeated. A file with one content is thus the
      // same for the check and for the upload, while 'one', 'other' changes between these two
      // reads.
      const content = contents[Math.min(reads, contents.length - 1)] ?? ''
      reads += 1
      if (typeof content !== 'string') throw content
      return new TextEncoder().encode(content).buffer
    },
  }
}

const textOf = (bytes: Uint8Array) => new TextDecoder().decode(bytes)

/** A queue whose service already has the files in `has`. Uploads get `responses`, then success. */
function open(deps: Partial<OrderBatchDeps> = {}) {
  const sent: string[] = []
  const checkedCounts: number[] = []
  const responses: (ApiResult | Promise<ApiResult>)[] = []
  const has = new Map<string, string>()
  const queue = createOrderQueue({
    terms: async () => ({ maxMb: 1, shops: {}, seal: async (bytes) => bytes }),
    digest: async (bytes) => textOf(bytes),
    async known(digests) {
      checkedCounts.push(digests.length)
      // The copy keeps the answer as it was when the batch asked. With the live map, a file sent
      // later in the same batch would make its duplicates look known to the service, and they
      // would show a different text.
      return new Map(has)
    },
    hint: async () => null,
    async send({ name, cipher }: OrderSendInput) {
      sent.push(name)
      // A response may also be a promise, which holds the upload open until the test settles it.
      const response = (await responses.shift()) ?? okResponse({ ok: true })
      // Remembers the content for later batches; `textOf(cipher)` equals the digest only because
      // nothing was really encrypted.
      if (response.ok) has.set(textOf(cipher), '03-01 09:12 已传过')
      return response
    },
    ...deps,
  })
  // A row without a text ends in a space, as in 'a2.xlsx done '.
  const shown = () => queue.files.value.map(({ name, state, text }) => `${name} ${state} ${text}`)
  return { queue, sent, checkedCounts, responses, has, shown }
}

test('failed, duplicate and invalid files show a reason, and the other files of the batch are uploaded', async () => {
  const { queue, has, responses, sent, checkedCounts, shown } = open()
  has.set('old', '03-01 09:12 已传过')
  responses.push(
    errorResponse(0, '网络连接失败，请稍后重试'),
    okResponse({ ok: true }),
    okResponse({ ok: 1 }),
  )
  // The row expected for c.xlsx has the general text, so a detail of several lines must not reach
  // the user.
  const traceback = { detail: 'Traceback (most recent call last):\n  File "/srv/orders.py"' }
  responses.push(responseOf(500, { data: traceback }), okResponse({ ok: true, duplicate: true }))
  await queue.add([
    fileOf('a.xlsx', 'a'),
    fileOf('a2.xlsx', 'a'),
    fileOf('a3.xlsx', 'a'),
    fileOf('old.xlsx', 'old'),
    fileOf('b.XLSX', 'b'),
    fileOf('c.xlsx', 'c'),
    fileOf('d.xlsx', 'd'),
    fileOf('saved.xlsx', 'one', 'other'),
    fileOf('locked.xlsx', named('NotReadableError')),
    fileOf('away.xlsx', named('NotFoundError')),
    fileOf('~$a.xlsx', 'x'),
    fileOf('a.csv', 'x'),
    fileOf('empty.xlsx', ''),
    fileOf('large.xlsx', 'x'.repeat(1024 * 1024 + 1)),
  ])
  expect(shown()).toEqual([
    'a.xlsx failed 网络连接失败，请稍后重试',
    'a2.xlsx done ',
    'a3.xlsx dup 和列表里另一个文件完全一样，不用再传',
    'old.xlsx dup 这份文件已传过（03-01 09:12），不用再传',
    'b.XLSX failed 上传失败，请稍后重试',
    'c.xlsx failed 上传失败，请稍后重试',
    'd.xlsx dup 这份文件你之前已传过，不用再传',
    'saved.xlsx failed 文件在上传前被改动了，请重新选择',
    'locked.xlsx failed 文件在上传前被改动了，请重新选择',
    'away.xlsx failed 读不到这个文件，请重新选择',
    '~$a.xlsx invalid 这是 Excel 打开时的临时文件，不用传',
    'a.csv invalid 只收 1688 导出的 .xlsx 原文件',
    'empty.xlsx invalid 空文件',
    'large.xlsx invalid 超过 1 兆，请缩短日期段分开导出',
  ])
  // Nine files pass the name and size checks, but two can't be read. The other eight have six
  // different digests, because 'a' occurs three times. The failed a.xlsx doesn't count as arrived,
  // so a2.xlsx is sent, and only a3.xlsx is skipped.
  expect([sent, checkedCounts]).toEqual([['a.xlsx', 'a2.xlsx', 'b.XLSX', 'c.xlsx', 'd.xlsx'], [6]])
})

test('if the upload settings fail to load, no file is sent and all can be retried', async () => {
  // One entry for each batch: the first load resolves to a reason, and the one for the retry
  // rejects, which gives the general text.
  const terms: (() => Promise<string>)[] = [
    async () => '订单上传暂时不可用，请稍后再试',
    () => Promise.reject(new Error('x')),
  ]
  const { queue, sent, shown } = open({ terms: () => (terms.shift() as () => Promise<string>)() })
  await queue.add([fileOf('a.xlsx', 'a')])
  expect(shown()).toEqual(['a.xlsx failed 订单上传暂时不可用，请稍后再试'])
  // Keys count up from 1, so this is the key of a.xlsx.
  await queue.retry([1])
  expect([shown(), sent]).toEqual([['a.xlsx failed 处理失败，请重试'], []])
})

test('once the service stops responding, the remaining files fail without being sent', async () => {
  const terms = [{ maxMb: 1, shops: {}, seal: async (bytes: Uint8Array<ArrayBuffer>) => bytes }]
  const { queue, responses, shown, sent } = open({
    // The first call gets the settings. The second, made after the upload with status 0, gets a
    // reason, which b.xlsx then shows without being sent.
    terms: async () => terms.shift() ?? '服务器响应超时，请稍后重试',
  })
  responses.push(errorResponse(0, '服务器响应超时，请稍后重试'))
  await queue.add([fileOf('a.xlsx', 'a'), fileOf('b.xlsx', 'b'), fileOf('c.csv', 'c')])
  expect([sent, shown()]).toEqual([
    ['a.xlsx'],
    [
      'a.xlsx failed 服务器响应超时，请稍后重试',
      'b.xlsx failed 服务器响应超时，请稍后重试',
      'c.csv invalid 只收 1688 导出的 .xlsx 原文件',
    ],
  ])
})

test('a new upload keeps the failed files of the last one, except those chosen again', async () => {
  const { queue, responses, shown } = open()
  // Four responses serve five files: saved.xlsx changes between its two reads, fails before `send`
  // and uses none.
  responses.push(
    okResponse({ ok: true }),
    errorResponse(500),
    errorResponse(500),
    errorResponse(500),
  )
  await queue.add([
    fileOf('good.xlsx', 'good'),
    fileOf('bad.xlsx', 'bad'),
    fileOf('bad too.xlsx', 'bad too'),
    fileOf('saved.xlsx', 'x', 'y'),
    fileOf('same name.xlsx', 'one'),
  ])
  // bad.xlsx matches by size and time, and saved.xlsx by name alone, since it failed as changed.
  // The last file has 7 bytes instead of 3, so it counts as a different file and the old row
  // stays.
  await queue.add([
    fileOf('bad.xlsx', 'bad'),
    { ...fileOf('saved.xlsx', 'new'), lastModified: 2 },
    fileOf('same name.xlsx', 'another'),
  ])
  expect(shown()).toEqual([
    'bad.xlsx done ',
    'saved.xlsx done ',
    'same name.xlsx done ',
    'bad too.xlsx failed 上传失败，请稍后重试',
    'same name.xlsx failed 上传失败，请稍后重试',
  ])
  expect(queue.files.value.map(({ isOld }) => isOld)).toEqual([false, false, false, true, true])
})

test('a file that the service no longer has can be uploaded again', async () => {
  const { queue, has, sent } = open()
  await queue.add([fileOf('a.xlsx', 'a')])
  has.clear()
  await queue.add([fileOf('a.xlsx', 'a')])
  expect(sent).toEqual(['a.xlsx', 'a.xlsx'])
})

test('files chosen during an upload join it and wait for their turn', async () => {
  const { queue, responses, sent, shown } = open()
  let respond: (result: ApiResult) => void = () => undefined
  // The promise runs its callback at once, so `respond` is set before the upload starts.
  responses.push(new Promise((resolve) => (respond = resolve)))
  const first = queue.add([fileOf('a.xlsx', 'a')])
  // Waits until a.xlsx is in `send`; before that, its state would not be 'uploading' yet.
  await expect.poll(() => sent.length).toBe(1)
  const second = queue.add([fileOf('b.xlsx', 'b')])
  expect([queue.underWay().length, shown()]).toEqual([2, ['b.xlsx waiting ', 'a.xlsx uploading ']])
  respond(okResponse({ ok: true }))
  expect((await first)?.map(({ name }) => name)).toEqual(['a.xlsx'])
  expect((await second)?.map(({ state }) => state)).toEqual(['done'])
})

test('after a reset no waiting file is sent, and the next person sees only their own files', async () => {
  const { queue, responses, sent, shown } = open()
  let respond: (result: ApiResult) => void = () => undefined
  responses.push(new Promise((resolve) => (respond = resolve)))
  const left = queue.add([fileOf('a.xlsx', 'a'), fileOf('b.xlsx', 'b')])
  await expect.poll(() => sent.length).toBe(1)
  queue.reset()
  const next = queue.add([fileOf('c.xlsx', 'c')])
  // Answered only now, because the batch of c.xlsx is chained behind the one that is still sending
  // a.xlsx.
  respond(okResponse({ ok: true }))
  expect(await left).toBeNull()
  await next
  expect([sent, shown()]).toEqual([['a.xlsx', 'c.xlsx'], ['c.xlsx done ']])
})
