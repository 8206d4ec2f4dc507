/**
 * Loads the delivery rules and the held-back reminders, which can be released. Both are visible to
 * administrators only.
 */
import { computed, reactive } from 'vue'
import { countOrNull, obj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { failed, readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { joinFailures } from '../../../base/requests/status_text'
import type { FailureText } from '../../../base/requests/status_text'
import { writeFailureText } from '../../../base/requests/write_failure'
import { isReadOnly, tdRoleOf } from '../../../base/roles'
import { samePerson } from '../../../base/same_person'
import type { Question } from '../../../kit/dialogs/confirm'
import { createCompanies } from '../records/people_loads'
import type { CompaniesDeps } from '../records/people_loads'
import { heldBackLine, heldBackListOf } from '../shared/held_back'
import type { HeldBack } from '../shared/held_back'
import { failureText, MALFORMED } from '../shared/manage_texts'
import type { DeliveryApi } from './delivery_api'
import { rulesOf, ruleTable } from './delivery_rules'

export interface DeliveryDeps extends CompaniesDeps, Pick<ScreenDeps, 'who' | 'toast'> {
  readonly delivery: DeliveryApi
  readonly ask: (question: Question) => Promise<boolean>
}

/** A 404 means that the reminder is no longer held back. */
const releaseFailureText: FailureText = (failure) =>
  failure.status === 404 ? '这条提醒已经不在隔离区了' : failureText(failure)

export function createDelivery(deps: DeliveryDeps) {
  const { delivery, person, who, view, toast, ask } = deps
  const { companies, nameOf, scopeText } = createCompanies(deps)

  const isAdmin = () => tdRoleOf(person()) === 'admin'
  /**
   * Creates a load that sends its request only for administrators. For other users, and if the
   * service responds with a 403, the load fails with the message `refusal`.
   */
  const forAdmins = <T>(
    request: () => Promise<ApiResult>,
    read: (response: unknown) => T | null,
    refusal: string,
  ) =>
    createLoad({
      scope: isAdmin,
      async ask(mayAsk) {
        const response = mayAsk ? await request() : null
        if (response === null || response.status === 403) return failed(refusal, 403)
        return readResponse(response, read, failureText)
      },
    })
  const rules = forAdmins(delivery.rules, rulesOf, '没有权限查看投递规则')
  const heldBack = forAdmins(delivery.heldBack, heldBackListOf, '没有权限查看隔离记录')
  const loads = [heldBack, rules, companies]

  /**
   * Whether the load failed because the user lacks permission. The panel then shows the reason in
   * place of its rows, and `problems` leaves it out.
   */
  const isRefused = ({ state }: typeof rules | typeof heldBack) =>
    state.kind === 'failed' && state.status === 403
  const problemOf = (load: typeof rules | typeof heldBack) =>
    isRefused(load) ? '' : load.state.text

  const companyText = (id: string) => nameOf(id) ?? id

  return reactive({
    rules,
    heldBack,
    loads,
    isRefused,
    companyText,
    scope: computed(scopeText),
    problems: computed(() =>
      joinFailures({
        隔离区: problemOf(heldBack),
        投递规则: problemOf(rules),
        公司名单: companies.state.text,
      }),
    ),
    isBusy: computed(() => loads.some(({ state }) => state.busy)),
    refresh: () => Promise.all(loads.map(({ load }) => load())),

    table: computed(() => ruleTable(rules.state.data ?? [], view.company)),
    /** The held-back reminders of the selected company; null until they have loaded. */
    shown: computed(
      () =>
        heldBack.state.data?.filter(
          ({ companyId }) => view.company === '' || companyId === view.company,
        ) ?? null,
    ),

    /** Why reminders can't be released; null if they can. */
    releaseDisabledReason: computed(() =>
      isAdmin() && !isReadOnly(person()) ? null : '没有权限放行',
    ),
    release: (row: HeldBack) =>
      ask({
        title: '放行隔离提醒',
        text: heldBackLine(row, companyText),
        note: '确认收件人和所属公司后再放行。仍然无法匹配收件人时不会补发，处理结果以实际返回为准。',
        yes: '确定放行',
        async run() {
          const isSame = samePerson(who)
          const response = await delivery.release(row.id)
          if (!isSame()) return null
          const recipients = countOrNull(obj(response.data)?.recipients)
          // Removes the row before the reload, so that the reminder can't be released twice.
          if (response.ok && recipients !== 0)
            heldBack.change((all) => all.filter(({ id }) => id !== row.id))
          void heldBack.load()
          if (!response.ok) return writeFailureText(response, releaseFailureText(response))
          if (recipients === null) toast.error(MALFORMED)
          else toast.success(`已提交补发，接收人数 ${String(recipients)} 人`)
          return null
        },
      }),
  })
}
