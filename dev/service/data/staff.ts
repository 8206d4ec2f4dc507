/** Who works in which company, the sample persons included. */
import { PEOPLE } from './people'
import type { Role } from './people'

/** A person as tasks name them. */
export interface Colleague {
  readonly id: number
  readonly name: string
}

export interface Member extends Colleague {
  readonly personNo: string
  readonly role: Role
  readonly company: string
}

const member = (personNo: string, name: string, role: Role, company: string): Member => ({
  id: Number(personNo.slice(2)),
  personNo,
  name,
  role,
  company,
})

const others = (company: string, prefix: string, rows: readonly (readonly [string, Role])[]) =>
  rows.map(([name, role], at) => member(`${prefix}${String(31 + at)}`, name, role, company))

const STAFF: readonly Member[] = [
  ...PEOPLE.flatMap(({ personNo, name, role, company }) =>
    role ? [member(personNo, name, role, company)] : [],
  ),
  ...others('HQ', 'LH10', [
    ['陆承禾', 'branch_boss'],
    ['陈嘉禾', 'operator'],
    ['杜若衡', 'operator'],
    ['江晓禾', 'service'],
  ]),
  ...others('SH03', 'SY20', [
    ['许青', 'operator'],
    ['孟岩', 'operator'],
    ['秦砚秋', 'service'],
  ]),
  ...others('SH01', 'CX30', [
    ['叶南橙', 'branch_boss'],
    ['林一诺', 'operator'],
    ['周橙', 'operator'],
    ['阮清和', 'service'],
  ]),
  ...others('SH04', 'MT40', [
    ['宋知夏', 'branch_boss'],
    ['何小满', 'operator'],
    ['唐墨', 'operator'],
  ]),
  ...others('SH02', 'YF50', [
    ['罗一鸣', 'branch_boss'],
    ['梁栋', 'operator'],
    ['方舟', 'operator'],
    ['贺远', 'service'],
  ]),
]

export const teamOf = (company: string) => STAFF.filter((each) => each.company === company)

/** Those who can be given work. */
export const workersOf = (company: string) =>
  teamOf(company).filter(({ role }) => role === 'operator' || role === 'service')

/** The first one who has this role in this company; somebody without a role stands for nobody. */
export function colleagueOf(role: Role | null, company: string): Colleague {
  const { id, name } = teamOf(company).find((each) => each.role === role) ?? { id: 0, name: '' }
  return { id, name }
}
