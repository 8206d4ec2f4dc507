/*
 * Takes reminders from raw records to what users see and copy: records are read into items,
 * grouped by kind, filtered and linked, then written as text, spreadsheet rows or the details of
 * one reminder. Most of the tests build their input with `alert`, overriding only the fields that
 * matter to the case. The expected counts and orders depend on the titles, since these decide both
 * the kind and the number of members.
 */
import { expect, test } from 'vitest'
import { categoryOf, countOfTitle } from './alert_class'
import { cellText, detailOf, detailText } from './alert_detail'
import {
  analysisLinkOf,
  companyOptions,
  filteredItems,
  groupsOf,
  NO_FILTER,
  statsOf,
} from './alert_groups'
import type { AlertFilter } from './alert_groups'
import { alertPageOf } from './alert_item'
import { alertSheet, allText, groupText } from './alert_texts'
import { alert } from './testing'

/**
 * A rejected page reads as an empty list here, so tests of the rejection itself call alertPageOf
 * directly.
 */
const read = (...tasks: readonly object[]) => alertPageOf({ items: tasks })?.items ?? []
/**
 * Groups without any advice, for the tests that don't look at it.
 */
const groups = (...tasks: readonly object[]) => groupsOf(read(...tasks), () => '')

// The columns are title, module, expected key and expected count. The title is tried alone first,
// so 今天回访 stays churn in the module 售后. Within a title, words for goods beat words for customers:
// 售后客户召回 is high_aftersale. If only the module helps, 沉默 is tested before 召回. A title that is
// nothing but a count falls back to the module, and a colon at the very start doesn't cut the
// title.
test.each([
  ['高售后预警：A 店（1,234 个）', '', 'high_aftersale', 1234],
  ['库存预警：A 店（12 个） ', '库存', 'other:库存预警', 12],
  ['库存预警', '沉默客户', 'silent', null],
  ['库存预警', '召回沉默客户', 'silent', null],
  ['售后客户召回', '', 'high_aftersale', null],
  ['商品去处待定', '召回', 'goods_delist', null],
  ['建议提价', '', 'promo_increase', null],
  ['今天回访', '售后', 'churn', null],
  ['（5 个）', '', 'other:其他提醒', 5],
  ['（5 个）', '评价', 'other:评价', 5],
  ['：差评', '', 'other:：差评', null],
  ['差评 (3 个）', '', 'other:差评', 3],
  ['差评（99999999999999999999 个）', '', 'other:差评', null],
  ['差评（, 个）', '', 'other:差评', null],
])(
  'a reminder titled %j in the module %j is of the kind %j and has the count %j',
  (title, module, key, count) => {
    // The count is read from the untrimmed title, which shows that spaces after the bracket are
    // tolerated. A number beyond the safe integers, or a lone comma, gives null.
    expect([categoryOf(title.trim(), module).key, countOfTitle(title)]).toEqual([key, count])
  },
)

test('only valid business reminders are listed, and a page with nothing but invalid reminders is rejected', () => {
  // The first four each break one rule: a blank title, a string as id, another source, and
  // ai_exec. The fifth has only blank optional fields, so it is kept with substitutes.
  const items = read(
    alert(1, { title: '  ' }),
    alert('2'),
    alert(3, { source: 'oa' }),
    alert(4, { ai_exec: true }),
    alert(5, { company_name: ' ', status_label: '', owner: null, updated_at: '' }),
  )
  expect(items).toMatchObject([
    {
      id: 5,
      companyName: '未登记的公司',
      statusLabel: 'open',
      ownerName: '',
      updatedAt: '2026-03-01',
    },
  ])
  expect(alertPageOf({ items: [alert(1, { title: '' })] })).toBeNull()
  expect(alertPageOf(null)).toBeNull()
  // An empty page is valid, unlike one whose reminders were all dropped. A blank cursor means that
  // no page follows.
  expect(alertPageOf({ items: [], next_cursor: ' ' })).toEqual({ items: [], next: null })
})

