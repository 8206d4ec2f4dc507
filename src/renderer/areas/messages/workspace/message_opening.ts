import { toast } from '../../../base/toasts'
import { showAddress } from '../../../routes/addresses'
import { followLink } from '../../../routes/external_sites/sites'
import { goTo } from '../../../routes/routing'
import type { Msg } from '../records/message'

/** Whether a message links to a page: an https address or a path of the service. */
export const hasMessageLink = (link: string) => /^(https:\/\/|\/(?!\/))/.test(link)

/**
 * Opens the message's link. For a message without a link, opens the to-do lists (我的清单) with the
 * message's id in the address.
 */
export async function openMessage({ id, link }: Msg) {
  if (hasMessageLink(link)) {
    await followLink(link)
    return
  }
  goTo('tasks/my_lists')
  showAddress(`${location.hash.split('?')[0]}?message_id=${id}`)
  toast.info(`来自消息 #${id}；可返回消息中心按该编号查找`)
}
