import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'

const execute = promisify(execFile)
const REG_TIMEOUT_MS = 3000

export const PIXORA_KEY = 'HKCU\\Software\\Pixora\\Tuvela'
export const PIXORA_COMMAND_KEY = 'HKCR\\pixora\\shell\\open\\command'

/**
 * What the system's registry tool prints; null when there is no such key, in time, or the system
 * refuses to run the tool. A system without the tool has no SystemRoot either.
 */
export async function regQuery(...args: readonly string[]): Promise<Uint8Array | null> {
  const root = process.env.SystemRoot
  if (!root) return null
  try {
    const tool = join(root, 'System32', 'reg.exe')
    const options = { encoding: 'buffer', timeout: REG_TIMEOUT_MS, windowsHide: true } as const
    return (await execute(tool, ['query', ...args], options)).stdout
  } catch {
    return null
  }
}
