/** Parses the suggestions that users have sent about the client, and formats their texts. */
import { dateOnly } from '../../../../core/tools/days'
import { DASH } from '../../../../core/tools/numbers'
import {
  countOrNull,
  nonBlank,
  bool,
  idOf,
  isObj,
  validEntries,
  obj,
  lookup,
} from '../../../../core/tools/readers'
import { from, listOf, shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

const MISSING = '缺数'
export const NOT_GIVEN = '暂时没有'

const STATUS_LABELS: Readonly<Record<string, string>> = {
  pending: '待处理',
  confirmed: '已确认',
  scheduled: '排期中',
  done: '已完成',
  rejected: '不做',
}
/**
 * Follows the order in which the labels are written above, so moving a label also moves its step.
 */
export const STATUS_STEPS = Object.values(STATUS_LABELS)
export const OPEN_STATUSES = ['pending', 'confirmed', 'scheduled']

const CATEGORY_LABELS: Readonly<Record<string, string>> = {
  task_quality: '任务质量',
  layout: '栏目与布局',
  data_question: '数据疑问',
  feature: '功能建议',
}

export type Kind = 'bug' | 'suggestion'
const KIND_LABELS: Readonly<Record<string, string>> = { bug: '问题', suggestion: '建议' }

/** The names of pages by path. Older suggestions contain the path instead of the name. */
const PAGE_NAMES: Readonly<Record<string, string>> = {
  '/inbox': '消息中心',
  '/m/inbox': '消息中心',
  '/plan': '工作规划',
  '/home': '今日经营',
  '/tasks': '我的任务',
  '/team': '工作闭环',
  '/ai': 'AI经营助手',
  '/fenxi': '数据分析',
  '/order_upload': '订单上传',
  '/settings': '系统设置',
  '/feedback': '建议反馈',
  '/external': '外部入口',
}
export const OTHER_PAGE = '其他'

const ACTION_NAMES: Readonly<Record<string, string>> = {
  submit: '提交',
  status: '改状态',
  assign: '指派',
  plus_one: '跟进',
  merge: '合并',
  merge_in: '并入',
  reopen: '重新打开',
}

export const statusLabel = (status: string) => lookup(STATUS_LABELS, status) ?? MISSING
export const kindLabel = (kind: string) => lookup(KIND_LABELS, kind) ?? MISSING
export const actionName = (action: string) => lookup(ACTION_NAMES, action) ?? '处理'
export const suggestionNo = (id: number) => `S-${String(id)}`
/**
 * The path is trimmed before the lookup: ' /m/inbox ' gives 消息中心. Text that is no known path is
 * taken as a name and shown as it is. `||` is needed for the last step, because a blank page trims
 * to '', which `??` would let through.
 */
export const pageText = (page: string) =>
  lookup(PAGE_NAMES, page.trim()) ?? (page.trim() || OTHER_PAGE)
/** The date part of a timestamp from the service, without converting the time zone. */
export const dayText = (time: string | null) => dateOnly(time) || MISSING

/** Formats the old or new value in a log entry: a status, a name or free text. */
export function changeText(value: string | null): string {
  if (value === null) return DASH
  // Order matters: 'done' is a known status and becomes 已完成, while 'some_key' only looks like a
  // key and becomes 未知. Anything else, such as a Chinese name, is shown unchanged.
  return lookup(STATUS_LABELS, value) ?? (/^[a-z][a-z0-9_]*$/.test(value) ? '未知' : value)
}

const nameOf = (person: unknown) => nonBlank(obj(person)?.name)

const replyOf = shape(
  { content: nonBlank },
  { personName: from('person', nameOf), createdAt: nonBlank },
)

/**
 * Nothing is required here, so even {} gives an entry, with an empty action and null elsewhere. A
 * value that is no object, such as 'x', is dropped from the log.
 */
const logOf = shape(
  {},
  {
    action: text,
    actorName: nonBlank,
    from: nonBlank,
    to: nonBlank,
    note: nonBlank,
    createdAt: nonBlank,
  },
)

const ABOUT = {
  kind: text,
  status: text,
  page: text,
  createdAt: nonBlank,
  watcherCount: countOrNull,
}

/** Adds `categoryLabel`, as the service may send only the key of a category, not its label. */
const withCategory =
  <T extends object>(read: (raw: unknown) => T | null) =>
  (raw: unknown) => {
    const record = read(raw)
    // The `isObj` check also narrows `raw` for the two category fields read below, which `read`
    // doesn't pass on.
    if (record === null || !isObj(raw)) return null
    // A label from the service wins over the local table. An unknown key without a label gives
    // null, so that callers can choose their own placeholder.
    const categoryLabel =
      nonBlank(raw.category_label) ?? lookup(CATEGORY_LABELS, raw.category) ?? null
    return Object.freeze({ ...record, categoryLabel })
  }

const suggestionOf = withCategory(
  shape(
    { id: idOf, title: nonBlank },
    { ...ABOUT, submitterName: nonBlank, relation: text, lastReply: replyOf },
  ),
)
export type Suggestion = Accepted<typeof suggestionOf>

/**
 * Checks the counts one by one, so a bad one costs only itself: { pending: 2, done: -1, scheduled:
 * '3' } becomes { pending: 2 }. A missing object gives {}, not null.
 */
const countsOf = (value: unknown) =>
  Object.fromEntries(
    Object.entries(obj(value) ?? {}).flatMap(([status, count]) => {
      const known = countOrNull(count)
      return known === null ? [] : [[status, known]]
    }),
  )

/**
 * Only `items` is required: without it the whole list is null. A malformed row is left out, and a
 * missing total is null, which differs from a total of 0.
 */
export const suggestionListOf = shape(
  { items: listOf(suggestionOf) },
  {
    total: countOrNull,
    submittedCount: countOrNull,
    followedCount: countOrNull,
    statusCounts: countsOf,
    unknownStatusCount: countOrNull,
  },
)

/**
 * Less strict than a row of the list: only the id is required, so a suggestion without a title can
 * still be opened. The names come from nested objects here, where list rows have `submitterName`
 * directly.
 */
export const suggestionDetailOf = withCategory(
  shape(
    { id: idOf },
    {
      ...ABOUT,
      title: text,
      description: text,
      submitterName: from('submitter', nameOf),
      assigneeName: from('assignee', nameOf),
      logs: (value) => validEntries(value, logOf),
      replies: (value) => validEntries(value, replyOf),
      canFollow: from('can', (can) => isTrue(obj(can)?.plus_one)),
    },
  ),
)
export type SuggestionDetail = Accepted<typeof suggestionDetailOf>

const similarOf = shape(
  { id: idOf, title: nonBlank },
  { status: text, watcherCount: countOrNull, mine: isTrue },
)
export type SimilarSuggestion = Accepted<typeof similarOf>
export const similarIn = (response: unknown) => validEntries(obj(response)?.similar, similarOf)

/**
 * The service calls it `key`, the form `value`. A choice without a label is dropped, as it would
 * show as a blank option.
 */
const choicesOf = (value: unknown) =>
  validEntries(value, shape({ value: from('key', nonBlank), label: nonBlank }))

/**
 * Both flags are required, so a response without them counts as malformed instead of as options
 * that are switched off.
 */
export const suggestionOptionsOf = shape(
  { categoryEnabled: bool, replyEnabled: bool },
  { categories: choicesOf, kinds: choicesOf },
)
