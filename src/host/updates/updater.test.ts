/*
 * Takes the updater through whole update checks with real signatures and real files, but a fake
 * network, installer and warning dialog. `setUp` builds an updater for a situation, in which
 * everything is valid unless the test says otherwise. The table covers the result of a single
 * check; the later tests cover sequences: repeated and overlapping checks, stalled downloads, and
 * files replaced between download and installation. Throughout, `quitAndInstall` must run only for
 * a file that still matches the signed manifest.
 */
import { createHash, generateKeyPairSync, sign } from 'node:crypto'
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { canonicalJson } from './canonical_json'
import type { UpdateInstaller } from './update_installer'
import { createUpdater } from './updater'

/**
 * Shared by all tests: the normal download writes to the same path each time and replaces the file
 * of the test before.
 */
const folder = mkdtempSync(join(tmpdir(), 'updates-'))
afterAll(() => rmSync(folder, { recursive: true }))

/**
 * The DER form of an Ed25519 public key is a 12-byte prefix and the 32 raw bytes. The updater's
 * configuration holds only the raw part, in Base64.
 */
const rawKey = (key: { export: (options: { type: 'spki'; format: 'der' }) => Buffer }) =>
  key.export({ type: 'spki', format: 'der' }).subarray(-32).toString('base64')
const keys = generateKeyPairSync('ed25519')
const PACKAGE = Buffer.from('the new client')
const sha512Of = (bytes: Buffer) => createHash('sha512').update(bytes).digest('base64')

const PAYLOAD = {
  schema: 1,
  version: '9.4.0',
  released_at: '2026-12-30T10:00:00+08:00',
  min_api_version: 1,
  max_api_version: 7,
  previous_version: null,
  notes: '修了几个小问题',
  rollout: { stage: 'all' } as object,
  installer: { file: 'oa-9.4.0.exe', sha512: sha512Of(PACKAGE), size: PACKAGE.length },
}

/**
 * Applies the change before signing, so the signature is valid and the check gets as far as the
 * changed field. A test of a bad signature must alter the manifest afterwards instead.
 */
function manifestOf(change: object = {}) {
  const payload = { ...PAYLOAD, ...change }
  const signature = sign(null, Buffer.from(canonicalJson(payload)), keys.privateKey)
  return { payload, signature: signature.toString('base64') }
}

/**
 * What differs from a successful check. A `status` of 0 stands for a failed connection, and an
 * `info` of null for a feed without a release; an `info` object replaces only the fields it names.
 */
interface Situation {
  readonly manifest?: unknown
  readonly status?: number
  readonly config?: object
  readonly person?: string | null
  readonly info?: object | null
  readonly fails?: boolean
  readonly bytes?: Buffer
}

function setUp(situation: Situation = {}) {
  // The fakes read this object when they are called, so a test can change it between two checks of
  // the same updater.
  const now = { manifest: manifestOf() as unknown, status: 200, bytes: PACKAGE, ...situation }
  const path = join(folder, PAYLOAD.installer.file)
  const quitAndInstall = vi.fn()
  const warnForced = vi.fn(() => Promise.resolve())
  const download = vi.fn<UpdateInstaller['download']>(() => {
    // Rejects before writing, so a file from an earlier download stays as it was.
    if (now.fails) return Promise.reject(new Error('no space left on device'))
    writeFileSync(path, now.bytes)
    return Promise.resolve([path])
  })
  const { file, sha512, size } = PAYLOAD.installer
  const offered = { version: PAYLOAD.version, files: [{ url: file, sha512, size }] }
  // By default the client has version 9.3.2 and API version 7, the highest that the payload
  // supports. The offered 9.4.0 is therefore optional, not forced.
  const updater = createUpdater(
    {
      update_manifest_url: 'https://oa.lanhe.example/updates/update_manifest.json',
      update_public_key: rawKey(keys.publicKey),
      http_timeout_seconds: 15,
      api_version: 7,
      ...now.config,
    },
    () => now.person ?? null,
    {
      fetch: () =>
        now.status === 0
          ? Promise.reject(new Error('offline'))
          : Promise.resolve(new Response(JSON.stringify(now.manifest), { status: now.status })),
      version: '9.3.2',
      openInstaller: () =>
        Promise.resolve({
          readFeed: () => Promise.resolve(now.info === null ? null : { ...offered, ...now.info }),
          download,
          quitAndInstall,
        }),
      warnForced,
    },
  )
  return { now, path, updater, download, quitAndInstall, warnForced }
}

const signed = manifestOf()
const OTHER_KEY = rawKey(generateKeyPairSync('ed25519').publicKey)

