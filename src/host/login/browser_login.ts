import { createHash, randomBytes } from 'node:crypto'
import { obj } from '../../core/tools/readers'
import type { LoginFailure } from '../../shared/login_reasons'
import { isGoodStatus, sendRequest } from '../service/send_request'
import type { Fetch } from '../service/send_request'
import { startLoopback } from './loopback'
import { readToken } from './token_store'
import type { Token } from './token_store'

export type DesktopLogin =
  | { readonly ok: true; readonly token: Token }
  | { readonly ok: false; readonly reason: LoginFailure }

export interface DesktopLoginDeps {
  readonly baseUrl: string
  /** Time limit for the login in the browser. */
  readonly loginTimeoutMs: number
  readonly httpTimeoutMs: number
  readonly clientVersion: string
  readonly fetch: Fetch
  readonly openExternal: (url: string) => Promise<void>
  readonly now: () => number
}

const VERIFIER = /^[A-Za-z0-9._~-]{43,128}$/

/** The PKCE challenge for a verifier (method S256). */
export function challengeOf(verifier: string): string {
  if (!VERIFIER.test(verifier)) throw new Error('code_verifier 格式不合法')
  return createHash('sha256').update(verifier).digest('base64url')
}

/** Creates the secrets of one login. An intercepted code is useless without the verifier. */
function createPkcePair() {
  const verifier = randomBytes(32).toString('base64url')
  const state = randomBytes(24).toString('base64url')
  return Object.freeze({ verifier, challenge: challengeOf(verifier), state })
}

function buildLoginUrl(baseUrl: string, redirectUri: string, state: string, challenge: string) {
  const query = new URLSearchParams({
    desktop_redirect: redirectUri,
    desktop_state: state,
    desktop_challenge: challenge,
  })
  return `${baseUrl}/sso/login?${query}`
}

function parseTokenResponse(raw: unknown, now: number): Token | null {
  return obj(raw)?.token_type === 'Bearer' ? readToken(raw, now) : null
}

async function exchangeCode(
  { baseUrl, httpTimeoutMs, clientVersion, fetch, now }: DesktopLoginDeps,
  code: string,
  verifier: string,
): Promise<DesktopLogin> {
  const outcome = await sendRequest(
    fetch,
    {
      url: `${baseUrl}/api/auth/token`,
      method: 'POST',
      headers: {
        'content-type': 'application/json',
        accept: 'application/json',
        'x-client-version': clientVersion,
      },
      body: JSON.stringify({ code, code_verifier: verifier }),
      timeoutMs: httpTimeoutMs,
    },
    (response) => response.json() as Promise<unknown>,
  )
  if (outcome.kind !== 'answered') return { ok: false, reason: 'offline' }
  const isGood = isGoodStatus(outcome.status)
  const token = isGood ? parseTokenResponse(outcome.body, now()) : null
  return token === null ? { ok: false, reason: 'retry' } : { ok: true, token }
}

/**
 * Logs in through the default browser. `onCallback` is called once the browser has returned a
 * code; from then on `cancel` has no effect.
 */
export async function runDesktopLogin(
  deps: DesktopLoginDeps,
  cancel: AbortSignal,
  onCallback?: () => void,
): Promise<DesktopLogin> {
  const { verifier, challenge, state } = createPkcePair()
  const loopback = await startLoopback(state, deps.loginTimeoutMs)
  cancel.addEventListener('abort', () => loopback.close('cancelled'))
  if (cancel.aborted) loopback.close('cancelled')
  else
    deps
      .openExternal(buildLoginUrl(deps.baseUrl, loopback.redirectUri, state, challenge))
      .catch(() => loopback.close('noBrowser'))

  const callback = await loopback.result
  if (!callback.ok) return callback
  onCallback?.()
  return exchangeCode(deps, callback.code, verifier)
}
