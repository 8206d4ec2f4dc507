/*
 * Runs a login through the functions handed in and keeps the error text for the screen in reactive
 * state.
 */
import { reactive } from 'vue'
import { LOGIN_REASONS } from '../../../../shared/login_reasons'
import type { LoginResult } from '../../../../shared/records'

/**
 * Null means nothing to show, so a failure without a reason stays silent and only the false from
 * `logIn` tells.
 */
const loginErrorText = (reason: string | null): string | null =>
  reason === null || reason === LOGIN_REASONS.cancelled ? null : `没有登录成功：${reason}`

export interface LoginDeps {
  readonly login: () => Promise<LoginResult>
  readonly onLoggedIn: () => void
}

export function createLogin({ login, onLoggedIn }: LoginDeps) {
  const state = reactive({ error: null as string | null })

  /** Waits for the login in the browser. Resolves to true if it succeeded. */
  async function logIn(): Promise<boolean> {
    // Cleared first, so that an old error doesn't stay visible during the new attempt.
    state.error = null
    const { ok, reason } = await login()
    if (ok) onLoggedIn()
    else state.error = loginErrorText(reason)
    return ok
  }

  return Object.freeze({ state, logIn })
}
