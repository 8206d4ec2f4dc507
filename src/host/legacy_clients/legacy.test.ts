import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { runLegacyCleanup } from './legacy_cleanup'
import type { LegacyCleanupDeps } from './legacy_cleanup'
import { runLegacyOaUninstall } from './legacy_uninstall'
import type { LegacyUninstallDeps, ProgramEnd } from './legacy_uninstall'
import { runHidden } from './windows_programs'

const boom = () => {
  throw new Error('拒绝访问')
}

function cleanUp(change: Partial<LegacyCleanupDeps> = {}) {
  const lines: string[] = []
  const done = { exists: () => false, write: vi.fn() }
  const deps: LegacyCleanupDeps = {
    appData: '/appdata',
    userData: '/appdata/lanhe-oa',
    exists: () => true,
    removeFile: vi.fn(),
    runValues: { has: () => true, remove: vi.fn() },
    isAutoLaunch: () => false,
    setAutoLaunch: vi.fn(),
    done,
    log: (text) => lines.push(text),
    now: () => 0,
    ...change,
  }
  runLegacyCleanup(deps)
  return { lines, done, deps }
}

test('the token file of earlier builds is removed and their login item replaced, only once', () => {
  const { lines, done, deps } = cleanUp()
  expect(lines).toEqual([
    '已删除旧版目录里的令牌文件：…\\鹭伴\\molvan_token.bin（目录里其他文件未动）',
    '已删除旧名下的开机自启项：electron.app.鹭伴',
    '已按新名称重建开机自启项',
  ])
  expect(deps.removeFile).toHaveBeenCalledExactlyOnceWith(join('/appdata/鹭伴/molvan_token.bin'))
  expect(deps.setAutoLaunch).toHaveBeenCalledExactlyOnceWith(true)
  expect(done.write).toHaveBeenCalledExactlyOnceWith('1970-01-01T00:00:00.000Z\n')

  expect(cleanUp({ done: { exists: () => true, write: vi.fn() } }).lines).toEqual([])
  expect(cleanUp({ isAutoLaunch: () => true }).lines).toHaveLength(2)
})

test.each<[string, Partial<LegacyCleanupDeps>, string[]]>([
  [
    "login items are unsupported (the client's own token file is kept)",
    { userData: join('/AppData/鹭伴/'), runValues: null },
    [],
  ],
  [
    "the token file and the login item can't be removed",
    { removeFile: boom, runValues: { has: () => true, remove: boom } },
    [
      '清理未完成，下次启动重试：删除旧令牌文件失败：拒绝访问',
      '清理未完成，下次启动重试：删除旧自启项 electron.app.鹭伴 失败：拒绝访问',
    ],
  ],
  [
    "the registry can't be read",
    { exists: () => false, runValues: { has: () => null, remove: vi.fn() } },
    ['清理未完成，下次启动重试：查不了旧自启项 electron.app.鹭伴'],
  ],
  [
    "the new login item can't be created",
    { exists: () => false, setAutoLaunch: boom },
    [
      '已删除旧名下的开机自启项：electron.app.鹭伴',
      '清理未完成，下次启动重试：按新名重建自启项失败：拒绝访问',
    ],
  ],
])('cleaning up after earlier builds is not marked as done if %s', (_name, change, expected) => {
  const { lines, done } = cleanUp(change)
  expect(lines).toEqual(expected)
  expect(done.write).not.toHaveBeenCalled()
})

const FOLDER = 'C:\\Users\\li\\AppData\\Local\\Programs\\old'
const UNINSTALLER = `${FOLDER}\\Uninstall old.exe`
const LABEL = '%LOCALAPPDATA%\\Programs\\old\\Uninstall old.exe'
const CONFIG = {
  install_dir_candidates: ['%LOCALAPPDATA%\\Programs\\old'],
  uninstaller_names: ['Uninstall old.exe'],
  run_value_names: ['old', 'Own.Client'],
  problem: null,
}

async function uninstall(
  change: Partial<LegacyUninstallDeps> = {},
  { end = { kind: 'exit', code: 0 } as ProgramEnd, goneAfterMs = 3_000, installed = true } = {},
) {
  const lines: string[] = []
  const done = { exists: () => false, write: vi.fn() }
  const runValues = { has: vi.fn(() => true as boolean | null), remove: vi.fn() }
  let now = 0
  const runHidden = vi.fn(() => Promise.resolve(end))
  await runLegacyOaUninstall({
    config: CONFIG,
    userFolders: {
      LOCALAPPDATA: 'C:\\Users\\li\\AppData\\Local',
      APPDATA: 'C:\\Users\\li\\AppData\\Roaming',
      PROGRAMFILES: undefined,
    },
    exists: (path) => installed && (path === FOLDER || (path === UNINSTALLER && now < goneAfterMs)),
    runHidden,
    runValues,
    ownRunValue: 'own.client',
    done,
    log: (text) => lines.push(text),
    now: () => now,
    sleep(ms) {
      now += ms
      return Promise.resolve()
    },
    ...change,
  })
  return { lines, done, runValues, runHidden }
}

