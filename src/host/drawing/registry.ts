import { execFile } from 'node:child_process'
import { join } from 'node:path'

const REG_TIMEOUT_MS = 3000

export const PIXORA_KEY = 'HKCU\\Software\\Pixora\\Tuvela'
export const PIXORA_COMMAND_KEY = 'HKCR\\pixora\\shell\\open\\command'

/**
 * What the system's registry tool prints; null when there is no such key, in time. A system without
 * the tool has no SystemRoot either.
 */
export const regQuery = (...args: readonly string[]) =>
  new Promise<Uint8Array | null>((resolve) => {
    const root = process.env.SystemRoot
    if (!root) return resolve(null)
    execFile(
      join(root, 'System32', 'reg.exe'),
      ['query', ...args],
      { encoding: 'buffer', timeout: REG_TIMEOUT_MS, windowsHide: true },
      (error, printed) => resolve(error ? null : printed),
    )
  })
