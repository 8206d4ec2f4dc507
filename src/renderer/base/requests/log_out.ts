import { mayLeave } from '../leave_guards'
import { toast } from '../toasts'
import { flushUsage } from './usage'

/** Logs out, from wherever a person asks for it, unless they would lose something by it. */
export async function logOut(text = '已退出登录') {
  if (!(await mayLeave())) return
  flushUsage()
  await mv.logout()
  toast.success(text)
}
