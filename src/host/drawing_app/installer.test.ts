/*
 * Tests downloading and installing against a scripted site and real files in a temporary folder.
 * Each test changes the responses in `site` or the files on disk, runs the installer made by
 * `create`, and checks the result, the recorded delays and what is left in `temp`. Waiting between
 * attempts takes no time, as `sleep` only records the delay. `beforeEach` resets the shared
 * variables, so a test must change them before it starts a download. The last test checks the
 * package description on its own.
 */
import { createHash } from 'node:crypto'
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PixoraLaunch, PixoraProgress } from '../../shared/drawing'
import { createPixoraInstaller } from './installer'
import { parseClientInfo } from './package_site'
import type { SiteResponse } from './package_site'

const BASE = 'https://tu.lanhe.example'
const INFO = `${BASE}/api/passport/client-info`
const PACKAGE = `${BASE}/api/batch/client`
const NAME = 'Pixora-批量生图客户端-V1.2.0.exe'
/**
 * With pieces of 10,000 bytes, each piece is 10 % of the package. That is above the installer's
 * progress step of 2 %, so the first piece is already reported.
 */
const CONTENT = Buffer.alloc(100_000, 'a program\n')
const DESCRIPTION = {
  fileName: NAME,
  version: '1.2.0',
  size: CONTENT.length,
  sha256: createHash('sha256').update(CONTENT).digest('hex'),
  downloadPath: '/api/batch/client',
}

interface TestResponse {
  readonly status?: number
  readonly headers?: Record<string, string>
  readonly body?: () => AsyncIterable<Uint8Array>
}
/**
 * An `Error` rejects the request, and 'silent' leaves it pending until the downloader stops it.
 */
type Step = TestResponse | Error | 'silent'

/**
 * Yields views of the content without copying it: 100,000 bytes become ten pieces, and an empty
 * content yields none.
 */
async function* pieces(content: Uint8Array, size = 10_000) {
  for (let at = 0; at < content.length; at += size)
    yield await Promise.resolve(content.subarray(at, at + size))
}
/**
 * Breaks off with an error after three pieces, like a connection that is lost in the middle of the
 * package.
 */
async function* cut(content: Uint8Array) {
  yield* pieces(content.subarray(0, 30_000))
  throw new Error('connection reset')
}
/**
 * Delivers three pieces and then neither continues nor ends, so only a timeout in the downloader
 * can get it out of this.
 */
async function* stalled(content: Uint8Array) {
  yield* pieces(content.subarray(0, 30_000))
  await new Promise(() => undefined)
}
const bytes = (content: Uint8Array): TestResponse => ({ body: () => pieces(content) })
const json = (value: unknown) => bytes(Buffer.from(JSON.stringify(value)))
const redirectTo = (location: string): TestResponse => ({ status: 302, headers: { location } })
const COMPLETE = bytes(CONTENT)

let folder: string
let temp: string
let programs: string
/** The site's responses by URL, in order. The last one is repeated. */
let site: Record<string, Step[]>
let requests: string[]
let logged: string[]
let progress: PixoraProgress[]
let retryDelays: number[]
const launchExe = vi.fn<(path: string) => Promise<PixoraLaunch>>()

/**
 * Answers a request with the next step for its URL. Steps are used up until one is left, so `[{
 * status: 502 }, json(DESCRIPTION)]` fails once and then succeeds however often it is asked. A URL
 * without steps gets a 404.
 */
function respond(url: string): Promise<SiteResponse> {
  requests.push(url)
  const steps = site[url] ?? [{ status: 404 }]
  const step = (steps.length > 1 ? steps.shift() : steps[0]) ?? 'silent'
  if (step === 'silent') return new Promise(() => undefined)
  if (step instanceof Error) return Promise.reject(step)
  const { status = 200, headers = {}, body = () => pieces(Buffer.alloc(0)) } = step
  return Promise.resolve({
    status,
    // The lookup is case-sensitive, so headers in the test data must be written just as the
    // downloader asks for them, such as 'content-length'.
    header: (name) => headers[name] ?? null,
    body: body(),
    cancel: () => undefined,
  })
}

