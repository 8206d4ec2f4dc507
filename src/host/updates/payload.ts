/*
 * Defines the payload of an update manifest and checks untrusted data against it at run time.
 * `checkPayload` works from the top-level fields down to the rollout and the installer, and stops
 * at the first error. `verifyManifest` casts the payload to `UpdatePayload` once this returns
 * null, so a new field needs a check here as well as a type.
 */
import { nonBlank, isObj, idOf } from '../../core/tools/readers'
import { isVersion } from '../../core/tools/version'

export interface Installer {
  readonly file: string
  /** Base64 of the file's SHA-512. */
  readonly sha512: string
  readonly size: number
}

/** The signed description of a new version, and who gets it. */
export interface UpdatePayload {
  readonly schema: 1
  readonly version: string
  readonly released_at: string
  readonly min_api_version: number
  readonly max_api_version: number
  readonly previous_version: string | null
  readonly notes: string
  readonly rollout:
    { readonly stage: 'all' } | { readonly stage: 'pilot'; readonly person_nos: readonly string[] }
  readonly installer: Installer
}

const PERSON_NO = /^[A-Za-z0-9_-]{1,32}$/
/**
 * Slashes aren't allowed, so a name such as "../oa.exe" is refused.
 */
const FILE_NAME = /^[A-Za-z0-9._-]{1,200}$/
/**
 * The 64 bytes of a SHA-512 take 86 Base64 characters and two of padding.
 */
const SHA512 = /^[A-Za-z0-9+/]{86}==$/

const matches = (value: unknown, pattern: RegExp) =>
  typeof value === 'string' && pattern.test(value)

function checkRollout(rollout: unknown): string | null {
  if (!isObj(rollout)) return 'rollout 缺失'
  if (rollout.stage === 'all') return null
  if (rollout.stage !== 'pilot') return 'rollout.stage 只能是 pilot 或 all'
  // An empty list is refused, and one malformed number makes the whole list invalid.
  const persons = rollout.person_nos
  const named =
    Array.isArray(persons) && persons.length > 0 && persons.every((no) => matches(no, PERSON_NO))
  return named ? null : 'pilot 阶段必须列出人员编号'
}

function checkInstaller(installer: unknown): string | null {
  if (!isObj(installer)) return 'installer 缺失'
  if (!matches(installer.file, FILE_NAME)) return 'installer.file 不合法'
  if (!matches(installer.sha512, SHA512)) return 'installer.sha512 必须是 base64 的 sha512'
  return idOf(installer.size) === null ? 'installer.size 不合法' : null
}

/** Returns the first error in a payload, or null if it is valid. */
export function checkPayload(payload: unknown): string | null {
  if (!isObj(payload)) return 'payload 必须是对象'
  const { min_api_version: min, max_api_version: max, previous_version: previous } = payload
  if (payload.schema !== 1) return 'schema 只支持 1'
  if (!isVersion(payload.version)) return 'version 必须是 x.y.z'
  if (Number.isNaN(Date.parse(nonBlank(payload.released_at) ?? ''))) return 'released_at 不合法'
  // Both limits are inclusive, so equal ones are valid and support a single API version.
  if (idOf(min) === null || idOf(max) === null || Number(min) > Number(max))
    return '接口版本区间不合法'
  if (previous !== null && !isVersion(previous)) return 'previous_version 要么留空，要么写成 x.y.z'
  if (typeof payload.notes !== 'string') return 'notes 必须是字符串'
  return checkRollout(payload.rollout) ?? checkInstaller(payload.installer)
}
