/** Actions on an answer: rate it, remember it, or schedule its question. */
import { reactive, shallowReactive } from 'vue'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { samePerson } from '../../../base/same_person'
import type { V2Answer } from '../answer/ai_answer'
import { withoutMarkup } from '../answer_text/plain_text'
import type { Conversation } from '../asking/conversation'
import { serviceFailure } from '../records/ai_v2_api'
import type { AiV2Api } from '../records/ai_v2_api'
import { schedulesOf } from '../records/conversation_records'

/**
 * Applied after markup is removed, so markup doesn't use up the limit.
 */
const MEMORY_MAX_CHARS = 100
const MONDAY = 1
const TIME = '09:00'
/**
 * Wording for the toast only. The weekday is written out here, so it must be changed together with
 * `MONDAY`.
 */
const WHEN = Object.freeze({ daily: `每天 ${TIME}`, weekly: `每周一 ${TIME}` })

export interface ActingDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly assistant: Pick<
    AiV2Api,
    'feedback' | 'addMemory' | 'schedules' | 'addSchedule' | 'removeSchedule'
  >
  readonly conversation: Conversation
}

export function createActing({ assistant, conversation, toast, who }: ActingDeps) {
  const state = shallowReactive({ scheduling: false })
  const schedules = createLoad({
    ask: async () => readResponse(await assistant.schedules(), schedulesOf, serviceFailure),
  })

  /** Shows the result of a write as a toast. Returns whether it succeeded. */
  async function write(writing: ReturnType<AiV2Api['addMemory']>, done: string) {
    // Captured before the wait: if the person has changed by the time the response arrives, no
    // toast appears and the result is false.
    const isSame = samePerson(who)
    const response = await writing
    if (!isSame()) return false
    if (response.ok) toast.success(done)
    else toast.error(writeFailureText(response, serviceFailure(response)))
    return response.ok
  }

  // Compares the exact text, and can return several schedules for one question.
  const schedulesFor = (question: string) =>
    (schedules.state.data ?? []).filter((schedule) => schedule.question === question)
  const isScheduled = (question: string) => schedulesFor(question).length > 0

  function add(question: string, freq: 'daily' | 'weekly') {
    const weekday = freq === 'weekly' ? { weekday: MONDAY } : {}
    return write(
      assistant.addSchedule({ question, freq, ...weekday, time: TIME }),
      `已设置：${WHEN[freq]} 推给你`,
    )
  }

  // Deletes all schedules of the question in parallel. Returns true even after a refusal, because
  // some of the deletions may have succeeded and the caller must then reload the list.
  async function unschedule(question: string) {
    const isSame = samePerson(who)
    const responses = await Promise.all(
      schedulesFor(question).map(({ id }) => assistant.removeSchedule(id)),
    )
    if (!isSame()) return false
    // A 404 means that the schedule was already deleted elsewhere.
    const refusal = responses.find(({ ok, status }) => !ok && status !== 404)
    if (refusal) toast.error(serviceFailure(refusal))
    else {
      toast.success('已取消定时推送')
      // Drops the rows at once, so the question stops counting as scheduled before the reload
      // finishes.
      schedules.change((all) => all.filter((each) => each.question !== question))
    }
    return true
  }

  return reactive({
    state,
    schedules,
    isScheduled,
    // Gives false without sending anything if the answer has no message ID or the conversation is
    // read-only.
    rate: async ({ messageId }: V2Answer, rating: 'up' | 'down', note: string | null) =>
      messageId !== null &&
      !conversation.readOnly &&
      write(assistant.feedback(messageId, rating, note), '已反馈，谢谢'),

    async remember({ text }: V2Answer) {
      if (conversation.readOnly) return
      const memory = withoutMarkup(text).slice(0, MEMORY_MAX_CHARS)
      if (memory === '') toast.error('这条回答还没有文字，没记上')
      else await write(assistant.addMemory(memory), '已记住')
    },

    /**
     * Schedules a question, or cancels its schedules if `freq` is null. Ignored while an earlier
     * call is running, so that a double click adds only one schedule.
     */
    async schedule(question: string, freq: 'daily' | 'weekly' | null) {
      // No await stands between this check and setting the flag, so a second click can't slip
      // through.
      if (question === '' || conversation.readOnly || state.scheduling) return
      state.scheduling = true
      // Until the schedules are loaded, the question may already have one.
      if (schedules.state.data === null) await schedules.load()
      // After a failed load nothing is written, since an existing schedule couldn't be ruled out.
      if (schedules.state.kind === 'failed') toast.error(schedules.state.text)
      else if (schedules.state.data && isScheduled(question) === (freq === null)) {
        // Reached only when there is something to change: a question already scheduled daily
        // ignores a request for weekly, and null does nothing for an unscheduled one.
        const isChanged = await (freq === null ? unschedule(question) : add(question, freq))
        // The reload brings the ID of a new schedule, which `unschedule` needs to delete it later.
        if (isChanged) await schedules.load()
      }
      state.scheduling = false
    },
  })
}
export type Acting = ReturnType<typeof createActing>
