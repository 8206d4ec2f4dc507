/** The preload script of every window: gives the page `mv`, its only access to the host. */
import { contextBridge, ipcRenderer } from 'electron'
import { createBridge } from './operations'

contextBridge.exposeInMainWorld('mv', createBridge(ipcRenderer))
