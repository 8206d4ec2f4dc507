/*
 * Connects the window logic in `createWindows` to Electron. Permissions are restricted first, then
 * the logic gets functions that create windows, load pages, measure displays, show menus and quit.
 */
import { app, BrowserWindow, Menu, screen, session } from 'electron'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { resource } from '../base/client_files'
import { errText } from '../base/error_text'
import { warn } from '../base/warn'
import { refusePermissions } from './own_pages'
import { createWindows } from './windows'

const beside = (path: string) => new URL(path, import.meta.url)

/** URL of a page: its built file, or in development the dev server's if OA_PAGE_SERVER is set. */
function pageAddress(page: string, query: Record<string, string>): string {
  // A packaged client ignores the variable and loads its built files.
  const server = app.isPackaged ? undefined : process.env.OA_PAGE_SERVER
  const file = `${page}.html`
  const address = server
    ? new URL(`${server}/${file}`)
    : pathToFileURL(fileURLToPath(beside(`../pages/${file}`)))
  // `searchParams` escapes the values. The page `main` with `hidden` set to 1 ends in
  // `main.html?hidden=1`.
  for (const [name, value] of Object.entries(query)) address.searchParams.set(name, value)
  return address.href
}

/** Sets up the client's windows with Electron's API. */
export function openWindows() {
  refusePermissions(session.defaultSession)
  return createWindows({
    open: (options) => new BrowserWindow(options),
    load(window, page, query) {
      // A failed load is logged and not passed on, so the caller can't wait for the page.
      window.loadURL(pageAddress(page, query)).catch((error: unknown) => {
        warn(`页面没打开：${errText(error)}`)
      })
    },
    bridge: fileURLToPath(beside('./bridge.cjs')),
    icon: resource('icon.ico'),
    // Read on each call, as displays can change while the client runs.
    workArea: () => screen.getPrimaryDisplay().workArea,
    workAreas: () => screen.getAllDisplays().map((display) => display.workArea),
    showMenu: (window, rows) => Menu.buildFromTemplate(rows).popup({ window }),
    quit: () => app.quit(),
  })
}
