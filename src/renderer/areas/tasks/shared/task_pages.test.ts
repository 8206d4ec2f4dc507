/*
 * Checks how `allTaskPages` merges, repeats and rejects paged answers. `read` plays the service:
 * it hands out the prepared responses in order and answers 500 once they run out, so an unexpected
 * extra request shows up as a failure.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { allTaskPages } from './task_pages'

const task = (id: number) => ({ id, title: `任务 ${id}`, detail: '', status: 'open', actions: [] })
const page = (ids: number[], total: number, next_cursor: string | null = null) =>
  okResponse({ items: ids.map(task), total, next_cursor })

/** Loads a list from these responses. `requests` has the parameters of each request. */
async function read(...pages: ReturnType<typeof okResponse>[]) {
  const requests: unknown[] = []
  const list = async (params?: object) => {
    requests.push(params)
    return pages.shift() ?? errorResponse(500)
  }
  const { data, text, status } = await allTaskPages({ list }, { scope: 'mine' })
  return { ids: data?.items.map(({ id }) => id), text, status, requests }
}

test('all pages are merged into one list without duplicates', async () => {
  const { ids, requests } = await read(page([1, 2], 3, 'b'), page([2, 3], 3))
  expect(ids).toEqual([1, 2, 3])
  expect(requests).toEqual([
    { scope: 'mine', limit: 200 },
    { scope: 'mine', limit: 200, cursor: 'b' },
  ])
})

// The first reading finds 2 of 3 tasks, so loading starts again from the first page. By then the
// total is 2 and both tasks are there. In the last case both readings find 1 of 2.
test('an incomplete list is loaded a second time, and fails if it is still incomplete', async () => {
  const again = [page([1], 2, 'b'), page([3], 2)]
  expect((await read(page([1], 3, 'b'), page([3], 3), ...again)).ids).toEqual([1, 3])
  expect(await read(page([1], 2), page([1], 2))).toMatchObject({
    ids: undefined,
    status: 502,
    text: '任务尚未取全，请刷新重试',
  })
})

test.each([
  ['a failed second page', errorResponse(403), '没有权限查看'],
  ['a malformed second page', okResponse({ items: [{}] }), '任务分页格式不完整，请重试'],
  ['a second page that repeats the cursor', page([2], 3, 'b'), '任务分页格式不完整，请重试'],
])('%s discards the first page and reports why', async (_, second, text) => {
  // A failed reading isn't repeated. A third request would get the 500 from `read`, and its
  // message would replace the expected text.
  expect(await read(page([1], 3, 'b'), second)).toMatchObject({ ids: undefined, text })
})
