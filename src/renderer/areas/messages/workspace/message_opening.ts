import { toast } from '../../../base/toasts'
import { showAddress } from '../../../routes/addresses'
import { followLink } from '../../../routes/external_sites/sites'
import { goTo } from '../../../routes/routing'
import type { Msg } from '../records/message'

/** Whether a message leads to a page of its own: a secure address or a path of the service. */
export const hasMessageLink = (link: string) => /^(https:\/\/|\/(?!\/))/.test(link)

/** Goes where a message leads; one that leads nowhere is dealt with among the to-dos. */
export async function openMessage({ id, link }: Msg) {
  if (hasMessageLink(link)) {
    await followLink(link)
    return
  }
  goTo('tasks/my_lists')
  showAddress(`${location.hash.split('?')[0]}?message_id=${id}`)
  toast.info(`来自消息 #${id}；可返回消息中心按该编号查找`)
}