const create = (localAppData = programs) =>
  createPixoraInstaller({
    site: {
      base: BASE,
      // A silent step never settles by itself. The race lets the stop signal reject the request,
      // as `siteGet` does when it is aborted.
      get: (url, stop) =>
        Promise.race([
          respond(url),
          new Promise<never>((_, reject) =>
            stop.addEventListener('abort', () => reject(new Error('stopped'))),
          ),
        ]),
    },
    folder: temp,
    localAppData: () => localAppData,
    onProgress: (now) => progress.push(now),
    launchExe,
    // `push` returns the new length, which nobody uses here. The promise resolves at once, so that
    // retries don't slow the tests down.
    sleep: (ms) => Promise.resolve(retryDelays.push(ms)),
    log: (text) => logged.push(text),
  })

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'drawing-'))
  temp = join(folder, 'temp')
  programs = join(folder, 'programs')
  // By default the site describes the package correctly and delivers it in full. A test replaces
  // just the URLs it is about.
  site = { [INFO]: [json(DESCRIPTION)], [PACKAGE]: [COMPLETE] }
  requests = []
  logged = []
  progress = []
  retryDelays = []
  launchExe.mockReset().mockResolvedValue({ status: 'started' })
})
afterEach(() => {
  // One test installs fake timers. They are removed here, so that they are gone even if that test
  // fails halfway.
  vi.useRealTimers()
  rmSync(folder, { recursive: true })
})

const installedPath = () => join(programs, 'Programs', 'Pixora-Tuvela', NAME)

test('the package is downloaded, installed once and started', async () => {
  const { download, install } = create()
  expect(await install()).toEqual({ status: 'failed', message: '请先下载安装包' })
  // The first call sets its flag before it first waits, so the other two, made in the same turn,
  // already find it busy.
  const both = await Promise.all([download(), install(), download()])
  expect(both).toEqual([
    { status: 'ready', version: '1.2.0' },
    { status: 'busy' },
    { status: 'busy' },
  ])
  expect(progress[0]).toEqual({ received: 10_000, total: 100_000 })
  expect(progress.at(-1)).toEqual({ received: 100_000, total: 100_000 })

  // The first `install` takes the package before it waits for anything. The second therefore finds
  // none, and the program is started once.
  const twice = await Promise.all([install(), install()])
  expect(twice).toEqual([{ status: 'started' }, { status: 'failed', message: '请先下载安装包' }])
  expect(launchExe.mock.calls).toEqual([[installedPath()]])
  expect(readFileSync(installedPath())).toEqual(CONTENT)
  // The downloaded file is gone after it has been copied to its place.
  expect(readdirSync(temp)).toEqual([])
})

const NETWORK = '下载失败，请检查网络后重试'
const REDIRECT = '下载地址不在允许范围内，已停止下载'
const TOO_LARGE = '安装包大小异常，已停止下载'
const NO_INFO = '暂时取不到 Pixora 澜图工坊客户端安装包信息，请稍后再试或联系管理员'
const ELSEWHERE = 'https://files.example/p.exe'

