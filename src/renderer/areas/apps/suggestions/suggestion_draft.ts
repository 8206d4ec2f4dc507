import { computed, reactive, shallowReactive, shallowRef } from 'vue'
import { idOf, obj } from '../../../../core/tools/readers'
import type { ApiResult, AppInfo } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { appFailureText, textByStatus, withMalformedText } from '../../../base/requests/status_text'
import { writeFailureText } from '../../../base/requests/write_failure'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal, Saving } from '../../../kit/dialogs/form'
import { kindLabel, OTHER_PAGE, similarIn, suggestionNo, suggestionOptionsOf } from './suggestion'
import type { Kind, SimilarSuggestion } from './suggestion'

export const TITLE_MAX = 40
export const DESCRIPTION_MAX = 500
const VERSION_MAX = 128
const OS_MAX = 256

export interface SuggestionFields {
  /** The key of a category, or of a kind if the service has no categories. */
  type: string
  page: string
  title: string
  description: string
}
type SuggestionText = Pick<SuggestionFields, 'title' | 'description'>
interface ReplacedText extends Omit<SuggestionFields, 'page'> {
  readonly isDraft: boolean
}
const NO_TEXT: SuggestionText = { title: '', description: '' }
const NOTHING: Readonly<SuggestionFields> = { type: '', page: '', ...NO_TEXT }

const KINDS = (['bug', 'suggestion'] as const).map((value) => ({ value, label: kindLabel(value) }))
/** The default category of each kind. */
const CATEGORY_OF: Readonly<Record<Kind, string>> = { bug: 'task_quality', suggestion: 'feature' }

/** Validates a suggestion. Returns null if it can be sent. */
function validate({ title, description }: SuggestionFields): Refusal<SuggestionFields> | null {
  const titleLength = [...title.trim()].length
  const length = [...description.trim()].length
  const refuse = (field: 'title' | 'description', text: string) => ({ text, fields: [field] })
  if (titleLength === 0) return refuse('title', '先写一个标题，一句话说清是什么事')
  if (titleLength > TITLE_MAX) return refuse('title', `标题最多 ${TITLE_MAX} 个字`)
  if (length === 0) return refuse('description', '写一下具体情况或希望怎么改')
  if (length > DESCRIPTION_MAX) return refuse('description', `意见最多 ${DESCRIPTION_MAX} 个字`)
  return null
}

const submitFailureText = textByStatus(
  { 403: '当前身份不能提交建议', 404: '这项功能还没开通' },
  '提交没成功，请稍后再试',
)

const optionFailureText = withMalformedText(appFailureText, '暂时取不到，先按问题 / 建议两类填写')

export interface SuggestionDraftDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly info: () => Pick<AppInfo, 'version' | 'osVersion'> | null
  readonly requests: {
    readonly options: () => Promise<ApiResult>
    readonly send: (body: object) => Promise<ApiResult>
  }
  readonly trackSent: () => void
}

/**
 * The model of the suggestion form. The text is kept while the user looks at another screen, such
 * as the one that the suggestion is about.
 */
