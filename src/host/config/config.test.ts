import { generateKeyPairSync } from 'node:crypto'
import { expect, test } from 'vitest'
import { loadAppConfig, parseConfig } from './config'
import { BUILT_IN } from './deployment'
import { legacyOaClient } from './legacy_client_config'
import { orderKeyId, parseOrderUpload } from './order_upload_config'

const good = BUILT_IN.production
const without = (key: keyof typeof good) =>
  Object.fromEntries(Object.entries(good).filter(([name]) => name !== key))

test('both built-in configurations are valid, and only that of installed clients enables updates', () => {
  for (const packaged of [true, false]) {
    const config = loadAppConfig(packaged)
    expect(config.legacy_oa_client.problem).toBeNull()
    expect(config.order_upload.problem).toBeNull()
    expect(config.update_manifest_url !== null).toBe(packaged)
  }
})

test.each([
  [null, '根节点必须是对象'],
  [without('api_version'), '缺少 api_version'],
  [{ ...good, one: 1, two: 2 }, '不认识的配置项：one、two'],
  [{ ...good, api_base_url: 'http://localhost:8014' }, 'api_base_url 只允许 https，'],
  [{ ...good, api_base_url: 'https://me:secret@oa.lanhe.example' }, 'api_base_url 不能带账号密码'],
  [{ ...good, pixora_base_url: 'tu' }, 'pixora_base_url 不是合法地址'],
  [{ ...good, poll_interval_seconds: 14 }, 'poll_interval_seconds 必须是 15-3600 的整数'],
  [{ ...good, poll_interval_seconds: 60.5 }, 'poll_interval_seconds 必须是 15-3600 的整数'],
  [{ ...good, update_public_key: 'AAAA' }, 'update_public_key 必须是 32 字节'],
  [{ ...good, update_public_key: null }, 'update_manifest_url 与 update_public_key 要么都配'],
  [{ ...good, link_allowed_hosts: [] }, 'link_allowed_hosts 必须是非空数组'],
  [{ ...good, link_allowed_hosts: ['oa.lanhe.example.org'] }, '下的站点：oa.lanhe.example.org'],
  [{ ...good, ai_v2_enabled: 1 }, 'ai_v2_enabled 必须是 true 或 false'],
])('an invalid configuration throws an error with the text $1', (raw, fault) => {
  expect(() => parseConfig(raw)).toThrow(/^客户端配置错误：/)
  expect(() => parseConfig(raw)).toThrow(fault)
})

test('a trailing slash is removed from a base URL in the configuration', () => {
  const config = parseConfig({ ...good, api_base_url: 'http://127.0.0.1:8014/' })
  expect(config.api_base_url).toBe('http://127.0.0.1:8014')
})

const legacy = good.legacy_oa_client
test.each([
  [undefined, 'legacy_oa_client 必须是对象'],
  [{ ...legacy, more: 1 }, 'legacy_oa_client 里不认识的配置项：more'],
  [{ ...legacy, uninstaller_names: 'a.exe' }, 'uninstaller_names 必须是数组（可以为空）'],
])('invalid settings for the older client are dropped and reported: $1', (raw, problem) => {
  const { legacy_oa_client: parsed } = parseConfig({ ...good, legacy_oa_client: raw })
  expect(parsed.problem).toContain(problem)
  expect(parsed.install_dir_candidates).toEqual([])
})

test.each([
  ['install_dir_candidates', 'C:\\Windows'],
  ['install_dir_candidates', '%APPDATA%'],
  ['install_dir_candidates', '%APPDATA%\\..\\x'],
  ['install_dir_candidates', '%APPDATA%\\a\\\\b'],
  ['install_dir_candidates', '%TEMP%\\x'],
  ['uninstaller_names', 'x.dll'],
  ['uninstaller_names', 'a\\x.exe'],
  ['uninstaller_names', ' x.exe'],
  ['run_value_names', 'a\tb'],
  ['run_value_names', ' '],
])('the setting legacy_oa_client.%s refuses %j', (list, entry) => {
  const { problem } = legacyOaClient({ ...legacy, [list]: [entry] })
  expect(problem).toMatch(new RegExp(`^legacy_oa_client\\.${list} .*：`))
  expect(problem?.endsWith(`：${entry}`)).toBe(true)
})

const keyOf = (bits: number) => {
  const { publicKey } = generateKeyPairSync('rsa', { modulusLength: bits })
  const der = publicKey.export({ type: 'spki', format: 'der' })
  return { key_id: orderKeyId(der), public_key_spki_base64: der.toString('base64') }
}
const key = good.order_upload.keys[0]
const spki = key?.public_key_spki_base64 ?? ''

test.each([
  [{ keys: [key, key, key] }, 'order_upload.keys 最多 2 项'],
  [{ keys: [key, key] }, 'order_upload.keys 里有重复的 key_id'],
  [{ keys: [key, null] }, 'order_upload.keys 第 2 项必须是对象'],
  [{ keys: [{ ...key, public_key_spki_base64: `${spki} ` }] }, '第 1 项的公钥不是合法的 base64'],
  [{ keys: [keyOf(2048)] }, '第 1 项的公钥不是 RSA-3072 公钥'],
  [{ keys: [{ ...key, key_id: key?.key_id.toUpperCase() }] }, '必须是 16 位小写十六进制'],
  [{ keys: [{ ...key, key_id: '0'.repeat(16) }] }, '的 key_id 与公钥对不上'],
])('invalid keys for the order upload are dropped and reported: $1', (raw, problem) => {
  const parsed = parseOrderUpload(raw)
  expect(parsed.problem).toContain(problem)
  expect(parsed.keys).toEqual([])
})
