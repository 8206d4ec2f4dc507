/*
 * Loads memories from a fake service into the real model and checks what is listed, exported and
 * deleted. Tests replace service.items to change what the next load returns, while a deletion is
 * answered with 404 throughout.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import { createMemories } from './memories_model'

const MEMORIES = [
  { id: 1, text: '金额写到元', created_at: '2026-02-27T08:00:00' },
  { id: 2, text: '叫我小溪' },
]

async function open(items: readonly unknown[] = MEMORIES) {
  const { deps, saved, recorded } = createTestDeps()
  const service = { items }
  const model = createMemories({
    ...deps,
    ai: {
      memories: () => Promise.resolve(okResponse(service)),
      removeMemory: () => Promise.resolve(errorResponse(404)),
    },
    ask: async ({ run }) => (await run?.()) === null,
  })
  await model.savedItems.list.load()
  return { model, saved, recorded, service }
}

test('memories can be exported and searched by their text, but a chosen kind matches nothing', async () => {
  const { model, saved } = await open()
  model.savedItems.exportRows()
  // The rows of the export start at index 2.
  expect(saved[0]?.slice(2)).toEqual([
    ['暂未提供', '金额写到元', '暂未提供', '2026-02-27'],
    ['暂未提供', '叫我小溪', '暂未提供', '暂未提供'],
  ])
  model.savedItems.state.word = '小溪'
  expect(model.savedItems.rows.map(({ id }) => id)).toEqual([2])
  model.filter.kind = '禁区'
  expect(model.savedItems.rows).toEqual([])
  expect(model.emptyText).toContain('暂时无法按类型筛选')
  expect(model.savedItems.canExport).toBe(false)
})

test('one malformed memory makes the whole list fail', async () => {
  // An ID of 0 is invalid, and the two valid memories are not shown without it.
  const { model } = await open([...MEMORIES, { id: 0, text: '旧的' }])
  expect(model.savedItems.list.state).toMatchObject({
    kind: 'failed',
    text: '数据服务暂时不可用，记住的内容不完整',
  })
})

test('a 404 for a deleted memory counts as success only if the reloaded list lacks it', async () => {
  const { model, recorded, service } = await open()
  const [, second] = model.savedItems.rows
  if (!second) return expect.fail()
  await model.savedItems.remove(second)
  // The reloaded list still has both memories, so the 404 isn't taken as a deletion and no toast
  // appears.
  expect([model.savedItems.rows.length, recorded]).toEqual([2, []])
  service.items = MEMORIES.slice(0, 1)
  await model.savedItems.remove(second)
  expect([model.savedItems.rows.length, recorded]).toEqual([1, ['success: 已删除这一条']])
})
