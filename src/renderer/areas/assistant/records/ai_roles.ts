/** Texts that explain which data a role can see in the assistant. */
import { companyShortName } from '../../../../core/companies'
import { lookup } from '../../../../core/tools/readers'
import type { Me } from '../../../../shared/records'
import { tdRoleOf } from '../../../base/roles'

export type AiRole = 'hq' | 'boss' | 'operator'

const TAGS: Readonly<Record<string, string>> = Object.freeze({
  hq: '总部视角',
  boss: '分公司老板视角',
})
const HINTS: Readonly<Record<string, string>> = Object.freeze({
  hq: '总部问话可以跨公司对比；问到不在可见范围内的数，助手会明说看不了。',
  boss: '分公司老板只看本公司；问到别的公司，助手会明说看不了。',
})

/** Null for administrators and people without a role. They get the texts for operators. */
export function aiRoleOf(person: Me | null): AiRole | null {
  const role = tdRoleOf(person)
  return role === 'hq' || role === 'boss' || role === 'operator' ? role : null
}

export const scopeTagOf = (role: AiRole | null) => lookup(TAGS, role) ?? '运营视角'

export function scopeLineOf(role: AiRole | null, person: Me | null): string {
  const company = person
    ? person.company_name?.trim() || companyShortName(person.company_id, '本公司')
    : '本公司'
  const figures = role === 'hq' || role === 'boss' ? '含经营数' : '只看本公司经营数'
  return `可见范围：${role === 'hq' ? '全集团' : company} · ${figures}`
}

export const roleHintOf = (role: AiRole | null) =>
  lookup(HINTS, role) ?? '运营只看本公司经营数，问不到的项助手会明说看不了；不做估算、不补数。'
