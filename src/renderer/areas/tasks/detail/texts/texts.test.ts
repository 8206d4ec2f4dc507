/*
 * Checks the texts, link splitting, stop reasons, recheck states and button rules of the task page
 * by calling their functions directly. Tasks are built with sampleTask from fields as the service
 * names them, such as created_at and timeline, and the functions then read them as createdAt and
 * trail. Dates that stand for today are passed in as arguments, so these results don't depend on
 * the clock.
 */
import { expect, test } from 'vitest'
import { sampleTask } from '../../action/testing'
import { recheckItemsOf } from '../../evidence/recheck_items'
import { recheckNodes } from '../../evidence/recheck_milestones'
import { recheckDaysOf } from './recheck_days'
import { acceptDisabledReason, submitDisabledReason, taskButtons } from './task_buttons'
import { dateTimeText, splitDetailLink, stopOf, taskTexts } from './task_texts'

const HOSTS = ['fenxi.lanhe.example']
const SITE = 'https://fenxi.lanhe.example'

// The last 详情 line is the one taken out, so in the second row the first link stays in the text.
// That row also shows the link normalised: the host becomes lower case and the default port 443
// disappears. A path without a host, another host and a link with a user name stay in the text and
// give null.
test.each([
  [`看到：少了\n详情：${SITE}/a\n\n`, '看到：少了', `${SITE}/a`],
  [
    `详情：${SITE}/a\n 详情: ${SITE.replace('fenxi', 'FENXI')}:443/b `,
    `详情：${SITE}/a`,
    `${SITE}/b`,
  ],
  ['详情：/plan/todo/3', '详情：/plan/todo/3', null],
  ['详情：https://elsewhere.example/a', '详情：https://elsewhere.example/a', null],
  ['详情：https://me@fenxi.lanhe.example/', '详情：https://me@fenxi.lanhe.example/', null],
])('the detail text %j is split into the text %j and the link %j', (text, detail, link) => {
  expect(splitDetailLink(text, HOSTS)).toEqual({ detail, link })
})

// A missing 影响 line falls back to the problem, so both null cases end in the same comparison.
test('the impact is shown only if it differs from the problem', () => {
  const impactOf = (detail: string) => taskTexts(sampleTask({ detail }), []).impact
  expect(impactOf('看到：断货\n影响：每天少卖 44 件')).toBe('每天少卖 44 件')
  expect([impactOf('看到：断货\n影响：断货'), impactOf('看到：断货')]).toEqual([null, null])
})

test('a blocked task shows its reason, and a rejected task shows its reason until work is reported again', () => {
  const stop = (status: string, ...actions: string[]) => {
    // The note repeats its action, so the expected reason proves which entry was picked. For the
    // blocked task that is block, although nudge came later.
    const timeline = actions.map((action) => ({ action, note: `${action}：原因` }))
    return stopOf(sampleTask({ status, timeline }))
  }
  expect(stop('in_progress', 'submit', 'reject')).toEqual({ label: '打回', why: 'reject：原因' })
  expect(stop('in_progress', 'reject', 'report')).toBeNull()
  expect(stop('blocked', 'block', 'nudge')).toEqual({ label: '卡住', why: 'block：原因' })
})

/**
 * All verdicts fall on day 7, so several of them compete for the first recheck.
 */
const verdicts = (...all: string[]) =>
  recheckItemsOf(all.map((verdict) => ({ day: 7, verdict, verdict_text: verdict })))

test.each([
  ['done', ['effective', '见效'], '见效'],
  ['done', ['effective', 'worse'], '多条结论'],
  ['done', ['有效'], '有效'],
  ['done', ['待回查'], '待回查'],
  ['in_progress', ['effective'], '未到'],
])(
  'a task with status %s and the verdicts %j shows %s for its first recheck',
  (status, states, shown) => {
    // Seven days after 1 March is 8 March, so on 9 March the first recheck is due. The unfinished
    // task still shows 未到, even with a verdict.
    const task = sampleTask({ status, created_at: '2026-03-01', done_at: '2026-03-01' })
    expect(recheckDaysOf(task, verdicts(...states), '2026-03-09')[0]?.state).toBe(shown)
  },
)

test('the main button is 验收通过 rather than 回报进展 if the user can accept the task, and never 改派', () => {
  const mains = (more: object, isManager = false) =>
    taskButtons(sampleTask(more), isManager).flatMap(({ kind, isMain }) => (isMain ? kind : []))
  const mine = { owner_is_me: true, can_report: true }
  expect(mains(mine)).toEqual(['report'])
  // Only the manager flag differs from the next case, and it alone turns the main button from
  // report into accept.
  expect(mains({ ...mine, status: 'check', actions: ['done'] }, true)).toEqual(['accept'])
  expect(mains({ ...mine, status: 'check', actions: ['done'] })).toEqual(['report'])
  expect(mains({ actions: ['assign'] }, true)).toEqual([])
})

test('submitting and accepting show why they are disabled: the state of the task or the role of the user', () => {
  const why = (more: object, isManager = true) => {
    const task = sampleTask(more)
    return [submitDisabledReason(task), acceptDisabledReason(task, isManager)]
  }
  expect(why({ owner_is_me: true })).toEqual([null, '还没人提交验收'])
  // The status is that of the case before, but without the manager role the reason names the role,
  // not the state.
  expect(why({ owner_is_me: true, has_rows: true }, false)).toEqual([
    '这件任务按行办理，请在下面逐行提交',
    '只有负责人或老板能验收',
  ])
  expect(why({ status: 'check', actions: ['done'] })).toEqual(['只有负责人能提交验收', null])
})

test('recheck days of an open task count from its creation, and an ended task without an end date has none', () => {
  const open = sampleTask({ created_at: '2024-05-01T08:30:00Z' })
  expect(recheckNodes(open, '2024-05-08').map(({ date, state }) => [date, state])).toEqual([
    ['2024-05-08', '已到期'],
    ['2024-05-15', '未到'],
    ['2024-05-29', '未到'],
  ])
  // A done task without an end date doesn't fall back to its creation date.
  expect(
    recheckNodes(sampleTask({ status: 'done', created_at: '2024-05-01' }), '2024-05-08'),
  ).toEqual([])
  expect([dateTimeText('2024-05-01T08:30:00Z'), dateTimeText('')]).toEqual([
    '2024-05-01 08:30',
    '缺数',
  ])
})
