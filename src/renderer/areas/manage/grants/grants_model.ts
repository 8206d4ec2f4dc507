/**
 * Grants and revokes the right to upload orders. The service doesn't report page permissions yet.
 */
import { computed, reactive, shallowReactive } from 'vue'
import { obj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { isReadOnly, tdRoleOf } from '../../../base/roles'
import { samePerson } from '../../../base/same_person'
import type { Question } from '../../../kit/dialogs/confirm'
import { createPeopleLoads } from '../records/people_loads'
import type { PeopleLoadsDeps } from '../records/people_loads'
import { failureText, MALFORMED } from '../shared/manage_texts'
import { isActive, isFound } from '../shared/people'
import type { OrderGrant } from '../shared/people'

export type GrantsTab = 'matrix' | 'account' | 'grant'

export interface GrantsDeps extends PeopleLoadsDeps, Pick<ScreenDeps, 'person' | 'who' | 'toast'> {
  readonly uploads: {
    readonly grant: (personId: number) => Promise<ApiResult>
    readonly revoke: (personId: number) => Promise<ApiResult>
  }
  /**
   * The request is sent by the question's `run`, so the boolean isn't used here.
   */
  readonly ask: (question: Question) => Promise<boolean>
}

/** Options of the filter by grant. An empty value shows everybody. */
export const GRANTED_OPTIONS = [
  { value: '', label: '全部授权状态' },
  { value: 'yes', label: '已授权' },
  { value: 'no', label: '未授权' },
]
/**
 * Frozen because it is shared; the state starts from a copy.
 */
export const NO_FILTERS = Object.freeze({ granted: '', keyword: '' })

export function createGrants(deps: GrantsDeps) {
  const { person, who, toast, uploads, ask } = deps
  const { people, companies, grants, scopeText } = createPeopleLoads(deps)
  // Only the top level is reactive. Filters must be replaced as a whole object, since a change
  // inside them would update nothing.
  const state = shallowReactive({
    tab: 'matrix' as GrantsTab,
    /** The keyword filters both accounts and grants. */
    filters: { ...NO_FILTERS } as { readonly granted: string; readonly keyword: string },
    busy: false,
  })

  // A person for whom `tdRoleOf` finds no role is treated like an operator and can't change
  // grants.
  const readOnly = computed(() => {
    const role = tdRoleOf(person())
    return isReadOnly(person()) || role === null || role === 'operator'
  })

  /**
   * Sends a change, shows the result and reloads the lists. Resolves to the reason if the request
   * failed.
   */
  async function change(
    send: (personId: number) => Promise<ApiResult>,
    { personId, name }: OrderGrant,
    after: { readonly granted: boolean; readonly done: string; readonly already: string },
  ): Promise<string | null> {
    // There is no await between this check and setting `busy`, so a second click can't send a
    // second request. The null looks like a success to the caller, which then shows nothing.
    if (state.busy || readOnly.value) return null
    // Has to be created before the await, as it compares the person at the start with the one
    // present when the response arrives.
    const isSame = samePerson(who)
    state.busy = true
    const response = await send(personId)
    // Cleared before the check of the person, or the early return would leave the next person
    // unable to change anything.
    state.busy = false
    if (!isSame()) return null
    if (!response.ok)
      return writeFailureText(response, failureText(response), `${name}的订单上传授权`)
    // Any body without a boolean `changed` is malformed, even if the request succeeded.
    const changed = obj(response.data)?.changed
    if (typeof changed === 'boolean') {
      toast.success(changed ? after.done : after.already)
      // The response isn't read for who granted the right or when, so old values are cleared until
      // the reload brings new ones. The row is also updated if `changed` is false, because it then
      // already had this state on the service.
      const now = { granted: after.granted, grantedBy: null, grantedAt: null }
      // Updates the row before the reload, so that the same change isn't offered again.
      grants.change((all) =>
        all.map((row) => (row.personId === personId ? { ...row, ...now } : row)),
      )
    } else toast.error(MALFORMED)
    // Not awaited, so the caller gets its result without waiting for the lists. It also runs after
    // a malformed response, when the change may have been made all the same.
    void Promise.all([people, grants].map(({ load }) => load()))
    return null
  }

  // `change` returns the text of a failed request instead of showing it, so it is shown here.
  // `revoke` passes the same text on to its question.
  async function grant(row: OrderGrant) {
    if (!isActive(row)) return
    const problem = await change(uploads.grant, row, {
      granted: true,
      done: `已授权「${row.name}」使用订单上传`,
      already: `「${row.name}」已有订单上传授权`,
    })
    if (problem) toast.error(problem)
  }

  // There is no check for an active account, so that a disabled one can still lose the right.
  const revoke = (row: OrderGrant) =>
    ask({
      title: '取消订单上传授权',
      text: `确定取消「${row.name}」的订单上传授权？取消后将不能再上传订单。`,
      yes: '确定取消',
      no: '保留授权',
      danger: true,
      run: () =>
        change(uploads.revoke, row, {
          granted: false,
          done: `已取消「${row.name}」的订单上传授权`,
          already: `「${row.name}」目前没有订单上传授权`,
        }),
    })

  /** Why a grant can't be changed now; null if it can. */
  function disabledReasonOf(row: OrderGrant): string | null {
    // The first reason that applies wins: permission, then a running request, then the account. A
    // row with a grant passes the last check even if its account is disabled, as the change on
    // offer is a revocation.
    if (readOnly.value) return '没有权限修改授权'
    if (state.busy) return '正在保存授权，请稍候'
    return row.granted || isActive(row) ? null : '账号停用，不能授权'
  }

  // `reactive` unwraps the computed values, so callers read them without `.value`. The count in
  // `granted` ignores the filters and is null until the grants have loaded.
  return reactive({
    state,
    people,
    companies,
    grants,
    readOnly,
    scope: computed(scopeText),
    shownPeople: computed(() =>
      (people.state.data ?? []).filter(({ name, personNo, companyName }) =>
        isFound(state.filters.keyword, [name, personNo, companyName]),
      ),
    ),
    shownGrants: computed(() =>
      (grants.state.data ?? []).filter(
        ({ granted, name, companyName }) =>
          (state.filters.granted === '' || state.filters.granted === (granted ? 'yes' : 'no')) &&
          isFound(state.filters.keyword, [name, companyName]),
      ),
    ),
    granted: computed(() => grants.state.data?.filter(({ granted }) => granted).length ?? null),
    refresh: () => Promise.all([people, companies, grants].map(({ load }) => load())),
    disabledReasonOf,
    grant,
    revoke,
  })
}
