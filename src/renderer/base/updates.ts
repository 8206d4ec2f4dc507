/** New versions of the client: looked for on request, and installed when one has arrived. */
import { ref } from 'vue'
import type { UpdateReply } from '../../shared/records'
import { mayLeave } from './leave_guards'
import { store } from './store'
import { toast } from './toasts'

export const checkingUpdate = ref(false)

/** The main process looks for updates by itself, so what waits has to be asked for now and then. */
export async function loadUpdatePending() {
  store.updatePending = await mv.updatePending()
}

/** Looks for a new version; null while this window does so already. */
export async function checkUpdate(): Promise<UpdateReply | null> {
  if (checkingUpdate.value) return null
  checkingUpdate.value = true
  try {
    const reply = await mv.checkUpdate()
    await loadUpdatePending()
    return reply
  } finally {
    checkingUpdate.value = false
  }
}

export async function installUpdate() {
  if (!(await mayLeave())) return
  const { status, message } = await mv.updateInstall()
  if (status === 'optional') {
    toast.info('正在重启安装新版本，1 分钟左右')
    return
  }
  toast.error(message)
  await loadUpdatePending()
}
