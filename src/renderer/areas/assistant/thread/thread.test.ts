/*
 * Checks a whole thread through its public models: asking, stopping and retrying, the subject of a
 * question, loading conversations, and what can be done with an answer. Most tests open a thread,
 * send a question, deliver the events of the answer by hand and compare the visible texts or the
 * logged requests. Several deliberately leave a promise pending while something else happens, so
 * where they wait is part of what they test. An empty string among the texts is an answer that has
 * received no text.
 */
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { parseAiDeepLinkParams } from '../../../../core/links'
import type { AiAskReply } from '../../../../shared/ai_question'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { newV2Answer } from '../answer/ai_answer'
import { isAnswer, scopeOfQuestion } from '../asking/chat_items'
import type { Subject } from '../asking/subject'
import { createTaskDraft } from './task_draft'
import { BEGUN, openThread, settled, stored } from './testing'
import { useSources } from './use_sources'

test('an answer is built from its events, and the next question continues the conversation', () => {
  const { asking, conversation, receive, requests, texts } = openThread()
  asking.state.content = '  这周扣推广后利润为什么掉了？先做哪几件事好 '
  asking.sendInput()
  const { content } = asking.state
  // The question is trimmed before it is used, and the title is cut to 20 characters, which drops
  // the final 好 of this 21-character question.
  expect({ content, title: conversation.state.title, canAsk: asking.canAsk }).toEqual({
    content: '',
    title: '这周扣推广后利润为什么掉了？先做哪几件事',
    canAsk: false,
  })
  // The first answer is still in progress, so a second question is refused.
  expect(asking.send('还有呢')).toBe(false)

  receive('delta', { text: '少了' })
  // Request 7 was not sent by this thread, so its text must not end up in the open answer.
  receive('delta', { text: '别家的' }, 7)
  receive('delta', { text: '三单' })
  receive('done', { conversation_id: 12, message_id: 40 })
  receive('delta', { text: '太晚' })
  expect(texts()).toEqual(['这周扣推广后利润为什么掉了？先做哪几件事好', '少了三单'])
  expect(asking.send('还有呢')).toBe(true)
  // The first question had no conversation yet. The final event supplied ID 12, which the second
  // question continues.
  expect(requests.map(({ conversationId }) => conversationId)).toEqual([null, 12])
})

test('a stopped answer keeps its text, and later events are ignored', () => {
  const { asking, conversation, receive, writes } = openThread()
  asking.send('利润')
  receive('delta', { text: '少了' })
  asking.stop()
  // The error arrives after the stop and must change neither the status nor the text that was
  // kept.
  receive('error', { detail: '断了', ended: 'interrupted' })
  expect(conversation.lastAnswer?.answer).toMatchObject({ status: 'stopped', text: '少了' })
  expect([writes, asking.canAsk]).toEqual([[['stop', 'request-1']], true])
})

test('the ID of a new conversation is looked up after a stop, but ignored if another one has begun', async () => {
  const { asking, conversation, service, requests } = openThread()
  const ids = () => requests.map(({ conversationId }) => conversationId)
  service.newConversation = 12
  asking.send('利润')
  asking.stop()
  // The first question was stopped before any event named its conversation, so asking again has to
  // wait for the lookup. That is why the second request carries 12 and not null.
  asking.reask()
  await settled()
  expect([conversation.state.id, ids()]).toEqual([12, [null, 12]])

  asking.stop()
  asking.beginAnew()
  asking.send('利润')
  asking.stop()
  // The lookup could still find 12 here, but its result belongs to a conversation that the user
  // has left and must not be applied to the new one.
  asking.beginAnew()
  await settled()
  expect(conversation.state.id).toBeNull()
})

test('questions that are stopped in quick succession belong to the same conversation', async () => {
  const { asking, service, requests } = openThread()
  service.newConversation = 12
  asking.send('利润')
  asking.stop()
  // This question is stopped while it waits for the ID of the conversation, so it is not sent at
  // all. The log holds the first and third questions only.
  asking.send('成本')
  asking.stop()
  asking.send('退货')
  await settled()
  expect(requests).toMatchObject([
    { text: '利润', conversationId: null },
    { text: '退货', conversationId: 12 },
  ])
})

