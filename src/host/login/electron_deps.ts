import { app, net, safeStorage, session, shell } from 'electron'
import { readPlainHeaders } from '../service/plain_headers'
import type { SessionDeps } from './session'
import type { DataProtection } from './token_store'

/** The system's own encryption. Only on Linux the shell may fall back to one without a secret. */
export const electronProtection: DataProtection = Object.freeze({
  available: () => safeStorage.isAsyncEncryptionAvailable(),
  keystore: () =>
    process.platform === 'linux' ? safeStorage.getSelectedStorageBackend() : process.platform,
  encrypt: (text: string) => safeStorage.encryptStringAsync(text),
  decrypt: async (bytes: Uint8Array) =>
    (await safeStorage.decryptStringAsync(Buffer.from(bytes))).result,
})

/** What a login needs of the desktop shell. Its HTTP client follows the system's proxy. */
export function electronDeps(): Omit<SessionDeps, 'token' | 'warn'> {
  readPlainHeaders(session.defaultSession)
  return {
    fetch: (url, init) => net.fetch(url, init),
    openExternal: (url) => shell.openExternal(url),
    now: Date.now,
    clientVersion: app.getVersion(),
  }
}
