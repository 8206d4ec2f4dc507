/** The user's recurring tasks, and this week's plan items that were created from them. */
import { computed, reactive, shallowReactive, shallowRef } from 'vue'
import { shanghaiDate, shanghaiNow, weekOf } from '../../../../core/tools/days'
import { createLoad, emptyReason } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { deleteFailureText } from '../../../base/requests/delete_failure'
import { appFailureText } from '../../../base/requests/status_text'
import { writeFailureText } from '../../../base/requests/write_failure'
import { isReadOnly } from '../../../base/roles'
import { samePerson } from '../../../base/same_person'
import type { Question } from '../../../kit/dialogs/confirm'
import type { PlanApi } from '../shared/plan_api'
import { byDay, planTasksOf } from '../shared/plan_task'
import { groupRules, isActive, nextText, ruleRow, rulesOf } from './recurring_rules'
import type { Group, Rule, RuleRow } from './recurring_rules'

export const NO_DESCRIPTION = '没有补充说明'
/**
 * Takes a whole rule so that it can serve as a column of the export as it stands.
 */
export const statusText = (rule: Rule) => (isActive(rule) ? '生效中' : '已暂停')

export interface RecurringDeps extends ScreenDeps {
  readonly plans: Pick<PlanApi, 'recurring' | 'updateRecurring' | 'deleteRecurring' | 'tasks'>
  /**
   * Resolves once the question has been dealt with; the deletion itself happens in the question's
   * `run`.
   */
  readonly ask: (question: Question) => Promise<boolean>
}

/**
 * Keeps two separate loads, the rules and this week's items, which the caller starts in either
 * order. The table, counts and summary are computed from them, so a change to the loaded rules
 * reaches all of these without further calls.
 */
export function createRecurring(deps: RecurringDeps) {
  const { plans, person, now, toast, who, ask } = deps
  // The chosen group filters `rows` only; `all`, `active` and the summary ignore it.
  const state = shallowReactive({ group: 'all' as Group })
  const readOnly = computed(() => isReadOnly(person()))
  /** Today's date when `week` was last loaded, to show dates as 今天 or 明天. */
  const day = shallowRef(shanghaiDate(0, now()))

  const rules = createLoad({ ask: async () => readResponse(await plans.recurring(), rulesOf) })
  const week = createLoad({
    // The week is worked out afresh from the clock, so a load after midnight on Sunday asks for
    // the new week.
    scope: () => weekOf(shanghaiDate(0, now())),
    async ask(days) {
      // Set before the request is sent, so `day` moves on even if the request then fails.
      day.value = shanghaiDate(0, now())
      // Items that the user planned by hand have no `recurring_id` and are dropped here, so the
      // length of the list is the number of generated instances.
      return readResponse(await plans.tasks(days), (response) =>
        planTasksOf(response)
          .filter(({ recurring_id }) => recurring_id !== null)
          .sort(byDay),
      )
    },
  })

  const all = computed(() => {
    // Read once per pass, so that the next runs of all rows are reckoned from the same moment.
    const moment = shanghaiNow(now())
    return (rules.state.data ?? []).map((rule) => ruleRow(rule, moment))
  })
  const rows = computed(() => groupRules(state.group, all.value))

  async function toggle(rule: Rule) {
    if (readOnly.value) return
    // Created before the request and called after it, so that an answer arriving after a change of
    // person neither alters the list nor shows a toast.
    const isSame = samePerson(who)
    // Any status other than `active` is switched to `active`, which includes values such as
    // `stopped`.
    const status = isActive(rule) ? 'paused' : 'active'
    const response = await plans.updateRecurring(rule.id, { status })
    if (!isSame()) return
    if (!response.ok)
      return toast.error(
        writeFailureText(response, `状态没改成（${appFailureText(response)}）`, rule.title),
      )
    // Replaces the rule by a copy with the new status instead of loading the list again. This
    // happens only after the service has agreed, so a refusal needs no undoing.
    rules.change((items) => items.map((each) => (each.id === rule.id ? { ...each, status } : each)))
    toast.success(
      status === 'active'
        ? '已启用，明天起按规则生成新实例'
        : '已暂停，明天及以后还没办的实例已一起删掉',
    )
  }

  const remove = ({ id, title }: Rule) =>
    ask({
      title: '删除重复任务',
      text: `确定删除「${title}」？明天及以后还没办的实例一起删掉，今天及以前的不动。`,
      yes: '确定删除',
      danger: true,
      // Gives the text of a failure, or null if there is nothing to report.
      async run() {
        const isSame = samePerson(who)
        // The last callback finds out whether the rule still exists. It reloads the list and
        // answers true if the reload doesn't succeed or the id is still listed, so an unclear
        // outcome doesn't pass for a deletion.
        const failure = await deleteFailureText(
          await plans.deleteRecurring(id),
          (why) => `删除没成功（${appFailureText(why)}）`,
          async () => !(await rules.load()) || all.value.some((rule) => rule.id === id),
        )
        // For a different person the result is null as well, but without a toast or a change to
        // the list.
        if (!isSame()) return null
        if (failure) return failure
        // Has no effect if the reload above has already dropped the rule.
        rules.change((items) => items.filter((each) => each.id !== id))
        toast.success('已删除，明天及以后还没办的实例一起删掉')
        return null
      },
    })

  const active = computed(() => all.value.filter(isActive).length)

  /** The sentence above the table; empty if the recurring tasks failed to load. */
  const summary = computed(() => {
    // Without rules there is nothing to count, so the sentence either says that they are loading
    // or is empty.
    if (rules.state.data === null) return rules.state.kind === 'loading' ? '正在取重复任务。' : ''
    // The week's items may still be loading or have failed while the rules are there, so this part
    // has its own three wordings.
    const made = week.state.data
      ? `本周已生成 ${week.state.data.length} 个实例`
      : week.state.kind === 'failed'
        ? '本周实例暂时没取到'
        : '正在取本周实例'
    const first = all.value.find(isActive)
    // Whatever isn't active counts as paused: with five rules and four active ones, the sentence
    // says 1. The closing clause is left out if no rule is active.
    return `共 ${all.value.length} 条重复任务：生效中 ${active.value} 条、已暂停 ${all.value.length - active.value} 条；${made}${first ? `，最近一条是「${first.title}」` : ''}。`
  })

  // `reactive` unwraps the computed values, so callers read `model.rows` without `.value`. Read
  // them through the model, as destructuring would freeze their current values.
  return reactive({
    rules,
    week,
    state,
    day,
    all,
    active,
    rows,
    readOnly,
    summary,
    toggle,
    remove,
    /** The rule of a plan item in words; null until the rules have loaded. */
    ruleOfItem({ recurring_id }: { readonly recurring_id: number | null }) {
      if (rules.state.data === null) return null
      // The rules are loaded at this point, so an id that isn't found means that its rule is gone.
      return all.value.find(({ id }) => id === recurring_id)?.cycle ?? '规则已删除'
    },
    // Exports `rows`, that is, only the group now chosen.
    exportRows: () =>
      saveRows<RuleRow>(deps, {
        name: `重复任务_${shanghaiDate(0, now())}`,
        rows: rows.value,
        columns: [
          ['重复任务', ({ title }) => title],
          ['说明', ({ description }) => description || NO_DESCRIPTION],
          ['重复规则', ({ cycle }) => cycle],
          ['下次执行', ({ next }) => nextText(next)],
          ['状态', statusText],
        ],
        failureText: rules.state.text,
        emptyText: emptyReason(rules.state, '这个周期下还没有可导出的重复任务'),
        done: (count) => `已导出 ${count} 条重复任务`,
      }),
  })
}
