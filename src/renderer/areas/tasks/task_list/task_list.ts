/** Base model of the task lists (单件任务, 我派出的, 已结束): loading, export and scope text. */
import { shallowRef } from 'vue'
import { companyShortName } from '../../../../core/companies'
import { daysSince, shanghaiDate } from '../../../../core/tools/days'
import { createLoad } from '../../../base/model_kit/load'
import type { LoadContext } from '../../../base/model_kit/load'
import type { LoadResult } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { RowSheet } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { isReadOnly, tdRoleOf } from '../../../base/roles'
import { ownerText } from '../shared/task'
import type { Task, TaskPage } from '../shared/task'
import { taskViewParams } from '../shared/task_pages'
import { exportedText, MISSING, NOTHING_TO_EXPORT } from './list_texts'

const WHOLE_GROUP = '全集团'

export interface TaskListDeps extends ScreenDeps {
  /** Name of the shop chosen in the top bar; empty if none is chosen. */
  readonly shopName: () => string
}

type Query = Readonly<Record<string, string>>

/** `extraQuery` returns query parameters that are sent in addition to the company and shop. */
export function createTaskList(
  { person, view, now, shopName, ...deps }: TaskListDeps,
  extraQuery: () => Query,
  read: (query: Query, reading: LoadContext) => Promise<LoadResult<TaskPage>>,
) {
  const day = () => shanghaiDate(0, now())
  const today = shallowRef(day())
  const list = createLoad({
    scope: () => ({ ...taskViewParams(view), ...extraQuery() }),
    ask(query, reading: LoadContext) {
      today.value = day()
      return read(query, reading)
    },
  })
  const role = tdRoleOf(person())

  return Object.freeze({
    list,
    role,
    isManager: role === 'hq' || role === 'boss',
    readOnly: isReadOnly(person()),
    /** The widest scope that a manager can choose. */
    widestScope: role === 'hq' ? WHOLE_GROUP : '本公司',
    /** Shown in place of a missing count: "…" while loading, otherwise `word`. */
    missing: (word = MISSING) => (list.state.kind === 'loading' ? '…' : word),
    /** The date of the last load. Waiting times are counted up to this day. */
    today: () => today.value,
    daysText(time: unknown): string {
      const days = daysSince(time, today.value)
      return days === null ? MISSING : `${days} 天`
    },
    /**
     * Exports the rows in `sheet`. Shows a message instead if the list is loading for the first time
     * or its last load has failed.
     */
    saveRows: (sheet: RowSheet<Task>) =>
      saveRows(deps, {
        failureText: list.state.text,
        done: exportedText,
        ...sheet,
        emptyText:
          list.state.kind === 'loading'
            ? '清单还没取完，请稍后再导出'
            : (sheet.emptyText ?? NOTHING_TO_EXPORT),
      }),

    /**
     * Adds the chosen company and shop to a scope such as 本公司. Both filter the task lists, but the
     * top bar hides its company and shop filters on these screens.
     */
    scopeText(scope: string): string {
      const company = view.company && companyShortName(view.company)
      const places = scope === WHOLE_GROUP && company ? [company] : [scope, company]
      return [...places, shopName()].filter(Boolean).join(' · ')
    },
  })
}

/** The text that a keyword search looks through. Each list adds further fields. */
export const searchedText = (task: Task): string => task.title + task.companyName + ownerText(task)
