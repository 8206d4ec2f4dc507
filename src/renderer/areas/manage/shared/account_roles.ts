import type { Me } from '../../../../shared/records'
import { failed } from '../../../base/models/loaded'
import type { Loaded } from '../../../base/models/loaded'

/** Whether the person's own account has one of these roles, whomever they view the client as. */
export const holdsRole = (me: Me | null, ...roles: readonly string[]): boolean =>
  me?.roles.some(({ role }) => roles.includes(role)) ?? false

/** Asks the service only for those who may see its answer. */
export const askFor = async <T>(
  isAllowed: boolean,
  ask: () => Promise<Loaded<T>>,
): Promise<Loaded<T>> => (isAllowed ? ask() : failed('没有权限查看', 403))
