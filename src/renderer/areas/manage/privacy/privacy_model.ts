/*
 * Runs the screen on which a platform admin handles employees' requests to export or erase their
 * data. Loaded requests pass through the filters into `shown`, which feeds the screen and the CSV
 * export. Each action calls the service by request id and then reloads the list, so the status
 * shown comes from the service and is not patched locally. An exported file is held in `unsaved`
 * from download until it is saved, outside the model, because it can't be fetched again.
 */
import { computed, reactive, shallowReactive } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import { DASH } from '../../../../core/tools/numbers'
import type { ApiResult } from '../../../../shared/records'
import { registerLeaveGuard } from '../../../base/leave_guards'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { registerReset } from '../../../base/resets'
import { samePerson } from '../../../base/same_person'
import { confirm } from '../../../kit/dialogs/confirm'
import type { Question } from '../../../kit/dialogs/confirm'
import { createForm } from '../../../kit/dialogs/form'
import type { Form } from '../../../kit/dialogs/form'
import { askFor, holdsRole } from '../shared/account_roles'
import { failureOf, shortTime } from '../shared/manage_texts'
import { createErasing } from './erasing'
import type { Erasing } from './erasing'
import { addressed, applicantOf, deadlineOf, privacyListOf } from './privacy_requests'
import type { PrivacyRequest } from './privacy_requests'

export interface PrivacyDeps extends Pick<
  ScreenDeps,
  'person' | 'who' | 'now' | 'toast' | 'saveCsv' | 'saveFile'
> {
  readonly requests: {
    readonly list: () => Promise<ApiResult>
    /** Resolves to the person's data as bytes. The service returns them only once. */
    readonly download: (id: number) => Promise<ApiResult>
    /**
     * The answer is expected to hold a `preview` text and a `confirm_token`; if either is missing,
     * erasing is refused.
     */
    readonly check: (id: number) => Promise<ApiResult>
    /**
     * `token` comes from the preceding check of the same request.
     */
    readonly erase: (id: number, token: string) => Promise<ApiResult>
    readonly reject: (id: number, note: string) => Promise<ApiResult>
  }
  readonly ask: (question: Question) => Promise<boolean>
}

/**
 * An empty string means no restriction. The object is frozen because it is the shared starting
 * value of each model.
 */
export const NO_FILTERS = Object.freeze({ kind: '', status: '' })
export type PrivacyFilters = Readonly<Record<keyof typeof NO_FILTERS, string>>

const exportFailureText = failureOf('导出')

/**
 * Files that were downloaded but not saved yet, by request id. The service returns each file only
 * once.
 */
const unsaved = shallowReactive(new Map<number, Uint8Array>())
// The map outlives any single model, so it has to be emptied separately on a reset.
registerReset(() => unsaved.clear())
// Leaving goes ahead at once if nothing is unsaved, otherwise only if the user agrees to lose the
// files. The second function answers the same condition synchronously, without asking.
registerLeaveGuard(
  async () =>
    unsaved.size === 0 ||
    confirm({
      title: `还有 ${unsaved.size} 份个人数据文件没保存`,
      text: '每份只能下载一次，现在离开就拿不到了。要保存，请到「隐私请求」点「保存文件」。',
      yes: '不要了',
      no: '先不离开',
      danger: true,
    }),
  () => unsaved.size > 0,
)

/** Why a request can't be handled; null if it can. */
export const disabledReasonOf = ({ id }: PrivacyRequest) =>
  id === null ? '这条申请没有编号' : null

/**
 * `deps` keeps what isn't named here, including `saveCsv`, and is handed on to `saveRows` as a
 * whole.
 */
