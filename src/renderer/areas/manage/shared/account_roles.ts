import type { Me } from '../../../../shared/records'
import { failed } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'

/** Checks the account's own role, not the role that it is viewing the client as. */
export const holdsRole = (me: Me | null, ...roles: readonly string[]): boolean =>
  me?.roles.some(({ role }) => roles.includes(role)) ?? false

/** Sends the request only if the user may see the response; else fails like a 403. */
export const askFor = async <T>(
  isAllowed: boolean,
  ask: () => Promise<LoadResult<T>>,
): Promise<LoadResult<T>> => (isAllowed ? ask() : failed('没有权限查看', 403))
