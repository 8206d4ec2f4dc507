import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { allTaskPages } from './task_pages'

const task = (id: number) => ({ id, title: `任务 ${id}`, detail: '', status: 'open', actions: [] })
const page = (ids: number[], total: number, next_cursor: string | null = null) =>
  okResponse({ items: ids.map(task), total, next_cursor })

/** Reads a list whose pages come in this order; answers also with what each was asked for. */
async function read(...pages: ReturnType<typeof okResponse>[]) {
  const asked: unknown[] = []
  const list = async (params?: object) => {
    asked.push(params)
    return pages.shift() ?? errorResponse(500)
  }
  const { data, text, status } = await allTaskPages({ list }, { scope: 'mine' })
  return { ids: data?.items.map(({ id }) => id), text, status, asked }
}

test('all pages make one list, in which a task counts once', async () => {
  const { ids, asked } = await read(page([1, 2], 3, 'b'), page([2, 3], 3))
  expect(ids).toEqual([1, 2, 3])
  expect(asked).toEqual([
    { scope: 'mine', limit: 200 },
    { scope: 'mine', limit: 200, cursor: 'b' },
  ])
})

test('a task that ends between two pages costs a second reading, not the list', async () => {
  const again = [page([1], 2, 'b'), page([3], 2)]
  expect((await read(page([1], 3, 'b'), page([3], 3), ...again)).ids).toEqual([1, 3])
  expect(await read(page([1], 2), page([1], 2))).toMatchObject({
    ids: undefined,
    status: 502,
    text: '任务尚未取全，请刷新重试',
  })
})

test.each([
  ['a page that fails', errorResponse(403), '没有权限查看'],
  ['one that cannot be read', okResponse({ items: [{}] }), '任务分页格式不完整，请重试'],
  ['one that leads back', page([2], 3, 'b'), '任务分页格式不完整，请重试'],
])('%s leaves no half list', async (_, second, text) => {
  expect(await read(page([1], 3, 'b'), second)).toMatchObject({ ids: undefined, text })
})