// A refusal is a reply that reports failure, while a lost question is a rejected promise. Both
// must end the answer, or nothing more could be asked.
test.each<[string, () => Promise<AiAskReply>, string]>([
  ['refused', () => Promise.resolve({ ...BEGUN, ok: false, status: 403 }), '没有权限查看'],
  ['lost', () => Promise.reject(new Error('gone')), '本机没有连接到提问通道，请稍后再试'],
])('a question that is %s shows the reason, and can be asked again', async (_, reply, error) => {
  const { asking, conversation, service, texts, receive } = openThread()
  service.reply = reply
  asking.send('利润')
  await settled()
  expect(conversation.lastAnswer?.answer).toMatchObject({ status: 'failed', error })
  service.reply = () => Promise.resolve(BEGUN)
  asking.reask()
  receive('delta', { text: '少了' })
  // Asking again replaces the failed pair instead of adding a second copy of the question.
  expect(texts()).toEqual(['利润', '少了'])
})

test.each([
  ['the refused question', '', '还有呢'],
  ['the newly typed text', '那上个月呢', '那上个月呢'],
])(
  'a new conversation after a deleted one starts with %s in the composer',
  async (_, typed, text) => {
    const { asking, conversation, service } = openThread()
    await conversation.open(3)
    // The 404 says that conversation 3 no longer exists, so the refused question could not be
    // continued there.
    service.reply = () => Promise.resolve({ ...BEGUN, ok: false, status: 404 })
    asking.send('还有呢')
    await settled()
    asking.state.content = typed
    // The refused question is put back only if the composer is empty. Text typed since then takes
    // precedence.
    asking.begin()
    expect([conversation.state.items, asking.state.content]).toEqual([[], text])
    // Beginning once more clears the composer, so the refused question is offered a single time.
    asking.begin()
    expect(asking.state.content).toBe('')
  },
)

test('asking in a deleted conversation fails with that reason, and a retry begins a new conversation', async () => {
  const { asking, conversation, service, requests, texts } = openThread()
  await conversation.open(3)
  service.reply = () => Promise.resolve({ ...BEGUN, ok: false, status: 404 })
  asking.send('还有呢')
  await settled()
  const failed = conversation.lastAnswer?.answer ?? newV2Answer(0)
  expect(failed.error).toBe('这段对话已经删掉了，请新建对话')
  // The retry drops the items of the deleted conversation and sends no conversation ID, since the
  // old one would be refused again.
  asking.retry(failed)
  expect([texts(), requests.at(-1)?.conversationId]).toEqual([['还有呢', ''], null])
  await settled()
  // The service still answers 404, but without a conversation ID the same status gets a different
  // explanation.
  expect(conversation.lastAnswer?.answer.error).toBe('这项功能还没开通')
})

test('an edited question replaces the original, unless another conversation has been opened', async () => {
  const { asking, conversation, receive, texts } = openThread()
  asking.send('甲')
  receive('done')
  asking.send('乙')
  receive('done')
  asking.editLast()
  expect(asking.state.content).toBe('乙')
  asking.state.content = '丙'
  asking.sendInput()
  receive('done')
  // The question 乙 and its answer are gone from the thread, and the new pair stands in their
  // place.
  expect(texts()).toEqual(['甲', '', '丙', ''])

  asking.editLast()
  // Sending a text directly doesn't count as submitting the edit, so it is appended and 丙 stays.
  asking.send('接着问')
  receive('done')
  expect(texts()).toEqual(['甲', '', '丙', '', '接着问', ''])

  asking.state.content = '半句'
  asking.useQuick({ question: '本周新增客户' })
  asking.useQuick({ question: '昨天经营情况' })
  // A second quick question replaces the first, while the text typed by the user is kept above it.
  expect(asking.state.content).toBe('半句\n昨天经营情况')
  asking.state.content = ''

  asking.editLast()
  // The edit refers to a question in the conversation that was left. After the switch it must not
  // overwrite the last question of conversation 3, so the text is sent as a new one.
  await conversation.open(3)
  asking.sendInput()
  expect(texts()).toEqual(['问题 3', '问题 3的回答', '接着问', ''])
})

