import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'

const execute = promisify(execFile)
const REG_TIMEOUT_MS = 3000

export const PIXORA_KEY = 'HKCU\\Software\\Pixora\\Tuvela'
export const PIXORA_COMMAND_KEY = 'HKCR\\pixora\\shell\\open\\command'

/**
 * Returns the output of `reg query`. Null if there is no such key, if the tool can't be run or
 * times out, or if this isn't Windows.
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
