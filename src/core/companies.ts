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

/**
 * Codes that the analysis site uses for totals. Its "hq" is the group's own warehouse, not the head
 * office.
 */
const TOTALS = Object.freeze({ group: '集团（五家）', hq: '岚禾·自有仓' })

type Code = string | null | undefined

/** Converts an OA company code to the analysis site's; any other code is returned unchanged. */
export const fenxiCompanyOf = <T extends Code>(code: T): T | string =>
  lookup(BY_OA_ID, code)?.id ?? code

/** Like `fenxiCompanyOf`, for the top bar's company, where empty means the whole group. */
export const fenxiViewOf = (company: string): string => fenxiCompanyOf(company) || 'group'

/** Converts an analysis site's code to the OA service's; any other code is returned unchanged. */
export const oaCompanyOf = <T extends Code>(code: T): T | string =>
  lookup(BY_ID, code)?.oaId ?? code

/**
 * The name of a company or total. For an unknown code it is the fallback, or 未登记公司 if the fallback
 * is blank or only repeats the code.
 */
export function companyShortName(code: Code, fallback: Code = ''): string {
  const name = (lookup(BY_ID, code) ?? lookup(BY_OA_ID, code))?.name ?? lookup(TOTALS, code)
  const other = fallback?.trim()
  return name ?? (other && other !== code ? other : '未登记公司')
}

/** The colour of a company's dot; grey if the company is unknown. */
export const companyColour = (code: Code) =>
  lookup(BY_ID, fenxiCompanyOf(code))?.colour ?? '#c6c6c6'

/**
 * Converts a company code of the OA service or the analysis site, in any letter case, to the
 * analysis site's. Keeps "group"; returns null for an unknown code.
 */
export function normalizeAiCompany(text: string): string | null {
  const code = text.trim()
  if (code === 'group') return code
  return (lookup(BY_OA_ID, code.toUpperCase()) ?? lookup(BY_ID, code.toLowerCase()))?.id ?? null
}
