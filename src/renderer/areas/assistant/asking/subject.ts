/** What the next question is about: a company, a shop, a task, or what a link has named. */
import { computed, reactive, shallowReactive } from 'vue'
import { normalizeAiCompany } from '../../../../core/companies'
import type { AiDeepLinkParams } from '../../../../core/links'
import { filled, kept, num, obj } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import { createTurn } from '../../../../core/tools/turn'
import type { AiAskContext, AiV2AskInput } from '../../../../shared/ai_question'
import { createLoad } from '../../../base/models/load'
import { readAnswer } from '../../../base/models/loaded'
import type { ScreenMeans } from '../../../base/models/screen_means'
import { isReadOnly } from '../../../base/roles'
import { samePerson } from '../../../base/same_person'
import type { TaskRef } from '../../../base/store'
import type { TodoApi } from '../../tasks/shared/todo_api'
import { aiRoleOf } from '../shared/ai_roles'
import { shopFailure } from '../shared/ai_v2_api'
import type { AiV2Api } from '../shared/ai_v2_api'

const OBJECT_LENGTH = 200
/** A note of the service that was written for developers. */
const TECHNICAL = /[A-Za-z{}[\]"]/
const SCOPED = /^关于(?:店铺「[^」]*」(?:（[^）]*）)?|公司「[^」]*」)：/

const shopOf = shape({ shop_code: filled, shop_name: filled })
const companyOf = shape({ company_id: filled, company_name: filled })

const choicesOf = (answer: unknown) => {
  const found = obj(answer)
  const shops = kept(found?.items, (row) => {
    const shop = shopOf(row)
    return shop && { value: shop.shop_code, label: shop.shop_name }
  })
  return {
    shops,
    isWhole: Array.isArray(found?.items) && found.items.length === shops.length,
    companies: kept(found?.companies, (row) => {
      const company = companyOf(row)
      return company && { value: company.company_id, label: company.company_name }
    }),
    note: filled(found?.note) ?? '',
  }
}

const contextOf = (some: Partial<AiAskContext>): AiAskContext | null => {
  const { company = null, object = null, date = null } = some
  const { objectType = null, objectKey = null, evidenceId = null } = some
  const context = { company, object, date, objectType, objectKey, evidenceId }
  return Object.values(context).some((value) => value !== null) ? context : null
}

/** The task that a question is about, with the state that it is in now. */
export interface AskedTask extends TaskRef {
  readonly status: string
}

export interface SubjectDeps extends Pick<ScreenMeans, 'person' | 'who'> {
  readonly assistant: Pick<AiV2Api, 'shops'>
  readonly todos: Pick<TodoApi, 'get'>
}

export function createSubject({ assistant, todos, person, who }: SubjectDeps) {
  const role = computed(() => aiRoleOf(person()))
  const state = shallowReactive({
    open: false,
    company: '',
    shop: '',
    link: null as AiAskContext | null,
    task: null as AskedTask | null,
    hint: '',
  })
  const choices = createLoad({
    scope: () => (role.value === 'hq' ? state.company : ''),
    async ask(company) {
      const found = readAnswer(await assistant.shops(company), choicesOf, shopFailure)
      const isPart = found.data?.isWhole === false
      return isPart ? { ...found, text: '数据服务暂时不可用，店铺清单不完整' } : found
    },
  })

  const labelOf = (list: 'shops' | 'companies', value: string) =>
    choices.state.data?.[list].find((each) => each.value === value)?.label ?? ''
  const shopName = computed(() => labelOf('shops', state.shop))
  const companyName = computed(() => labelOf('companies', state.company))

  /** Keeps out a task that was looked up for an earlier question. */
  const turn = createTurn()
  function drop() {
    turn.next()
    Object.assign(state, { link: null, task: null, hint: '' })
  }

  return reactive({
    state,
    role,
    choices,
    names: computed(() => [companyName.value, shopName.value].filter(Boolean)),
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
      Object.assign(state, { company, shop: '' })
      void choices.load()
    },
    setShop: (shop = '') => void (state.shop = shop),
    clearTask() {
      turn.next()
      Object.assign(state, { task: null, hint: '' })
    },
    /** A new conversation is about nothing yet, but for the company. */
    clear() {
      drop()
      state.shop = ''
    },

    takeLink(params: AiDeepLinkParams) {
      const given = params.company === null ? null : normalizeAiCompany(params.company)
      const own = normalizeAiCompany(person()?.company_id ?? '')
      const isAllowed = role.value === 'hq' || (given !== 'group' && given === own)
      const company = isAllowed ? given : null
      const { object, date, objectType, objectKey, evidenceId } = params
      const link = contextOf({ company, object, date, objectType, objectKey, evidenceId })
      if (link) state.link = link
      if (params.company !== null && given === null) state.hint = '链接里的公司没登记，已忽略'
      else if (given !== null && !isAllowed) state.hint = '链接里的公司不是本公司，已忽略'
    },

    /** Looks the task up first: it may be gone, or nobody's business any more. */
    async takeTask(ref: TaskRef) {
      const isSame = samePerson(who)
      const mine = turn.next()
      const answer = await todos.get(ref.todoId)
      if (!isSame() || !turn.isCurrent(mine)) return
      const task = answer.ok ? obj(answer.data) : null
      const companyId = filled(task?.company_id) ?? ref.companyId
      Object.assign(state, {
        task: task && {
          ...ref,
          title: filled(task.title) ?? ref.title,
          ...(companyId !== undefined && { companyId }),
          status: filled(task.status_label) ?? filled(task.status) ?? '',
        },
        hint: task ? '' : '这张任务现在看不到了，已按普通问题问',
      })
    },

    /** The question with what it is about in front; what an earlier one began with is replaced. */
    worded(question: string) {
      const place = shopName.value
        ? `关于店铺「${shopName.value}」${companyName.value && `（${companyName.value}）`}：`
        : companyName.value && `关于公司「${companyName.value}」：`
      return place ? place + question.replace(SCOPED, '') : question
    },

    input(): Pick<AiV2AskInput, 'companies' | 'context' | 'taskId' | 'evidence'> {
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
        object: `店铺：${shopName.value}`,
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
