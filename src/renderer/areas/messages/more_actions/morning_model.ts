/*
 * Fetches a morning report, puts its text into an edit form and sends the edited text back to the
 * same address. The day and company found while loading stay in the closure and go out again with
 * each save, so an edit lands on the report that was opened. The signed-in person is noted before
 * the request and compared after it, and a reply for someone else is dropped without a toast.
 */
import { nonBlank, isObj, str } from '../../../../core/tools/readers'
import type { Api } from '../../../base/requests/api'
import { samePerson } from '../../../base/same_person'
import type { ShowToast } from '../../../base/toasts'
import { createForm } from '../../../kit/dialogs/form'
import type { Msg } from '../records/message'

export const REPORT_MAX = 200
const REPORT = '/api/ai/reports/morning'

export const isMorning = ({ category, title }: Msg) =>
  category === 'morning' || title === '早上计划'

/** The company whose morning report the message is about; null if it names no single company. */
function reportCompanyOf({ companyId }: Msg): string | null {
  const id = nonBlank(companyId)
  // For '*' or an id such as '_x' the request is sent with no company parameter at all.
  return id === null || id === '*' || id.startsWith('_') ? null : id
}

export interface MorningDeps {
  readonly api: Pick<Api, 'get' | 'put'>
  readonly toast: ShowToast
  readonly onDone: () => void
  readonly who?: () => unknown
}

/**
 * Loads the morning report behind a message for editing. Resolves to null if that fails or another
 * person has signed in.
 */
export async function openMorning(message: Msg, { api, toast, onDone, who }: MorningDeps) {
  const isSame = samePerson(who)
  const companyId = reportCompanyOf(message)
  const { ok, data, error } = await api.get(
    REPORT,
    companyId === null ? undefined : { company: companyId },
  )
  if (!isSame()) return null
  const text = ok && isObj(data) ? str(data.body) : null
  if (!isObj(data) || text === null) {
    toast.error(error || '早报正文没取到')
    return null
  }
  const day = str(data.day) ?? ''
  // The company in the reply wins over the one in the message; if neither has one, the body below
  // leaves the key out.
  const company = nonBlank(data.company) ?? companyId

  const form = createForm(
    { text },
    {
      async save(fields) {
        // A text of 200 passes and 201 is refused before any request. Length counts UTF-16 units,
        // so many emoji take two.
        if (fields.text.length > REPORT_MAX) {
          return { text: `正文最多 ${REPORT_MAX} 个字`, fields: ['text'] }
        }
        const body = { text: fields.text, day, ...(company && { company }) }
        const saved = await api.put(REPORT, body)
        return saved.ok ? null : saved.error || '没保存上，稍后再试'
      },
      done() {
        toast.success('早报已改好')
        onDone()
      },
      toast,
      who,
    },
  )
  return { form, day }
}

export type MorningEdit = NonNullable<Awaited<ReturnType<typeof openMorning>>>