test('the first conversation in the list opens automatically, unless a question is asked while it loads', async () => {
  const { asking, conversation, texts } = openThread()
  const newest = () => Promise.resolve({ id: 9, title: '利润', updatedAt: '' })
  await conversation.openNewest(newest())
  // The title comes from the loaded conversation and not from the entry in the list, which says
  // 利润.
  expect(conversation.state).toMatchObject({ id: 9, title: '第 9 段' })

  asking.beginAnew()
  const opening = conversation.openNewest(newest())
  // The question is sent while the newest conversation is still being fetched. Opening that
  // conversation afterwards would remove the question from view, so the result is dropped.
  asking.send('先问一句')
  await opening
  await settled()
  expect([conversation.state.id, texts()]).toEqual([null, ['先问一句', '']])
})

test('a question can only be sent once the chosen conversation has loaded', async () => {
  const { asking, conversation, requests } = openThread()
  await conversation.open(3)
  // Not awaited, so conversation 3 is still shown while 4 is chosen. A question sent now could end
  // up in the wrong one.
  const opening = conversation.open(4)
  asking.state.content = '还有呢'
  asking.sendInput()
  // Nothing is sent, and the text stays in the composer for another try.
  expect([requests, asking.state.content]).toEqual([[], '还有呢'])
  await opening
  asking.sendInput()
  expect(requests).toMatchObject([{ conversationId: 4, text: '还有呢' }])
})

test('a conversation is titled after its expert, who is selected again on reopening', async () => {
  const { asking, conversation, expert, service, requests, receive } = openThread()
  asking.state.content = '上周哪些代发客户掉得最厉害'
  asking.choose('kehu')
  asking.sendInput()
  expect([conversation.state.title, requests[0]?.expert]).toEqual([
    '客户专家 · 上周哪些代发客户掉得最厉害',
    'kehu',
  ])
  receive('done')
  await conversation.open(3)
  // The title of conversation 3 names no expert, so the earlier choice is cleared instead of being
  // carried along.
  expect(expert.key).toBeNull()
  service.conversation = () => Promise.resolve(stored('推广专家 · 花费', '花费'))
  await conversation.open(4)
  // The expert is recognized by the beginning of the stored title.
  expect(expert.key).toBe('tuiguang')
})

test('a question begins with its company and shop, in place of an earlier prefix', async () => {
  const { asking, subject, requests, receive, texts } = openThread('hq')
  subject.setCompany('SH03')
  await settled()
  // One shop in the list has no name, which is reported, yet the other shop can still be chosen.
  expect(subject.choices.state.text).toBe('数据服务暂时不可用，店铺清单不完整')
  subject.setShop('A1')
  asking.send('利润')
  receive('done')
  subject.setShop('')
  // The edited question was sent with the shop in its prefix. With the shop cleared, that prefix
  // is replaced by one for the company, not put in front of the old one.
  asking.editLast()
  asking.sendInput()
  expect(texts()).toEqual(['关于公司「素岩」：利润', ''])
  expect(requests).toMatchObject([
    {
      text: '关于店铺「A店」（素岩）：利润',
      companies: ['SH03'],
      context: { company: 'SH03', objectType: 'shop', objectKey: 'A1', object: '店铺：A店' },
    },
    { companies: ['SH03'], context: null },
  ])
})

