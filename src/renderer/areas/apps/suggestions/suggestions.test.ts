/*
 * Tests the parsing of suggestions and the models of form, assistant and screen together, against
 * a service made of functions in memory. `open` builds one form and one assistant, enters the
 * screen and loads its data; a test then writes, asks or submits and compares what was sent, shown
 * and recorded. `enter` and `leave` open and close further screens on the same form and assistant.
 * Answers are queued in `sends` and `replies`, and `service.duringRequest` lets a test act while a
 * request is under way.
 */
import { expect, test } from 'vitest'
import { effectScope } from 'vue'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { createDraftAssistant } from './draft_assistant'
import { changeText, dayText, pageText, suggestionDetailOf, suggestionListOf } from './suggestion'
import { createSuggestionDraft } from './suggestion_draft'
import { createSuggestions } from './suggestions_model'

/**
 * There is no 'task_quality', the default category of a bug, so the drafts below that are bugs
 * fall back to 'layout'. The choice with the empty label has to disappear in parsing.
 */
const OPTIONS = {
  category_enabled: true,
  reply_enabled: true,
  categories: [
    { key: 'layout', label: '栏目与布局' },
    { key: 'feature', label: '功能建议' },
    { key: 'nameless', label: '' },
  ],
}
/**
 * The time is late in the UTC day: converted to a zone a few hours east it would fall on 2 March,
 * so the 2026-03-01 in the CSV test shows that the date isn't converted.
 */
const row = (more: object = {}) => ({
  id: 42,
  title: '-按店铺导出',
  status: 'pending',
  category: 'layout',
  relation: 'submitter',
  page: '/inbox',
  created_at: '2026-03-01T22:30:00Z',
  ...more,
})
const LIST = { items: [row()], total: 9, submitted_count: 1, status_counts: { pending: 1 } }

/**
 * By default one submission succeeds; any further one gets a 500, as the queue is then empty.
 */
async function open({ options = okResponse(OPTIONS), sends = [okResponse({ id: 43 })] } = {}) {
  const { deps, recorded, saved } = createTestDeps(personOf('operator'))
  const sent: Record<string, unknown>[] = []
  const assistantRequests: unknown[] = []
  // Taken from the front, one for each question. With none left the response is successful but has
  // no data, which the assistant has to treat as a failure.
  const replies: unknown[] = []
  /** Called while a request is running. */
  const service = { duringRequest: (): unknown => null }
  const suggestionDraft = createSuggestionDraft({
    ...deps,
    // Longer than the 128 characters that are sent, so the cut shows in the request body.
    info: () => ({ version: '1'.repeat(200), osVersion: 'Windows 11' }),
    trackSent: () => recorded.push('counted'),
    requests: {
      options: () => Promise.resolve(options),
      async send(body) {
        sent.push({ ...body })
        // Yields once, so `duringRequest` runs after the caller's synchronous part has finished
        // and the request counts as running.
        await Promise.resolve()
        service.duringRequest()
        return sends.shift() ?? errorResponse(500)
      },
    },
  })
  const draftAssistant = createDraftAssistant({
    suggestionDraft,
    async ask(body) {
      assistantRequests.push(body)
      await Promise.resolve()
      service.duringRequest()
      return okResponse(replies.shift())
    },
  })
  const make = () =>
    createSuggestions({
      ...deps,
      suggestionDraft,
      draftAssistant,
      requests: {
        mine: () => Promise.resolve(okResponse(LIST)),
        pool: () => Promise.resolve(okResponse(LIST)),
        one: (id) => Promise.resolve(okResponse({ ...row(), id, can: { plus_one: true } })),
        follow: (id) =>
          Promise.resolve(okResponse({ added: true, item: { ...row(), id, watcher_count: 5 } })),
      },
    })
  /** Opens the screen. All openings share the form and the conversation with the assistant. */
  function enter() {
    // Stands in for a mounted component: stopping the scope runs its `onScopeDispose` callbacks
    // and ends its watchers, as closing the screen does.
    const scope = effectScope()
    const model = scope.run(make)
    if (!model) throw new Error('no model')
    return { model, leave: () => scope.stop() }
  }
  const { model, leave } = enter()
  // The options must be there before a test writes or drafts, as they decide which types are
  // offered and whether a category is sent.
  await Promise.all([model.options.load(), model.mine.load(), model.pool.load()])
  const write = (title: string, description = '每天都要拆') =>
    Object.assign(suggestionDraft.fields, { title, description })
  return {
    model,
    enter,
    leave,
    write,
    service,
    sent,
    assistantRequests,
    replies,
    recorded,
    saved,
  }
}