// Two cases depend on exact lengths. "the new cliEnt" has 14 bytes like the real package, so only
// the checksum can reveal it. The altered signature swaps its first Base64 character for a
// different one and keeps its 64 bytes, so it passes the length check and fails in the
// verification itself.
test.each<[string, Situation, string, string]>([
  [
    'is disabled without a public key',
    { config: { update_public_key: null } },
    'disabled',
    '本版本未启用在线更新',
  ],
  ['reports an unreachable service', { status: 0 }, 'error', '更新清单取不到'],
  ['reports a missing manifest', { status: 404 }, 'error', '更新清单取不到'],
  [
    'rejects a malformed manifest',
    { manifest: [] },
    'rejected',
    '更新清单校验失败：清单不是合法 JSON 对象',
  ],
  [
    'rejects an unsigned manifest',
    { manifest: { payload: PAYLOAD } },
    'rejected',
    '更新清单校验失败：清单没有签名',
  ],
  [
    'rejects a payload that was changed after signing',
    { manifest: { ...signed, payload: { ...PAYLOAD, version: '9.4.1' } } },
    'rejected',
    '更新清单校验失败：清单签名校验失败',
  ],
  [
    'rejects a signature with one changed byte',
    {
      manifest: {
        ...signed,
        signature: (signed.signature.startsWith('A') ? 'B' : 'A') + signed.signature.slice(1),
      },
    },
    'rejected',
    '更新清单校验失败：清单签名校验失败',
  ],
  [
    'rejects a signature with another key',
    { config: { update_public_key: OTHER_KEY } },
    'rejected',
    '更新清单校验失败：清单签名校验失败',
  ],
  [
    'rejects an unknown schema',
    { manifest: manifestOf({ schema: 2 }) },
    'rejected',
    '更新清单校验失败：schema 只支持 1',
  ],
  [
    'rejects a version with a leading zero',
    { manifest: manifestOf({ version: '9.04.0' }) },
    'rejected',
    '更新清单校验失败：version 必须是 x.y.z',
  ],
  [
    'rejects an installer path outside its folder',
    { manifest: manifestOf({ installer: { ...PAYLOAD.installer, file: '../oa.exe' } }) },
    'rejected',
    '更新清单校验失败：installer.file 不合法',
  ],
  [
    'ignores an older version',
    { manifest: manifestOf({ version: '9.3.1' }) },
    'none',
    '已是最新版本',
  ],
  [
    'ignores a pilot version if the person is not on the list',
    { manifest: manifestOf({ rollout: { stage: 'pilot', person_nos: ['P1'] } }), person: 'P2' },
    'none',
    '新版本分批发布中，还没轮到你',
  ],
  [
    'blocks an unsupported client if there is no newer version',
    { manifest: manifestOf({ version: '9.3.2', min_api_version: 8, max_api_version: 9 }) },
    'blocked',
    '当前客户端已不被服务端支持，且没有可用新版本，请联系管理员',
  ],
  ['reports an unreachable feed', { info: null }, 'error', '更新源暂时连不上'],
  [
    'rejects another version in the feed',
    { info: { version: '9.5.0' } },
    'rejected',
    '更新源里的安装包与签名清单不一致，已拒绝',
  ],
  ['reports a failed download', { fails: true }, 'error', '新版本下载失败，稍后会再试'],
  [
    'rejects an incomplete installer',
    { bytes: PACKAGE.subarray(1) },
    'rejected',
    '下载的安装包与签名清单不一致，已拒绝安装',
  ],
  [
    'rejects an installer with one changed byte',
    { bytes: Buffer.from('the new cliEnt') },
    'rejected',
    '下载的安装包与签名清单不一致，已拒绝安装',
  ],
  [
    'offers a pilot version to a person on the list',
    { manifest: manifestOf({ rollout: { stage: 'pilot', person_nos: ['P1'] } }), person: 'P1' },
    'optional',
    '新版本 9.4.0 已下载，点窗口左下角的「立即更新」安装',
  ],
])('the update check %s', async (_name, situation, status, message) => {
  const { updater, quitAndInstall } = setUp(situation)
  expect(await updater.check()).toEqual({ status, message })
  // Only an optional update waits for the user. After any other result in the table, nothing may
  // be on offer.
  expect(updater.pending()).toBe(status === 'optional' ? '9.4.0' : null)
  expect(quitAndInstall).not.toHaveBeenCalled()
})

test('an optional version is offered once by periodic checks, and installed on request', async () => {
  const { now, updater, download, quitAndInstall } = setUp()
  expect((await updater.install()).status).toBe('none')
  // Both calls start before either can finish, so the second finds the first still running and
  // returns without a download.
  const [first, second] = await Promise.all([updater.check(true), updater.check()])
  expect([first.status, second.message]).toEqual(['optional', '正在检查更新'])
  expect((await updater.check(true)).message).toBe('这个可选更新已提示过')
  expect((await updater.check()).status).toBe('optional')
  // The first check and the last one downloaded. The overlapping check and the repeated periodic
  // one did not.
  expect(download).toHaveBeenCalledTimes(2)
  // A check that fails at the feed keeps the installer that is already downloaded.
  now.info = null
  expect((await updater.check()).status).toBe('error')

  expect((await updater.install()).message).toBe('正在重启安装新版本')
  expect(quitAndInstall).toHaveBeenCalledOnce()
})

