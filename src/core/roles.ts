/** The service's account roles with the client's names for them, in order of precedence. */
const ROLE_PAGES = Object.freeze([
  ['hq', 'hq'],
  ['branch_boss', 'boss'],
  ['operator', 'operator'],
  ['service', 'service'],
  ['platform_admin', 'admin'],
] as const)

export type HomeRole = (typeof ROLE_PAGES)[number][1]

/** The account's role with the highest precedence; null if the client knows none of its roles. */
export function homeRole(roles: readonly { readonly role: string }[]): HomeRole | null {
  const accountRoles = new Set(roles.map(({ role }) => role))
  return ROLE_PAGES.find(([account]) => accountRoles.has(account))?.[1] ?? null
}