export function createSuggestionDraft({
  info,
  requests,
  trackSent,
  toast,
  who,
}: SuggestionDraftDeps) {
  const fields: SuggestionFields = reactive({ ...NOTHING })
  const state = shallowReactive({
    /** Existing similar suggestions, if the service has refused the new one because of them. */
    similar: null as readonly SimilarSuggestion[] | null,
    /** Whether the form contains the assistant's draft. */
    drafted: false,
    /** Former texts, which `swap` restores one after another. */
    replaced: [] as readonly ReplacedText[],
    doneText: '',
    /** Counts the sent suggestions. The lists reload when it changes. */
    sent: 0,
  })
  /** Title and description as one string, for comparisons. Empty if both are empty. */
  const fullText = ({ title, description }: SuggestionText = fields) =>
    `${title}\n${description}`.trim()

  const options = createLoad({
    ask: async () => readResponse(await requests.options(), suggestionOptionsOf, optionFailureText),
  })
  const categories = computed(() => {
    const known = options.state.data
    return known?.categoryEnabled ? known.categories : []
  })
  const hasCategories = computed(() => categories.value.length > 0)
  const types = computed(() => {
    if (hasCategories.value) return categories.value
    const kinds = options.state.data?.kinds ?? []
    return kinds.length > 0 ? kinds : KINDS
  })
  const kindOf = (type: string): Kind =>
    type === 'bug' || (hasCategories.value && !['feature', 'suggestion', ''].includes(type))
      ? 'bug'
      : 'suggestion'
  const isOffered = (type: string) => types.value.some(({ value }) => value === type)
  function typeFor(kind: Kind) {
    const type = hasCategories.value ? CATEGORY_OF[kind] : kind
    return isOffered(type) ? type : (types.value[0]?.value ?? kind)
  }
  /** The chosen type, or a default one if it isn't offered. The choices can change on a reload. */
  const type = computed({
    get: () => (isOffered(fields.type) ? fields.type : typeFor(kindOf(fields.type))),
    set: (now) => void (fields.type = now),
  })

  const bodyOf = (ignoresSimilar: boolean) => ({
    kind: kindOf(type.value),
    ...(hasCategories.value && { category: type.value }),
    system: 'molvan',
    page: fields.page.trim() || OTHER_PAGE,
    title: fields.title.trim(),
    description: fields.description.trim(),
    client_version: (info()?.version ?? '').slice(0, VERSION_MAX),
    os_version: (info()?.osVersion ?? '').slice(0, OS_MAX),
    ignore_similar: ignoresSimilar,
  })

  let ignoresSimilar = false
  let sentText = ''
  let draftText = ''
  async function save(_: SuggestionFields, { isSame }: Saving) {
    const fault = validate(fields)
    if (fault) return fault
    sentText = fullText()
    const response = await requests.send(bodyOf(ignoresSimilar))
    if (!isSame()) return null
    if (response.status === 409) {
      state.similar = similarIn(response.data)
      return '已经有人提过类似的，看看下面这几条'
    }
    if (!response.ok) return writeFailureText(response, submitFailureText(response))
    const id = idOf(obj(response.data)?.id)
    state.doneText =
      id === null
        ? '已提交；编号暂时没有，去「我的建议」里看。'
        : `已提交，编号 ${suggestionNo(id)}；有进展会在消息中心通知你。`
    return null
  }

  const newForm = () =>
    createForm(fields, {
      toast,
      who,
      save,
      done() {
        // Keeps a text that was changed during the request, such as by the assistant.
        if (fullText() === sentText) Object.assign(fields, NO_TEXT)
        renewForm()
        toast.success('建议已提交')
        trackSent()
        state.sent += 1
      },
    })
  const form = shallowRef(newForm())

  const currentText = (isDraft: boolean): ReplacedText => {
    const { type, title, description } = fields
    return { type, title, description, isDraft }
  }
  function clearSimilar() {
    state.similar = null
    form.value.state.problem = ''
  }
  function renewForm() {
    Object.assign(state, {
      similar: null,
      replaced: [],
      drafted: fullText() !== '' && state.drafted,
    })
    form.value = newForm()
  }
  /** Clears the texts. Type and page are kept for the next suggestion. */
  function clear() {
    Object.assign(fields, NO_TEXT)
    renewForm()
  }

  return reactive({
    options,
    fields,
    state,
    form,
    type,
    types,
    hasCategories,
    fullText,
    clear,
    clearSimilar,
    submit(anyway = false) {
      ignoresSimilar = anyway
      return form.value.save()
    },
    /** Fills in the assistant's draft. `swap` restores what the user has written or edited. */
    applyDraft({ kind, ...draft }: SuggestionText & { readonly kind: Kind }) {
      const isOwn = (text: SuggestionText) => !['', draftText].includes(fullText(text))
      state.replaced = [currentText(false), ...state.replaced].filter(isOwn)
      draftText = fullText(draft)
      Object.assign(fields, { type: typeFor(kind), ...draft })
      state.drafted = true
      clearSimilar()
    },
    /** Restores the latest replaced text. Further calls restore older ones, then the draft again. */
    swap() {
      const [next, ...others] = state.replaced
      if (!next) return
      const { isDraft, ...text } = next
      state.replaced = fullText() === '' ? others : [...others, currentText(state.drafted)]
      state.drafted = isDraft
      Object.assign(fields, text)
      clearSimilar()
    },
    /** Clears everything, for the next user. */
    reset() {
      clear()
      Object.assign(fields, NOTHING)
      state.doneText = ''
      options.reset()
    },
  })
}
export type SuggestionDraft = ReturnType<typeof createSuggestionDraft>
