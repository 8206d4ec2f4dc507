import type { PixoraLaunch, LaunchFailure } from '../../shared/drawing'
import type { PixoraDetection } from './detection'
import type { LaunchSession } from './launch_session'

/** How long a started application that hasn't connected yet counts as starting. */
const BUSY_WINDOW_MS = 15_000
const LAUNCH_FLAG = '--oa-launch='
const LAUNCH_URL = 'pixora://launch'
const NONCE = /^[0-9a-f]{32}$/
/** Only URLs of this form are opened. */
export const PROTOCOL_RE = /^pixora:\/\/launch(?:\?ch=[0-9a-f]{32})?$/

/** Returns false once the login has ended or changed. */
export type LoginTest = () => boolean

export interface LaunchDeps {
  readonly detect: () => Promise<PixoraDetection>
  readonly newNonce: () => string
  readonly startPipe: (nonce: string, isSameLogin: LoginTest) => Promise<LaunchSession>
  readonly spawnExe: (
    path: string,
    args: readonly string[],
  ) => Promise<'ok' | Exclude<LaunchFailure, 'no_handler'>>
  readonly openProtocol: (url: string) => Promise<boolean>
  /** Returns a function that detects a later change of the login; null if nobody is logged in. */
  readonly watchLogin: () => LoginTest | null
  readonly now: () => number
  readonly log: (text: string) => void
}

const VIA_TEXT = {
  registry: '注册表',
  protocol: '协议关联的程序',
  installer: '刚下载的程序',
  protocol_url: '协议地址',
  shortcut: '快捷方式（老版本）',
} as const
const STAGE_TEXT = {
  sso: '免登启动',
  plain: '管道建立失败后的普通启动',
  old: '老版本普通启动',
  detect: '检测时',
} as const
const REASON_TEXT: Readonly<Record<LaunchFailure, string>> = {
  missing: '程序文件不存在',
  blocked: '启动被拦或报错',
  no_handler: '协议地址没有程序处理',
}

/** The program to start. Without an `exePath` the launch URL is opened instead. */
interface Target {
  readonly via: keyof typeof VIA_TEXT
  readonly exePath: string | null
}

/** The result of a detection, or a program that was installed just now. */
type Found =
  PixoraDetection | { readonly kind: 'exe'; readonly exePath: string; readonly via: 'installer' }

/** Starts the drawing application, one launch at a time. */
export function createLaunchController(deps: LaunchDeps) {
  const { log, now } = deps
  let starting = false
  let active: { readonly session: LaunchSession; readonly since: number } | null = null

  function isBusy(): boolean {
    const phase = active?.session.phase()
    if (starting || phase === 'claimed') return true
    return active !== null && phase === 'waiting' && now() - active.since < BUSY_WINDOW_MS
  }

  function fail(via: Target['via'], stage: keyof typeof STAGE_TEXT, reason: LaunchFailure) {
    const facts = `方式=${VIA_TEXT[via]}，阶段=${STAGE_TEXT[stage]}，原因=${REASON_TEXT[reason]}`
    log(`Pixora 澜图工坊拉起失败：${facts}`)
    return { status: 'failed', reason } as const
  }

  /** Starts the application, with automatic login if there is a nonce. */
  async function start({ exePath }: Target, nonce: string | null): Promise<'ok' | LaunchFailure> {
    if (exePath !== null) return deps.spawnExe(exePath, nonce ? [LAUNCH_FLAG + nonce] : [])
    const opened = await deps.openProtocol(nonce ? `${LAUNCH_URL}?ch=${nonce}` : LAUNCH_URL)
    return opened ? 'ok' : 'no_handler'
  }

  async function startPlainly(target: Target): Promise<PixoraLaunch> {
    log('Pixora 澜图工坊拉起：本机管道建立失败，改为普通启动')
    const started = await start(target, null)
    return started === 'ok' ? { status: 'no_sso' } : fail(target.via, 'plain', started)
  }

  async function startLoggedIn(target: Target, isSameLogin: LoginTest): Promise<PixoraLaunch> {
    const nonce = deps.newNonce()
    if (!NONCE.test(nonce)) throw new Error('nonce 生成不合规')
    const session = await deps.startPipe(nonce, isSameLogin).catch(() => null)
    if (session === null) return startPlainly(target)
    const started = await start(target, nonce)
    if (started !== 'ok') {
      session.cancel()
      return fail(target.via, 'sso', started)
    }
    active = { session, since: now() }
    return { status: 'started' }
  }

  async function startOld(target: string): Promise<PixoraLaunch> {
    const started = await deps.spawnExe(target, [])
    return started === 'ok' ? { status: 'old_version' } : fail('shortcut', 'old', started)
  }

  function startFound(found: Found, isSameLogin: LoginTest): PixoraLaunch | Promise<PixoraLaunch> {
    switch (found.kind) {
      case 'none':
        return { status: 'not_installed' }
      case 'missing':
        return fail('registry', 'detect', 'missing')
      case 'old':
        return startOld(found.target)
      case 'exe':
        return startLoggedIn(found, isSameLogin)
      case 'protocol':
        return startLoggedIn({ via: 'protocol_url', exePath: null }, isSameLogin)
    }
  }

  async function launchWith(find: () => Promise<Found>): Promise<PixoraLaunch> {
    // Called before the detection, which takes time: the login at the time of the click counts.
    const isSameLogin = deps.watchLogin()
    if (isSameLogin === null) return { status: 'not_logged_in' }
    if (isBusy()) return { status: 'busy' }
    starting = true
    try {
      active?.session.cancel()
      active = null
      return await startFound(await find(), isSameLogin)
    } finally {
      starting = false
    }
  }

  return Object.freeze({
    launch: () => launchWith(deps.detect),
    /** Starts a program that was installed just now. */
    launchExe: (exePath: string) =>
      launchWith(() => Promise.resolve({ kind: 'exe', exePath, via: 'installer' })),
    isBusy,
  })
}