test('malformed suggestions are dropped, and missing or unknown values get a placeholder', () => {
  // Only the first row survives: 1.5 is no valid id, and the third title is blank. The unknown
  // category has no label, hence the null.
  const list = suggestionListOf({
    items: [row({ category: 'unknown' }), row({ id: 1.5 }), row({ title: '' })],
    status_counts: { pending: 2, done: -1, scheduled: '3' },
  })
  expect(list?.items.map(({ categoryLabel }) => categoryLabel)).toEqual([null])
  expect([list?.statusCounts, list?.total]).toEqual([{ pending: 2 }, null])
  expect(suggestionListOf({})).toBeNull()
  // `can: true` is not an object with `plus_one`, so it grants nothing.
  expect(
    suggestionDetailOf({ ...row(), replies: [{ content: '' }], logs: ['x', {}], can: true }),
  ).toMatchObject({ replies: [], logs: [{ action: '' }], canFollow: false, submitterName: null })
  expect(['done', 'some_key', '沈书岚', null].map(changeText)).toEqual([
    '已完成',
    '未知',
    '沈书岚',
    '—',
  ])
  expect({
    page: pageText(' /m/inbox '),
    noPage: pageText(' '),
    invalidDay: dayText('gestern'),
  }).toEqual({ page: '消息中心', noPage: '其他', invalidDay: '缺数' })
})

// The long texts are one character over their limits, 41 for 40 and 501 for 500. The blank title
// shows that spaces don't count.
test.each([
  ['标题最多 40 个字', '字'.repeat(41), '改'],
  ['先写一个标题，一句话说清是什么事', ' ', '改'],
  ['意见最多 500 个字', '改', '字'.repeat(501)],
])('an invalid suggestion isn’t sent: %s', async (problem, title, description) => {
  const { model, write, sent } = await open()
  write(title, description)
  await model.suggestionDraft.submit()
  expect([sent, model.suggestionDraft.form.state.problem]).toEqual([[], problem])
})

test('a suggestion refused as similar to others is sent again once the user confirms', async () => {
  // The second similar entry has no valid id and is dropped, so the form shows one. `mine` is
  // missing in the first, which reads as false.
  const similar = { ...errorResponse(409), data: { similar: [row(), { id: 'x' }] } }
  const { model, write, sent, recorded } = await open({ sends: [similar, okResponse({ id: 43 })] })
  // Each of these characters takes two UTF-16 units, so `length` is 80, yet the limit of 40 counts
  // code points and lets the title pass. The outer spaces are trimmed before the count.
  write(` ${'𠮷'.repeat(40)} `)
  await model.suggestionDraft.submit()
  expect(model.suggestionDraft.state.similar).toMatchObject([{ id: 42, mine: false }])
  // The argument sets `ignore_similar`, without which the service would refuse the same text
  // again.
  await model.suggestionDraft.submit(true)
  expect(sent.map((body) => body.ignore_similar)).toEqual([false, true])
  expect(sent[1]).toMatchObject({
    kind: 'suggestion',
    category: 'feature',
    page: '其他',
    title: '𠮷'.repeat(40),
    client_version: '1'.repeat(128),
  })
  expect(recorded).toEqual(['success: 建议已提交', 'counted'])
  expect(model.suggestionDraft.state).toMatchObject({
    similar: null,
    doneText: '已提交，编号 S-43；有进展会在消息中心通知你。',
  })
  expect(model.suggestionDraft.form.fields.title).toBe('')
})

test('if the categories fail to load, a suggestion is sent without a category', async () => {
  const { model, write, sent } = await open({ options: errorResponse(404) })
  expect(model.options.state.text).toBe('这项功能还没开通')
  // Without options the form offers the two kinds, so 'bug' is a valid type here and is sent as
  // the kind.
  model.suggestionDraft.type = 'bug'
  write('打不开')
  await model.suggestionDraft.submit()
  expect(sent[0]).toMatchObject({ kind: 'bug' })
  expect(sent[0]).not.toHaveProperty('category')
})

