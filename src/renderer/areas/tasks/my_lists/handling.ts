/** Handles many rows at once, or sets them aside; a boss confirms a whole list. */
import { computed, shallowReactive } from 'vue'
import { groupBy } from '../../../../core/tools/group_by'
import { figure, obj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'
import type { ScreenMeans } from '../../../base/models/screen_means'
import { createRequestRunner } from '../../../base/requests/request_runner'
import { textByStatus } from '../../../base/requests/status_text'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import { createRuleFilling } from '../shared/rule_filling'
import type { RuleFields } from '../shared/rule_filling'
import type { TodoApi } from '../shared/todo_api'
import type { ListChoice } from './list_choice'
import type { Lists } from './lists_load'
import type { RowChoice } from './row_choice'
import type { ListRowEntry } from './rows_load'
import type { ThemeApi } from './theme/theme_api'
import { themePendingTasks, wantsOwnAnswer } from './theme/theme_row'

export type BatchMode = 'done' | 'skip'

interface BatchFields extends RuleFields {
  note: string
}

const NONE_TO_HANDLE = '选中的行现在没有可办理的任务；候选行请先整批确认'

/** How each mode counts, and what it says. */
const WORDS = {
  done: {
    count: 'handled_tasks',
    uncounted: '后台未返回实际办理数量，请刷新核对',
    none: '后台没有办理任何任务，请核对后再试',
    told: (count: number) => `后台实际办理 ${count} 项任务`,
  },
  skip: {
    count: 'skipped_tasks',
    uncounted: '后台未返回实际不做数量，请刷新核对',
    none: '后台没有把任何任务定为不做，请核对后再试',
    told: (count: number) => `后台实际定为不做 ${count} 项任务`,
  },
}

const SERVICE_DOWN = '数据服务暂时不可用'
const confirmFailure = textByStatus(
  { 0: SERVICE_DOWN, '5xx': SERVICE_DOWN },
  '整批确认没成功',
  true,
)
const ownWords = textByStatus({}, '', true)

const pendingOf = ({ row }: ListRowEntry) => themePendingTasks([row])

export interface HandlingDeps extends Pick<ScreenMeans, 'toast' | 'who'> {
  readonly themes: Pick<ThemeApi, 'handle' | 'skip' | 'confirm'>
  readonly todos: Pick<TodoApi, 'ruleForms'>
  readonly lists: Pick<Lists, 'inView'>
  readonly choice: ListChoice
  readonly rowChoice: RowChoice
  /** Something was handled: what is shown is out of date. */
  readonly changed: () => void
}

export function createHandling(deps: HandlingDeps) {
  const { themes, todos, lists, choice, rowChoice, toast, who, changed } = deps
  const runner = createRequestRunner(who)

  /** One request for each list, or for each row that is set aside; waiting rows go nowhere. */
  function requestsFor(mode: BatchMode, entries: readonly ListRowEntry[], note: string, form = {}) {
    const wanted = lists.inView()
    if (mode === 'skip')
      return entries
        .filter(({ row }) => !row.requiresConfirmation)
        .map(({ list, row }) => ({
          rows: [row],
          send: () => themes.skip(list.id, row.id, note, wanted),
        }))
    return [...groupBy(entries, ({ list }) => list.id)].flatMap(([list, own]) => {
      const rows = own.map(({ row }) => row)
      const tasks = themePendingTasks(rows).map(({ id }) => id)
      const send = () => themes.handle(list, tasks, { result: note, ...form }, wanted)
      return tasks.length === 0 ? [] : [{ rows, send }]
    })
  }

  function openBatch(mode: BatchMode) {
    const words = WORDS[mode]
    const rules = createRuleFilling(
      todos,
      rowChoice.selected.flatMap(pendingOf).map(({ ruleId }) => ruleId),
    )
    if (mode === 'done') void rules.read()
    let left = 0
    let handled = 0

    async function send(fields: BatchFields): Promise<string | null> {
      // Rows that come in anew meanwhile don't change what goes out.
      const entries = rowChoice.selected
      const note = fields.note.trim()
      const requests = requestsFor(mode, entries, note, rules.body(fields))
      if (requests.length === 0) return NONE_TO_HANDLE
      left = entries.filter((entry) =>
        mode === 'skip' ? entry.row.requiresConfirmation : pendingOf(entry).length === 0,
      ).length
      handled = 0

      const result = await runner.run(requests, async ({ send: ask }): Promise<ApiResult> => {
        const answer = await ask()
        const count = answer.ok ? figure(obj(answer.data)?.[words.count]) : null
        handled += count ?? 0
        return answer.ok && count === null
          ? { ...answer, ok: false, error: words.uncounted }
          : answer
      })
      if (handled > 0) changed()
      if (result === null || (result.failed.length === 0 && handled > 0)) return null
      if (result.failed.length === 0) return words.none
      const why = result.failed.map(({ result: failure }) => ownWords(failure)).find(Boolean)
      if (result.done.length === 0) return why ?? '批量办理没成功'
      // Only what failed is tried again.
      const done = new Set(result.done.flatMap(({ rows }) => rows).map(({ id }) => id))
      rowChoice.tick([...choice.state.ticked].filter((id) => !done.has(id)))
      const told = `有 ${result.failed.length} 次提交没成功，后台已办理 ${handled} 项任务`
      return why ? `${told}：${why}` : told
    }

    const form = createForm<BatchFields>(
      { note: '', rule: {} },
      {
        who,
        toast,
        async save(fields): Promise<string | Refusal<BatchFields> | null> {
          if (mode === 'skip')
            return fields.note.trim() === ''
              ? { text: '写清不办的原因', fields: ['note'] }
              : send(fields)
          const refusal = rules.failure || rules.conflict || rules.refusal(fields)
          return refusal || send(fields)
        },
        done() {
          rowChoice.tick([])
          const told = words.told(handled)
          if (left > 0) toast.info(`${told}；另有 ${left} 行现在不能办理，候选行请先整批确认`)
          else toast.success(told)
        },
      },
    )
    state.batch = { mode, form, rules }
  }

  const state = shallowReactive({
    batch: null as null | {
      readonly mode: BatchMode
      readonly form: ReturnType<typeof createForm<BatchFields>>
      readonly rules: ReturnType<typeof createRuleFilling>
    },
    isConfirming: false,
  })

  /** What the dialog can't say for many at once. */
  const warning = computed(() => {
    const own = rowChoice.selected.filter((entry) => pendingOf(entry).some(wantsOwnAnswer))
    if (state.batch?.mode !== 'done' || own.length === 0) return ''
    return `其中 ${own.length} 行请打开后在处理任务里逐项办理，每个客户分别填写`
  })

  async function confirmList() {
    const { chosen } = choice
    if (!chosen || state.isConfirming) return
    state.isConfirming = true
    const answer = await themes.confirm(chosen.id, lists.inView())
    state.isConfirming = false
    if (!answer.ok) return toast.error(confirmFailure(answer))
    toast.success('已整批确认')
    changed()
  }

  return Object.freeze({ state, warning, openBatch, confirmList })
}
export type Handling = ReturnType<typeof createHandling>
