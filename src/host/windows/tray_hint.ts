import { errText } from '../base/error_text'
import type { Marker } from '../base/marker'

const TRAY_HINT = Object.freeze({
  title: 'OA 还在运行',
  text: '已缩到右下角托盘，右键图标可退出',
})

export interface TrayHintDeps {
  readonly shownOnce: Marker
  readonly balloon: (title: string, text: string) => void
  readonly warn: (text: string) => void
}

/**
 * Makes a function that tells the person that the client keeps running in the tray. The hint is
 * shown only once on this computer.
 */
export function createTrayHint({ shownOnce, balloon, warn }: TrayHintDeps) {
  let wasCalled = false

  return function trayHint(): boolean {
    if (wasCalled) return false
    wasCalled = true
    if (shownOnce.exists()) return false
    balloon(TRAY_HINT.title, TRAY_HINT.text)
    try {
      shownOnce.write()
    } catch (error) {
      warn(`缩到托盘的提示标记没写上：${errText(error)}`)
    }
    return true
  }
}
