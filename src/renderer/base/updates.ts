/** Updates of the client: checks for a new version on request, and installs a downloaded one. */
import { ref } from 'vue'
import type { UpdateReply } from '../../shared/records'
import { mayLeave } from './leave_guards'
import { store } from './store'
import { toast } from './toasts'

export const checkingUpdate = ref(false)

/**
 * Loads the version that is ready to install. Also called without a check, as the main process
 * downloads updates on its own, too.
 */
export async function loadUpdatePending() {
  store.updatePending = await mv.updatePending()
}

/** Checks for a new version; null if this window is checking already. */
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
