/** The home page: today's plan and the latest reminders. */
import { shanghaiDate } from '../../../../core/tools/days'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { readPages } from '../../../base/model_kit/pages'
import { textByStatus } from '../../../base/requests/status_text'
import { INBOX_PAGE } from '../../messages/shared/hub_api'
import type { HubApi } from '../../messages/shared/hub_api'
import type { PlanApi } from '../../plans/shared/plan_api'
import { hasEnoughReminders, inboxPageOf, latestReminders, planRowsOf } from './home_rows'

/**
 * Bounds the loading when hasEnoughReminders stays false page after page.
 */
const MAX_PAGES = 10

const failureText = textByStatus({ unreadable: '返回的数据不完整' }, '数据服务暂时不可用', true)

export interface HomeDeps {
  readonly plans: Pick<PlanApi, 'today'>
  readonly hub: Pick<HubApi, 'inbox'>
  readonly now: () => number
}

export function createHome({ plans, hub, now }: HomeDeps) {
  const plan = createLoad({
    // Removes yesterday's plan at once on a new day, even if the new plan fails to load.
    scope: () => shanghaiDate(0, now()),
    async ask() {
      // Taken before the request, so that all rows of one answer are judged overdue against the
      // same moment, that of asking.
      const requestedAt = now()
      return readResponse(
        await plans.today(),
        (response) => planRowsOf(response, requestedAt),
        failureText,
      )
    },
  })

  const reminders = createLoad({
    async ask() {
      const { data, ...rest } = await readPages({
        ask: hub.inbox,
        // inboxPageOf takes a page with fewer than INBOX_PAGE entries for the last one and returns
        // null as its `next`. The size passed here must therefore match the size of the pages that
        // the inbox sends.
        read: (response) => inboxPageOf(response, INBOX_PAGE),
        failureText,
        enough: ({ items }, pages) => pages === MAX_PAGES || hasEnoughReminders(items),
      })
      // A null `data` stays null, so a failed load isn't mistaken for an empty inbox. Sorting and
      // cutting to ten wait until all pages are joined.
      return { ...rest, data: data && latestReminders(data.items) }
    },
  })

  return Object.freeze({ plan, reminders })
}
