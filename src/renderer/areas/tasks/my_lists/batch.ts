/** Handles many rows at once, or marks them as 不做 with a reason. */
import { computed, reactive, shallowRef } from 'vue'
import { groupBy } from '../../../../core/tools/group_by'
import { countOrNull, obj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { STILL_RUNNING } from '../../../base/requests/request_runner'
import type { RequestRunner } from '../../../base/requests/request_runner'
import { asReason, textByStatus } from '../../../base/requests/status_text'
import { batchFailures } from '../../../base/requests/write_failure'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import { createRuleFilling } from '../rule_forms/rule_filling'
import type { RuleFields } from '../rule_forms/rule_filling'
import type { TodoApi } from '../shared/todo_api'
import type { ListRowEntry } from './rows_load'
import type { ThemeApi, ThemeView } from './theme_lists/theme_api'
import { isRowEnded, themePendingTasks, needsOwnResult } from './theme_lists/theme_row'
import type { ThemeRow } from './theme_lists/theme_row'

export type BatchMode = 'done' | 'skip'

interface BatchFields extends RuleFields {
  note: string
}

const NONE_TO_HANDLE = '选中的行现在没有可办理的任务；候选行请先整批确认'

/** Per mode: the response field with the number of changed tasks, and the messages. */
const MODE_TEXTS = {
  done: {
    count: 'handled_tasks',
    uncounted: '后台未返回实际办理数量，请刷新核对',
    none: '后台没有办理任何任务，请核对后再试',
    doneText: (count: number) => `后台实际办理 ${count} 项任务`,
  },
  skip: {
    count: 'skipped_tasks',
    uncounted: '后台未返回实际不做数量，请刷新核对',
    none: '后台没有把任何任务定为不做，请核对后再试',
    doneText: (count: number) => `后台实际定为不做 ${count} 项任务`,
  },
}

const ownFailureText = textByStatus({}, '', true)
/** The service may respond with this status if a colleague has already handled the rows. */
const CONFLICT = 409

const pendingOf = ({ row }: ListRowEntry) => themePendingTasks([row])

export interface BatchDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly themes: Pick<ThemeApi, 'handle' | 'skip'>
  readonly todos: Pick<TodoApi, 'ruleForms'>
  readonly inView: () => ThemeView
  /** The loaded rows. */
  readonly entries: () => readonly ListRowEntry[]
  /** The ticked rows. */
  readonly selected: () => readonly ListRowEntry[]
  readonly untick: (rows: Iterable<ThemeRow>) => void
  readonly runner: RequestRunner
  /** Called when rows were handled, here or by a colleague, so that the screens reload. */
  readonly changed: () => void
}

/** Creates the dialog for the rows that are ticked now; later ticks aren't added. */
export function createBatch(mode: BatchMode, deps: BatchDeps) {
  const { themes, todos, inView, untick, runner, toast, who, changed } = deps
  const texts = MODE_TEXTS[mode]
  const ticked = shallowRef(deps.selected())
  /** The rows of this batch with their latest data, without those that have ended. */
  const entries = computed(() => {
    const read = new Map(deps.entries().map((entry) => [entry.row.id, entry]))
    return ticked.value
      .map((entry) => read.get(entry.row.id) ?? entry)
      .filter(({ row }) => !isRowEnded(row))
  })
  const rules = createRuleFilling(
    todos,
    ticked.value.flatMap(pendingOf).map(({ ruleId }) => ruleId),
  )
  if (mode === 'done') void rules.read()
  let excluded = 0
  let handled = 0

  /** One request per list, or per row for 不做. Rows that wait for confirmation are left out. */
  function requestsFor(own: readonly ListRowEntry[], note: string, form: object) {
    const filters = inView()
    if (mode === 'skip')
      return own
        .filter(({ row }) => !row.requiresConfirmation)
        .map(({ list, row }) => ({
          rows: [row],
          send: () => themes.skip(list.id, row.id, note, filters),
        }))
    return [...groupBy(own, ({ list }) => list.id)].flatMap(([list, ofList]) => {
      const rows = ofList.map(({ row }) => row)
      const tasks = themePendingTasks(rows).map(({ id }) => id)
      const send = () => themes.handle(list, tasks, { result: note, ...form }, filters)
      return tasks.length === 0 ? [] : [{ rows, send }]
    })
  }

  async function send(fields: BatchFields): Promise<string | null> {
    // A reload during the requests changes `entries`, but not this batch.
    const own = entries.value
    const requests = requestsFor(own, fields.note.trim(), rules.body(fields))
    if (requests.length === 0) return NONE_TO_HANDLE
    excluded = own.filter((entry) =>
      mode === 'skip' ? entry.row.requiresConfirmation : pendingOf(entry).length === 0,
    ).length
    handled = 0
    let isOutdated = false

    const result = await runner.run(requests, async ({ send: ask }): Promise<ApiResult> => {
      const response = await ask()
      const count = response.ok ? countOrNull(obj(response.data)?.[texts.count]) : null
      handled += count ?? 0
      isOutdated ||= count === 0 || response.status === CONFLICT
      return response.ok && count === null
        ? { ...response, ok: false, error: texts.uncounted }
        : response
    })
    if (result === null) return STILL_RUNNING
    if (handled > 0 || isOutdated) changed()
    if (result.failed.length === 0) return handled > 0 ? null : texts.none
    const { refused, unansweredText } = batchFailures(result.failed, '次提交')
    const why = refused.map(ownFailureText).find(Boolean)
    if (result.done.length === 0 && !unansweredText) return why ?? '批量办理没成功'
    // Removes the handled rows from the batch, so that a retry sends only the rest.
    const done = new Set(result.done.flatMap(({ rows }) => rows))
    ticked.value = own.filter(({ row }) => !done.has(row))
    untick(done)
    const lost = refused.length > 0 ? `有 ${refused.length} 次提交没成功，` : ''
    const message = `${lost}后台已办理 ${handled} 项任务${why ? `：${asReason(why)}` : ''}`
    return [refused.length + done.size > 0 && message, unansweredText].filter(Boolean).join('；')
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
        untick(ticked.value.map(({ row }) => row))
        const message = texts.doneText(handled)
        if (excluded > 0)
          toast.info(`${message}；另有 ${excluded} 行现在不能办理，候选行请先整批确认`)
        else toast.success(message)
      },
    },
  )

  return reactive({
    mode,
    form,
    rules,
    count: computed(() => entries.value.length),
    /** Warns about rows that need a separate result for each customer. */
    warning: computed(() => {
      const own = entries.value.filter((entry) => pendingOf(entry).some(needsOwnResult))
      return mode === 'skip' || own.length === 0
        ? ''
        : `其中 ${own.length} 行请打开后在处理任务里逐项办理，每个客户分别填写`
    }),
  })
}
export type Batch = ReturnType<typeof createBatch>
