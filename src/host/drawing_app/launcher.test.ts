/*
 * Runs the launch controller against mocked detection, program start, URL opening and pipe, with
 * the clock and the login held in variables that each test changes directly. Every fake pipe
 * session is kept in `sessions`, so a test can move its phase by hand and see whether the
 * controller cancelled it. Before each test the fakes are set to a launch that succeeds, and a
 * test overrides only the step it is about.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { PixoraDetection } from './detection'
import type { Phase } from './launch_session'
import { createLaunchController } from './launcher'
import type { LaunchDeps } from './launcher'

/**
 * Sixteen hex digits repeated twice give the 32 that the controller demands; with any other form
 * `launch` throws before it opens a pipe.
 */
const NONCE = '0123456789abcdef'.repeat(2)
const EXE: PixoraDetection = { kind: 'exe', exePath: 'C:\\Pixora.exe', via: 'registry' }

let clock: number
let login: object | null
let logged: string[]
let sessions: { phase: Phase; isSameLogin: () => boolean }[]

const deps = {
  detect: vi.fn<LaunchDeps['detect']>(),
  spawnExe: vi.fn<LaunchDeps['spawnExe']>(),
  openProtocol: vi.fn<LaunchDeps['openProtocol']>(),
  startPipe: vi.fn<LaunchDeps['startPipe']>(),
}

function create() {
  return createLaunchController({
    ...deps,
    newNonce: () => NONCE,
    // Logins are compared by identity, so assigning a new `{}` counts as another login although it
    // looks equal. With `login` null the result is null, which means nobody is logged in.
    watchLogin() {
      const loginAtStart = login
      return loginAtStart && (() => loginAtStart === login)
    },
    now: () => clock,
    log: (text) => logged.push(text),
  })
}

beforeEach(() => {
  clock = 0
  login = {}
  logged = []
  sessions = []
  // `mockReset` also drops the implementation, so each mock needs its default again.
  deps.detect.mockReset().mockResolvedValue(EXE)
  deps.spawnExe.mockReset().mockResolvedValue('ok')
  deps.openProtocol.mockReset().mockResolvedValue(true)
  // The controller reads the phase through the same object that is stored in `sessions`, so
  // changing it there changes what `isBusy` sees.
  deps.startPipe.mockReset().mockImplementation((_nonce, isSameLogin) => {
    const session: (typeof sessions)[number] = { phase: 'waiting', isSameLogin }
    sessions.push(session)
    return Promise.resolve({
      phase: () => session.phase,
      cancel: () => void (session.phase = 'done'),
    })
  })
})

test('the application is started with a nonce, and a change of login after the click is detected', async () => {
  const { launch } = create()
  // The login changes during detection, after `launch` has called `watchLogin`, so the test handed
  // to the pipe still holds the earlier object.
  deps.detect.mockImplementation(() => {
    login = {}
    return Promise.resolve(EXE)
  })
  expect(await launch()).toEqual({ status: 'started' })
  expect(deps.spawnExe.mock.calls).toEqual([['C:\\Pixora.exe', [`--oa-launch=${NONCE}`]]])
  expect(sessions[0]?.isSameLogin()).toBe(false)
})

test('a second launch is refused while the first one is starting or getting its ticket', async () => {
  const { launch } = create()
  // The first call runs up to its wait for the detection and has set `starting` by then, so the
  // second is refused at once.
  const both = await Promise.all([launch(), launch()])
  expect(both.map(({ status }) => status)).toEqual(['started', 'busy'])
  clock = 14_999
  expect(await launch()).toEqual({ status: 'busy' })

  // The limit is exclusive: 14,999 ms after the start at 0 is still busy, 15,000 is not. The
  // waiting session is then cancelled and replaced.
  clock = 15_000
  expect(await launch()).toEqual({ status: 'started' })
  expect(sessions.map(({ phase }) => phase)).toEqual(['done', 'waiting'])

  // A claimed session blocks without a time limit, here 45 seconds after its start.
  Object.assign(sessions[1] ?? {}, { phase: 'claimed' })
  clock = 60_000
  expect(await launch()).toEqual({ status: 'busy' })
  // The login is checked before the busy state, so this result wins although the session is still
  // claimed.
  login = null
  expect(await launch()).toEqual({ status: 'not_logged_in' })
  login = {}
  Object.assign(sessions[1] ?? {}, { phase: 'done' })
  expect(await launch()).toEqual({ status: 'started' })
})

const FAILED = 'Pixora 澜图工坊拉起失败：'

// Columns: name, detection result, change to the mocks, expected result, expected log lines.
test.each<[string, PixoraDetection, () => unknown, object, string[]]>([
  ['no application', { kind: 'none' }, () => null, { status: 'not_installed' }, []],
  [
    'a registered program that was deleted',
    { kind: 'missing' },
    () => null,
    { status: 'failed', reason: 'missing' },
    [`${FAILED}方式=注册表，阶段=检测时，原因=程序文件不存在`],
  ],
  [
    'an old version',
    { kind: 'old', target: 'C:\\Old.exe' },
    () => null,
    { status: 'old_version' },
    [],
  ],
  [
    'an old version that Windows blocks',
    { kind: 'old', target: 'C:\\Old.exe' },
    () => deps.spawnExe.mockResolvedValue('blocked'),
    { status: 'failed', reason: 'blocked' },
    [`${FAILED}方式=快捷方式（老版本），阶段=老版本普通启动，原因=启动被拦或报错`],
  ],
  [
    'a launch URL that no program opens',
    { kind: 'protocol' },
    () => deps.openProtocol.mockResolvedValue(false),
    { status: 'failed', reason: 'no_handler' },
    [`${FAILED}方式=协议地址，阶段=免登启动，原因=协议地址没有程序处理`],
  ],
  [
    'a pipe that fails to open',
    EXE,
    () => deps.startPipe.mockRejectedValue(new Error('taken')),
    { status: 'no_sso' },
    ['Pixora 澜图工坊拉起：本机管道建立失败，改为普通启动'],
  ],
])(
  'launching with %s returns $3, and any error is logged',
  async (_, found, arrange, result, lines) => {
    deps.detect.mockResolvedValue(found)
    arrange()
    const { launch, isBusy } = create()
    expect(await launch()).toEqual(result)
    expect(logged).toEqual(lines)
    // No session is left that could still send a login ticket.
    expect(isBusy()).toBe(false)
    // In the launch URL case the pipe is already open when the start fails, so its session has to
    // be cancelled.
    expect(sessions.filter(({ phase }) => phase !== 'done')).toEqual([])
  },
)

test('after a launch has failed with an exception, the next launch works', async () => {
  const { launch } = create()
  // Only the first detection rejects. The second launch would return `busy` if `starting` were not
  // reset after an exception.
  deps.detect.mockRejectedValueOnce(new Error('broken'))
  await expect(launch()).rejects.toThrow('broken')
  expect(await launch()).toEqual({ status: 'started' })
})
