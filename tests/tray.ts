import type { Page } from 'playwright-core'
import { clickToClose } from './mouse'

/** Operates the window that stands in for the system tray. */
export function trayIn(page: Page) {
  const icon = page.getByRole('button', { name: '托盘图标' })
  const menu = page.getByRole('menu')

  return {
    page,
    tooltip: () => page.getByRole('tooltip').innerText(),
    balloons: () => page.getByRole('log').getByRole('button').allInnerTexts(),
    doubleClick: () => icon.dblclick(),
    /** Opens the menu and clicks these entries in turn, such as a submenu and then its entry. */
    async choose(...labels: (string | RegExp)[]) {
      await icon.click({ button: 'right' })
      for (const name of labels) {
        const row = { name, exact: true }
        await clickToClose(
          menu.getByRole('menuitem', row).or(menu.getByRole('menuitemcheckbox', row)),
        )
      }
    },
  }
}
