import { homeRole } from './roles'

/** The group's enterprise name, which the head office shares. */
const BRAND_COMPANY = '岚禾百货'

interface Branded {
  readonly roles: readonly { readonly role: string }[]
  readonly company_name?: string | null
}

/** The name of the house that the signed-in person works for. */
function brandName(person: Branded | null): string {
  if (person === null) return BRAND_COMPANY
  const role = homeRole(person.roles)
  if (role === 'hq' || role === 'admin') return `${BRAND_COMPANY}（总部）`
  return person.company_name || BRAND_COMPANY
}

/** How the client names itself. */
export const brandTitle = (person: Branded | null): string => `${brandName(person)}·OA`

/** The one character that stands for a brand. */
export const brandMark = (brand: string): string => [...(brand || BRAND_COMPANY)][0] ?? ''
