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
  /** The stored login of the last run; null without one. */
  readonly token: Token | null
  readonly warn: (text: string) => void
}

const loginFailed = (reason: string): LoginResult => Object.freeze({ ok: false, reason })

/** Owns the login. Requests that need a login are sent through its `api`. */
export function createSession(
  config: AppConfig,
  store: Pick<TokenStore, 'save' | 'clear'>,
  { token: storedToken, warn, ...deps }: SessionDeps,
) {
  let token = storedToken
  /** Whether the person may use the drawing application; null while unknown. */
  let canDraw: boolean | null = null
  /** Whether the service ended the last login. */
  let isExpired = false
  /** Whether the browser has finished a login, but the person's record hasn't loaded yet. */
  let isArriving = false
  let pending: AbortController | null = null
  let loading: Promise<unknown> | null = null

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

  function setToken(next: Token | null) {
    token = next
    person.forget()
    canDraw = null
    loading = null
  }

  /** Ends the login on this computer and deletes the stored token. */
  async function drop(asExpired: boolean) {
    setToken(null)
    isExpired = asExpired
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
    // A late 401 for an older login must not end the current one.
    onUnauthorized: (refusedToken) => {
      if (refusedToken !== token?.access_token) return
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
    const tokenAtStart = token
    if (tokenAtStart === null) return
    const response = await api.request({ method: 'GET', path: '/api/auth/visibility' })
    if (token === tokenAtStart) canDraw = response.ok ? obj(response.data)?.can_draw === true : null
  }

  /**
   * Loads the person's record and drawing permission if they are missing or outdated. Concurrent
   * calls share the requests.
   */
  function ensureMe(): Promise<unknown> {
    const current = (loading ??= Promise.all([
      person.ensure(),
      (canDraw === null || person.isOutdated()) && refreshCanDraw(),
    ]))
    return current.finally(() => {
      if (loading === current) loading = null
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

  /** Logs in and stores the token. Returns null, or the reason to show if that fails. */
  async function logInWith(cancel: AbortSignal): Promise<string | null> {
    const login = await runLogin(cancel)
    if (!login.ok) return LOGIN_REASONS[login.reason]
    try {
      await store.save(login.token)
    } catch (error) {
      if (error instanceof Error && error.cause) warn(`登录信息没存上：${errText(error.cause)}`)
      return errText(error)
    }
    setToken(login.token)
    return null
  }

  async function endLogin(asExpired: boolean) {
    // Not awaited, so that logging out also works while the service is slow or unavailable.
    void api.request({ method: 'POST', path: '/api/auth/logout' })
    await drop(asExpired)
  }

  return Object.freeze({
    api,
    state,
    /** Emits the new auth state after each change. */
    onChange: changed.on,
    /** Emits when the service has refused the current login. */
    onExpired: expired.on,
    /** Emits when the service requires a newer client. */
    onUpgradeRequired: upgradeRequired.on,
    refreshMe: person.refresh,
    ensureMe,
    /**
     * False while the person's record is missing or outdated, such as right after they have started
     * to view the client as somebody else.
     */
    knowsMe: person.isUpToDate,
    changeView: person.changeView,
    refreshCanDraw,
    canDraw: () => canDraw === true,

    /** Returns a function that checks later if the login is still the same. Null if logged out. */
    watchLogin() {
      const watched = token
      return watched && (() => token === watched)
    },

    /** When the login expires, in milliseconds since 1970; null without a login. */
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

    /** Stops waiting for the browser, or ends a new login before the person's record has loaded. */
    cancelLogin() {
      pending?.abort()
      if (token !== null && isArriving) void endLogin(isExpired)
    },
    async logout(): Promise<void> {
      if (token !== null) await endLogin(false)
    },
  })
}

export type Session = ReturnType<typeof createSession>
