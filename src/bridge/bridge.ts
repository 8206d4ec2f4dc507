/** Runs in every window before its page, and gives the page its one door to the host. */
import { contextBridge, ipcRenderer } from 'electron'
import { createBridge } from './operations'

contextBridge.exposeInMainWorld('mv', createBridge(ipcRenderer))
