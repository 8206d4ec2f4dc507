import type { BrowserWindow, MenuItemConstructorOptions } from 'electron'

export type ShowMenu = (window: BrowserWindow, rows: MenuItemConstructorOptions[]) => void

/** Adds a context menu with cut, copy and paste to text fields and selected text. */
export function addContextMenu(window: BrowserWindow, showMenu: ShowMenu) {
  window.webContents.on('context-menu', (_event, { isEditable, selectionText, editFlags }) => {
    if (!isEditable && selectionText.trim() === '') return
    showMenu(window, [
      { role: 'cut', label: '剪切', enabled: editFlags.canCut },
      { role: 'copy', label: '复制', enabled: editFlags.canCopy },
      { role: 'paste', label: '粘贴', enabled: editFlags.canPaste },
      { role: 'selectAll', label: '全选', enabled: editFlags.canSelectAll },
    ])
  })
}