test('known kinds of reminders come first, then urgent and frequent kinds, each across all companies', () => {
  // Three reminders share the title 差评 but differ in company, urgency and status, so they must
  // merge into one kind.
  const found = groups(
    alert(1, { title: '物流（2 个）' }),
    alert(2, { title: '差评' }),
    alert(3, {
      title: '差评',
      urgency: 'urgent',
      updated_at: '2026-03-03',
      status_label: '处理中',
    }),
    alert(4, { title: '差评', company_id: 'SH01', company_name: '橙溪', detail_url: '/todo' }),
    alert(5, { title: '报表' }),
    alert(6, { title: '提价' }),
    alert(7, { title: '召回（1,000 个）' }),
  )
  // 差评 precedes the other unknown kinds with its urgent reminder and its count of 3. 物流 has 2
  // members but comes after 报表, so members don't decide the order.
  expect(found.map(({ label }) => label)).toEqual([
    '停单客户召回',
    '需要加大推广的商品',
    '差评',
    '报表',
    '物流',
  ])
  // A title without a number counts as one member, hence 3. The date is the latest of the three,
  // and the link comes from the only reminder that has one.
  expect(found[2]).toMatchObject({
    count: 3,
    memberCount: 3,
    companies: 2,
    companyNames: '2 家公司',
    urgent: true,
    updatedAt: '2026-03-03',
    statusText: '待处理、处理中',
    detailUrl: '/todo',
  })
  // The members add up as 1,000 + 1 + 3 + 1 + 2 = 1,007.
  expect(statsOf(found)).toEqual({
    groups: 5,
    reminders: 7,
    members: 1007,
    companies: 2,
    urgent: 1,
    advice: 0,
  })
})

test.each<[string, Partial<AlertFilter>, number[]]>([
  ['an empty filter', {}, [1, 2, 3]],
  ['a company', { company: 'SH01' }, [2]],
  ['urgency', { onlyUrgent: true }, [3]],
  ['the owner’s name', { keyword: ' 许青 ' }, [3]],
  ['a company and a word', { keyword: '缺货', company: 'SH03' }, [1]],
  // The name isn't in the text of any reminder.
  ['the name of a kind', { keyword: '沉默预警' }, [3]],
])('the reminder filter finds all matches for %s', (_, filter, ids) => {
  // 客户下跌 belongs to the kind 沉默预警, which is why that keyword finds the third reminder. The spaces
  // around 许青 in the filter must be ignored.
  const items = read(
    alert(1, { detail: '明天缺货' }),
    alert(2, { company_id: 'SH01', company_name: '橙溪', detail: '缺货' }),
    alert(3, { title: '客户下跌', urgency: 'urgent', owner: { name: '许青' } }),
  )
  expect(filteredItems(items, { ...NO_FILTER, ...filter }).map(({ id }) => id)).toEqual(ids)
  expect(companyOptions(items).map(({ label }) => label)).toEqual(['全部公司', '素岩', '橙溪'])
})

test('a kind of reminder from one company links to that reminder’s page, from several to the kind’s page', () => {
  const requests: unknown[] = []
  const deps = {
    company: '',
    // Records its arguments, so the test can also tell which links were built without it.
    fenxiUrl(page: string, company: string | null) {
      requests.push([page, company])
      return `fenxi:${page}`
    },
  }
  const linkOf = (tasks: object[], company = '', detailUrl?: string) => {
    const [group] = groups(...tasks)
    return group && analysisLinkOf(group, { ...deps, company }, detailUrl)
  }
  const full = alert(1, { title: '召回', detail_url: 'HTTPS://x.example/1' })
  const there = alert(2, { title: '召回', company_id: 'SH01' })
  // A full address is returned unchanged, even with the scheme in capitals.
  expect(linkOf([full])).toBe('HTTPS://x.example/1')
  expect(linkOf([full, there])).toBe('fenxi:/td/customers/2')
  // The given page replaces that of the kind; it gains a leading slash, and the chosen company is
  // passed along.
  expect(linkOf([full, there], 'SH01', 'todo')).toBe('fenxi:/todo')
  expect(linkOf([alert(1), alert(2, { company_id: 'SH01' })])).toBeNull()
  // Just two of the four links went through fenxiUrl: neither the full address nor the null result
  // asked for one.
  expect(requests).toEqual([
    ['/td/customers/2', null],
    ['/todo', 'SH01'],
  ])
})

