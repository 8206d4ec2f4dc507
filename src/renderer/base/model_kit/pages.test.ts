/*
 * Checks `readPages` alone and inside `createLoad`, and `mapLimit` at the end. The paging tests
 * share a fake service with the cursors null, 'b' and 'c', which records each requested cursor.
 * The recorded order shows where a list stopped, continued or started again.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../shared/testing'
import { createLoad } from './load'
import { mapLimit } from './map_limit'
import { readPages } from './pages'
import type { PagesOptions } from './pages'

interface Row {
  readonly id: number
  readonly title?: string
}
interface Rows {
  readonly items: readonly Row[]
  readonly next: string | null
}

/**
 * Puts the page's `next` into each title, so that a merged row shows which page it came from.
 */
const page = (next: string | null, ...ids: number[]) =>
  okResponse({ items: ids.map((id) => ({ id, title: `${id} ${next ?? ''}` })), next })

/** A list of three pages. The test can replace the second page. */
function service(second = page('c', 3, 1)) {
  const requests: (string | null)[] = []
  // Read at each request, so a test can replace the second page between two loads.
  const world = { second }
  const options: PagesOptions<Rows> = {
    ask: async (next) => {
      requests.push(next)
      return next === null ? page('b', 1, 2) : next === 'b' ? world.second : page(null, 4)
    },
    read: (data) => data as Rows | null,
  }
  return { requests, options, world }
}

const idsOf = (rows: Rows | null) => rows?.items.map(({ id }) => id)

test('readPages joins all pages into one list and merges repeated items', async () => {
  const { requests, options } = service()
  const { data, text } = await readPages(options)
  // Row 1 comes on the first two pages. The later copy replaces the earlier one but keeps its
  // place, hence the title '1 c' at the front.
  expect([idsOf(data), data?.next, data?.items[0]?.title, text]).toEqual([
    [1, 2, 3, 4],
    null,
    '1 c',
    '',
  ])
  expect(requests).toEqual([null, 'b', 'c'])
})

test.each([
  ['a refused page', errorResponse(403), '没有权限查看', 403],
  ['a malformed page', okResponse(null), '数据服务暂时不可用', 502],
  ['a page that points back to itself', page('b', 3), '数据服务暂时不可用', 502],
])(
  '%s makes the whole list fail, unless `keepParts` keeps the pages before it',
  async (_, second, text, status) => {
    const { options } = service(second)
    expect(await readPages(options)).toEqual({ data: null, text, status })
    const result = await readPages({ ...options, keepParts: true })
    // `next` stays 'b', the cursor of the page that failed, so that loading can continue there.
    expect([idsOf(result.data), result.data?.next, result.text]).toEqual([[1, 2], 'b', text])
  },
)

test('readPages stops early once `enough` returns true for the pages or rows so far', async () => {
  const { options } = service()
  // The second condition fails after page one with 2 rows. Page two adds row 3 and repeats row 1,
  // which makes 3.
  const ends = [(_: Rows, pages: number) => pages === 1, ({ items }: Rows) => items.length >= 3]
  const read = await Promise.all(ends.map((enough) => readPages({ ...options, enough })))
  expect(read.map(({ data }) => [idsOf(data), data?.next])).toEqual([
    [[1, 2], 'b'],
    [[1, 2, 3], 'c'],
  ])
})

test('a growing list keeps the pages before a failed one, and `more` continues from there', async () => {
  const { options, requests, world } = service(errorResponse(500))
  const { state, load, more } = createLoad({
    ask: (_, reading) => readPages({ ...options, reading, rest: 'growing' }),
  })
  await load()
  // `readPages` returns no data here, as `keepParts` is unset. The rows remain because `growing`
  // has already shown them in the state.
  expect(state).toMatchObject({ kind: 'partial', text: '数据服务暂时不可用', busy: false })
  expect(idsOf(state.data)).toEqual([1, 2])
  world.second = page('c', 3)
  await more()
  expect([state.kind, idsOf(state.data), requests]).toEqual([
    'ready',
    [1, 2, 3, 4],
    [null, 'b', 'b', 'c'],
  ])
})

test('`more` loads the next page, and a reload loads as many rows as before', async () => {
  const { options, requests } = service()
  const { state, load, more } = createLoad({
    ask: (_, reading) => readPages({ ...options, reading, rest: 'button' }),
  })
  await load()
  expect([state.kind, idsOf(state.data)]).toEqual(['ready', [1, 2]])
  await more()
  // The reload has to reach the 3 rows held before. Page one gives 2, so it requests 'b' as well
  // and then stops.
  await load()
  expect([idsOf(state.data), requests]).toEqual([
    [1, 2, 3],
    [null, 'b', null, 'b'],
  ])
  await more()
  // The list has ended, so this call returns the held rows without a fifth page request beyond the
  // one for 'c'.
  await more()
  expect([idsOf(state.data), requests.length]).toEqual([[1, 2, 3, 4], 5])
})

test('mapLimit runs two items at a time and returns the results in the order of the items', async () => {
  const open = new Map<string, () => void>()
  const results = mapLimit(['a', 'b', 'c', 'd'], 2, async (item, at) => {
    await new Promise<void>((done) => open.set(item, done))
    open.delete(item)
    return `${at}: ${item}`
  })
  // Maps the items that run together to the one that finishes next. Ending b lets c start, ending
  // c lets d start, so the items finish in the order b, c, a, d.
  const ends = { ab: 'b', ac: 'c', ad: 'a', d: 'd' }
  for (const [together, first] of Object.entries(ends)) {
    // Polls because the next item starts only some microtasks after the previous one has ended.
    await expect.poll(() => [...open.keys()].join(''), { interval: 1 }).toBe(together)
    open.get(first)?.()
  }
  expect(await results).toEqual(['0: a', '1: b', '2: c', '3: d'])
  // No items means no workers, so the result is an empty list at once.
  expect(await mapLimit([], 4, async () => 1)).toEqual([])
})
