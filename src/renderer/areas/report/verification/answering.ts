import { computed, reactive } from 'vue'
import { VIEW_READ_ONLY } from '../../../../core/view_as'
import type { ApiResult } from '../../../../shared/records'
import type { Load } from '../../../base/model_kit/load'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { reportFailureText, textByStatus } from '../../../base/requests/status_text'
import type { FailureText } from '../../../base/requests/status_text'
import { writeFailureText } from '../../../base/requests/write_failure'
import { isReadOnly } from '../../../base/roles'
import type { FigureDrafts } from './figure_drafts'
import type { DataVerificationApi } from './verification_api'
import { verificationFields } from './verification_records'
import type { VerificationField, VerificationItem, VerificationMine } from './verification_records'
import { enteredValue, enteredValues } from './verification_rules'
import type { EnteredValues } from './verification_rules'

export interface AnsweringDeps extends Pick<ScreenDeps, 'person' | 'now' | 'toast'> {
  readonly requests: Pick<DataVerificationApi, 'submit'>
  readonly drafts: FigureDrafts
  /** Makes all lists reload. */
  readonly changed: () => void
  readonly mine: Pick<Load<VerificationMine>, 'state' | 'change'>
}

const INCOMPLETE = '请填写完整：单数填非负整数，金额最多两位小数；只有毛利可以填负数。'
const REFUSALS = { 403: '你没有填写这条核验的权限。', 409: '这条目前不能提交，请刷新看最新状态。' }
/** For invalid figures (400, 422) the service's own message is shown: it is more precise. */
const submitFailureText: FailureText = (failure) =>
  textByStatus(REFUSALS, reportFailureText(failure), [400, 422].includes(failure.status))(failure)

const whyRefused = (response: ApiResult) => writeFailureText(response, submitFailureText(response))

export const isFillable = ({ submitted, canSubmit }: VerificationItem) => !submitted && canSubmit

const withAnswer =
  (id: number, values: EnteredValues, at: string) =>
  (mine: VerificationMine): VerificationMine => ({
    ...mine,
    items: mine.items.map((item) =>
      item.id === id
        ? { ...item, submitted: true, canSubmit: false, values, submittedAt: at }
        : item,
    ),
  })

interface Answer {
  readonly id: number
  readonly values: EnteredValues
}

/** The form for the weekly questions (核验题): checks the typed figures and submits them. */
export function createAnswering(deps: AnsweringDeps) {
  const { requests, drafts, person, now, toast, changed, mine } = deps
  const items = computed(() => mine.state.data?.items ?? [])
  const answers = computed(() =>
    items.value
      .filter(isFillable)
      .map(({ id, kind }) => ({ id, values: enteredValues(kind, drafts.entryOf(id).texts) })),
  )
  /** The answers to submit: those before the first incomplete one. */
  const ready = computed(() => {
    const complete: Answer[] = []
    for (const { id, values } of answers.value) {
      if (values === null) break
      complete.push({ id, values })
    }
    return complete
  })

  const disabledReason = computed(() => {
    if (isReadOnly(person())) return VIEW_READ_ONLY
    if (drafts.runner.progress.busy) return '正在提交，请稍等'
    if (mine.state.kind === 'loading') return '正在取核验题，暂时不能提交'
    if (answers.value.length > 0) return ''
    return items.value.length === 0
      ? '本期没有发下核验题，暂时不能提交'
      : '本期没有可填写的核验题，暂时不能提交'
  })

  /** Submits the answers in order. Resolves to the id of the question to correct; null if none. */
  async function submit(): Promise<number | null> {
    if (disabledReason.value) return null
    const sending = ready.value
    let problemId = answers.value[sending.length]?.id ?? null

    const send = async ({ id, values }: Answer) => {
      const response = await requests.submit(id, values)
      if (response.ok) mine.change(withAnswer(id, values, new Date(now()).toISOString()))
      return response
    }
    const sent = await drafts.runner.run(sending, send, { endsAtFailure: true })
    const refused = sent?.failed[0]
    // No message after an expired login or a change of person: the drafts are kept.
    if (sent === null || refused?.result.status === 401) return null

    if (refused) problemId = refused.item.id
    if (refused) drafts.refuse(refused.item.id, whyRefused(refused.result))
    else if (problemId !== null) drafts.refuse(problemId, INCOMPLETE)
    const count = sent.done.length
    if (problemId === null) toast.success(`已提交 ${count} 道核验题`)
    else if (count > 0) toast.error(`提交了 ${count} 道，还有的没提交成功；已填的内容会保留`)
    if (sending.length > 0) changed()
    return problemId
  }

  /**
   * Whether to mark a field as wrong because its question couldn't be submitted. If none of the
   * question's fields is invalid, all are marked.
   */
  function isRefused({ id, kind }: VerificationItem, { key }: VerificationField) {
    const { texts, problem } = drafts.entryOf(id)
    if (!problem) return false
    const wrong = verificationFields(kind).filter(
      (field) => enteredValue(kind, field, texts[field.key]) === null,
    )
    return wrong.length === 0 || wrong.some((field) => field.key === key)
  }

  return reactive({
    /** Why submitting is disabled; empty if it isn't. */
    disabledReason,
    /** The number of answers that can be submitted. */
    complete: computed(() => ready.value.length),
    submit,
    isRefused,
    progress: drafts.runner.progress,
    entryOf: drafts.entryOf,
    write: drafts.write,
  })
}
