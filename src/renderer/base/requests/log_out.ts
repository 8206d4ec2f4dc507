import { mayLeave } from '../leave_guards'
import { toast } from '../toasts'
import { flushUsage } from './usage'

/** Logs the person out, unless they would lose unsaved work and choose to stay. */
export async function logOut(text = '已退出登录') {
  if (!(await mayLeave())) return
  flushUsage()
  await mv.logout()
  toast.success(text)
}
