/** The form for a new scheduled question. */
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import { serviceFailure } from '../records/ai_v2_api'
import type { AiV2Api, ScheduleBody } from '../records/ai_v2_api'

export interface NewSchedule {
  question: string
  freq: ScheduleBody['freq']
  /**
   * From 1 for Monday to 7 for Sunday. It keeps its value while the frequency is daily, but isn't
   * sent then.
   */
  weekday: number
  time: string
}

export interface ScheduleFormDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly ai: Pick<AiV2Api, 'addSchedule'>
  readonly added: () => void
}

export const createScheduleForm = ({ ai, toast, who, added }: ScheduleFormDeps) =>
  createForm<NewSchedule>(
    { question: '', freq: 'daily', weekday: 1, time: '09:00' },
    {
      who,
      toast,
      // Null means saved. A refusal names the fields to mark, and a plain string is a failure that
      // belongs to no field.
      async save({
        freq,
        weekday,
        time,
        ...fields
      }): Promise<string | Refusal<NewSchedule> | null> {
        // Trimmed before the check, so a question of spaces is refused without a request.
        const question = fields.question.trim()
        if (question === '') return { text: '先写下要定时问的问题', fields: ['question'] }
        // Spreading false adds nothing, so a daily schedule has no weekday key at all.
        const response = await ai.addSchedule({
          question,
          freq,
          ...(freq === 'weekly' && { weekday }),
          time,
        })
        return response.ok ? null : writeFailureText(response, serviceFailure(response))
      },
      // Runs after a successful save; a refusal or a failure shows no toast and doesn't call
      // added.
      done() {
        toast.success('已保存定时问题')
        added()
      },
    },
  )
export type ScheduleForm = ReturnType<typeof createScheduleForm>
