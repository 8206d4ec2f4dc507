import { spawn } from 'node:child_process'
import { statSync } from 'node:fs'
import { dirname } from 'node:path'
import { retryWhileLocked } from '../base/locked_file'

export function isFile(path: string): boolean {
  try {
    return statSync(path).isFile()
  } catch {
    return false
  }
}

const start = (path: string, args: readonly string[]) =>
  new Promise<void>((resolve, reject) => {
    // `spawn` throws some errors and emits others. `cwd` isn't the client's folder, because Windows
    // can't delete the working directory of a running program.
    const program = spawn(path, args, { cwd: dirname(path), detached: true, stdio: 'ignore' })
    program.once('error', reject)
    program.once('spawn', () => {
      program.unref()
      resolve()
    })
  })

const codeOf = (error: unknown) =>
  error instanceof Error && 'code' in error ? String(error.code) : null

/** Starts a program that keeps running after the client has quit. */
export async function spawnExe(
  path: string,
  args: readonly string[],
  log: (text: string) => void,
): Promise<'ok' | 'missing' | 'blocked'> {
  try {
    await retryWhileLocked(() => start(path, args))
    return 'ok'
  } catch (error) {
    const code = codeOf(error)
    log(`Pixora 澜图工坊启动程序报错：错误码 ${code ?? '未知'}`)
    return code === 'ENOENT' || !isFile(path) ? 'missing' : 'blocked'
  }
}