// The last column counts the attempts. Failures that may pass, such as a 502, a 429 or a broken
// connection, are tried again, up to three times. A 403, a 404, a wrong size or checksum and a
// forbidden redirect end the download at once. One redirect to another host is followed, but not a
// second one from there.
test.each<[string, () => Record<string, Step[]>, string | null, number]>([
  ['an unreachable site', () => ({ [INFO]: [new Error('offline')] }), NO_INFO, 3],
  ['a site that fails once', () => ({ [INFO]: [{ status: 502 }, json(DESCRIPTION)] }), null, 2],
  ['a missing package description', () => ({ [INFO]: [{ status: 404 }] }), NO_INFO, 1],
  [
    'a package description that is too long',
    () => ({ [INFO]: [bytes(Buffer.alloc(65_537, ' '))] }),
    NO_INFO,
    1,
  ],
  ['a download that the site refuses', () => ({ [PACKAGE]: [{ status: 403 }] }), NETWORK, 1],
  [
    'a rate limit at the first attempt',
    () => ({ [PACKAGE]: [{ status: 429 }, COMPLETE] }),
    null,
    2,
  ],
  [
    'a connection that breaks once',
    () => ({ [PACKAGE]: [{ body: () => cut(CONTENT) }, COMPLETE] }),
    null,
    2,
  ],
  ['an incomplete package', () => ({ [PACKAGE]: [bytes(CONTENT.subarray(1))] }), NETWORK, 3],
  [
    'a package that is larger than described',
    () => ({ [PACKAGE]: [bytes(Buffer.concat([CONTENT, CONTENT]))] }),
    TOO_LARGE,
    1,
  ],
  [
    'a package that is announced as larger than described',
    () => ({ [PACKAGE]: [{ ...COMPLETE, headers: { 'content-length': '100001' } }] }),
    TOO_LARGE,
    1,
  ],
  [
    'a package with a wrong checksum',
    () => ({ [PACKAGE]: [bytes(Buffer.alloc(CONTENT.length, 'another\n'))] }),
    '安装包校验未通过，已删除，请重试或联系管理员',
    1,
  ],
  [
    'a redirect within the site and then to another host',
    () => ({
      [PACKAGE]: [redirectTo('/files/p')],
      [`${BASE}/files/p`]: [redirectTo(ELSEWHERE)],
      [ELSEWHERE]: [COMPLETE],
    }),
    null,
    1,
  ],
  [
    'a redirect to another host that redirects again',
    () => ({ [PACKAGE]: [redirectTo(ELSEWHERE)], [ELSEWHERE]: [redirectTo(PACKAGE)] }),
    REDIRECT,
    1,
  ],
  ['endless redirects', () => ({ [PACKAGE]: [redirectTo(PACKAGE)] }), REDIRECT, 1],
  [
    'a redirect to an unencrypted URL',
    () => ({ [PACKAGE]: [redirectTo('http://tu.lanhe.example/p')] }),
    REDIRECT,
    1,
  ],
  [
    'a redirect to a URL with a password',
    () => ({ [PACKAGE]: [redirectTo('https://a:b@files.example/p')] }),
    REDIRECT,
    1,
  ],
])(
  '%s: the download ends after $3 attempts with the error $2, and leaves no partial file',
  async (_, change, message, tries) => {
    Object.assign(site, change())
    const { download } = create()
    const result = await download()
    expect(result).toEqual(
      message === null ? { status: 'ready', version: '1.2.0' } : { status: 'failed', message },
    )
    // There is one delay fewer than there are attempts: three attempts give 2000 and 4000, two
    // give 2000, and one gives none.
    expect(retryDelays).toEqual([2000, 4000].slice(0, tries - 1))
    // If the description can't be fetched, the folder may not have been created, which counts as
    // empty.
    expect(existsSync(temp) ? readdirSync(temp) : []).toEqual(message === null ? [NAME] : [])
  },
)

test.each<[string, () => void, string]>([
  ['does not respond', () => (site[INFO] = ['silent']), NO_INFO],
  [
    'stops in the middle of the package',
    () => (site[PACKAGE] = [{ body: () => stalled(CONTENT) }]),
    NETWORK,
  ],
])('the download fails after three timeouts if the site %s', async (_, change, message) => {
  change()
  // `setImmediate` stays real, because the loop below needs it to let pending promises and file
  // operations go on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let result: unknown = null
  void create()
    .download()
    .then((download) => (result = download))
  // Moves the clock by one second per turn until the download has settled. A single large jump
  // would miss the timers that are only set for later attempts.
  while (result === null) {
    await new Promise(setImmediate)
    vi.advanceTimersByTime(1000)
  }
  expect(result).toEqual({ status: 'failed', message })
  expect(retryDelays).toEqual([2000, 4000])
  expect(existsSync(temp) ? readdirSync(temp) : []).toEqual([])
})