test('the older client is uninstalled silently, and its login item is removed', async () => {
  const { lines, done, runValues, runHidden } = await uninstall()
  expect(lines).toEqual([`已静默卸载旧 OA 客户端：${LABEL}`, '已删除旧 OA 客户端的开机自启项：old'])
  expect(runHidden).toHaveBeenCalledExactlyOnceWith(UNINSTALLER, ['/S'], 60_000)
  expect(runValues.remove).toHaveBeenCalledExactlyOnceWith('old')
  expect(done.write).toHaveBeenCalledOnce()
})

test('a computer without the older client is checked only once', async () => {
  const { lines, done } = await uninstall({}, { installed: false })
  expect(lines).toEqual(['未发现旧 OA 客户端，无需卸载'])
  expect(done.write).toHaveBeenCalledOnce()
  expect((await uninstall({ done: { exists: () => true, write: vi.fn() } })).lines).toEqual([])
})

const RETRY = '旧 OA 客户端卸载未完成，下次启动重试：'
const folders = (...install_dir_candidates: string[]) => ({
  config: { ...CONFIG, install_dir_candidates },
})

test.each<[string, Partial<LegacyUninstallDeps>, Parameters<typeof uninstall>[1], string]>([
  [
    'the uninstaller times out',
    {},
    { end: { kind: 'timeout' } },
    `卸载旧 OA 客户端超时（可能正在运行）：${LABEL}`,
  ],
  [
    'the uninstaller does not start',
    {},
    { end: { kind: 'failed', reason: 'EACCES' } },
    `卸载旧 OA 客户端没能启动（EACCES）：${LABEL}`,
  ],
  [
    'the uninstaller fails',
    {},
    { end: { kind: 'exit', code: 2 } },
    `卸载旧 OA 客户端失败（退出码 2，可能正在运行）：${LABEL}`,
  ],
  [
    "the uninstaller's file is not deleted",
    {},
    { goneAfterMs: 70_000 },
    `卸载旧 OA 客户端未完成（卸载程序仍在）：${LABEL}`,
  ],
  [
    'a configured folder starts without a placeholder',
    folders('C:\\old'),
    {},
    '路径必须以 %LOCALAPPDATA% / %APPDATA% / %PROGRAMFILES% 开头：C:\\old',
  ],
  [
    'the placeholder of a configured folder has no value',
    folders('%PROGRAMFILES%\\old'),
    {},
    '取不到 %PROGRAMFILES% 的实际位置',
  ],
  [
    'a configured folder is outside the folder of its placeholder',
    folders('%LOCALAPPDATA%\\..\\old'),
    {},
    '路径越出 %LOCALAPPDATA%，已拒绝：%LOCALAPPDATA%\\..\\old',
  ],
  [
    'the uninstaller is outside the configured folder',
    { config: { ...CONFIG, uninstaller_names: ['..\\x.exe'] } },
    {},
    '卸载程序不在旧版目录内，已拒绝：..\\x.exe',
  ],
])(
  'uninstalling the older client is tried again at the next start if %s',
  async (_name, change, situation, problem) => {
    const { lines, done, runValues } = await uninstall(change, situation)
    expect(lines).toEqual([RETRY + problem])
    expect(done.write).not.toHaveBeenCalled()
    expect(runValues.remove).not.toHaveBeenCalled()
  },
)

test("login items that can't be removed or read, and an invalid configuration, are logged", async () => {
  const removeFails = await uninstall({ runValues: { has: () => true, remove: boom } })
  expect(removeFails.lines.at(-1)).toBe(`${RETRY}删除旧 OA 客户端的自启项 old 失败：拒绝访问`)
  const queryFails = await uninstall({ runValues: { has: () => null, remove: vi.fn() } })
  expect(queryFails.lines.at(-1)).toBe(`${RETRY}查不了旧 OA 客户端的自启项 old`)
  const invalid = await uninstall({ config: { ...CONFIG, problem: '缺少键' } })
  expect(invalid.lines).toEqual(['旧 OA 客户端配置有问题，本次不处理（不影响使用）：缺少键'])
})

test.for([
  ['/no/such/program', 'ENOENT'],
  // Here Node throws instead of emitting an 'error' event.
  ['/dev/null/program', 'ENOTDIR'],
] as const)('running %s fails with the error code %s', async ([program, reason], { skip }) => {
  skip(reason === 'ENOTDIR' && process.platform === 'win32', 'Windows has no /dev/null')
  expect(await runHidden(program, [], 1000)).toEqual({ kind: 'failed', reason })
})
