/*
 * Mounts the gallery in a plain browser page, with a small substitute for `mv` and a store filled
 * just far enough.
 */
import { createApp } from 'vue'
import type { Bridge } from '../../../shared/channels'
import type { AppInfo } from '../../../shared/records'
import { store } from '../../base/store'
import gallery from './gallery.vue'
import '../../kit/theme.css'

/** Stands in for the main process. Exported files are downloaded by the browser. */
const host: Pick<Bridge, 'saveFile'> = {
  saveFile(name, bytes) {
    const link = document.createElement('a')
    link.href = URL.createObjectURL(new Blob([new Uint8Array(bytes)]))
    link.download = name
    link.click()
    // The object URL is released a second later, since the download may still need it right after
    // the click.
    setTimeout(() => URL.revokeObjectURL(link.href), 1000)
    return Promise.resolve({ ok: true, name })
  },
}
Object.assign(window, { mv: host })
store.info = { linkHosts: [] as readonly string[] } as AppInfo

createApp(gallery).mount('#app')
