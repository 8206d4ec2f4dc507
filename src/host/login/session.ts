import { obj } from '../../core/tools/readers'
import { LOGIN_REASONS } from '../../shared/login_reasons'
import type { AuthState, LoginResult } from '../../shared/records'
import { createEmitter } from '../base/emitter'
import { errText } from '../base/error_text'
import type { AppConfig } from '../config/config'
import { createApiClient } from '../service/api_client'
import { runDesktopLogin } from './browser_login'
import type { DesktopLogin, DesktopLoginDeps } from './browser_login'
import { createPerson } from './person'
import type { Token, TokenStore } from './token_store'

export interface SessionDeps extends Pick<
  DesktopLoginDeps,
  'fetch' | 'openExternal' | 'now' | 'clientVersion'
> {
  /** The login of the last start, as the store gave it back. */
  readonly token: Token | null
  readonly warn: (text: string) => void
}

const loginFailed = (reason: string): LoginResult => Object.freeze({ ok: false, reason })

/** The one owner of the login. Whoever needs the service gets it through here. */
export function createSession(
  config: AppConfig,
  store: Pick<TokenStore, 'save' | 'clear'>,
  { token: storedToken, warn, ...deps }: SessionDeps,
) {
  let token = storedToken
  /** Null as long as the service has not said. */
  let canDraw: boolean | null = null
  /** As the auth state tells them. */
  let isExpired = false
  let isArriving = false
  let pending: AbortController | null = null
  let reading: Promise<unknown> | null = null

  const changed = createEmitter<AuthState>()
  const expired = createEmitter()
  const upgradeRequired = createEmitter()

  const baseUrl = config.api_base_url
  const httpTimeoutMs = config.http_timeout_seconds * 1000

  const state = (): AuthState =>
    Object.freeze({
      loggedIn: token !== null,
      me: person.me(),
      loginBusy: pending !== null,
      ...(isExpired && { expired: true }),
      ...(isArriving && { arriving: true }),
    })
  const announce = () => changed.emit(state())

  function hold(next: Token | null) {
    token = next
    person.forget()
    canDraw = null
    reading = null
  }

  /** Whoever was in may come back, or not. Ends once the stored login is gone too. */
  async function drop(mayReturn: boolean) {
    hold(null)
    isExpired = mayReturn
    isArriving = false
    const cleared = store.clear()
    announce()
    await cleared.catch((error: unknown) => warn(`登录信息没有删掉：${errText(error)}`))
  }

  const api = createApiClient({
    baseUrl,
    timeoutMs: httpTimeoutMs,
    fetch: deps.fetch,
    clientVersion: deps.clientVersion,
    warn,
    getToken: () => token?.access_token ?? null,
    // A slow request may still carry an older login; its refusal says nothing about this one.
    onUnauthorized: (refused) => {
      if (refused !== token?.access_token) return
      void drop(true)
      expired.emit()
    },
    onUpgradeRequired: upgradeRequired.emit,
  })

  const person = createPerson({
    request: api.request,
    login: () => token,
    onChange() {
      isExpired = false
      isArriving = false
      announce()
    },
  })

  async function refreshCanDraw(): Promise<void> {
    const asked = token
    if (asked === null) return
    const response = await api.request({ method: 'GET', path: '/api/auth/visibility' })
    if (token === asked) canDraw = response.ok ? obj(response.data)?.can_draw === true : null
  }

  /** Reads what of the person isn't known; whoever asks meanwhile waits for the same answers. */
  function ensureMe(): Promise<unknown> {
    const mine = (reading ??= Promise.all([person.ensure(), canDraw === null && refreshCanDraw()]))
    return mine.finally(() => {
      if (reading === mine) reading = null
    })
  }

  async function runLogin(cancel: AbortSignal): Promise<DesktopLogin> {
    const loginTimeoutMs = config.login_timeout_seconds * 1000
    try {
      return await runDesktopLogin(
        { ...deps, baseUrl, loginTimeoutMs, httpTimeoutMs },
        cancel,
        () => {
          isArriving = true
          announce()
        },
      )
    } catch (error) {
      warn(`启动登录失败：${errText(error)}`)
      return { ok: false, reason: 'startFailed' }
    }
  }

  /** Null when the new login is held, else what to tell the person. */
  async function logInWith(cancel: AbortSignal): Promise<string | null> {
    const login = await runLogin(cancel)
    if (!login.ok) return LOGIN_REASONS[login.reason]
    try {
      await store.save(login.token)
    } catch (error) {
      if (error instanceof Error && error.cause) warn(`登录信息没存上：${errText(error.cause)}`)
      return errText(error)
    }
    hold(login.token)
    return null
  }

  async function end(mayReturn: boolean) {
    // It takes the login along. Nobody stays logged in because the service is slow or away.
    void api.request({ method: 'POST', path: '/api/auth/logout' })
    await drop(mayReturn)
  }

  return Object.freeze({
    api,
    state,
    /** Tells every change of who is logged in. */
    onChange: changed.on,
    /** Tells that the service refused a login that was held. */
    onExpired: expired.on,
    /** Tells that the service wants a newer client. */
    onUpgradeRequired: upgradeRequired.on,
    refreshMe: person.refresh,
    /** Reads again what of the person could not be had yet, such as after a start without network. */
    ensureMe,
    /** Whether the service takes the person for whom the client takes them. */
    knowsMe: person.isCertain,
    changeView: person.changeView,
    refreshCanDraw,
    canDraw: () => canDraw === true,

    /** A test whether the login held now is still the one later on; null without a login. */
    watchLogin() {
      const held = token
      return held && (() => token === held)
    },

    /** When the login ends, in milliseconds since 1970; null without one. */
    expiresAtMs: () => (token === null ? null : Date.parse(token.expires_at)),

    async login(): Promise<LoginResult> {
      if (pending !== null) return loginFailed(LOGIN_REASONS.busy)
      pending = new AbortController()
      announce()
      const problem = await logInWith(pending.signal)
      pending = null
      isArriving = problem === null
      announce()
      if (problem !== null) return loginFailed(problem)
      await ensureMe()
      announce()
      return token === null
        ? loginFailed(LOGIN_REASONS.retry)
        : Object.freeze({ ok: true, reason: null })
    },

    /** Also for a login whose person can't be read: all is as it was before. */
    cancelLogin() {
      pending?.abort()
      if (token !== null && isArriving) void end(isExpired)
    },
    async logout(): Promise<void> {
      if (token !== null) await end(false)
    },
  })
}

export type Session = ReturnType<typeof createSession>