export function createPrivacy({ person, who, now, requests, ask, ...deps }: PrivacyDeps) {
  const { toast, saveFile } = deps
  // Shallow: replacing a property updates the screen, changing something inside `filters` does
  // not. Assign a new filters object instead.
  const state = shallowReactive({
    filters: NO_FILTERS as PrivacyFilters,
    erasing: null as { readonly request: PrivacyRequest; readonly work: Erasing } | null,
    /** The rejection form that was opened last. */
    rejecting: null as {
      readonly request: PrivacyRequest
      readonly form: Form<{ note: string }>
    } | null,
  })
  const mayHandle = computed(() => holdsRole(person(), 'platform_admin'))

  // The role decides both the scope of the load and whether `askFor` may ask. `privacyListOf`
  // gives null for a response that isn't an object, which counts as a failed load.
  const list = createLoad({
    scope: () => mayHandle.value,
    ask: () =>
      askFor(mayHandle.value, async () =>
        readResponse(await requests.list(), privacyListOf, failureOf('隐私请求')),
      ),
  })
  const all = computed(() => list.state.data?.requests ?? [])
  // A filter passes if it is empty or equals the request's displayed text exactly. With kind ''
  // and a status set, requests of any kind with that status remain. The comparison uses `kind`,
  // not the raw value behind `wants`.
  const shown = computed(() =>
    all.value.filter(
      ({ kind, status }) =>
        ['', kind].includes(state.filters.kind) && ['', status].includes(state.filters.status),
    ),
  )
  /**
   * Reloads the list if an API call fails: somebody else may have settled the privacy request, or
   * the response may have been lost.
   */
  function reloadOnFailure(request: Promise<ApiResult>) {
    // The reload runs beside the caller, which gets the original promise back and doesn't wait for
    // the list.
    void request.then(({ ok }) => ok || list.load())
    return request
  }
  const settled = (text: string) => {
    toast.success(text)
    void list.load()
  }

  /**
   * Downloads a person's data. Resolves to the file, or to the reason if that fails; null if
   * another person has signed in.
   */
  async function fileFor(id: number) {
    // Taken before the download starts, so that the later comparison is with the person who asked
    // for it.
    const isSame = samePerson(who)
    const response = await requests.download(id)
    // The file is dropped here before it reaches `unsaved`, so it isn't offered to the next
    // person. `run` passes the null on, and no failure is shown.
    if (!isSame()) return null
    if (!response.ok || !(response.data instanceof Uint8Array)) {
      // The service may count an interrupted download as handed out, which settles the request.
      void list.load()
      return exportFailureText(response)
    }
    // Stored before any attempt to save, so a cancelled or failed save can be repeated without a
    // second download.
    unsaved.set(id, response.data)
    return response.data
  }

  /** Downloads and saves the person's data after a confirmation. This completes the request. */
  const exportData = ({ id, ...request }: PrivacyRequest) =>
    id !== null &&
    ask({
      title: '导出个人数据',
      text: unsaved.has(id)
        ? `「${addressed(request)}」的个人数据文件已经取到，但还没有保存。`
        : `导出「${addressed(request)}」的个人数据文件？导出后这条申请就完成，文件只能下载一次。`,
      yes: unsaved.has(id) ? '保存文件' : '导出文件',
      async run() {
        // A file left from an earlier attempt is used first; the service is asked only if there is
        // none.
        const file = unsaved.get(id) ?? (await fileFor(id))
        // Anything but bytes is already the result: a text with the reason, or null after a change
        // of person.
        if (!(file instanceof Uint8Array)) return file
        let problem: string | null = null
        const isSaved = await saveFile(`个人数据_${request.name || '申请人'}.json`, file, {
          done: '数据文件已下载，请交给本人；这份文件只能下载这一次',
          // Catches the message of a failed save so that `run` can return it to the dialog.
          showError: (text) => void (problem = text),
        })
        // If the file wasn't saved, its entry stays: the question then offers to save it again,
        // and the leave guard keeps warning.
        if (isSaved) unsaved.delete(id)
        // Needed even if saving failed, since the download alone completes the request.
        void list.load()
        return problem
      },
    })

  function erase(request: PrivacyRequest) {
    const { id } = request
    if (id === null) return
    // Creating the work already starts the check. `id` is read beforehand, so the check and the
    // erasure concern the same request.
    const work = createErasing({
      // A refused check reloads the list as well, because the request may have been settled
      // elsewhere. After a successful erasure `settled` does the reload instead.
      check: () => reloadOnFailure(requests.check(id)),
      erase: (token) => reloadOnFailure(requests.erase(id, token)),
      done: () => settled('已删除'),
      // Names the applicant because the dialog that showed the request is closed by then.
      showError: (text) => toast.error(`删除个人数据 · ${addressed(request)}：${text}`),
      isSame: samePerson(who),
    })
    state.erasing = { request, work }
  }

  function reject(request: PrivacyRequest) {
    const { id } = request
    if (id === null) return
    const form = createForm(
      { note: '' },
      {
        // Returns null on success, a plain text for a failed call, or a text with field names if
        // the input is at fault. A note of nothing but spaces counts as empty and isn't sent.
        async save({ note }) {
          if (note.trim() === '') return { text: '驳回原因必须填', fields: ['note'] }
          const response = await reloadOnFailure(requests.reject(id, note.trim()))
          return response.ok ? null : writeFailureText(response, failureOf('驳回')(response))
        },
        done: () => settled('已驳回'),
        toast,
        who,
      },
    )
    state.rejecting = { request, form }
  }

  // `reactive` unwraps the computed values, so users read `model.shown` without `.value`.
  return reactive({
    state,
    list,
    all,
    shown,
    mayHandle,
    exportData,
    /** Whether the person's data were downloaded, but not saved to a file yet. */
    isUnsaved: ({ id }: PrivacyRequest) => id !== null && unsaved.has(id),
    erase,
    reject,
    // Exports the rows left by the current filters, not the whole list. A request without a valid
    // creation date gets a dash as its deadline.
    exportRows() {
      saveRows(deps, {
        name: `隐私请求_${shanghaiDate(0, now())}`,
        rows: shown.value,
        failureText: list.state.text,
        columns: [
          ['申请时间', ({ createdAt }) => shortTime(createdAt)],
          ['申请人', applicantOf],
          ['公司', ({ company }) => company],
          ['类型', ({ kind }) => kind],
          ['原因', ({ reason }) => reason],
          ['状态', ({ status }) => status],
          ['期限', (request) => deadlineOf(request, now())?.day ?? DASH],
          ['处理结果', ({ result }) => result],
        ],
      })
    },
  })
}