test('the assistant gets the last 12 messages, and its draft fills in the form', async () => {
  const { model, assistantRequests, replies } = await open()
  const { draftAssistant, suggestionDraft } = model
  // Each round adds a question and a reply, so the seventh request has 6 × 2 + 1 = 13 messages to
  // choose from. The first question is left out, and the oldest message sent is a reply of 3000
  // characters, cut to 2400. The blank title makes each draft unusable, so the form stays
  // untouched.
  for (let turn = 0; turn < 7; turn += 1) {
    replies.push({
      reply: '字'.repeat(3000),
      draft: { kind: 'bug', title: ' ', description: '改' },
    })
    draftAssistant.state.input = `第 ${turn} 句`
    await draftAssistant.send()
  }
  expect(suggestionDraft.state.drafted).toBe(false)
  const { messages } = assistantRequests[6] as { messages: { content: string }[] }
  expect([messages.length, messages[0]?.content.length]).toEqual([12, 2400])

  // The line break and the space become one space, which makes '按店 铺' 4 characters; 46 of the 60
  // that follow then fit into the 50.
  replies.push({
    reply: '好了',
    draft: { kind: 'bug', title: `按店\n 铺${'长'.repeat(60)}`, description: ' 改 ' },
  })
  await draftAssistant.again()
  const { title, description } = suggestionDraft.form.fields
  expect({ titleLength: title.length, titleStart: title.slice(0, 4), description }).toEqual({
    titleLength: 50,
    titleStart: '按店 铺',
    description: '改',
  })
  // The service doesn't offer the default category for a bug, so the first one is chosen.
  expect(suggestionDraft.type).toBe('layout')

  // The queue of replies is empty now, so this answer has no text.
  await draftAssistant.again()
  expect(draftAssistant.state.problem).toBe('AI 这会儿没接上，自己填写也可以')
})

const DRAFT = { reply: '好了', draft: { kind: 'bug', title: '按店铺导出', description: '改' } }

test('the assistant’s draft replaces the user’s text, which can be swapped back', async () => {
  const { model, write, service, replies, sent } = await open()
  const { draftAssistant, suggestionDraft } = model
  const title = () => suggestionDraft.fields.title
  replies.push(DRAFT, DRAFT)
  // The form is still empty, so this draft replaces nothing that could be restored.
  await draftAssistant.again()
  expect([title(), suggestionDraft.state.replaced]).toEqual(['按店铺导出', []])

  // The user writes while the assistant is answering. The second draft therefore finds text that
  // differs from the first and has to keep it, along with its type.
  service.duringRequest = () => {
    write('换个标题')
    suggestionDraft.type = 'feature'
  }
  await draftAssistant.again()
  expect([title(), suggestionDraft.state.drafted]).toEqual(['按店铺导出', true])
  suggestionDraft.swap()
  expect([title(), suggestionDraft.state.drafted]).toEqual(['换个标题', false])
  expect(suggestionDraft.type).toBe('feature')
  suggestionDraft.swap()
  expect(title()).toBe('按店铺导出')

  // The third swap brings the user's text back, so that is what gets sent. A successful submission
  // then discards the draft that was waiting in `replaced`.
  suggestionDraft.swap()
  // The hook also runs while a suggestion is being sent, so it is taken out before submitting.
  service.duringRequest = () => null
  await suggestionDraft.submit()
  expect(sent).toMatchObject([{ title: '换个标题' }])
  expect(suggestionDraft.state).toMatchObject({ replaced: [], drafted: false })
})

test('a former draft is not offered as the user’s own text', async () => {
  const { model, write, service, replies } = await open()
  const { draftAssistant, suggestionDraft } = model
  replies.push(DRAFT, DRAFT)
  service.duringRequest = () => write('换个标题')
  await draftAssistant.again()
  // Leaves the user's text in the form and the draft in `replaced`. Once the form is emptied, the
  // next draft must drop both: one text is empty, the other equals the former draft.
  suggestionDraft.swap()
  service.duringRequest = () => write('', '')
  await draftAssistant.again()
  expect(suggestionDraft.state.replaced).toEqual([])
})

test('texts that the user wrote or edited between several drafts can all be restored', async () => {
  const { model, write } = await open()
  const { applyDraft, swap, fields, state } = model.suggestionDraft
  const draft = (title: string) => applyDraft({ kind: 'bug', title, description: '改' })
  write('自己写的')
  draft('初稿')
  write('改过的初稿')
  draft('二稿')
  draft('三稿')
  // Before the first swap `replaced` holds 改过的初稿 and 自己写的; 二稿 was never edited, so it isn't kept.
  // Each swap takes the first entry and puts the current text at the end, so the third one reaches
  // 三稿 and the fourth starts over.
  const seen = [1, 2, 3, 4].map(() => {
    swap()
    return [fields.title, state.drafted]
  })
  expect(seen).toEqual([
    ['改过的初稿', false],
    ['自己写的', false],
    ['三稿', true],
    ['改过的初稿', false],
  ])

  // Same title as the draft but another description, so it counts as edited and is kept. The
  // unedited 三稿 that the swaps had put in the list is removed.
  write('三稿', '也改过')
  draft('四稿')
  expect(state.replaced.map(({ title }) => title)).toEqual(['三稿', '自己写的'])
})

