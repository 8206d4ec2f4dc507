/** Lets administrators view the client as somebody else, read-only. */
import { computed, reactive } from 'vue'
import { allEntries, isOneOf, itemsOf, str } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { mayLeave } from '../../../base/leave_guards'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { textByStatus } from '../../../base/requests/status_text'
import type { ViewAsApi } from '../../../base/requests/view_as_api'
import { writeFailureText } from '../../../base/requests/write_failure'
import { failureText } from './system_texts'

const NO_RIGHT = '没有权限办理这件事'
/**
 * Words a refused switch in `enter`; a failed load of the choices is worded by `failureText`
 * instead.
 */
const refusalText = textByStatus(
  { 401: NO_RIGHT, 403: NO_RIGHT, 404: '这项功能还没开通' },
  '办理未完成，数据服务暂时不可用',
)

const isViewRole = isOneOf(['operator', 'boss', 'hq'])
/**
 * A role other than these three reads as null, so `role` never carries an unknown string.
 */
const viewRoleOf = shape({
  role: (value) => (isViewRole(value) ? (value as string) : null),
  role_name: str,
})
const viewCompanyOf = shape({
  company_id: str,
  company_name: str,
  roles: (value) => allEntries(value, viewRoleOf),
})

/** Whom the user can view the client as: roles in each company. Null for a malformed response. */
export const viewAsChoicesOf = (response: unknown) =>
  allEntries(itemsOf(response), viewCompanyOf)?.flatMap(choicesIn) ?? null

/**
 * Flattens a company with its roles into one choice per role. Company SH03 with the roles boss and
 * hq gives the values `SH03:boss` and `SH03:hq`. `company` and `role` stay separate fields, so
 * `enter` never has to split `value`.
 */
const choicesIn = ({ company_id, company_name, roles }: Accepted<typeof viewCompanyOf>) =>
  roles.map(({ role, role_name }) => ({
    value: `${company_id}:${role}`,
    label: `${company_name} · ${role_name}`,
    company: company_id,
    role,
  }))

export interface ViewAsEntryDeps extends Pick<ScreenDeps, 'person' | 'toast'> {
  readonly views: Pick<ViewAsApi, 'options' | 'begin'>
  /** Reloads the window, under the new identity. */
  readonly reload: () => void
}

/**
 * Requests nothing by itself: the caller has to run `choices.load`. The reasons, the note and the
 * valid selection are all derived from that load and `state.chosen`.
 */
export function createViewAsEntry({ views, person, toast, reload }: ViewAsEntryDeps) {
  const choices = createLoad({
    ask: async () => readResponse(await views.options(), viewAsChoicesOf, failureText),
  })
  const state = reactive({ chosen: '', busy: false })
  const me = person()
  // Computed once from the person at creation, so it doesn't follow a later change of login.
  // Somebody who already views as another person can't switch again.
  const mayViewAs = me?.can_view_as === true && me.viewing_as !== true

  /** Why selecting a company and role is disabled; null if it isn't. */
  const choiceDisabledReason = computed(() => {
    // Checked first, since without the right the state of the load doesn't matter.
    if (!mayViewAs) return '这个账号没有切换视角权限'
    const { data, text } = choices.state
    if (data === null) return text || '正在读取可用视角…'
    return data.length === 0 ? '当前没有可用的只读视角' : null
  })
  // Looks the selection up again whenever the choices change. If a reload no longer offers it,
  // this becomes undefined and `enter` does nothing.
  const choice = computed(() =>
    choices.state.data?.find(
      ({ value }) => value === state.chosen && choiceDisabledReason.value === null,
    ),
  )

  async function enter() {
    if (!choice.value || state.busy) return
    const { company, role } = choice.value
    // Set before the first await, so that a second click while `mayLeave` is still asking does
    // nothing.
    state.busy = true
    // Asks first, because the reload after a successful switch would lose unfinished work. If the
    // person stays, `begin` is never called and `response` is false.
    const response = (await mayLeave()) && (await views.begin(company, role))
    state.busy = false
    if (!response) return
    if (response.ok) reload()
    else toast.error(writeFailureText(response, refusalText(response), '切换视角'))
  }

  return reactive({
    choices,
    state,
    /** The selected company and role; undefined if there is no selection that is still offered. */
    chosen: computed(() => choice.value?.value),
    mayViewAs,
    choiceDisabledReason,
    /** Why the button 进入只读视角 is disabled; null if it isn't. */
    disabledReason: computed(
      () => choiceDisabledReason.value ?? (choice.value ? null : '请选择只读视角'),
    ),
    note: computed(() => {
      if (choiceDisabledReason.value === null) return '进入后只能查看，切换记录以后台保存结果为准。'
      // A failed load gets this short note, while `choiceDisabledReason` holds the detailed
      // reason. Without the right, the note names the missing right even if the load failed.
      const isRefused = mayViewAs && choices.state.kind === 'failed'
      return isRefused ? '暂时取不到可用视角，暂不能进入' : choiceDisabledReason.value
    }),
    choose: (value: string) => void (state.chosen = value),
    enter,
  })
}
export type ViewAsEntry = ReturnType<typeof createViewAsEntry>
