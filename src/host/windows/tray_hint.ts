import { errText } from '../error_text'
export const TRAY_HINT = Object.freeze({
  title: 'OA 还在运行',
  text: '已缩到右下角托盘，右键图标可退出',
})

export interface TrayHintDeps {
  readonly shown: () => boolean
  readonly markShown: () => void
  readonly balloon: (title: string, text: string) => void
  readonly warn: (text: string) => void
}

/** Tells a person once where the closed window went. */
export function createTrayHint({ shown, markShown, balloon, warn }: TrayHintDeps) {
  let asked = false

  return function trayHint(): boolean {
    if (asked) return false
    asked = true
    if (shown()) return false
    balloon(TRAY_HINT.title, TRAY_HINT.text)
    try {
      markShown()
    } catch (error) {
      warn(`缩到托盘的提示标记没写上：${errText(error)}`)
    }
    return true
  }
}
