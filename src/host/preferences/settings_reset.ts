import type { SettingsResetResult } from '../../shared/preferences'
import type { ApiResult } from '../../shared/records'

export interface SettingsResetDeps {
  /** Who is signed in, and as whom they view the service; null for nobody. */
  readonly identity: () => string | null
  readonly loggedIn: () => boolean
  readonly request: () => Promise<Pick<ApiResult, 'ok' | 'status'>>
  readonly resetPopupVoice: () => Promise<boolean>
  readonly resetQuiet: () => Promise<boolean>
  readonly resetLocalBehavior: () => Promise<boolean>
}

async function askService(request: SettingsResetDeps['request']) {
  try {
    const { ok, status } = await request()
    if (ok) return 'ok'
    return status === 404 ? 'unavailable' : 'failed'
  } catch {
    return 'failed'
  }
}

/** Puts everything that a person chose back to its defaults, at the service and here. */
export function createSettingsReset(d: SettingsResetDeps) {
  return async function settingsReset(): Promise<SettingsResetResult> {
    const person = d.identity()
    const server = d.loggedIn() ? await askService(d.request) : 'skipped'
    // Whoever signed in meanwhile keeps what is theirs.
    if (d.identity() !== person) return { ok: false, local: false, server }
    const done = await Promise.all([d.resetPopupVoice(), d.resetQuiet(), d.resetLocalBehavior()])
    const local = done.every(Boolean)
    return { ok: local && server !== 'failed', local, server }
  }
}
