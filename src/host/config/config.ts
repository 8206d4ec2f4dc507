import { isObj } from '../../core/tools/readers'
import { decodeBase64 } from '../base/base64'
import { BUILT_IN, DEPLOYMENT_DOMAIN } from './deployment'
import { legacyOaClient } from './legacy_client_config'
import type { LegacyClientConfig } from './legacy_client_config'
import { parseOrderUpload } from './order_upload_config'
import type { OrderUploadConfig } from './order_upload_config'

export interface AppConfig {
  /** Base URL of the OA service, without a trailing slash. */
  readonly api_base_url: string
  readonly poll_interval_seconds: number
  /** How long a login waits for the browser. */
  readonly login_timeout_seconds: number
  readonly http_timeout_seconds: number
  /** Version of the service's API that this client uses. */
  readonly api_version: number
  /** Null if updates are disabled. */
  readonly update_manifest_url: string | null
  /** Verifies the signature of update manifests; null if updates are disabled. */
  readonly update_public_key: string | null
  /** The hosts that links may lead to. */
  readonly link_allowed_hosts: readonly string[]
  /** Base URL of the drawing application's website. */
  readonly pixora_base_url: string
  readonly ai_v2_enabled: boolean
  readonly legacy_oa_client: LegacyClientConfig
  readonly order_upload: OrderUploadConfig
}

const REQUIRED_KEYS = [
  'api_base_url',
  'poll_interval_seconds',
  'login_timeout_seconds',
  'http_timeout_seconds',
  'api_version',
  'update_manifest_url',
  'update_public_key',
  'link_allowed_hosts',
  'pixora_base_url',
  'ai_v2_enabled',
] as const
const ALL_KEYS: readonly string[] = [...REQUIRED_KEYS, 'legacy_oa_client', 'order_upload']

const LOOPBACK_HOSTS = ['127.0.0.1']
const isOwnHost = (host: unknown): boolean =>
  typeof host === 'string' &&
  /^[a-z0-9.-]+$/.test(host) &&
  host.slice(1).endsWith(`.${DEPLOYMENT_DOMAIN}`)

function refuse(fault: string): never {
  throw new Error(`客户端配置错误：${fault}`)
}

function checkBaseUrl(key: string, value: unknown): string {
  const url = typeof value === 'string' && URL.canParse(value) ? new URL(value) : null
  if (url === null) return refuse(`${key} 不是合法地址`)
  const isLoopback = url.protocol === 'http:' && LOOPBACK_HOSTS.includes(url.hostname)
  if (url.protocol !== 'https:' && !isLoopback)
    return refuse(`${key} 只允许 https，或本机回环的 http`)
  if (url.username !== '' || url.password !== '') return refuse(`${key} 不能带账号密码`)
  return url.href.replace(/\/$/, '')
}

function checkInteger(key: string, value: unknown, low: number, high: number): number {
  const fits = Number.isInteger(value) && (value as number) >= low && (value as number) <= high
  return fits ? (value as number) : refuse(`${key} 必须是 ${low}-${high} 的整数`)
}

function checkHosts(value: unknown): readonly string[] {
  if (!Array.isArray(value) || value.length === 0)
    return refuse('link_allowed_hosts 必须是非空数组')
  const foreign = value.findIndex((host) => !isOwnHost(host))
  if (foreign >= 0)
    return refuse(
      `link_allowed_hosts 只能登记 ${DEPLOYMENT_DOMAIN}下的站点：${String(value[foreign])}`,
    )
  return Object.freeze([...(value as string[])])
}

function checkUpdateKey(value: unknown): string {
  return decodeBase64(value)?.length === 32
    ? (value as string)
    : refuse('update_public_key 必须是 32 字节 Ed25519 公钥的 base64；不启用更新就留空')
}

/**
 * Validates a configuration. Throws at the first invalid setting, but errors in
 * `legacy_oa_client` and `order_upload` only disable their features.
 */
export function parseConfig(raw: unknown): AppConfig {
  if (!isObj(raw)) return refuse('根节点必须是对象')
  const missing = REQUIRED_KEYS.find((key) => !(key in raw))
  if (missing !== undefined) return refuse(`缺少 ${missing}`)
  const unknown = Object.keys(raw).filter((key) => !ALL_KEYS.includes(key))
  if (unknown.length > 0) return refuse(`不认识的配置项：${unknown.join('、')}`)

  const manifestUrl =
    raw.update_manifest_url === null
      ? null
      : checkBaseUrl('update_manifest_url', raw.update_manifest_url)
  const updateKey = raw.update_public_key === null ? null : checkUpdateKey(raw.update_public_key)
  if ((manifestUrl === null) !== (updateKey === null))
    return refuse('update_manifest_url 与 update_public_key 要么都配，要么都留空')

  const integer = (key: keyof AppConfig, low: number, high: number) =>
    checkInteger(key, raw[key], low, high)

  return Object.freeze({
    update_manifest_url: manifestUrl,
    update_public_key: updateKey,
    api_base_url: checkBaseUrl('api_base_url', raw.api_base_url),
    poll_interval_seconds: integer('poll_interval_seconds', 15, 3600),
    login_timeout_seconds: integer('login_timeout_seconds', 60, 1800),
    http_timeout_seconds: integer('http_timeout_seconds', 3, 120),
    api_version: integer('api_version', 1, 10_000),
    link_allowed_hosts: checkHosts(raw.link_allowed_hosts),
    pixora_base_url: checkBaseUrl('pixora_base_url', raw.pixora_base_url),
    ai_v2_enabled:
      typeof raw.ai_v2_enabled === 'boolean'
        ? raw.ai_v2_enabled
        : refuse('ai_v2_enabled 必须是 true 或 false'),
    legacy_oa_client: legacyOaClient(raw.legacy_oa_client),
    order_upload: parseOrderUpload(raw.order_upload),
  })
}

/** Validates and returns the built-in configuration. */
export const loadAppConfig = (packaged: boolean): AppConfig =>
  parseConfig(packaged ? BUILT_IN.production : BUILT_IN.development)
