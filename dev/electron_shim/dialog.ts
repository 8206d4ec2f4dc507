import type { Dialog, MessageBoxOptions } from 'electron'
import type { PartOf } from './real'
import { showInTray, trayActs } from './tray_window'

let lastBox: Promise<unknown> = Promise.resolve()

/** Boxes wait for each other, in the tray's window. */
function ask({ title = '', message, detail = '', buttons = [], cancelId = 0 }: MessageBoxOptions) {
  const answered = lastBox.then(async () => {
    const response = new Promise<number | null>((resolve) => trayActs.once('answer', resolve))
    const text = [message, detail].filter(Boolean).join('\n')
    showInTray({ box: { title, text, buttons: buttons.length > 0 ? buttons : ['确定'] } })
    return { response: (await response) ?? cancelId, checkboxChecked: false }
  })
  lastBox = answered
  return answered
}

export const dialog = {
  /** The real box holds up the whole host until it is closed, which can't be done here. */
  showErrorBox: (title: string, content: string) => console.error(`${title}\n${content}`),
  showMessageBox: (first: unknown, second?: MessageBoxOptions) =>
    ask(second ?? (first as MessageBoxOptions)),
} satisfies PartOf<Dialog>
