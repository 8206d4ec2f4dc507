import { app, net, safeStorage, session, shell } from 'electron'
import { encodeHeaders } from '../service/plain_headers'
import type { SessionDeps } from './session'
import type { DataProtection } from './token_store'

/** Encryption with the system's keystore. On Linux, Electron may use a hard-coded key instead. */
export const electronProtection: DataProtection = Object.freeze({
  available: () => safeStorage.isAsyncEncryptionAvailable(),
  keystore: () =>
    process.platform === 'linux' ? safeStorage.getSelectedStorageBackend() : process.platform,
  encrypt: (text: string) => safeStorage.encryptStringAsync(text),
  decrypt: async (bytes: Uint8Array) =>
    (await safeStorage.decryptStringAsync(Buffer.from(bytes))).result,
})

/** The session's dependencies from Electron. `net.fetch` uses the system's proxy. */
export function electronDeps(): Omit<SessionDeps, 'token' | 'warn'> {
  encodeHeaders(session.defaultSession)
  return {
    fetch: (url, init) => net.fetch(url, init),
    openExternal: (url) => shell.openExternal(url),
    now: Date.now,
    clientVersion: app.getVersion(),
  }
}
