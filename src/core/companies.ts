/**
 * The group's five companies, in the order in which screens list them. `id` is the analysis
 * site's code, `oaId` the code that the OA service uses.
 */
import { lookup } from './tools/readers'

const company = (id: string, oaId: string, name: string, colour: string) =>
  Object.freeze({ id, oaId, name, colour })

export const COMPANIES = Object.freeze([
  company('lanhe', 'HQ', '岚禾', '#0052d9'),
  company('suyan', 'SH03', '素岩', '#00a870'),
  company('chengxi', 'SH01', '橙溪', '#ed7b2f'),
  company('motang', 'SH04', '墨棠', '#e34d59'),
  company('yuanfan', 'SH02', '远帆', '#7c8db5'),
])

const BY_ID = Object.fromEntries(COMPANIES.map((each) => [each.id, each]))
const BY_OA_ID = Object.fromEntries(COMPANIES.map((each) => [each.oaId, each]))

/** Totals of the analysis site. Its "hq" is a warehouse, not the head office. */
const TOTALS = Object.freeze({ group: '集团（五家）', hq: '岚禾·自有仓' })

type Code = string | null | undefined

/** The analysis site's code of a company; any other code stays as it is. */
export const fenxiCompanyOf = <T extends Code>(code: T): T | string =>
  lookup(BY_OA_ID, code)?.id ?? code

/** The same for a company in view, where an empty text stands for the whole group. */
export const fenxiViewOf = (company: string): string => fenxiCompanyOf(company) || 'group'

/** The OA service's code of a company; any other code stays as it is. */
export const oaCompanyOf = <T extends Code>(code: T): T | string =>
  lookup(BY_ID, code)?.oaId ?? code

/** The name of a company or total; the fallback serves unless it only repeats the code. */
export function companyShortName(code: Code, fallback: Code = ''): string {
  const name = (lookup(BY_ID, code) ?? lookup(BY_OA_ID, code))?.name ?? lookup(TOTALS, code)
  const other = fallback?.trim()
  return name ?? (other && other !== code ? other : '未登记公司')
}

/** The colour of a company in charts and dots. */
export const companyColour = (code: Code) =>
  lookup(BY_ID, fenxiCompanyOf(code))?.colour ?? '#c6c6c6'

/** The analysis code that a company code in any spelling stands for, or "group". */
export function normalizeAiCompany(text: string): string | null {
  const code = text.trim()
  if (code === 'group') return code
  return (lookup(BY_OA_ID, code.toUpperCase()) ?? lookup(BY_ID, code.toLowerCase()))?.id ?? null
}
