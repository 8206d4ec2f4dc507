import type { Me } from '../../../../shared/records'
import { failed } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'

/** Whether the person's own account has one of these roles, whomever they view the client as. */
export const holdsRole = (me: Me | null, ...roles: readonly string[]): boolean =>
  me?.roles.some(({ role }) => roles.includes(role)) ?? false

/** Asks the service only for those who may see its answer. */
export const askFor = async <T>(
  isAllowed: boolean,
  ask: () => Promise<LoadResult<T>>,
): Promise<LoadResult<T>> => (isAllowed ? ask() : failed('没有权限查看', 403))
