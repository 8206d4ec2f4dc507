import type { Marker } from '../base/marker'
import type { LegacyClientConfig } from '../config/legacy_client_config'
import { scanTargets } from './legacy_targets'
import type { UninstallTarget, UserFolders } from './legacy_targets'
import { removeRunValues } from './run_values'
import type { RunValues } from './run_values'

const UNINSTALL_ARGS = ['/S']
const UNINSTALL_TIMEOUT_MS = 60_000
const UNINSTALL_POLL_MS = 1_000

/** How a hidden program ended. After a timeout the program is still running. */
export type ProgramEnd =
  | { readonly kind: 'exit'; readonly code: number | null }
  | { readonly kind: 'timeout' }
  | { readonly kind: 'failed'; readonly reason: string }

export type RunHidden = (
  program: string,
  args: readonly string[],
  limitMs: number,
) => Promise<ProgramEnd>

export interface LegacyUninstallDeps {
  readonly config: LegacyClientConfig
  readonly userFolders: UserFolders
  readonly exists: (path: string) => boolean
  readonly runHidden: RunHidden
  readonly runValues: RunValues
  /** The client's own login item, which is kept. */
  readonly ownRunValue: string
  readonly done: Marker
  readonly log: (text: string) => void
  readonly now: () => number
  readonly sleep: (ms: number) => Promise<void>
}

async function waitGone(
  { exists, now, sleep }: LegacyUninstallDeps,
  path: string,
  deadline: number,
): Promise<boolean> {
  while (exists(path)) {
    if (now() >= deadline) return false
    await sleep(UNINSTALL_POLL_MS)
  }
  return true
}

/** Runs one uninstaller and waits until its file is gone. Returns null or an error message. */
async function uninstallOne(
  deps: LegacyUninstallDeps,
  { path, label }: UninstallTarget,
): Promise<string | null> {
  const deadline = deps.now() + UNINSTALL_TIMEOUT_MS
  const end = await deps.runHidden(path, UNINSTALL_ARGS, UNINSTALL_TIMEOUT_MS)
  if (end.kind === 'timeout') return `卸载旧 OA 客户端超时（可能正在运行）：${label}`
  if (end.kind === 'failed') return `卸载旧 OA 客户端没能启动（${end.reason}）：${label}`
  if (end.code !== 0) return `卸载旧 OA 客户端失败（退出码 ${end.code}，可能正在运行）：${label}`
  return (await waitGone(deps, path, deadline))
    ? null
    : `卸载旧 OA 客户端未完成（卸载程序仍在）：${label}`
}

function cleanRunValues({ config, runValues, ownRunValue }: LegacyUninstallDeps) {
  const isOwn = (name: string) => name.toLowerCase() === ownRunValue.toLowerCase()
  const names = config.run_value_names.filter((name) => !isOwn(name))
  return removeRunValues(runValues, names, '旧 OA 客户端的自启项')
}

/** Silently uninstalls the older OA client. Runs again at each start until there is no error. */
export async function runLegacyOaUninstall(deps: LegacyUninstallDeps): Promise<void> {
  const { config, done, log } = deps
  if (config.problem !== null) {
    log(`旧 OA 客户端配置有问题，本次不处理（不影响使用）：${config.problem}`)
    return
  }
  if (done.exists()) return

  const { targets, errors } = scanTargets(config, deps.userFolders, deps.exists)
  const uninstalled: string[] = []
  for (const target of targets) {
    const problem = await uninstallOne(deps, target)
    if (problem === null) uninstalled.push(target.label)
    else errors.push(problem)
  }
  const allGone = targets.length > 0 && uninstalled.length === targets.length
  const runValues = allGone ? cleanRunValues(deps) : { removed: [], errors: [] }
  errors.push(...runValues.errors)

  if (errors.length === 0) done.write(`${new Date(deps.now()).toISOString()}\n`)
  if (targets.length === 0 && errors.length === 0) log('未发现旧 OA 客户端，无需卸载')
  for (const label of uninstalled) log(`已静默卸载旧 OA 客户端：${label}`)
  for (const name of runValues.removed) log(`已删除旧 OA 客户端的开机自启项：${name}`)
  for (const error of errors) log(`旧 OA 客户端卸载未完成，下次启动重试：${error}`)
}
