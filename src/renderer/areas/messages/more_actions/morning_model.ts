import { shallowReactive } from 'vue'
import { filled, isObj, str } from '../../../../core/tools/readers'
import type { Api } from '../../../base/requests/api'
import { samePerson } from '../../../base/same_person'
import type { ShowToast } from '../../../base/toasts'
import type { InboxMessage, Msg } from '../shared/message'

export const REPORT_MAX = 200
const REPORT = '/api/ai/reports/morning'

export const isMorning = ({ category, title }: Msg) =>
  category === 'morning' || title === '早上计划'

/** The company whose report a message tells of; none for the whole group. */
export function reportCompanyOf({ company_id }: InboxMessage): string | null {
  const id = filled(company_id)
  return id === null || id === '*' || id.startsWith('_') ? null : id
}

export interface MorningDeps {
  readonly api: Pick<Api, 'get' | 'put'>
  readonly toast: ShowToast
  readonly onDone: () => void
  readonly who?: () => unknown
}

/** Fetches the morning report behind a message for editing; null when it can't be had. */
export async function openMorning(message: Msg, { api, toast, onDone, who }: MorningDeps) {
  const isSame = samePerson(who)
  const asked = reportCompanyOf(message.raw)
  const { ok, data, error } = await api.get(REPORT, asked === null ? undefined : { company: asked })
  if (!isSame()) return null
  const text = ok && isObj(data) ? str(data.body) : null
  if (!isObj(data) || text === null) {
    toast.error(error || '早报正文没取到')
    return null
  }
  const day = str(data.day) ?? ''
  const company = filled(data.company) ?? asked
  const state = shallowReactive({ text, busy: false })

  async function save() {
    if (state.busy) return
    if (state.text.length > REPORT_MAX) {
      toast.error(`正文最多 ${REPORT_MAX} 个字`)
      return
    }
    state.busy = true
    const saved = await api.put(REPORT, { text: state.text, day, ...(company && { company }) })
    state.busy = false
    if (!isSame()) return
    if (!saved.ok) {
      toast.error(saved.error || '没保存上，稍后再试')
      return
    }
    toast.success('早报已改好')
    onDone()
  }

  return Object.freeze({ state, day, save })
}

export type MorningEdit = NonNullable<Awaited<ReturnType<typeof openMorning>>>
