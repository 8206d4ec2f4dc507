/** New versions of the client: looked for on request, and installed when one has arrived. */
import { ref } from 'vue'
import { store } from './store'
import { toast } from './toasts'

export const checkingUpdate = ref(false)

/** The main process looks for updates by itself, so what waits has to be asked for now and then. */
export async function loadUpdatePending() {
  store.updatePending = await mv.updatePending()
}

export async function checkUpdate() {
  checkingUpdate.value = true
  try {
    const { status, message } = await mv.checkUpdate()
    toast(message, status === 'error' || status === 'rejected' ? 'error' : 'info')
    await loadUpdatePending()
  } finally {
    checkingUpdate.value = false
  }
}

export async function installUpdate() {
  const { status, message } = await mv.updateInstall()
  if (status === 'optional') toast.info('正在重启安装新版本，1 分钟左右')
  else toast.error(message)
}
