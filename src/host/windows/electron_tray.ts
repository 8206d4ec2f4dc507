/*
 * Supplies `createTray` with Electron's parts: an icon made when asked for, the menu builder and
 * the client's version.
 */
import { app, Menu, Tray } from 'electron'
import { resource } from '../base/client_files'
import { createTray } from './tray'
import type { TrayActions } from './tray'

/** Creates the tray icon with Electron's API. */
export const openTray = (actions: TrayActions) =>
  createTray(actions, {
    icon: () => new Tray(resource('tray.png')),
    menu: Menu.buildFromTemplate,
    version: app.getVersion(),
  })
