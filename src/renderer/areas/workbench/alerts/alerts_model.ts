/*
 * Holds the state and the actions of the reminders screen. Loaded pages pass through the filter
 * into groups, and the totals, texts, links and the spreadsheet are derived from these groups, so
 * what is copied or exported matches what is shown. Saved advice is looked up by company filter
 * and kind, and it joins the groups while they are computed. The drawer keeps the key and company
 * it was opened with, so later filter changes do not redirect its advice.
 */
import { computed, reactive, shallowReactive, watch } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import { fmtNum } from '../../../../core/tools/numbers'
import { workbookOf } from '../../../../core/tools/workbook'
import type { Bridge } from '../../../../shared/channels'
import type { copyText } from '../../../base/model_kit/copy_text'
import { createLoad } from '../../../base/model_kit/load'
import type { LoadContext } from '../../../base/model_kit/load'
import { readPages } from '../../../base/model_kit/pages'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { textByStatus } from '../../../base/requests/status_text'
import { tdRoleOf } from '../../../base/roles'
import type { TodoApi } from '../../tasks/shared/todo_api'
import { createAdviceEditor } from './advice_editor'
import type { AdviceEditorDeps } from './advice_editor'
import { adviceKeyOf, createAdviceStore } from './advice_store'
import {
  analysisLinkOf,
  companyOptions,
  filteredItems,
  groupsOf,
  NO_FILTER,
  statsOf,
} from './alert_groups'
import type { AlertFilter, AlertGroup, AlertStats, LinkDeps } from './alert_groups'
import { alertPageOf } from './alert_item'
import { alertSheet, allText, groupText } from './alert_texts'

const PAGE_SIZE = 200
/**
 * Limits one load to 50 requests, which is 50 × 200 = 10,000 reminders at most. `notice` tells the
 * user when more are left.
 */
const MOST_PAGES = 50
const OPEN = 'open,in_progress,blocked,check'

const NO_RIGHT = '没有查看提醒的权限；请确认登录身份或联系管理员。'
export const alertFailure = textByStatus(
  {
    0: '网络连接不上，暂时取不到提醒；恢复后点刷新。',
    401: NO_RIGHT,
    403: NO_RIGHT,
    404: '提醒汇总功能还没开通。',
  },
  '提醒暂时没取到，请稍后点刷新。',
)

export interface AlertsDeps extends ScreenDeps, Pick<AdviceEditorDeps, 'confirm'> {
  readonly todos: Pick<TodoApi, 'list'>
  readonly fenxiUrl: LinkDeps['fenxiUrl']
  readonly openLink: Bridge['openLink']
  readonly copy: typeof copyText
}

/** The kind of reminder in the drawer, as it was when the drawer was opened. */
export interface OpenedGroup {
  /** The key of the kind's saved advice, which stays the same when the filters change. */
  readonly key: string
  /**
   * A snapshot: its counts and advice do not follow later loads or saves, unlike the groups in
   * `shown`.
   */
  readonly group: AlertGroup
  readonly company: string
}

