/*
 * Runs the reminders model against a fake service, an in-memory `localStorage` and dialogs with
 * preset answers, and checks loading, filters, advice, links and export. `open` builds a model
 * together with its recorders, and a test can swap `service.pages` between two loads to change
 * what the service answers. Stored texts live outside the models, so a second `open` within a test
 * acts like a later session on the same computer. They are cleared before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { createAlerts } from './alerts_model'
import { alert } from './testing'

/**
 * Must be the same key that `createAlerts` passes to its store of saved advice, or the stored
 * texts in these tests would not be found.
 */
const ADVICE = 'oa_td_alert_advice_v1'
let stored: Map<string, string>
let isFull = false
beforeEach(() => {
  stored = new Map()
  isFull = false
  // The functions look up `stored` and `isFull` at each call, so a test can change them after a
  // model was created. With `isFull` set, writing throws, as in a browser whose storage quota is
  // used up.
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem(key: string, text: string) {
      if (isFull) throw new Error('full')
      stored.set(key, text)
    },
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
})

/**
 * A page given as an array of tasks is wrapped in a successful response; an `ApiResult` is
 * returned as it is, for failures.
 */
function open(pages: readonly (readonly object[] | ApiResult)[], role = 'hq', more = {}) {
  const { deps, recorded, saved, world } = createTestDeps(personOf(role, more))
  const requests: unknown[] = []
  const dialogs = { yes: true, questions: 0 }
  const service = { pages }
  const model = createAlerts({
    ...deps,
    todos: {
      async list(params = {}) {
        requests.push(params)
        // A cursor is the index of a page as text. The first request has none and gets page 0; of
        // two pages, page 0 answers with the cursor '1' and page 1 with null, which ends the
        // loading.
        const at = Number(params.cursor ?? 0)
        const page = service.pages[at]
        // An array has no `ok` property, which tells a list of tasks from a finished response.
        if (page && 'ok' in page) return page
        const next_cursor = at + 1 < service.pages.length ? String(at + 1) : null
        return okResponse({ items: page, next_cursor })
      },
    },
    fenxiUrl: (page) => `https://fenxi.example${page}`,
    openLink: async (url) =>
      url?.startsWith('https:') ? { kind: 'browser', url } : { kind: 'blocked', text: '' },
    async copy(text, { done, none }) {
      recorded.push(text ? `copied: ${done}` : `info: ${none}`)
      return text !== ''
    },
    async confirm() {
      dialogs.questions += 1
      return dialogs.yes
    },
  })
  // Looks the group up anew at each call. Groups are frozen, so one fetched before a save still
  // has the old advice.
  const group = (at: number) => {
    const found = model.shown.groups[at]
    if (!found) throw new Error(`no group ${at}`)
    return found
  }
  return { ...model, service, requests, dialogs, recorded, saved, world, group }
}

test('pages loaded before a failure are shown, and a failed reload keeps the old list', async () => {
  const { list, shown, service, requests, exportAll, saved, recorded } = open([
    [alert(1), alert(2)],
    [alert(2), alert(3)],
    errorResponse(0),
  ])
  await list.load()
  expect(requests.slice(0, 2)).toEqual([
    { scope: 'all', status: 'open,in_progress,blocked,check', limit: 200 },
    { scope: 'all', status: 'open,in_progress,blocked,check', limit: 200, cursor: '1' },
  ])
  // Reminder 2 is on both pages but counts once, which makes 3. The notice stays empty because the
  // failure text already says that the list is incomplete.
  expect([shown.stats.reminders, shown.failure, shown.notice]).toEqual([
    3,
    '网络连接不上，暂时取不到提醒；恢复后点刷新。下面只有先取到的 3 条，复制和导出也只有这些。',
    '',
  ])
  await exportAll()
  expect([saved[0]?.[0], recorded.pop()]).toEqual([
    '提醒聚合_2026-03-02.xlsx',
    'success: 已导出 3 条提醒为 xlsx',
  ])
  // The first page of the reload succeeds with one reminder, but a list is already shown, so the 3
  // old ones stay instead of being replaced by a part.
  service.pages = [[alert(1)], errorResponse(500)]
  await list.load()
  expect([shown.stats.reminders, list.state.status]).toEqual([3, 500])
})

test('loading stops after 50 pages with a notice, and operators load only their own reminders', async () => {
  // With 51 pages of 2 reminders, loading ends after 100 of the 102, and the cursor of page 51 is
  // left over, which causes the notice.
  const pages = Array.from({ length: 51 }, (_, at) => [alert(at * 2), alert(at * 2 + 1)])
  const { list, shown, requests } = open(pages, 'operator')
  await list.load()
  expect(requests).toHaveLength(50)
  expect(requests[0]).toMatchObject({ scope: 'mine' })
  expect(shown.notice).toBe('提醒还有没取完的：已按 50 页载入 100 条；先按公司或关键词筛。')
})

