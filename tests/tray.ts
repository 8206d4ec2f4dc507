import type { Page } from 'playwright-core'
import { clickToClose } from './mouse'

/** Operates the window that stands in for the system tray. */
export function trayIn(page: Page) {
  const icon = page.getByRole('button', { name: '托盘图标' })
  const menu = page.getByRole('menu')
  const openMenu = () => icon.click({ button: 'right' })

  return {
    page,
    tooltip: () => page.getByRole('tooltip').innerText(),
    balloons: () => page.getByRole('log').getByRole('button').allInnerTexts(),
    doubleClick: () => icon.dblclick(),
    /** Opens the menu and returns its labels from top to bottom. */
    async rows() {
      await openMenu()
      return menu.locator('button').allInnerTexts()
    },
    /** Opens the menu and clicks these entries in turn, the submenu first. */
    async choose(...labels: (string | RegExp)[]) {
      await openMenu()
      for (const name of labels) {
        const row = { name, exact: true }
        await clickToClose(
          menu.getByRole('menuitem', row).or(menu.getByRole('menuitemcheckbox', row)),
        )
      }
    },
    /** Answers a message box. */
    answer: (button: string) =>
      page.getByRole('dialog').getByRole('button', { name: button }).click(),
    lockScreen: (locked: boolean) =>
      page.getByRole('checkbox', { name: '锁定屏幕' }).setChecked(locked),
  }
}
