import { computed, reactive } from 'vue'
import { companyShortName } from '../../../../core/companies'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { isOnlooker, roleNameOf, tdRoleOf } from '../../../base/roles'
import { tdAssignFlow } from '../../../routes/routing'

const MANUAL_ONLY = '这里只显示人手建的单；系统提醒请在分析系统清单里处理'

export const companyLabel = (id: string): string =>
  id === '' ? '公司暂时没有' : companyShortName(id, id)

/**
 * The company whose team is shown, and whether the user may change anything. `picked` returns the
 * company that head office has chosen on the screen, used while the top bar shows the whole group.
 */
export function createTeamScope(
  { person, view }: Pick<ScreenDeps, 'person' | 'view'>,
  picked = () => '',
) {
  const role = computed(() => tdRoleOf(person()))

  /** The service's company id; empty for the whole group. */
  const company = computed(() => {
    if (role.value === 'hq') return view.company || picked()
    const me = person()
    const viewed = me?.viewing_as === true ? me.view_company_id : null
    return viewed ?? me?.company_id ?? ''
  })

  const roleName = computed(() => roleNameOf(person()))
  const text = computed(() => {
    const label = companyLabel(company.value)
    if (role.value === 'boss') return `范围：${label}`
    const prefix = role.value === 'hq' ? '全集团' : '平台管理员只读'
    if (role.value === 'hq') return company.value === '' ? prefix : `${prefix} · 当前 ${label}`
    return `${prefix} · ${company.value === '' ? '全集团' : label}`
  })

  /** While task assignment is disabled, the screens list only tasks created by people. */
  const manualOnly = computed(() => !tdAssignFlow.enabled)

  return reactive({
    role,
    company,
    readOnly: computed(() => isOnlooker(person())),
    /** Explains that only tasks created by people are listed; empty otherwise. */
    notes: computed(() => (manualOnly.value ? [MANUAL_ONLY] : [])),
    /** The `source` parameter for `dubanApi` and `todoApi`. */
    source: computed(() => (manualOnly.value ? 'manual_only' : null)),
    roleName,
    /** Such as 分公司老板 · 范围：素岩. */
    identity: computed(() => `${roleName.value} · ${text.value}`),
  })
}
export type TeamScope = ReturnType<typeof createTeamScope>
