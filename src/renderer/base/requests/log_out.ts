import { toast } from '../toasts'
import { flushUsage } from './usage'

/** Logs out, from wherever a person asks for it. */
export async function logOut(text = '已退出登录') {
  flushUsage()
  await mv.logout()
  toast.success(text)
}
