/*
 * Compares the client's version and API version with a payload and picks an action with a message
 * for the user. API support is checked before the rollout, which therefore can't hold back a
 * forced update.
 */
import { compareVersions } from '../../core/tools/version'
import type { UpdatePayload } from './payload'

export interface Decision {
  readonly action: 'none' | 'optional' | 'forced' | 'blocked'
  readonly reason: string
}

/** Whether this client must, may or can't update. Forced updates ignore the pilot list. */
export function decideUpdate(
  current: string,
  apiVersion: number,
  personNo: string | null,
  { version, min_api_version: min, max_api_version: max, rollout }: UpdatePayload,
): Decision {
  const newer = compareVersions(version, current) > 0
  if (apiVersion < min || apiVersion > max) {
    return newer
      ? {
          action: 'forced',
          reason: `当前客户端接口版本 ${apiVersion} 已不在服务端支持范围 ${min}-${max}，必须更新`,
        }
      : {
          action: 'blocked',
          reason: '当前客户端已不被服务端支持，且没有可用新版本，请联系管理员',
        }
  }
  if (!newer) return { action: 'none', reason: '已是最新版本' }
  const invited =
    rollout.stage === 'all' || (personNo !== null && rollout.person_nos.includes(personNo))
  // A pilot for P1 leaves P2, or a client without a known person, at 'none'.
  return invited
    ? { action: 'optional', reason: `有新版本 ${version}` }
    : { action: 'none', reason: '新版本分批发布中，还没轮到你' }
}