test('a question is about the task passed to the assistant, unless the user can no longer see it', async () => {
  const { asking, subject, requests, receive } = openThread()
  // The title passed along is outdated. The loaded one, 补货, is what the request names, while the
  // evidence is kept from the caller.
  await subject.takeTask({ todoId: 7, title: '旧标题', shopCode: null, evidence: '缺 3 件' })
  asking.send('怎么办')
  receive('done')
  // Not found means that the user can't see the task, so it is dropped with a hint.
  await subject.takeTask({ todoId: 8, title: '没了', shopCode: null })
  expect(subject.state).toMatchObject({ task: null, hint: '这张任务现在看不到了，已按普通问题问' })
  // A failing service proves nothing about the task, so it is kept with the title that was passed
  // along.
  await subject.takeTask({ todoId: 9, title: '没读到', shopCode: null })
  expect(subject.state).toMatchObject({ task: { title: '没读到' }, hint: '' })
  const late = subject.takeTask({ todoId: 7, title: '补货', shopCode: null })
  // Clearing must win over the load that is still running, or the task would reappear when that
  // load ends.
  subject.clear()
  await late
  expect(subject.state.task).toBeNull()
  asking.send('怎么办')
  expect(requests).toMatchObject([
    { taskId: 7, evidence: '缺 3 件', context: { object: '任务 T-7 · 补货', objectType: 'task' } },
    { taskId: null, context: null },
  ])
})

const TASK = { todoId: 7, title: '补货', shopCode: null, companyId: 'SH04' }
/**
 * Failing here reports an unreadable query by its text, and since the call throws, the result is
 * never null for the callers.
 */
const linkTo = (query: string) => parseAiDeepLinkParams(`?${query}`) ?? expect.fail(query)

test.each<[string, (subject: Subject) => unknown, object]>([
  [
    'a task that is still being loaded',
    (subject) => void subject.takeTask(TASK),
    { taskId: 7, context: { company: 'SH04', objectKey: '7' } },
  ],
  [
    'a task that has been loaded',
    (subject) => subject.takeTask(TASK),
    { taskId: 7, context: { company: 'SH04', objectKey: '7' } },
  ],
  [
    'a link to another company',
    (subject) => subject.takeLink(linkTo('company=SH04&object=退货率')),
    { taskId: null, context: { company: 'motang', object: '退货率' } },
  ],
  [
    'a second link',
    (subject) => {
      // The unknown company leaves a hint and the object is set. The second link must remove both,
      // although it names no object itself.
      subject.takeLink(linkTo('company=nobody&object=退货率'))
      subject.takeLink(linkTo('company=SH04'))
    },
    { taskId: null, context: { company: 'motang', object: null } },
  ],
  [
    'a link after a task',
    async (subject) => {
      await subject.takeTask(TASK)
      subject.takeLink(linkTo('company=SH04'))
    },
    { taskId: null, context: { company: 'motang', objectType: null } },
  ],
])('%s replaces all that was chosen for the next question', async (_, take, about) => {
  const { asking, subject, requests } = openThread('hq')
  subject.setCompany('SH03')
  await settled()
  subject.setShop('A1')
  await take(subject)
  asking.send('怎么办')
  // The text has no prefix and the list of companies is null, so neither SH03 nor shop A1 is left
  // over from before.
  expect(requests).toMatchObject([{ text: '怎么办', companies: null, ...about }])
  expect(subject.state).toMatchObject({ company: '', shop: '', hint: '' })
  subject.setShop('A1')
  // Choosing a shop afterwards works in the other direction and drops the task.
  expect(subject.state.task).toBeNull()
})

test.each([
  ['an object replaces', 'object=退货率', { object: '退货率', objectType: null }],
  ['an object without a name replaces', 'object_type=item&object_key=9', { objectKey: '9' }],
  ['only a date keeps', 'date=2026-02-28', { date: '2026-02-28', objectKey: 'A1' }],
])('a link with %s the chosen shop, and the company stays chosen', async (_, query, context) => {
  const { asking, subject, requests } = openThread('hq')
  subject.setCompany('SH03')
  await settled()
  subject.setShop('A1')
  // None of these links names a company, so SH03 stays. The shop gives way only if the link has an
  // object or an object key of its own.
  subject.takeLink(linkTo(query))
  asking.send('怎么办')
  expect(requests).toMatchObject([{ companies: ['SH03'], context }])
})

