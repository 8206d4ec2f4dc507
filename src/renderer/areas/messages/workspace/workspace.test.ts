/*
 * Runs the message workspace against an in-memory inbox, without components or requests. `open`
 * builds a reactive list and stubs the store's actions; the tests then change filters or replace
 * the items and read the computed rows and selection at once, which works because the workspace
 * stores its selection synchronously. Questions, marked ids, toasts and saved tables are collected
 * in arrays, so a test can also prove that something did not happen. The table at the top covers
 * only the inbox scope for each kind of person.
 */
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import type { Me } from '../../../../shared/records'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { reminder } from '../records/testing'
import { inboxScope } from './message_filter'
import type { MessageList } from './message_store'
import { createMsgWorkspace } from './workspace'

test.each([
  ['head office: all companies', personOf('hq'), '', ''],
  ['head office with a selected company: that company', personOf('hq'), 'SH04', 'SH04'],
  [
    'an administrator with a selected company: that company',
    personOf('platform_admin'),
    'SH04',
    'SH04',
  ],
  ['a boss: always their own company', personOf('branch_boss'), 'SH04', 'SH03'],
  [
    'a boss who views the client as an operator of another company: that company',
    personOf('branch_boss', { viewing_as: true, view_role: 'operator', view_company_id: 'SH01' }),
    '',
    'SH01',
  ],
  ['a person without a company: none', personOf('operator', { company_id: '' }), '', null],
])('inbox scope of %s', (_, me, company, own) => {
  // A null scope differs from an empty company: '' stands for all companies, null for no inbox at
  // all. The shop is passed on unchanged.
  expect(inboxScope(me, { company, shop: 'a1' })).toEqual(
    own === null ? null : { company: own, shop: 'a1' },
  )
})

function open(me: Me, items = [reminder(12), reminder(31, { title: 'A', body: 'B' })]) {
  const calls: unknown[] = []
  const { deps, recorded: toasts, saved } = createTestDeps(me)
  const list = reactive({
    items,
    total: 2,
    messageCount: 2,
    classes: null,
    classesFailed: '',
    loading: false as boolean,
    failed: '',
  } satisfies MessageList)
  const questions: (string | undefined)[] = []
  const workspace = createMsgWorkspace('all', {
    // `push` returns the new length, so the first question is answered with no and later ones with
    // yes.
    ask: async ({ text }) => questions.push(text) > 1,
    messages: {
      state: list,
      load: async () => [true, true],
      follow: async () => [true, true],
      // The length after `push` is at least 1, so marking succeeds each time and leaves its id in
      // `calls`.
      markOne: async ({ id }) => calls.push(['read', id]) > 0,
      readAll: async () => ({ text: '好了', complete: true }),
    },
    ...deps,
  })
  return {
    ...workspace,
    list,
    calls,
    questions,
    saved,
    toasts,
    ids: () => workspace.shown.rows.map(({ id }) => id),
  }
}

test('messages are found by number, by title and text, and by the filters of the side list', () => {
  const {
    state,
    ids,
    shown: view,
  } = open(personOf('hq'), [
    reminder(12, { company_name: '橙溪', company_id: 'X' }),
    reminder(31, { title: 'A', body: 'B', category: 'misc' }),
    // The same company may have several ids.
    reminder(40, { company_name: '橙溪', company_id: 'Y' }),
  ])
  // Sets both filters on each call, so that a facet from an earlier search can't affect the next
  // one.
  const find = (keyword: string, facet = 'all') => {
    Object.assign(state, { keyword, facet })
    return ids()
  }
  // Title 'A' and body 'B' are searched as one text, so ' AB ' finds 31 once trimmed. Case
  // matters, and a blank keyword hides nothing.
  expect([find('12'), find(' AB '), find('ab'), find('  ')]).toEqual([[12], [31], [], [12, 31, 40]])
  expect([find('', 'company-name:橙溪'), find('', 'type:system'), find('', 'odd')]).toEqual([
    [12, 40],
    [31],
    [12, 31, 40],
  ])
  state.selectedId = 40
  expect(view.selected?.id).toBe(40)
  // Hides the selected row 40, so the selection moves to the first row left, 31.
  state.keyword = '31'
  expect(view.selected?.id).toBe(31)
})

