import { win32 } from 'node:path'
import { USER_FOLDER } from '../config/legacy_client_config'
import type { LegacyClientConfig } from '../config/legacy_client_config'

/** Environment variables that configured paths can start with. */
export type UserFolders = Readonly<
  Record<'LOCALAPPDATA' | 'APPDATA' | 'PROGRAMFILES', string | undefined>
>

export interface UninstallTarget {
  /** The path for logs, with a placeholder instead of the user's own folder. */
  readonly label: string
  readonly path: string
}

type Located =
  { readonly ok: true; readonly path: string } | { readonly ok: false; readonly reason: string }

const DRIVE_PATH = /^[a-z]:\\/i

/** Whether `child` is below `parent`, by the rules for Windows paths. */
export function isInside(parent: string, child: string): boolean {
  const path = win32.relative(parent, child)
  return path !== '' && path !== '..' && !path.startsWith('..\\') && !win32.isAbsolute(path)
}

function expandPlaceholder(folder: string, userFolders: UserFolders): Located {
  const refuse = (reason: string): Located => ({ ok: false, reason })
  const [, name, rest] = USER_FOLDER.exec(folder) ?? []
  if (name === undefined || rest === undefined)
    return refuse(`路径必须以 %LOCALAPPDATA% / %APPDATA% / %PROGRAMFILES% 开头：${folder}`)
  const root = userFolders[name as keyof UserFolders] ?? ''
  if (!DRIVE_PATH.test(root)) return refuse(`取不到 %${name}% 的实际位置`)
  const path = win32.resolve(root, rest)
  return isInside(root, path) ? { ok: true, path } : refuse(`路径越出 %${name}%，已拒绝：${folder}`)
}

function uninstallerPath(folder: string, name: string): Located {
  const path = win32.resolve(folder, name)
  return isInside(folder, path)
    ? { ok: true, path }
    : { ok: false, reason: `卸载程序不在旧版目录内，已拒绝：${name}` }
}

const joinLabel = (folder: string, name: string) => `${folder.replace(/[\\/]+$/, '')}\\${name}`

/** Finds the uninstallers of the older client in the configured folders. */
export function scanTargets(
  config: Pick<LegacyClientConfig, 'install_dir_candidates' | 'uninstaller_names'>,
  userFolders: UserFolders,
  exists: (path: string) => boolean,
) {
  const targets: UninstallTarget[] = []
  const errors: string[] = []
  for (const folder of config.install_dir_candidates) {
    const located = expandPlaceholder(folder, userFolders)
    if (!located.ok) {
      errors.push(located.reason)
      continue
    }
    if (!exists(located.path)) continue
    for (const name of config.uninstaller_names) {
      const uninstaller = uninstallerPath(located.path, name)
      if (!uninstaller.ok) errors.push(uninstaller.reason)
      else if (exists(uninstaller.path))
        targets.push({ label: joinLabel(folder, name), path: uninstaller.path })
    }
  }
  return { targets, errors }
}
