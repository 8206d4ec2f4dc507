import { isObj } from '../../core/tools/readers'

/** Where to look for an older client, and the names of its uninstaller and login items. */
export interface LegacyClientConfig {
  readonly install_dir_candidates: readonly string[]
  readonly uninstaller_names: readonly string[]
  readonly run_value_names: readonly string[]
  /** Why the settings are invalid, which empties all three lists; null if they are valid. */
  readonly problem: string | null
}

const FORBIDDEN_IN_NAMES = /[<>:"|?*%\u0000-\u001f]/

const CONTROL_CHARACTERS = /[\u0000-\u001f]/
/** Splits a path such as `%APPDATA%/client` into the folder variable and the rest. */
export const USER_FOLDER = /^%(LOCALAPPDATA|APPDATA|PROGRAMFILES)%[\\/](.+)$/s

function isSafeDir(entry: string): boolean {
  const rest = USER_FOLDER.exec(entry)?.[2]
  return (
    rest?.split(/[\\/]/).every((segment) => {
      const name = segment.trim()
      return name !== '' && name !== '.' && name !== '..' && !FORBIDDEN_IN_NAMES.test(segment)
    }) ?? false
  )
}

const isExeName = (entry: string): boolean =>
  /\.exe$/i.test(entry) &&
  entry === entry.trim() &&
  !/[\\/]/.test(entry) &&
  !FORBIDDEN_IN_NAMES.test(entry)

const isRunValueName = (entry: string): boolean =>
  entry.length <= 255 && !CONTROL_CHARACTERS.test(entry)

const LISTS = [
  {
    key: 'install_dir_candidates',
    accepts: isSafeDir,
    rule: '只能是 %LOCALAPPDATA% / %APPDATA% / %PROGRAMFILES% 开头、不含 .. 的相对路径',
  },
  { key: 'uninstaller_names', accepts: isExeName, rule: '只能是 .exe 文件名，不能带目录' },
  { key: 'run_value_names', accepts: isRunValueName, rule: '不能含控制字符、不超过 255 字' },
] as const

type Lists = Omit<LegacyClientConfig, 'problem'>

const isListed = (key: string) => LISTS.some((list) => list.key === key)

function problemOf(raw: unknown): string | null {
  if (!isObj(raw)) return 'legacy_oa_client 必须是对象'
  const missing = LISTS.find(({ key }) => !(key in raw))
  if (missing) return `缺少 legacy_oa_client.${missing.key}`
  const unknown = Object.keys(raw).filter((key) => !isListed(key))
  if (unknown.length > 0) return `legacy_oa_client 里不认识的配置项：${unknown.join('、')}`

  for (const { key, accepts, rule } of LISTS) {
    const entries = raw[key]
    if (!Array.isArray(entries)) return `legacy_oa_client.${key} 必须是数组（可以为空）`
    const refused = entries.findIndex(
      (entry) => typeof entry !== 'string' || entry.trim() === '' || !accepts(entry),
    )
    if (refused >= 0) return `legacy_oa_client.${key} ${rule}：${String(entries[refused])}`
  }
  return null
}

/** Validates the settings. Never throws: invalid ones only disable the older client's removal. */
export function legacyOaClient(raw: unknown): LegacyClientConfig {
  const problem = problemOf(raw)
  const lists = raw as Lists
  const copy = (key: keyof Lists) => Object.freeze(problem === null ? [...lists[key]] : [])
  return Object.freeze({
    install_dir_candidates: copy('install_dir_candidates'),
    uninstaller_names: copy('uninstaller_names'),
    run_value_names: copy('run_value_names'),
    problem,
  })
}