test('the assistant’s reply fills in the form while another screen is open', async () => {
  const { model, leave, enter, service, replies } = await open()
  const { draftAssistant } = model
  // The screen closes while the question is running. The assistant was created outside the
  // screen's scope, so its answer still arrives.
  service.duringRequest = leave
  replies.push(DRAFT)
  Object.assign(draftAssistant.state, { shown: true, input: '导出' })
  await draftAssistant.send()
  draftAssistant.state.input = '还有一'
  const back = enter()
  expect(back.model.draftAssistant.state).toMatchObject({
    shown: true,
    input: '还有一',
    busy: false,
  })
  expect([draftAssistant.state.turns.length, back.model.suggestionDraft.fields.title]).toEqual([
    2,
    '按店铺导出',
  ])
})

test('closing the screen deletes the conversation if its suggestion was sent', async () => {
  const { model, leave, enter, replies } = await open()
  replies.push(DRAFT)
  await model.draftAssistant.again()
  await model.suggestionDraft.submit()
  // Sending alone keeps the question and the reply; it is leaving the screen that deletes them.
  expect(model.draftAssistant.state.turns).toHaveLength(2)
  leave()
  expect(enter().model.draftAssistant.isBegun).toBe(false)
})

test.each([
  ['was sent', okResponse({ id: 43 }), '', ['success: 建议已提交', 'counted']],
  ['was refused', errorResponse(500), '旧标题', ['error: 建议反馈：提交没成功，请稍后再试']],
])(
  'after the screen is closed, a toast reports that the suggestion %s',
  async (_, response, titleLeft, toasts) => {
    const { model, leave, enter, write, service, recorded, sent } = await open({
      sends: [response],
    })
    write('旧标题')
    // The screen is closed and opened again during the request, and the second submission must not
    // send anything: the form is still busy and `sent` stays at 1. Leaving once more shows that
    // the toast needs no open screen.
    service.duringRequest = () => {
      leave()
      const back = enter()
      void back.model.suggestionDraft.submit()
      expect([back.model.suggestionDraft.form.state.busy, sent.length]).toEqual([true, 1])
      back.leave()
    }
    await model.suggestionDraft.submit()
    expect([recorded, enter().model.suggestionDraft.fields.title]).toEqual([toasts, titleLeft])
  },
)

test('text written while a suggestion is being sent stays in the form', async () => {
  const { model, write, service } = await open()
  write('旧标题')
  // The text no longer equals what was sent, so success must not clear it, and the renewed form is
  // ready for the next submission.
  service.duringRequest = () => write('新标题')
  await model.suggestionDraft.submit()
  expect(model.suggestionDraft.fields.title).toBe('新标题')
  expect(model.suggestionDraft.form.state).toMatchObject({ open: true, busy: false })
})

test('following a suggestion updates its drawer, and 我的建议 is exported as CSV', async () => {
  const { model, recorded, saved } = await open()
  model.state.openId = 42
  // Setting `openId` starts loading the detail without a promise to await, hence the poll.
  await expect.poll(() => model.opened?.detail.state.data?.canFollow).toBe(true)
  await model.follow(42)
  expect(model.opened?.detail.state.data?.watcherCount).toBe(5)
  // The list has no `followed_count`, which reads as 暂时取不到 and not as 0. The single pending
  // suggestion is the one in progress, and the 9 is the pool's total, not its number of loaded
  // rows.
  expect(model.summary).toBe(
    '我提的 1 条，在办 1 条、已完成 0 条；我跟进的 暂时取不到 条；有 0 条官方已回复。公司建议池共 9 条。',
  )
  model.exportMine()
  expect(saved).toEqual([
    [
      '我的建议_2026-03-02.csv',
      ['编号', '类型', '标题', '状态', '涉及页面', '提交时间', '官方回复'],
      ['S-42', '栏目与布局', '-按店铺导出', '待处理', '消息中心', '2026-03-01', '暂无官方回复'],
    ],
  ])
  expect(recorded).toEqual([
    'success: 已跟上 S-42，有进展一起通知你',
    'success: 已导出本页已取到的 1 条；最多 30 条，不含更早记录',
  ])
})