// In the first case the download gives no sign of life, so the silence limit ends it after two
// minutes. In the second it reports progress every minute, which keeps resetting that limit until
// the total limit of 60 minutes is reached.
test.each([
  ['stalls for two minutes', Infinity, 2],
  ['takes longer than an hour', 1, 60],
])('a download that %s is cancelled, and the next one succeeds', async (_, every, minutes) => {
  vi.useFakeTimers()
  const { updater, download } = setUp()
  download.mockImplementationOnce((_stop, alive) => {
    if (every < Infinity) setInterval(alive, every * 60_000)
    // Never settles and ignores the stop signal, so the check has to give up by itself.
    return new Promise(() => undefined)
  })
  const settled = vi.fn()
  const checked = updater.check().finally(settled)
  // Stops one millisecond short of the limit, to show that the download isn't cancelled early.
  await vi.advanceTimersByTimeAsync(minutes * 60_000 - 1)
  expect(settled).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect((await checked).message).toBe('新版本下载失败，稍后会再试')
  expect(download.mock.calls[0]?.[0].aborted).toBe(true)
  // The progress interval of the second case belongs to the fake clock, so it no longer fires from
  // here on.
  vi.useRealTimers()
  expect((await updater.check()).status).toBe('optional')
})

test('an installer that was replaced after its download is not run', async () => {
  const { now, path, updater, quitAndInstall } = setUp()
  await updater.check()
  writeFileSync(path, 'something else')
  // The file was valid when the check ended, so this result requires `install` to verify it again.
  expect((await updater.install()).status).toBe('rejected')

  // If a later download is rejected, the previous version isn't offered any more either.
  await updater.check()
  now.bytes = Buffer.from('broken')
  await updater.check()
  expect(updater.pending()).toBeNull()
  expect((await updater.install()).status).toBe('none')
  expect(quitAndInstall).not.toHaveBeenCalled()
})

test('installing an update while a check downloads it again reports that a check is running', async () => {
  const { updater, download, quitAndInstall } = setUp()
  await updater.check()
  // `install` is called first and still has to report the check, so it can't settle its answer
  // before its first wait.
  const atStart = await Promise.all([updater.install(), updater.check()])
  let duringDownload
  download.mockImplementationOnce(async (...args) => {
    duringDownload = await updater.install()
    // The replacement was used up by this call, so `download` now runs the normal fake and writes
    // the file.
    return download(...args)
  })
  await updater.check()
  const checkRuns = { status: 'none', message: '正在检查更新' }
  expect([atStart[0], duringDownload]).toEqual([checkRuns, checkRuns])
  expect(quitAndInstall).not.toHaveBeenCalled()
  // The refused installations must not lose the update: it is still on offer after the check.
  expect(updater.pending()).toBe('9.4.0')
})

test('a downloaded file that the manifest does not name is deleted', async () => {
  const { updater, download } = setUp()
  const foreign = join(folder, 'another.exe')
  // The download itself succeeds, but under a name that isn't in the signed payload.
  download.mockImplementation(() => {
    writeFileSync(foreign, 'another program')
    return Promise.resolve([foreign])
  })
  expect((await updater.check()).status).toBe('rejected')
  expect(existsSync(foreign)).toBe(false)
})

test('a forced update warns first, ignores the pilot list and is verified before it runs', async () => {
  // API version 7 is below the minimum of 8 and 9.4.0 is newer, which forces the update. No person
  // is logged in here, so the pilot list would otherwise exclude this client.
  const manifest = manifestOf({
    min_api_version: 8,
    max_api_version: 9,
    rollout: { stage: 'pilot', person_nos: ['P1'] },
  })
  const { path, updater, quitAndInstall, warnForced } = setUp({ manifest })
  expect(await updater.check()).toEqual({ status: 'forced', message: '正在安装新版本' })
  expect(warnForced).toHaveBeenCalledExactlyOnceWith(
    'OA 新版本 9.4.0 已下载，当前版本已不能继续使用，点确定马上安装。',
  )
  expect(quitAndInstall).toHaveBeenCalledOnce()

  // Swaps the file while the warning is open, after a correct download. The result is only
  // 'rejected' if the file is verified once more after the user confirms.
  warnForced.mockImplementationOnce(() => Promise.resolve(writeFileSync(path, 'swapped')))
  expect((await updater.check()).status).toBe('rejected')
  // Still the single call from the first check.
  expect(quitAndInstall).toHaveBeenCalledOnce()
})

test('canonical JSON sorts the keys, keeps all of them and refuses infinite numbers', () => {
  // `JSON.parse` creates "__proto__" as an ordinary key, which an object literal would not. "B"
  // comes before "a" because keys are sorted by code unit, and -0 is written as 0.
  const value = JSON.parse('{"b":[1.50,-0,null],"a":{"\\u00e9":"\\n","__proto__":1},"B":true}')
  expect(canonicalJson(value)).toBe('{"B":true,"a":{"__proto__":1,"é":"\\n"},"b":[1.5,0,null]}')
  expect(() => canonicalJson([Infinity])).toThrow('清单里不能有非有限数字')
})
