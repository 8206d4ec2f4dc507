import type { SettingsResetResult } from '../../shared/preferences'
import type { ApiResult } from '../../shared/records'

export interface SettingsResetDeps {
  /** Identifies the signed-in person and whom they view the client as. Null without a person. */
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

/** Resets the voice settings in the service, and all of the person's settings on this computer. */
export function createSettingsReset(d: SettingsResetDeps) {
  return async function settingsReset(): Promise<SettingsResetResult> {
    const person = d.identity()
    const server = d.loggedIn() ? await askService(d.request) : 'skipped'
    // If the person has changed during the request, the new person's settings must not be reset.
    if (d.identity() !== person) return { ok: false, local: false, server }
    const done = await Promise.all([d.resetPopupVoice(), d.resetQuiet(), d.resetLocalBehavior()])
    const local = done.every(Boolean)
    return { ok: local && server !== 'failed', local, server }
  }
}