test('a download to a full disk reports the error and leaves no partial file', async ({ skip }) => {
  // Each write to `/dev/full` fails as if the disk had no space left.
  skip(process.platform === 'win32', 'Windows has no /dev/full')
  const { download } = create()
  site[PACKAGE] = [
    {
      body() {
        // The link takes the place of the partial file before the first byte is written. This
        // relies on the downloader creating its folder before it requests the package.
        symlinkSync('/dev/full', join(temp, `${NAME}.part`))
        return pieces(CONTENT)
      },
    },
  ]
  const message = '保存安装包失败，请检查磁盘空间后重试'
  expect(await download()).toEqual({ status: 'failed', message })
  expect(readdirSync(temp)).toEqual([])
})

const CHANGED = '安装包在下载后被改动，已删除，请重新下载'
const downloadedPath = () => join(temp, NAME)

// The third case puts a folder with content where the program belongs, so that the finished copy
// can't be renamed to that path. This stands for a running program that Windows keeps locked.
test.each<[string, () => void, string]>([
  ['was changed after the download', () => writeFileSync(downloadedPath(), 'x'), CHANGED],
  [
    "was changed and can't be deleted",
    () => {
      // `rm` without `recursive` fails on a folder. The failed removal is only logged, and the
      // user still gets the message about the change.
      rmSync(downloadedPath())
      mkdirSync(downloadedPath())
    },
    CHANGED,
  ],
  [
    "can't replace the running program",
    () => mkdirSync(join(installedPath(), 'held'), { recursive: true }),
    '放置 Pixora 澜图工坊客户端失败：如果它正在运行，请先关闭再试',
  ],
])('a package that %s is not started', async (_, change, message) => {
  const { download, install } = create()
  await download()
  change()
  expect(await install()).toEqual({ status: 'failed', message })
  expect(launchExe).not.toHaveBeenCalled()
})

test('installing reports a missing folder for programs, and a failed start', async () => {
  const withoutFolder = create('')
  await withoutFolder.download()
  expect(await withoutFolder.install()).toEqual({
    status: 'failed',
    message: '找不到本机用户程序目录，无法放置 Pixora 澜图工坊客户端',
  })

  const { download, install } = create()
  await download()
  launchExe.mockResolvedValue({ status: 'failed', reason: 'blocked' })
  expect(await install()).toEqual({ status: 'launch_failed', reason: 'blocked' })
  // The previous `install` used up its package although the start failed, so another download is
  // needed.
  await download()
  launchExe.mockResolvedValue({ status: 'not_logged_in' })
  expect(await install()).toEqual({ status: 'failed', message: '请先登录' })
})

test('a package description with an invalid field is refused', () => {
  // 200 MiB, or 209,715,200 bytes, is the largest size accepted; one byte more is refused below.
  const most = 200 * 1024 * 1024
  expect(parseClientInfo({ ...DESCRIPTION, size: most })).toMatchObject({ size: most })
  // Each fault replaces fields of a valid description, so a refusal can only come from that fault.
  // The second argument of `expect` names it if the check fails.
  for (const fault of [
    { version: '1.2' },
    { fileName: NAME.replace('.exe', '.EXE') },
    { fileName: `..\\${NAME}` },
    { fileName: NAME.replace('1.2.0', '1.2.0.4.5'), version: '1.2.0.4.5' },
    { size: 0 },
    { size: most + 1 },
    { size: 1.5 },
    { sha256: DESCRIPTION.sha256.toUpperCase() },
    { downloadPath: '/api/batch/other' },
  ])
    expect(parseClientInfo({ ...DESCRIPTION, ...fault }), JSON.stringify(fault)).toBeNull()
})