test('companies can be chosen, and are named in the question, even if their shops fail to load', async () => {
  const { asking, subject, requests, service, receive } = openThread('hq')
  subject.toggle()
  await settled()
  // The names of the companies were loaded before this point. Later failures must not remove them,
  // because the prefix of the question is built from them.
  service.shops = () => errorResponse(500)
  subject.setCompany('SH03')
  asking.send('利润')
  receive('done')
  await settled()
  subject.setCompany('SH01')
  asking.send('利润')
  expect(requests.map(({ text }) => text)).toEqual([
    '关于公司「素岩」：利润',
    '关于公司「橙溪」：利润',
  ])
})

test('a question that is asked again keeps the company that it was about', async () => {
  const { asking, conversation, subject, requests, receive } = openThread('hq')
  subject.toggle()
  await settled()
  subject.setCompany('SH03')
  asking.send('利润')
  receive('error')
  const first = conversation.lastAnswer?.answer ?? newV2Answer(0)
  await settled()
  // The choice changes after the failure, yet asking again repeats SH03, because the request
  // follows the original question and not the current selection.
  subject.setCompany('SH01')
  asking.reask()
  receive('done')
  asking.send('利润')
  receive('done')
  // This answer was already replaced when the question was asked again, so retrying it sends
  // nothing and the log stays at three requests.
  asking.retry(first)
  receive('done')
  expect(requests.map(({ text, companies }) => [text, companies])).toEqual([
    ['关于公司「素岩」：利润', ['SH03']],
    ['关于公司「素岩」：利润', ['SH03']],
    ['关于公司「橙溪」：利润', ['SH01']],
  ])

  await conversation.open(3)
  asking.reask()
  // A question loaded from a stored conversation has no company on record here, so none is sent,
  // even though SH01 was chosen earlier.
  expect(requests.at(-1)).toMatchObject({ text: '问题 3', companies: null, context: null })
})

// The role hq may follow a link to another registered company, while boss is limited to its own. A
// rejected company leaves a hint, and the date of the link still applies.
test.each([
  ['hq', 'SH01', 'chengxi', ''],
  ['boss', 'suyan', 'suyan', ''],
  ['boss', 'chengxi', null, '链接里的公司不是本公司，已忽略'],
  ['hq', 'nobody', null, '链接里的公司没登记，已忽略'],
])(
  'for the role %s, a link to the company %s sets the company of the question to %s',
  (role, company, about, hint) => {
    const { subject } = openThread(role)
    const link = parseAiDeepLinkParams(`?company=${company}&date=2026-02-28`)
    if (link) subject.takeLink(link)
    expect(subject.state).toMatchObject({ link: { company: about, date: '2026-02-28' }, hint })
  },
)

test('a conversation that fails to load leaves the open one unchanged', async () => {
  const { conversation, service, recorded } = openThread()
  await conversation.open(3)
  service.conversation = () => Promise.resolve(errorResponse(404))
  expect(await conversation.open(4)).toBe(false)
  // The response reports success but its body is not a conversation, so it must be treated as a
  // failure too.
  service.conversation = () => Promise.resolve(okResponse('<html>'))
  expect(await conversation.open(5)).toBe(false)
  // The opening marker has to be reset as well, because a conversation that still counts as
  // loading would block new questions.
  expect(conversation.state).toMatchObject({ id: 3, opening: null })
  expect(recorded).toEqual([
    'error: 这段对话已经删掉了，请新建对话',
    'error: 数据服务暂时不可用，请稍后重试',
  ])
})

