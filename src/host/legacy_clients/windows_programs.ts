import type { App } from 'electron'
import { spawn, spawnSync } from 'node:child_process'
import { join } from 'node:path'
import type { ProgramEnd, RunHidden } from './legacy_uninstall'
import type { RunValues } from './run_values'

const RUN_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run'
/** Timeout for reg.exe, which blocks the client's startup. */
const REGISTRY_LIMIT_MS = 5_000

const notStarted = (error: unknown): ProgramEnd => ({
  kind: 'failed',
  reason: (error as NodeJS.ErrnoException).code ?? '启动失败',
})

/** Runs a program without a command shell and without a window. */
export const runHidden: RunHidden = (program, args, limitMs) =>
  new Promise<ProgramEnd>((resolve) => {
    // `spawn` throws some errors, such as ENOTDIR, and emits others as 'error' events.
    const child = spawn(program, args, { windowsHide: true, stdio: 'ignore' })
    const timer = setTimeout(() => {
      child.unref()
      resolve({ kind: 'timeout' })
    }, limitMs)
    const end = (result: ProgramEnd) => {
      clearTimeout(timer)
      resolve(result)
    }
    child.once('exit', (code) => end({ kind: 'exit', code }))
    child.once('error', (error) => end(notStarted(error)))
  }).catch(notStarted)

/**
 * Reads login items with reg.exe, and removes them through Electron, which also clears their on/off
 * switch in Task Manager.
 */
export const windowsRunValues = (app: Pick<App, 'setLoginItemSettings'>): RunValues => ({
  has(name) {
    const tool = join(process.env.SystemRoot ?? 'C:\\Windows', 'System32', 'reg.exe')
    const { status } = spawnSync(tool, ['query', RUN_KEY, '/v', name], {
      windowsHide: true,
      stdio: 'ignore',
      timeout: REGISTRY_LIMIT_MS,
    })
    if (status === 0) return true
    return status === 1 ? false : null
  },
  remove: (name) => app.setLoginItemSettings({ openAtLogin: false, name }),
})
