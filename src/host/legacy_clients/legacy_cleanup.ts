import { join } from 'node:path'
import { errText } from '../base/error_text'
import type { Marker } from '../base/marker'
import { loginItemName, removeRunValues } from './run_values'
import type { RunValues } from './run_values'

/** Product names of earlier builds of this client. */
const LEGACY_PRODUCT_NAMES = ['鹭伴'] as const
const TOKEN_FILE = 'molvan_token.bin'

export interface LegacyCleanupDeps {
  /** The system's folder for application data (%APPDATA%). */
  readonly appData: string
  readonly userData: string
  readonly exists: (path: string) => boolean
  readonly removeFile: (path: string) => void
  /** The login items of Windows. Null on other systems, and if the client isn't packaged. */
  readonly runValues: RunValues | null
  readonly isAutoLaunch: () => boolean
  readonly setAutoLaunch: (on: boolean) => unknown
  readonly done: Marker
  readonly log: (text: string) => void
  readonly now: () => number
}

const folderKey = (path: string) => path.replace(/[\\/]+$/, '').toLowerCase()

function cleanTokens({ appData, userData, exists, removeFile }: LegacyCleanupDeps) {
  const removed: string[] = []
  const errors: string[] = []
  for (const product of LEGACY_PRODUCT_NAMES) {
    const folder = join(appData, product)
    const file = join(folder, TOKEN_FILE)
    if (folderKey(folder) === folderKey(userData) || !exists(file)) continue
    try {
      removeFile(file)
      removed.push(`…\\${product}\\${TOKEN_FILE}`)
    } catch (error) {
      errors.push(`删除旧令牌文件失败：${errText(error)}`)
    }
  }
  return { removed, errors }
}

function cleanLoginItems(runValues: RunValues, { isAutoLaunch, setAutoLaunch }: LegacyCleanupDeps) {
  const names = LEGACY_PRODUCT_NAMES.map(loginItemName)
  const { removed, errors } = removeRunValues(runValues, names, '旧自启项')
  let rebuilt = false
  if (removed.length > 0 && !isAutoLaunch()) {
    try {
      setAutoLaunch(true)
      rebuilt = true
    } catch (error) {
      errors.push(`按新名重建自启项失败：${errText(error)}`)
    }
  }
  return { removed, rebuilt, errors }
}

/** Removes the token file of earlier builds, and replaces their login item with a new one. */
export function runLegacyCleanup(deps: LegacyCleanupDeps): void {
  const { runValues, done, log, now } = deps
  if (done.exists()) return
  const tokens = cleanTokens(deps)
  const items = runValues && cleanLoginItems(runValues, deps)
  const errors = [...tokens.errors, ...(items?.errors ?? [])]

  for (const file of tokens.removed)
    log(`已删除旧版目录里的令牌文件：${file}（目录里其他文件未动）`)
  for (const name of items?.removed ?? []) log(`已删除旧名下的开机自启项：${name}`)
  if (items?.rebuilt) log('已按新名称重建开机自启项')
  for (const error of errors) log(`清理未完成，下次启动重试：${error}`)
  if (errors.length === 0 && items) done.write(`${new Date(now()).toISOString()}\n`)
}