test('an answer that was finished in the background is shown in its place in the conversation', async () => {
  const { conversation, asking, receive, service, texts } = openThread()
  asking.send('利润')
  receive('background')
  // The final event brings the conversation and message IDs, by which the finished text can be
  // fetched and matched later.
  receive('done', { conversation_id: 3, message_id: 5 })
  const state = (more: object) => () =>
    Promise.resolve(okResponse({ messages: [{ role: 'assistant', id: 5, ...more }] }))
  service.conversation = state({ state: 'pending' })
  await conversation.catchUp()
  // A pending message leaves the answer marked as running in the background, so it can be fetched
  // again.
  expect(conversation.lastAnswer?.answer.background).not.toBeNull()

  service.conversation = state({ state: 'done', content: '少了三单' })
  const late = conversation.catchUp()
  // A new question is sent while the finished answer is being fetched. The result is held off
  // until that question has been answered, and a later fetch fills it in.
  asking.send('还有呢')
  await late
  expect(texts()).toEqual(['利润', '', '还有呢', ''])
  receive('done')
  await conversation.catchUp()
  // The text goes to the answer with message ID 5, which is no longer the last one in the thread.
  expect(texts()).toEqual(['利润', '少了三单', '还有呢', ''])
})

test('the sources of the last answer are shown, unless an earlier answer is selected', async () => {
  const { conversation, asking, service } = openThread()
  const answers = ['少了 [E-1001]', '多了 [E-1002]'].map((content) => ({
    role: 'assistant',
    content,
  }))
  service.conversation = () => Promise.resolve(okResponse({ messages: answers }))
  await conversation.open(3)
  const sources = useSources(conversation)
  const refs = () => sources.shown.map(({ ref }) => ref)
  expect(refs()).toEqual(['E-1002'])
  const [first] = conversation.state.items.filter(isAnswer)
  if (first) sources.show('E-1001', first.answer)
  expect([refs(), sources.state.picked]).toEqual([['E-1001'], 'E-1001'])
  // A new question makes its own answer the last one. The selection of the earlier answer is
  // dropped, and the list is empty because the new answer cites nothing yet.
  asking.send('还有呢')
  await nextTick()
  expect([refs(), sources.state.picked]).toEqual([[], null])
})

test('an answer is rated and remembered, and a double click schedules its question only once', async () => {
  const { acting, writes, recorded } = openThread()
  // The text is a space and 150 characters. It is remembered trimmed and cut to 100.
  const answer = { ...newV2Answer(0), messageId: 4, text: ` ${'长'.repeat(150)}` }
  expect(await acting.rate(answer, 'down', '数不对')).toBe(true)
  // Without a message ID there is nothing to attach a rating to, so the call reports false and
  // writes nothing.
  expect(await acting.rate({ ...answer, messageId: null }, 'up', null)).toBe(false)
  await acting.remember(answer)
  await acting.remember({ ...answer, text: ' ' })
  // The second call starts before the first has finished, which is how a double click arrives. One
  // schedule is written.
  const twice = [acting.schedule('利润', 'weekly'), acting.schedule('利润', 'weekly')]
  await Promise.all(twice)
  // The question already has a weekly schedule, so this call neither adds a daily one nor replaces
  // it.
  await acting.schedule('利润', 'daily')
  expect(acting.isScheduled('利润')).toBe(true)
  // Null cancels the schedule. The double call again leads to one write, with the ID 1 that the
  // fake service gave the schedule.
  await Promise.all([acting.schedule('利润', null), acting.schedule('利润', null)])
  expect(acting.isScheduled('利润')).toBe(false)
  expect(writes).toEqual([
    ['feedback', 4, 'down', '数不对'],
    ['memory', '长'.repeat(100)],
    ['schedule', { question: '利润', freq: 'weekly', weekday: 1, time: '09:00' }],
    ['unschedule', 1],
  ])
  expect(recorded).toEqual([
    'success: 已反馈，谢谢',
    'success: 已记住',
    'error: 这条回答还没有文字，没记上',
    'success: 已设置：每周一 09:00 推给你',
    'success: 已取消定时推送',
  ])
})

