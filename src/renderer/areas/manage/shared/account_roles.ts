import type { Me } from '../../../../shared/records'

/** Whether the person's own account has one of these roles, whomever they view the client as. */
export const holdsRole = (me: Me | null, ...roles: readonly string[]): boolean =>
  me?.roles.some(({ role }) => roles.includes(role)) ?? false
