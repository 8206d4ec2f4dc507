/** The employees of all companies, including the sample persons. */
import { COMPANIES } from './companies'
import { person, PEOPLE } from './people'
import type { Person, Role } from './people'

/** A reference to an employee, such as the owner of a task. */
export interface Colleague {
  readonly id: number
  readonly name: string
}

const others = (company: string, prefix: string, rows: readonly (readonly [string, Role])[]) =>
  rows.map(([name, role], at) => {
    const personNo = `${prefix}${String(31 + at)}`
    return person({ key: personNo, personNo, name, role, company, about: '' })
  })

const STAFF: readonly Person[] = [
  ...PEOPLE,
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

/** Finds a sample person by key or name, and anybody else by name or number. */
export const personOf = (key: unknown) =>
  STAFF.find((each) => each.key === key || each.name === key) ?? null

export const colleagueFrom = ({ id, name }: Person): Colleague => ({ id, name })

export const teamOf = (company: string) => STAFF.filter((each) => each.company === company)

/** Everybody with a role, of one company or of all. */
export const staffOf = (company: string | null): readonly Person[] =>
  COMPANIES.filter(({ id }) => company === null || id === company)
    .flatMap(({ id }) => teamOf(id))
    .filter(({ role }) => role !== null)

/** The company's operators and customer service staff. */
export const workersOf = (company: string) =>
  teamOf(company).filter(({ role }) => role === 'operator' || role === 'service')

/** The first person with this role in the company; id 0 and no name if there is none. */
export function colleagueOf(role: Role | null, company: string): Colleague {
  const found = teamOf(company).find((each) => each.role === role)
  return found ? colleagueFrom(found) : { id: 0, name: '' }
}