test('a message that is folded into a newer row stays in the preview until the filters exclude it or the company changes', () => {
  const { state, list, shown, select, changeView } = open(personOf('hq'))
  const reload = (...ids: number[]) => (list.items = ids.map((id) => reminder(id)))
  select(31)
  reload(40, 12)
  // Message 31 is now missing from two lists in a row, so it can only come from the preview's
  // previous value.
  reload(41, 40, 12)
  expect(shown.selected?.id).toBe(31)
  // '1' still matches number 31, but '12' doesn't. The preview then moves to row 12, which becomes
  // the new selection and in turn outlives the next reload.
  state.keyword = '1'
  expect(shown.selected?.id).toBe(31)
  state.keyword = '12'
  expect(shown.selected?.id).toBe(12)
  state.keyword = ''
  reload(42, 41)
  expect(shown.selected?.id).toBe(12)

  changeView()
  expect(shown.selected?.id).toBe(42)
  // An empty list also drops the kept preview, so 42 doesn't come back when 50 arrives.
  reload()
  expect(shown.selected).toBe(null)
  reload(50)
  expect(shown.selected?.id).toBe(50)
})

test("an administrator can't mark messages as read", async () => {
  const { markRead, markAll, calls, toasts } = open(personOf('platform_admin'))
  await markRead(reminder(12))
  await markAll()
  // The stub of `readAll` writes nothing to `calls`, but its result would appear as a toast. Empty
  // toasts therefore prove that it wasn't called.
  expect([calls, toasts]).toEqual([[], []])
})

test('marking all messages as read asks for confirmation only if some of them are filtered out', async () => {
  const { state, markAll, questions, toasts } = open(personOf('operator'), [
    reminder(12),
    reminder(31),
  ])
  await markAll()
  expect([questions, toasts]).toEqual([[], ['info: 好了']])
  state.keyword = '31'
  // One of two unread rows is shown, so a question is asked. The first answer is no and adds no
  // toast; the second is yes.
  await markAll()
  expect(toasts).toHaveLength(1)
  await markAll()
  const question = '会把全部 2 组未读标为已读，不只是筛出来的 1 组。'
  expect([questions, toasts.length]).toEqual([[question, question], 2])
})

test("a row in which only older reminders are unread can't be marked as read, but has to be expanded", async () => {
  const { markRead, toasts } = open(personOf('operator'))
  // The newest reminder is read but two folded ones aren't, so the request is refused with a hint.
  // Tab 'all' can expand rows, so the hint names no other screen.
  await markRead(reminder(12, { read_at: '2026-03-02', fold_unread: 2 }))
  await markRead(reminder(12))
  expect(toasts).toEqual(['info: 这组较早的消息仍未读，请展开逐条查看', 'success: 已标为已读'])
})

test('the message export has the filtered rows, and is refused while the inbox is loading', () => {
  const { list, state, exportRows, saved, toasts } = open(personOf('operator'))
  list.loading = true
  exportRows()
  list.loading = false
  // No row matches, which leaves only the header line and nothing to export.
  state.keyword = 'nichts'
  exportRows()
  expect(toasts).toEqual(['warning: 消息未取全，请刷新完成后导出', 'info: 没有可导的数据'])

  state.keyword = '31'
  exportRows()
  expect(saved).toEqual([
    [
      '消息_all.csv',
      ['时间', '类别', '公司', '标题', '正文', '状态'],
      ['2026-03-02 08:30', '经营变化', '素岩', 'A', 'B', '未读'],
    ],
  ])
})