test('a question is only scheduled once the schedules have loaded and have none for it', async () => {
  const { acting, service, writes, recorded } = openThread()
  service.schedules = null
  // The list could not be loaded, so it is unknown whether a schedule exists. Writing now might
  // create a duplicate.
  await acting.schedule('利润', 'daily')
  expect(recorded).toEqual(['error: 数据服务暂时不可用，请稍后重试'])
  service.schedules = [{ id: 3, question: '利润', time: '09:00' }]
  // The list now loads and already holds this question, so nothing is written.
  await acting.schedule('利润', 'daily')
  expect(acting.isScheduled('利润')).toBe(true)
  expect(writes).toEqual([])
})

test('while viewing as somebody else, conversations can be opened, but nothing is asked or scheduled', async () => {
  const { asking, conversation, acting, requests, writes } = openThread('boss', { read_only: true })
  expect(await conversation.open(3)).toBe(true)
  // Beginning anew has no effect for such a viewer, so conversation 3 stays open.
  asking.beginAnew()
  asking.send('利润')
  asking.reask()
  await acting.schedule('利润', 'daily')
  expect({ id: conversation.state.id, requests, writes }).toEqual({
    id: 3,
    requests: [],
    writes: [],
  })
})

// The company comes first in the result although the question names the shop first. Parentheses in
// the question itself are not taken for a company.
test.each([
  ['关于店铺「甲店」（素岩）：利润（扣推广）', ['素岩', '甲店']],
  ['关于店铺「甲店」：利润（扣推广）', ['甲店']],
  ['关于公司「素岩」：利润', ['素岩']],
  ['利润（扣推广）', []],
])('the company and shop named in the question "%s" are %j', (question, scope) => {
  expect(scopeOfQuestion(question)).toEqual(scope)
})

test('a task created from an answer is assigned to the user by default', async () => {
  const { conversation, asking, receive, deps } = openThread()
  asking.send('长'.repeat(300))
  // The answer is blank, so the task's detail falls back to the question, whose 300 characters fit
  // the limit. The title and the object are cut to 200.
  receive('delta', { text: ' ' })
  receive('done', { conversation_id: 3, message_id: 5 })
  const writes: unknown[] = []
  const created: number[] = []
  const drafts = createTaskDraft({
    ...deps,
    conversation,
    created: (id) => void created.push(id),
    assistant: {
      taskOptions: () =>
        Promise.resolve(okResponse({ items: [{ id: 4, name: '许青' }, { id: '5' }], self_id: 4 })),
      createTask(draft) {
        writes.push(draft)
        // The first reply carries the ID 0, which doesn't count as a task ID, so both outcomes of
        // a submitted form are covered.
        return Promise.resolve(okResponse({ id: writes.length === 1 ? 0 : 77 }))
      },
    },
  })
  const answer = conversation.lastAnswer?.answer ?? newV2Answer(0)
  drafts.open({ ...answer, messageId: null }, '没存下来')
  expect(drafts.draft).toBeNull()

  drafts.open(answer, conversation.lastQuestion?.text ?? '')
  const { form, owners } = drafts.draft ?? {}
  // The owners have not been loaded yet, so no owner is set. The form reports the problem and
  // sends nothing.
  await form?.save()
  expect(form?.state.problem).toBe('请填标题、对象、说明和负责人')
  // Loading finds the user's own ID, 4, among the people and presets it, which supplies the
  // missing field.
  await owners?.load()
  await form?.save()
  expect(form?.state.problem).toBe('任务已提交，但没有收到任务编号')
  await form?.save()
  expect(writes[0]).toEqual({
    title: '长'.repeat(200),
    object: '长'.repeat(200),
    detail: '长'.repeat(300),
    owner_id: 4,
    due_date: null,
    source_conversation_id: 3,
    source_message_id: 5,
  })
  // Receiving the ID 77 closes the form, records the task under message 5 and reports the creation
  // once.
  expect({ isOpen: form?.state.open, created, task: drafts.tasks.get(5) }).toEqual({
    isOpen: false,
    created: [5],
    task: 77,
  })
})
