/** What the service reminds a person of, from their plans. */
import { shallowReactive } from 'vue'
import { int, kept, list, num, obj, str } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { createLoad } from '../../../base/models/load'
import { readPages } from '../../../base/models/pages'
import type { ScreenMeans } from '../../../base/models/screen_means'
import { appFailureText } from '../../../base/requests/status_text'
import { samePerson } from '../../../base/same_person'
import type { PlanApi } from '../shared/plan_api'
import { planId } from '../shared/plan_task'
import { whyNot } from '../shared/plan_words'

const planReminderOf = shape(
  { id: planId },
  {
    kind: text,
    task_id: num,
    title: text,
    content: text,
    trigger_at: str,
    status: text,
    snooze_count: (value) => int(value) ?? 0,
  },
)
export type PlanReminder = Accepted<typeof planReminderOf>

interface ReminderPage {
  readonly items: readonly PlanReminder[]
  readonly total: number | null
  readonly next: number | null
}

const PAGE_SIZE = 50
const SNOOZE_MINUTES = 30

export interface RemindersDeps extends Pick<ScreenMeans, 'toast' | 'who'> {
  readonly plans: Pick<PlanApi, 'reminders' | 'snooze' | 'respond'>
  readonly readOnly: () => boolean
}

export function createPlanReminders({ plans, readOnly, toast, who }: RemindersDeps) {
  const state = shallowReactive({ notice: '' })
  const load = createLoad<ReminderPage>({
    ask: (_, reading) =>
      readPages<ReminderPage>({
        reading,
        rest: 'button',
        ask: (offset) => plans.reminders(PAGE_SIZE, Number(offset ?? 0)),
        read(data, asked) {
          const page = list(obj(data)?.items)
          const total = num(obj(data)?.total)
          const next = Number(asked ?? 0) + page.length
          const isMore = total !== null && page.length > 0 && next < total
          return { items: kept(page, planReminderOf), total, next: isMore ? next : null }
        },
        words: (failure) => `计划提醒没取到（${appFailureText(failure)}）`,
      }),
  })

  async function write(
    send: () => ReturnType<PlanApi['respond']>,
    failed: string,
    told: string,
    notice: string,
  ) {
    if (readOnly()) return
    const isSame = samePerson(who)
    const answer = await send()
    if (!isSame()) return
    if (!answer.ok) return void (state.notice = `${failed}（${whyNot(answer)}）`)
    state.notice = notice
    toast.success(told)
    await load.load()
  }

  return Object.freeze({
    load,
    state,
    snooze: ({ id }: PlanReminder) =>
      write(
        () => plans.snooze(id, SNOOZE_MINUTES),
        '稍后提醒没设成',
        '30 分钟后再提醒',
        '已改为 30 分钟后再提醒',
      ),
    respond: ({ id }: PlanReminder) =>
      write(() => plans.respond(id), '状态没改成', '已处理', '已记为已处理'),
  })
}
