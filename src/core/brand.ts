import { homeRole } from './roles'

/** The group's name, also used for its head office. */
const BRAND_COMPANY = '岚禾百货'

interface Branded {
  readonly roles: readonly { readonly role: string }[]
  readonly company_name?: string | null
}

/** The name in the title: head office or the person's company; the group if neither is known. */
function brandName(person: Branded | null): string {
  if (person === null) return BRAND_COMPANY
  const role = homeRole(person.roles)
  if (role === 'hq' || role === 'admin') return `${BRAND_COMPANY}（总部）`
  return person.company_name || BRAND_COMPANY
}

/** The client's title, such as "橙溪·OA". */
export const brandTitle = (person: Branded | null): string => `${brandName(person)}·OA`

/** The first character of a brand, shown as its logo. */
export const brandMark = (brand: string): string => [...(brand || BRAND_COMPANY)][0] ?? ''
