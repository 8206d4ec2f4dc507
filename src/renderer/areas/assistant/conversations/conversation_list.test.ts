/*
 * Runs the conversation list against a fake service that keeps its rows in memory and hands them
 * out in pages. openList builds the service and the list together, and tests then change
 * service.stored, service.write or service.isRubbish to decide what the next request answers.
 * Confirmation dialogs are accepted at once, with their outcome kept in service.error. Deleted IDs
 * and toasts go into one recorded array, so their order is checked too.
 */
import { expect, test, vi } from 'vitest'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import type { Question } from '../../../kit/dialogs/confirm'
import { conversationGroup, createConversationList } from './conversation_list'

const PAGE = 2

function openList(count: number) {
  const { deps, recorded } = createTestDeps()
  // Newest first, one day apart: with a count of 5, ID 5 is dated now and ID 1 four days ago.
  const stored = Array.from({ length: count }, (_, at) => ({
    id: count - at,
    title: `问题 ${count - at}`,
    updated_at: new Date(deps.now() - at * 86_400_000).toISOString(),
  }))
  const service = {
    stored,
    write: () => okResponse() as ApiResult,
    error: null as string | null,
    isRubbish: false,
  }
  const list = createConversationList({
    ...deps,
    assistant: {
      conversations(behind = null) {
        if (service.isRubbish) return Promise.resolve(okResponse('<html>'))
        // The cursor starts with the ID of the last row already read, and the page begins right
        // after it. An unknown ID gives -1 + 1 = 0, which is the first page again.
        const at =
          behind === null
            ? 0
            : service.stored.findIndex(({ id }) => behind.startsWith(`${id} `)) + 1
        const items = service.stored.slice(at, at + PAGE)
        return Promise.resolve(okResponse({ items, has_more: at + PAGE < service.stored.length }))
      },
      conversation(id) {
        const content = service.stored.find((row) => row.id === id)?.title
        return Promise.resolve(okResponse({ messages: [{ role: 'user', content }] }))
      },
      removeConversation: () => Promise.resolve(service.write()),
      clearConversations: () => Promise.resolve(service.write()),
      usage: () => Promise.resolve(okResponse({ asks: 3, prompt_tokens: 20 })),
    },
    async ask(question: Question) {
      // Runs the action as if the user had confirmed; null means success, a string is the error
      // for the dialog.
      service.error = (await question.run?.()) ?? null
      return service.error === null
    },
    forget: (id) => void recorded.push(`gone: ${String(id)}`),
  })
  const shown = () => list.shown.map(({ value }) => Number(value))
  return { list, service, recorded, shown }
}

test('reloading the conversations keeps older pages, and a search filters the list', async () => {
  const { list, service, shown } = openList(5)
  expect((await list.newest())?.id).toBe(5)
  await list.rows.more()
  service.stored.unshift({ id: 6, title: '新的', updated_at: new Date().toISOString() })
  await list.rows.load()
  expect(shown().slice(0, 4)).toEqual([6, 5, 4, 3])
  list.search(' 题 4 ')
  expect(shown()).toEqual([4])
  expect(list.usageText).toBe('本周用量暂未提供')
})

test('a new conversation is found by its question, and other conversations are ignored', async () => {
  const { list, service } = openList(3)
  const add = (id: number, title: string) =>
    service.stored.unshift({ id, title, updated_at: new Date().toISOString() })
  // Nothing is loaded yet, so there is no set of known IDs to compare with and the result is null,
  // although the question matches. The call still loads the list, so the next rememberAll knows 3
  // and 2.
  const findBeforeLoad = list.rememberAll()
  expect(await findBeforeLoad('问题 3')).toBeNull()
  const find = list.rememberAll()
  expect(await find('问题 3')).toBeNull()
  // Conversation 4 is new, but its question differs, so it must not be taken for the one just
  // asked.
  add(4, '别处问的')
  expect(await find('利润')).toBeNull()
  add(5, '利润')
  expect(await find('利润')).toBe(5)
})

test('a search also finds conversations on pages that have not been loaded', async () => {
  const { list, shown } = openList(9)
  await list.rows.load()
  list.search('题 2')
  // ID 2 is on the fourth page of two. The search doesn't wait for the pages it requests, hence
  // the polling.
  await expect.poll(() => shown()).toEqual([2])
})

test('a malformed response is reported, and the loaded conversations stay', async () => {
  const { list, service, shown } = openList(2)
  service.isRubbish = true
  expect(await list.newest()).toBeUndefined()
  expect(list.rows.state.text).toBe('数据服务暂时不可用，请稍后重试')
  service.isRubbish = false
  await list.rows.load()
  service.isRubbish = true
  await list.rows.load()
  expect(shown()).toEqual([2, 1])
})

test('a refused deletion reports the reason, and a successful one removes the conversation', async () => {
  const { list, service, recorded, shown } = openList(2)
  await list.rows.load()
  service.write = () => errorResponse(403)
  await list.remove(2)
  expect([service.error, shown()]).toEqual(['没有权限查看', [2, 1]])
  service.write = () => okResponse()
  await list.remove(2)
  await list.clear()
  // The list forgets the conversation before it shows the toast, and null stands for all
  // conversations.
  expect([shown(), recorded]).toEqual([
    [],
    ['gone: 2', 'success: 已删除对话', 'gone: null', 'success: 已清空'],
  ])
})

// The week starts on this Monday, so Sunday 23:59 already belongs to an earlier one. An invalid
// time parses to NaN, which fails both comparisons and falls through to the last group.
test.each([
  ['2026-03-02T00:00:00', '今天'],
  ['2026-03-01T23:59:00', '更早'],
  ['invalid', '更早'],
])('on Monday 2026-03-02, a conversation with the time %s is grouped under %s', (at, group) => {
  expect(conversationGroup(at, new Date('2026-03-02T09:00:00').getTime())).toBe(group)
})

test('titles and pins that are stored on this computer are applied to the list', async () => {
  // Must be stubbed before openList, as the stored titles and pins are read once, when the list is
  // created. The title 5 isn't a string, so the service's title stays.
  vi.stubGlobal('localStorage', {
    getItem: () => JSON.stringify({ 1: { pinned: true, title: '置顶' }, 2: { title: 5 } }),
  })
  const { list } = openList(2)
  await list.rows.load()
  expect(list.all.map(({ title }) => title)).toEqual(['置顶', '问题 2'])
  vi.unstubAllGlobals()
})
