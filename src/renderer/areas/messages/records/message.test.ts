/*
 * Checks how raw reminders and hub responses become the values and texts on screen, with the
 * weight on incomplete or contradictory input. Raw fields go through the parsers directly or by
 * way of the `reminder` and `inboxPage` helpers, and the results are compared with exact texts.
 * The cases mostly fix which field wins when two disagree and whether bad input rejects a whole
 * response or one entry.
 */
import { expect, test } from 'vitest'
import { batchReadText, messageFailureText, readGroupText } from '../workspace/message_texts'
import { parseClasses, parseFoldBody } from './hub_responses'
import { canExpand, companyText, msgOf, msgTypeOf, timeText } from './message'
import { inboxPage, rawReminder, reminder } from './testing'

// Most rows contain two fields that point to different types, so they fix the precedence: the
// category is decided before the domain and the audience.
test.each([
  [
    'an overdue task is a nudge, even in the data domain',
    { category: 'task_overdue', domain: 'data' },
    'nudge',
  ],
  ['an urgent category is a nudge', { category: 'URGENT_order' }, 'nudge'],
  [
    'stale data are a data message, even for the system audience',
    { category: 'data_stale', audience: 'hq_system' },
    'data',
  ],
  [
    'an unknown category in the data domain is a data message',
    { category: 'x', domain: 'data' },
    'data',
  ],
  [
    'a misc message is a system notice, even in the order domain',
    { category: 'misc', domain: 'order' },
    'system',
  ],
  ['a message for the system audience is a system notice', { audience: 'hq_system' }, 'system'],
  ['any other message is a business change', {}, 'biz'],
])('%s', (_, raw, type) => expect(msgTypeOf(raw)).toBe(type))

test('a missing company name, shop name or time is shown as missing, never as a code', () => {
  // A given name wins over any id, even over the asterisk. Without a name, three special ids have
  // fixed texts, and an ordinary one such as SH09 is reported as missing rather than shown.
  expect(
    [
      { company_name: '素岩', company_id: '*' },
      { company_id: '*' },
      { company_id: 'HQ', company_name: '' },
      { company_id: '_ops' },
      { company_id: 'SH09' },
    ].map(companyText),
  ).toEqual(['素岩', '全集团', '总部', '系统', '公司缺数'])
  // The time is shown eight hours ahead of UTC, so 16:30 becomes 00:30 on the next day.
  expect(['2024-05-01T16:30:00Z', 'gestern', null].map(timeText)).toEqual([
    '2024-05-02 00:30',
    '收到时间缺数',
    '收到时间缺数',
  ])
  // A shop code without a name counts as a missing name, whereas a name that is present but empty
  // stays empty.
  expect([
    reminder(1, { shop_code: 'a1' }).shop,
    reminder(1, { shop_code: 'a1', shop_name: '' }).shop,
    reminder(1).shop,
  ]).toEqual(['店铺名称缺数', '', ''])
})

test('a row counts as read only if all reminders behind it are read', () => {
  // The unread count of the fold outweighs the read time: the last row has been read itself, yet
  // two reminders behind it have not. Without either field, the row counts as one unread reminder.
  const rows = [
    { fold_unread: 0 },
    {},
    { read_at: '2026-03-02' },
    { read_at: '2026-03-02', fold_unread: 2, fold_count: 3 },
  ].map((fields) => reminder(1, fields))
  expect(rows.map(({ read, foldUnread }) => [read, foldUnread])).toEqual([
    [true, 0],
    [false, 1],
    [true, 0],
    [false, 2],
  ])
  // Either a second folded reminder or a single merged alarm makes a row expandable; a fold of one
  // is just the row itself.
  expect(
    [{ fold_count: 2 }, { oa_merged_count: 1 }, { fold_count: 1 }].map((fields) =>
      canExpand(reminder(1, fields)),
    ),
  ).toEqual([true, true, false])
  // Only `id` is required.
  expect(msgOf({ id: 7 })).toMatchObject({ title: '', body: '', group: '', company: '公司缺数' })
})

test('an inbox page with one malformed reminder is rejected as a whole', () => {
  // Each bad entry is placed beside a good one, so null proves that the page is rejected and not
  // shortened. An id of 0 or 1.5 counts as malformed.
  for (const bad of [null, 'text', {}, { id: 0 }, { id: 1.5 }])
    expect(parseFoldBody(inboxPage([rawReminder(1), bad]))).toBeNull()
  // The list is valid here, but the unread count is missing.
  expect(parseFoldBody({ items: [] })).toBeNull()
  // An offset that is not a positive whole number means that there is no next page.
  expect(
    [60, 0, -1, 1.5].map((next_offset) => parseFoldBody(inboxPage([], { next_offset }))?.next),
  ).toEqual([60, null, null, null])
})

test('message counts have a fixed order, and a later count of the same audience replaces the first', () => {
  // The input has the audiences in the wrong order, ops twice, an unknown one and a null. What
  // remains is ops with the later total of 5, followed by hq_system; the total of 3.9 is cut to 3.
  const classes = parseClasses({
    total_unread: 3.9,
    audiences: [
      { audience: 'hq_system', total: 1 },
      { audience: 'ops', total: 1 },
      { audience: 'ops', total: 5, domains: [{ domain: 'promo' }, { domain: 'x' }] },
      { audience: 'constructor', total: 9 },
      null,
    ],
    companies: [{ company_id: 'SH03', shops: [{ shop_code: '' }] }, { total: 4 }],
  })
  expect(classes).toMatchObject({
    totalUnread: 3,
    audiences: [{ label: '我该办的', total: 5, domains: [{ label: '推广' }] }, { total: 1 }],
    companies: [{ companyName: 'SH03', shops: [{ shopCode: null }] }],
  })
  expect(parseClasses({ audiences: {} })).toBeNull()
})

test('failed requests are explained by status, and marking as read reports skipped urgent reminders', () => {
  const text = (status: number, error = '') => messageFailureText({ status, error })
  expect([0, 401, 403, 404, 503].map((status) => text(status))).toEqual([
    '网络未连接，请检查网络后重试',
    '消息暂时无法查看，请稍后刷新',
    '没有权限查看这些消息',
    '这项功能还没开通',
    '数据服务暂时不可用，请稍后刷新',
  ])
  // The service's own text replaces the standard one for 401 and 503, but not for a missing
  // connection or for 403.
  expect([0, 401, 403, 503].map((status) => text(status, '维护中'))).toEqual([
    '网络未连接，请检查网络后重试',
    '维护中',
    '没有权限查看这些消息',
    '维护中',
  ])
  expect([batchReadText(3, 0, 2), batchReadText(0, 1, 0)]).toEqual([
    '已读 3 条，紧急 2 条需要逐条处理',
    '没有可标为已读的消息，1 条没标成功，请再点一次',
  ])
  // A response without usable data reads the same as one in which nothing was marked.
  expect([{ changed: 4, skipped_urgent: 1 }, { changed: 2 }, null].map(readGroupText)).toEqual([
    '已读 4 条，紧急消息需要逐条处理（跳过 1 条）',
    '已读 2 条',
    '本类没有可标为已读的消息',
  ])
})
