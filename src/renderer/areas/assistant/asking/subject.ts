/** The subject of the next question: a company, a shop, a task or the target of a link. */
import { computed, reactive, shallowReactive } from 'vue'
import { normalizeAiCompany } from '../../../../core/companies'
import type { AiDeepLinkParams } from '../../../../core/links'
import { nonBlank, validEntries, num, obj } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import { createTurn } from '../../../../core/tools/turn'
import type { AiAskContext, AiV2AskInput } from '../../../../shared/ai_question'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { isReadOnly } from '../../../base/roles'
import { samePerson } from '../../../base/same_person'
import type { TaskRef } from '../../../base/store'
import { taskOf } from '../../tasks/shared/task'
import type { TodoApi } from '../../tasks/shared/todo_api'
import { aiRoleOf } from '../records/ai_roles'
import { shopFailure } from '../records/ai_v2_api'
import type { AiV2Api } from '../records/ai_v2_api'

const OBJECT_LENGTH = 200
/** Matches notes from the service that were written for developers. */
const TECHNICAL = /[A-Za-z{}[\]"]/
const SCOPED = /^关于(?:店铺「[^」]*」(?:（[^）]*）)?|公司「[^」]*」)：/

const shopOf = shape({ shop_code: nonBlank, shop_name: nonBlank })
const companyOf = shape({ company_id: nonBlank, company_name: nonBlank })

interface Choice {
  readonly value: string
  readonly label: string
}

const choicesOf = (data: unknown) => {
  const found = obj(data)
  const shops = validEntries(found?.items, (row) => {
    const shop = shopOf(row)
    return shop && { value: shop.shop_code, label: shop.shop_name }
  })
  return {
    shops,
    isComplete: Array.isArray(found?.items) && found.items.length === shops.length,
    companies: validEntries(found?.companies, (row) => {
      const company = companyOf(row)
      return company && { value: company.company_id, label: company.company_name }
    }),
    note: nonBlank(found?.note) ?? '',
  }
}

const contextOf = (some: Partial<AiAskContext>): AiAskContext | null => {
  const { company = null, object = null, date = null } = some
  const { objectType = null, objectKey = null, evidenceId = null } = some
  const context = { company, object, date, objectType, objectKey, evidenceId }
  return Object.values(context).some((value) => value !== null) ? context : null
}

/** The task that a question is about, with its current status. */
export interface AskedTask extends TaskRef {
  readonly status: string
}

/** The fields of a request that say what its question is about. */
export type AskedAbout = Pick<AiV2AskInput, 'companies' | 'context' | 'taskId' | 'evidence'>

const NOTHING = {
  open: false,
  company: '',
  shop: '',
  /** Name of the chosen shop, known even while the list of shops is loading. */
  shopName: '',
  /** The companies to choose from, kept even if the shops of a company fail to load. */
  companies: [] as Choice[],
  link: null as AiAskContext | null,
  task: null as AskedTask | null,
  hint: '',
}
/** Everything that was chosen for the next question. */
export type Chosen = Readonly<typeof NOTHING>

/** Whether a company, shop, link or task is chosen. */
export const hasSubject = ({ company, shop, link, task }: Chosen) =>
  Boolean(company || shop || link || task)

/** Removes the company or shop that `withPrefix` has put in front of a question. */
const unscoped = (question: string) => question.replace(SCOPED, '')

/**
 * Whether the user can't see the task any more. Call this only for a response without a valid task.
 */
const isGone = ({ ok, status }: ApiResult) => ok || status === 403 || status === 404

export interface SubjectDeps extends Pick<ScreenDeps, 'person' | 'who'> {
  readonly assistant: Pick<AiV2Api, 'shops'>
  readonly todos: Pick<TodoApi, 'get'>
}

export function createSubject({ assistant, todos, person, who }: SubjectDeps) {
  const role = computed(() => aiRoleOf(person()))
  const state = shallowReactive({ ...NOTHING })
  const choices = createLoad({
    scope: () => (role.value === 'hq' ? state.company : ''),
    async ask(company) {
      const found = readResponse(await assistant.shops(company), choicesOf, shopFailure)
      if (found.data?.companies.length) state.companies = found.data.companies
      const isPart = found.data?.isComplete === false
      return isPart ? { ...found, text: '数据服务暂时不可用，店铺清单不完整' } : found
    },
  })

  const labelOf = (value: string, list: readonly Choice[] = []) =>
    list.find((each) => each.value === value)?.label ?? ''
  const shops = computed(
    () =>
      choices.state.data?.shops ??
      (state.shop === '' ? [] : [{ value: state.shop, label: state.shopName }]),
  )
  const companyName = computed(() => labelOf(state.company, state.companies))

  /** Ignores the response about a task that has been replaced since. */
  const turn = createTurn()
  function clearTask() {
    turn.next()
    Object.assign(state, { task: null, hint: '' })
  }
  function drop() {
    clearTask()
    state.link = null
  }
  const clearShop = () => void Object.assign(state, { shop: '', shopName: '' })
  function choose(company: string) {
    clearShop()
    if (company === state.company) return
    state.company = company
    void choices.load()
  }

  async function lookUp(ref: TaskRef) {
    const isSame = samePerson(who)
    const mine = turn.now()
    const response = await todos.get(ref.todoId)
    if (!isSame() || !turn.isCurrent(mine)) return
    const task = response.ok ? taskOf(response.data) : null
    if (task) {
      const companyId = task.companyId || ref.companyId
      state.task = {
        ...ref,
        title: nonBlank(task.title) ?? ref.title,
        ...(companyId !== undefined && { companyId }),
        status: task.statusLabel || task.status,
      }
    } else if (isGone(response)) {
      Object.assign(state, { task: null, hint: '这张任务现在看不到了，已按普通问题问' })
    }
  }

  return reactive({
    state,
    role,
    choices,
    shops,
    names: computed(() => [companyName.value, state.shopName].filter(Boolean)),
    note: computed(() => {
      const note = choices.state.data?.note ?? ''
      if (note !== '') return TECHNICAL.test(note) ? shopFailure({ status: 0 }) : note
      return role.value === 'hq'
        ? '选一家店会把公司和店铺范围传给本次提问；不选就按所选公司问。'
        : '选一家店会把店铺范围传给本次提问；不选就问本公司。'
    }),

    toggle() {
      state.open = !state.open
      if (state.open && choices.state.kind !== 'ready' && !isReadOnly(person())) void choices.load()
    },
    setCompany(company = '') {
      drop()
      choose(company)
    },
    setShop(shop = '') {
      if (shop !== '') clearTask()
      Object.assign(state, { shop, shopName: labelOf(shop, choices.state.data?.shops) })
    },
    clearTask,
    /** Removes the shop, the task and the link, but keeps the company, for a new conversation. */
    clear() {
      drop()
      clearShop()
    },
    /**
     * Restores an earlier choice and reloads its task. The shops are loaded, too, if they are
     * visible or the company has changed.
     */
    restore(chosen: Chosen) {
      turn.next()
      const isOther = chosen.company !== state.company
      Object.assign(state, chosen)
      if (chosen.task) void lookUp(chosen.task)
      if (chosen.open || isOther) void choices.load()
    },

    /**
     * Makes the target of a link the subject, in place of the last link or task. The chosen shop
     * stays only if the link has neither a company nor an object.
     */
    takeLink(params: AiDeepLinkParams) {
      drop()
      const given = params.company === null ? null : normalizeAiCompany(params.company)
      const own = normalizeAiCompany(person()?.company_id ?? '')
      const isAllowed = role.value === 'hq' || (given !== 'group' && given === own)
      const company = isAllowed ? given : null
      const { object, date, objectType, objectKey, evidenceId } = params
      state.link = contextOf({ company, object, date, objectType, objectKey, evidenceId })
      if (company !== null) choose('')
      else if (object !== null || objectKey !== null) clearShop()
      if (params.company !== null && given === null) state.hint = '链接里的公司没登记，已忽略'
      else if (given !== null && !isAllowed) state.hint = '链接里的公司不是本公司，已忽略'
    },

    /** Makes a task the subject at once, then checks whether the user can still see it. */
    takeTask(ref: TaskRef) {
      drop()
      choose('')
      state.task = { ...ref, status: '' }
      return lookUp(ref)
    },

    /** Puts the chosen company or shop in front of the question, replacing an earlier prefix. */
    withPrefix(question: string) {
      const place = state.shopName
        ? `关于店铺「${state.shopName}」${companyName.value && `（${companyName.value}）`}：`
        : companyName.value && `关于公司「${companyName.value}」：`
      const isElsewhere = state.task !== null || Boolean(state.link?.company)
      return place || isElsewhere ? place + unscoped(question) : question
    },

    input(): AskedAbout {
      const { task, link, shop, company } = state
      const asTask = task && {
        company: task.companyId ?? null,
        object: `任务 T-${task.todoId} · ${task.title}`.slice(0, OBJECT_LENGTH),
        objectType: 'task' as const,
        objectKey: String(task.todoId),
      }
      const asShop = shop !== '' && {
        ...link,
        company: link?.company ?? (company || null),
        object: `店铺：${state.shopName}`,
        objectType: 'shop' as const,
        objectKey: shop,
      }
      return {
        companies: role.value === 'hq' && company !== '' ? [company] : null,
        context: contextOf(asTask ?? (asShop || link) ?? {}),
        taskId: num(task?.todoId),
        evidence: task?.evidence ?? null,
      }
    },
  })
}
export type Subject = ReturnType<typeof createSubject>
