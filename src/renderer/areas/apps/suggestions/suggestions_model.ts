/*
 * Builds the reactive model of a screen with three views: a form, the user's own suggestions and a
 * company pool. Both lists are read through `createLoad`, and rows, counts and the summary are
 * computed from what they hold. The draft and its form come from the caller. A change of the
 * draft's `sent` or an answered follow request reloads both lists. The factory registers watchers
 * and a dispose hook, so call it inside a Vue effect scope; otherwise nothing stops them.
 */
import { computed, onScopeDispose, reactive, shallowReactive, watch } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import { obj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { useOpened } from '../../../base/model_kit/opened'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { appFailureText, textByStatus, withMalformedText } from '../../../base/requests/status_text'
import { isReadOnly } from '../../../base/roles'
import { samePerson } from '../../../base/same_person'
import type { DraftAssistant } from './draft_assistant'
import {
  dayText,
  kindLabel,
  NOT_GIVEN,
  OPEN_STATUSES,
  pageText,
  statusLabel,
  suggestionDetailOf,
  suggestionListOf,
  suggestionNo,
} from './suggestion'
import type { Suggestion, SuggestionDetail } from './suggestion'
import type { SuggestionDraft } from './suggestion_draft'

export type SuggestionView = 'write' | 'mine' | 'pool'

/**
 * Picks just the `ScreenDeps` members that the model uses, so a caller need not supply the rest.
 */
export interface SuggestionsDeps extends Pick<
  ScreenDeps,
  'person' | 'who' | 'now' | 'toast' | 'saveCsv'
> {
  readonly suggestionDraft: SuggestionDraft
  readonly draftAssistant: DraftAssistant
  readonly requests: {
    readonly mine: () => Promise<ApiResult>
    readonly pool: () => Promise<ApiResult>
    readonly one: (id: number) => Promise<ApiResult>
    readonly follow: (id: number) => Promise<ApiResult>
  }
}

const failureTexts = (unreadable: string) => withMalformedText(appFailureText, unreadable)
const mineFailureText = failureTexts('我的建议暂时取不到，请刷新重试')
const poolFailureText = failureTexts('公司建议池暂时取不到，请刷新重试')
const detailFailureText = failureTexts('这条建议暂时打不开，请稍后再试')
const followFailureText = textByStatus({ 404: '这项功能还没开通' }, '跟进没成功，请稍后再试')

/** The model of the screen 建议反馈: the user's own suggestions, those of the company, and the form. */
export function createSuggestions(deps: SuggestionsDeps) {
  const { suggestionDraft, draftAssistant, requests, person, who, now, toast, saveCsv } = deps
  const { options } = suggestionDraft
  const state = shallowReactive({
    view: 'write' as SuggestionView,
    openId: null as number | null,
  })

  const mine = createLoad({
    ask: async () => readResponse(await requests.mine(), suggestionListOf, mineFailureText),
  })
  const pool = createLoad({
    ask: async () => readResponse(await requests.pool(), suggestionListOf, poolFailureText),
  })
  // Starts both requests at once and doesn't wait, so callers go on while the old data may still
  // be shown.
  const reload = () => void Promise.all([mine.load(), pool.load()])

  // Not immediate: creating the model doesn't run `reload`, only a later change of `sent` does.
  watch(() => suggestionDraft.state.sent, reload)
  // Tells the form whether it is visible. If it isn't, a toast reports why sending failed.
  watch(
    () => state.view === 'write' && suggestionDraft.form,
    (form, _, onCleanup) => {
      // The watched value is `false` in the other views. Leaving the form therefore runs the
      // cleanup of the previous run and then stops here.
      if (!form) return
      form.reopen()
      const unregister = form.attach('建议反馈')
      // Runs before the next run of the watcher and also when the scope ends, so each `reopen` and
      // `attach` is matched by one `close` and one `unregister`.
      onCleanup(() => {
        form.close()
        unregister()
      })
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    // Must read `doneText` before the next statement clears it. The draft isn't created here, so a
    // text left in it would still be there for the next model that gets the same draft.
    if (suggestionDraft.state.doneText) draftAssistant.end()
    suggestionDraft.state.doneText = ''
  })

  const opened = useOpened(
    () => state.openId,
    (id) => {
      const detail = createLoad({
        ask: async () =>
          readResponse(await requests.one(id), suggestionDetailOf, detailFailureText),
      })
      // Not awaited: the opened entry is returned while its detail is still loading. `follow`
      // later compares its `id`.
      void detail.load()
      return { id, detail }
    },
  )

  const rows = computed(() => mine.state.data?.items ?? [])
  // Counts as off until the options have arrived.
  const hasReplies = computed(() => options.state.data?.replyEnabled === true)
  const typeText = ({ categoryLabel, kind }: Suggestion | SuggestionDetail) =>
    suggestionDraft.hasCategories ? (categoryLabel ?? NOT_GIVEN) : kindLabel(kind)
  // Tells a suggestion without a reply from a reply function that is switched off.
  const replyText = ({ lastReply }: Suggestion) =>
    hasReplies.value ? (lastReply?.content ?? '暂无官方回复') : '官方回复功能未开通'

  const counts = computed(() => {
    // A status missing from `statusCounts` adds 0, so the sums are also 0 before the list has
    // loaded.
    const of = (statuses: readonly string[]) =>
      statuses.reduce((sum, status) => sum + (mine.state.data?.statusCounts[status] ?? 0), 0)
    return { open: of(OPEN_STATUSES), done: of(['done']) }
  })
  const summary = computed(() => {
    // A failure of either list comes first, then waiting for either; the figures appear only when
    // both lists have data.
    const problem = mine.state.text || pool.state.text
    if (problem) return `暂时算不出建议汇总；${problem}`
    const { data } = mine.state
    if (data === null || pool.state.data === null) return '正在统计你提过的建议…'
    // Null means unknown and gets a text, while a real 0 is still shown as 0.
    const known = (count: number | null) => count ?? '暂时取不到'
    const { open, done } = counts.value
    // Counted from the fetched rows, unlike the totals, which come with the response.
    const replied = rows.value.filter(({ lastReply }) => lastReply !== null).length
    const { total } = pool.state.data
    const unknown = data.unknownStatusCount
    return [
      `我提的 ${known(data.submittedCount)} 条，在办 ${open} 条、已完成 ${done} 条；`,
      `我跟进的 ${known(data.followedCount)} 条；`,
      hasReplies.value ? `有 ${replied} 条官方已回复。` : '官方回复暂时没有开放。',
      `公司建议池${total === null ? '总数暂时取不到' : `共 ${total} 条`}`,
      unknown === null ? '。' : `；未知状态 ${unknown} 条。`,
    ].join('')
  })

  /** Adds the user to the followers of a suggestion (+1). */
  async function follow(id: number) {
    // Taken before the request, so that a response arriving after a change of user is dropped
    // without a toast or reload.
    const isSame = samePerson(who)
    const response = await requests.follow(id)
    if (!isSame()) return
    if (!response.ok) return toast.error(followFailureText(response))
    const data = obj(response.data)
    const detail = suggestionDetailOf(data?.item)
    // The user may have opened another suggestion in the meantime; its detail must not be
    // overwritten by this one.
    if (detail && detail.id === opened.value?.id) opened.value.detail.change(() => detail)
    // Anything but an explicit `true` is reported as already followed. Both cases go on to the
    // reload.
    if (data?.added === true) toast.success(`已跟上 ${suggestionNo(id)}，有进展一起通知你`)
    else toast.info(`已经跟进 ${suggestionNo(id)}`)
    suggestionDraft.clearSimilar()
    reload()
  }

  // `reactive` unwraps the computed refs, so users of the model read `rows` without `.value`.
  return reactive({
    state,
    options,
    mine,
    pool,
    suggestionDraft,
    draftAssistant,
    opened,
    rows,
    counts,
    summary,
    hasReplies,
    typeText,
    replyText,
    follow,
    readOnly: computed(() => isReadOnly(person()) || person()?.viewing_as === true),
    exportMine() {
      // Exports the rows of `mine` that are loaded now; it requests nothing more.
      saveRows(
        { saveCsv, toast },
        {
          name: `我的建议_${shanghaiDate(0, now())}`,
          rows: rows.value,
          columns: [
            ['编号', ({ id }) => suggestionNo(id)],
            ['类型', typeText],
            ['标题', ({ title }) => title],
            ['状态', ({ status }) => statusLabel(status)],
            ['涉及页面', ({ page }) => pageText(page)],
            ['提交时间', ({ createdAt }) => dayText(createdAt)],
            ['官方回复', replyText],
          ],
          emptyText: '还没有可导出的建议',
          done: (count) => `已导出本页已取到的 ${count} 条；最多 30 条，不含更早记录`,
        },
      )
    },
  })
}
export type Suggestions = ReturnType<typeof createSuggestions>
