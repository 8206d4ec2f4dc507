/*
 * Wires up the weekly data check: it adds the missing-data tasks to the task area, creates the
 * verification routes and delivers the notices about the check. Each company's boss gets a
 * reminder whose message id is kept, so that completing the company's questions can mark that
 * message as read. Headquarters gets one notice that counts as read from the start.
 */
import type { Area } from '../../area'
import { viewerOf } from '../../calls'
import type { Viewer } from '../../calls'
import { COMPANIES } from '../../data/companies'
import { area as messages } from '../messages/area'
import type { Draft } from '../messages/history'
import { area as tasks } from '../tasks/area'
import { writeGapTasks } from './gap_tasks'
import { createVerification } from './verification'

const reminderOf = (title: string, body: string): Draft => ({
  category: 'data_verification',
  group: 'work',
  domain: 'data',
  audience: 'boss',
  source: 'system',
  source_name: 'OA',
  level: 'normal',
  priority: 'medium',
  title,
  body,
  link: '/plan/data-verification',
  company_id: '*',
  company_name: null,
  shop_code: null,
  shop_name: null,
  read_aloud: false,
  responsible_names: [],
})

/** The weekly check of the companies' figures, and tasks about missing data. */
export const area: Area = ({ now, use }) => {
  const { inbox } = use(messages)
  use(tasks).todos.add(writeGapTasks(now()))

  const bossOf = ({ id }: (typeof COMPANIES)[number]) => viewerOf('branch_boss', id)
  // Maps a company's id to the id of its boss's reminder message.
  const reminders = new Map<string, number>()
  const verification = createVerification({
    now,
    onComplete(company) {
      // The map is filled only after `createVerification` returns, so a completion reported before
      // then finds no reminder and is ignored.
      const reminder = reminders.get(company.id)
      if (reminder !== undefined) inbox.read(bossOf(company), reminder)
    },
  })

  const send = (viewer: Viewer, unread: boolean, draft: Draft) =>
    inbox.deliver(draft, { to: viewer.key, unread })
  for (const company of COMPANIES) {
    // A company with nothing left to answer still gets the message, but already read.
    const open = verification.open(company)
    const title = '本周数据核验单到了，周日前填完'
    const body = '去后台查上周的发货、推广和毛利，在「待办清单」的「数据核验」里填。'
    reminders.set(company.id, send(bossOf(company), open > 0, reminderOf(title, body)))
  }
  const body = '各家的填写进度和差异在「待办清单」的「数据核验」里看。'
  send(viewerOf('hq', 'HQ'), false, reminderOf('本周数据核验单已发给各家', body))

  return { routes: verification.routes }
}
