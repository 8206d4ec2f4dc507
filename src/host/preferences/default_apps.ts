import type { DefaultAppsReply } from '../../shared/preferences'

const DEFAULT_APPS_URI = 'ms-settings:defaultapps'

export interface DefaultAppsDeps {
  readonly platform: NodeJS.Platform
  readonly openExternal: (uri: string) => Promise<void>
}

/** Opens the Windows settings in which the user chooses the default browser. */
export async function openDefaultApps(d: DefaultAppsDeps): Promise<DefaultAppsReply> {
  if (d.platform !== 'win32') return { ok: false, reason: '只有 Windows 支持打开默认应用设置' }
  try {
    await d.openExternal(DEFAULT_APPS_URI)
    return { ok: true }
  } catch {
    return { ok: false, reason: '没能打开系统设置，请手动在 Windows 设置里改默认浏览器' }
  }
}