test('the copied text and the spreadsheet list every reminder with the data of its kind', () => {
  const found = groupsOf(
    read(
      alert(1, { title: '召回（1,200 个）', detail: '第一行\n\n  第二行' }),
      alert(2, { title: '回访' }),
      alert(3, { title: '差评' }),
    ),
    (kind) => (kind === 'churn' ? '先打电话' : ''),
  )
  const [churn] = found
  // The total is 1,200 + 1, as 回访 has no number. The line breaks in the detail are folded into
  // spaces, so each explanation stays on one line.
  expect(churn && groupText(churn, 'https://x.example').split('\n')).toEqual([
    '停单客户召回｜素岩',
    '口径：超过 2 天没下单的 1688 代发客户，逐客户跟进；点开是每一位客户的完整记录。',
    '提醒 2 条；清单 1,201 个；待处理；最新 2026-03-02 08:30:00',
    '1. 素岩 · 召回（1,200 个）',
    '   说明：第一行 第二行',
    '2. 素岩 · 回访',
    '链接：https://x.example',
    'AI 建议：先打电话',
  ])
  // The s flag lets the dot match line breaks, so the pattern can skip the rest of the first kind.
  expect(allText(found, statsOf(found), () => null, '2026-03-02')).toMatch(
    /^提醒聚合（2026-03-02）\n当前范围 2 类、3 条提醒，清单 1,202 个\n\n1\. 停单.*\n\n2\. 差评｜素岩\n/s,
  )
  const { rows, widths } = alertSheet(found, () => null)
  // One header row and three reminders, each as wide as the list of widths.
  expect(rows.map(({ length }) => length)).toEqual([10, 10, 10, 10])
  expect(widths).toHaveLength(10)
  // Each reminder repeats the data of its kind, so 1201 is the total of the kind, not of this row.
  // Unlike in the copied text, the detail keeps its line breaks.
  expect(rows[1]).toEqual([
    '素岩',
    '停单客户召回',
    '2',
    '1201',
    '待处理',
    '2026-03-02 08:30:00',
    '',
    '先打电话',
    '召回（1,200 个）',
    '第一行\n\n  第二行',
  ])
})

test('the rows of a reminder are shown and copied with their first eight columns', () => {
  expect([null, '甲', 1234.5, true, false, { a: 1 }].map(cellText)).toEqual([
    '',
    '甲',
    '1,234.5',
    '是',
    '否',
    '{"a":1}',
  ])
  const wide = Object.fromEntries(Array.from({ length: 10 }, (_, at) => [`列${at}`, at]))
  // The first two rows have eleven different columns between them, of which eight remain: 客户 and
  // 列0 to 列6. The third row has no columns and disappears.
  const detail = detailOf({
    id: 1,
    title: '召回',
    rows: [{ columns: { 客户: '甲' } }, { columns: wide }, { columns: null }],
  })
  const [group] = groups(alert(1, { title: '召回' }))
  // Skips the label, the companies and the description. Both rows keep all eight cells, with empty
  // ones where a row lacks the column.
  expect(group && detail && detailText(group, detail).split('\n').slice(3)).toEqual([
    '提醒 1 条；清单 1 个',
    '',
    '召回',
    '',
    '客户\t列0\t列1\t列2\t列3\t列4\t列5\t列6',
    '甲\t\t\t\t\t\t\t',
    '\t0\t1\t2\t3\t4\t5\t6',
  ])
  expect(detailOf({ id: '1' })).toBeNull()
})
