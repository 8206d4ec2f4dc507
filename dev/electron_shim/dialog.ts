import type { Dialog, MessageBoxOptions } from 'electron'
import type { PartOf } from './real'
import { showInTray, trayEvents } from './tray_window'

let lastBox: Promise<unknown> = Promise.resolve()

/** Shows a message box in the tray window, once the earlier ones have been answered. */
function ask({ title = '', message, detail = '', buttons = [], cancelId = 0 }: MessageBoxOptions) {
  const answered = lastBox.then(async () => {
    const response = new Promise<number | null>((resolve) => trayEvents.once('answer', resolve))
    const text = [message, detail].filter(Boolean).join('\n')
    showInTray({ box: { title, text, buttons: buttons.length > 0 ? buttons : ['确定'] } })
    return { response: (await response) ?? cancelId, checkboxChecked: false }
  })
  lastBox = answered
  return answered
}

export const dialog = {
  /** Prints the message. Electron's error box would block the host until the user closes it. */
  showErrorBox: (title: string, content: string) => console.error(`${title}\n${content}`),
  showMessageBox: (first: unknown, second?: MessageBoxOptions) =>
    ask(second ?? (first as MessageBoxOptions)),
} satisfies PartOf<Dialog>