export function createAlerts(deps: AlertsDeps) {
  const { todos, fenxiUrl, openLink, copy, person, toast, now, saveFile } = deps
  const list = createLoad({
    // Other roles, and a person without a known role, load their own reminders only.
    scope: () => (['hq', 'boss'].includes(tdRoleOf(person()) ?? '') ? 'all' : 'mine'),
    ask: (scope, reading: LoadContext) =>
      readPages({
        reading,
        // The first request has no cursor yet, and the parameter is then left out instead of being
        // sent as null.
        ask: (cursor) =>
          todos.list({
            scope,
            status: OPEN,
            limit: PAGE_SIZE,
            ...(cursor !== null && { cursor }),
          }),
        read: alertPageOf,
        failureText: alertFailure,
        // Stopping here leaves `next` set in the data, and `notice` relies on that.
        enough: (_, pages) => pages === MOST_PAGES,
        // If a later page fails, the pages before it are shown only if no list is shown yet.
        keepParts: reading.previous === null,
      }),
  })

  const saved = createAdviceStore('oa_td_alert_advice_v1', now)
  // The person number is read once, when the model is created, so another person needs a new
  // model. Saved advice has no person in its key and is shared by those who use this computer.
  const drafts = createAdviceStore(`oa_td_alert_drafts_v1:${person()?.person_no}`, now)
  const editor = createAdviceEditor({ ...deps, saved, drafts })

  // Only replacing `filter` or `opened` as a whole is noticed. A change inside the filter object
  // would not update the screen, so `narrow` and the watcher below assign a new object.
  const state = shallowReactive({
    filter: NO_FILTER,
    opened: null as OpenedGroup | null,
  })
  const items = computed(() => list.state.data?.items ?? [])
  const shown = reactive({
    items,
    companies: computed(() => companyOptions(items.value)),
    groups: computed(() => {
      const { company } = state.filter
      // The key contains the company of the filter, so the same kind can have one advice for all
      // companies and another for a single one.
      const adviceOf = (kind: string) => saved.find(adviceKeyOf(company, kind))?.text ?? ''
      return groupsOf(filteredItems(items.value, state.filter), adviceOf)
    }),
    stats: computed((): AlertStats => statsOf(shown.groups)),
    /** A notice if there are more reminders than were loaded; otherwise empty. */
    notice: computed(() =>
      list.state.kind === 'ready' && list.state.data.next !== null
        ? `提醒还有没取完的：已按 ${MOST_PAGES} 页载入 ${fmtNum(items.value.length)} 条；先按公司或关键词筛。`
        : '',
    ),
    /** Why the reminders, or the last pages of them, failed to load. */
    failure: computed(() => {
      const { data, text } = list.state
      // A text together with a leftover cursor means that the list is incomplete. A complete list
      // that survives a failed reload has no cursor, so the plain text is shown.
      const isPart = text !== '' && data !== null && data.next !== null
      return isPart
        ? `${text}下面只有先取到的 ${fmtNum(items.value.length)} 条，复制和导出也只有这些。`
        : text
    }),
  })
  // The source is false unless the last load succeeded, so a failed load cannot reset the filter.
  // The option '' is always in the list, so "all companies" is never reset either.
  watch(
    () => list.state.kind === 'ready' && shown.companies,
    (companies) => {
      if (companies && !companies.some(({ value }) => value === state.filter.company))
        state.filter = { ...state.filter, company: '' }
    },
  )

  // The third argument can be the `OpenedGroup`, which gives the link for the company the drawer
  // was opened with instead of the current filter.
  const linkOf = (
    group: AlertGroup,
    detailUrl: string | null = null,
    { company }: Pick<AlertFilter, 'company'> = state.filter,
  ) => analysisLinkOf(group, { company, fenxiUrl }, detailUrl)

  /** Opens the drawer for a kind; null closes it. Asks first if unsaved advice would be lost. */
  async function open(group: AlertGroup | null) {
    // Company and key are taken before the question is asked, so they still belong together if the
    // filter changes while the dialog is open.
    const { company } = state.filter
    const key = group && adviceKeyOf(company, group.key)
    // Choosing the open kind again does nothing and asks nothing. The same kind under another
    // company filter has another key and counts as leaving.
    if (state.opened?.key === key || (state.opened && !(await editor.leave()))) return
    state.opened = group && key !== null ? { key, group, company } : null
    if (key !== null) editor.start(key)
  }

  return Object.freeze({
    list,
    state,
    shown,
    editor,
    linkOf,
    open,
    narrow: (change: Partial<AlertFilter>) => void (state.filter = { ...state.filter, ...change }),

    async openAnalysis(link: string | null) {
      if (link === null) return toast.info('这类提醒没有挂分析系统页面')
      // A rejected call becomes null and leads to the same message as a blocked link.
      const action = await openLink(link).catch(() => null)
      if (action?.kind !== 'browser') toast.error('分析系统暂时打不开，请稍后重试')
    },
    copyGroup: (group: AlertGroup) =>
      copy(groupText(group, linkOf(group)), { done: '这类提醒已复制' }),
    copyAll() {
      const { groups, stats } = shown
      const text = allText(groups, stats, linkOf, shanghaiDate(0, now()))
      // An empty text makes `copy` report `none`. Without this check, the head with its zeros
      // would be copied.
      return copy(groups.length > 0 ? text : '', {
        done: '全部提醒已复制',
        none: '没有可复制的提醒',
      })
    },
    exportAll() {
      const { groups, stats } = shown
      if (groups.length === 0) return toast.info('没有可导出的提醒')
      // The date is that of Shanghai, whatever time zone the computer is set to.
      const today = shanghaiDate(0, now())
      // Without the time of day, both clicks of a double click create the same file.
      const bytes = workbookOf(alertSheet(groups, linkOf), new Date(`${today}T00:00`))
      void saveFile(`提醒聚合_${today}.xlsx`, bytes, {
        done: `已导出 ${stats.reminders} 条提醒为 xlsx`,
      })
    },
  })
}
export type Alerts = ReturnType<typeof createAlerts>
