/** Who works in which company, besides and including the sample persons. */
import { PEOPLE } from './people'
import type { Role } from './people'

export interface Colleague {
  readonly id: number
  readonly name: string
}

const BOSSES: Readonly<Record<string, string>> = {
  HQ: '陆承禾',
  SH01: '叶南橙',
  SH02: '罗一鸣',
  SH04: '宋知夏',
}
const OPERATORS: Readonly<Record<string, string>> = {
  HQ: '陈嘉禾',
  SH02: '梁栋',
  SH03: '许青',
  SH04: '何小满',
}

const idOf = (text: string) => [...text].reduce((sum, sign) => sum + (sign.codePointAt(0) ?? 0), 0)

/** The one person who has this role in this company, as tasks name them. */
export function colleagueOf(role: Role | null, company: string): Colleague {
  const person = PEOPLE.find((each) => each.role === role && each.company === company)
  if (person) return { id: Number(person.personNo.slice(2)), name: person.name }
  const name = (role === 'branch_boss' ? BOSSES : OPERATORS)[company] ?? '陈嘉禾'
  return { id: idOf(name + company), name }
}