test('the company filter is reset once its company has no reminders, but not after a failed load', async () => {
  const { list, state, narrow, service } = open([[alert(1), alert(2, { company_id: 'SH01' })]])
  await list.load()
  narrow({ company: 'SH01' })
  service.pages = [errorResponse(500)]
  await list.load()
  // Watchers run after the current tick, so without this wait the check would pass even if the
  // failed load did reset the filter.
  await nextTick()
  expect(state.filter.company).toBe('SH01')
  service.pages = [[alert(1)]]
  await list.load()
  await nextTick()
  expect(state.filter.company).toBe('')
})

test('advice is saved by kind and company, and leaving unsaved advice asks for confirmation', async () => {
  // Of these entries only the first is usable: its text is trimmed, while the blank text and the
  // number are ignored and disappear with the next save.
  stored.set(ADVICE, '{"all|other:库存预警":{"text":" 旧的 "},"x":{"text":" "},"y":3}')
  const tasks = [[alert(1), alert(2, { title: '差评' })]]
  const { list, editor, open: show, group, state, narrow, dialogs, recorded } = open(tasks)
  await list.load()
  const [reviews, stock] = [group(0), group(1)]
  expect([reviews.advice, stock.advice]).toEqual(['', '旧的'])

  // With the answer "no", neither switching to another kind nor closing takes effect: two
  // questions, and the drawer still shows the first kind.
  await show(stock)
  editor.write('先补 A 店\n')
  dialogs.yes = false
  await show(reviews)
  await show(null)
  expect([dialogs.questions, state.opened?.group.label]).toEqual([2, '库存预警'])

  // Changing the filters must not affect the kind in the drawer.
  narrow({ company: 'SH03' })
  // The key was fixed when the drawer opened without a company, so the text is saved under 'all|…'
  // although the filter is now SH03. The list looks under SH03 and finds no advice until the
  // filter is cleared.
  editor.save()
  expect(JSON.parse(stored.get(ADVICE) ?? '')).toEqual({
    'all|other:库存预警': { text: '先补 A 店', at: '2026-03-02T02:00:00.000Z' },
  })
  expect(editor.state.note).toBe('已保存 2026-03-02 10:00:00')
  expect(group(1).advice).toBe('')
  narrow({ company: '' })
  expect(group(1).advice).toBe('先补 A 店')

  // Saving a blank text deletes the advice. Nothing is unsaved afterwards, so closing asks no
  // third question.
  editor.write(' ')
  editor.save()
  expect([group(1).advice, recorded]).toEqual([
    '',
    ['success: 建议已保存在本机', 'success: 已清空这类提醒的建议'],
  ])
  await show(null)
  expect([dialogs.questions, state.opened]).toEqual([2, null])
})

test('unsaved advice is restored for its author only, and advice that is too long is not saved', async () => {
  const first = open([[alert(1)]])
  await first.list.load()
  await first.open(first.group(0))
  first.editor.write('字'.repeat(2003))
  first.editor.save()
  expect([first.editor.state.note, stored.has(ADVICE)]).toEqual([
    '最多 2000 字，删掉 3 字再保存',
    false,
  ])

  // The refused text was kept as a draft, so the next session of the same person gets all 2003
  // characters back.
  const second = open([[alert(1)]])
  await second.list.load()
  await second.open(second.group(0))
  expect(second.editor.state.text).toHaveLength(2003)
  second.editor.write('短的')
  isFull = true
  second.editor.save()
  expect([second.recorded, second.group(0).advice]).toEqual([
    ['error: 本机存不下建议，请先复制保存'],
    '短的',
  ])
  // The answer is "yes" here, so leaving discards the draft '短', and reopening shows the saved
  // '短的'.
  isFull = false
  second.editor.write('短')
  await second.open(null)
  expect(second.dialogs.questions).toBe(1)
  await second.open(second.group(0))
  expect(second.editor.state.text).toBe('短的')

  second.editor.write('我的草稿')
  // Drafts are stored by person number, so P2 does not get this one. '短的' is missing too, since
  // writing it to the storage failed.
  const colleague = open([[alert(1)]], 'hq', { person_no: 'P2' })
  await colleague.list.load()
  await colleague.open(colleague.group(0))
  expect(colleague.editor.state.text).toBe('')
})

test('advice is read-only while viewing as somebody else, and missing links and empty lists are reported', async () => {
  const viewer = { read_only: true }
  const { list, editor, open: show, group, recorded, ...model } = open([[alert(1)]], 'hq', viewer)
  await model.exportAll()
  await model.copyAll()
  await list.load()
  await show(group(0))
  editor.write('x')
  editor.save()
  expect([editor.state.note, stored.has(ADVICE)]).toEqual(['当前是只读视角，不能保存建议', false])
  // The kind has no page and gives null, the http link is blocked, and the https link opens
  // without a message. With the two messages for the empty list, that makes four.
  await model.openAnalysis(model.linkOf(group(0)))
  await model.openAnalysis('http://x.example')
  await model.openAnalysis('https://x.example')
  expect(recorded).toEqual([
    'info: 没有可导出的提醒',
    'info: 没有可复制的提醒',
    'info: 这类提醒没有挂分析系统页面',
    'error: 分析系统暂时打不开，请稍后重试',
  ])
})
