/** What the lists of single tasks have in common. */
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
  /** The name of the shop that the top bar has chosen; empty without one. */
  readonly shopName: () => string
}

type Query = Readonly<Record<string, string>>

/** `wanted` is what the list is asked for besides the company and shop in view. */
export function createTaskList(
  { person, view, now, shopName, ...deps }: TaskListDeps,
  wanted: () => Query,
  read: (query: Query, reading: LoadContext) => Promise<LoadResult<TaskPage>>,
) {
  const day = () => shanghaiDate(0, now())
  const today = shallowRef(day())
  const list = createLoad({
    scope: () => ({ ...taskViewParams(view), ...wanted() }),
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
    /** Whom managers see the tasks of. */
    everybody: role === 'hq' ? WHOLE_GROUP : '本公司',
    /** Stands for a count that isn't there, or not yet. */
    missing: (word = MISSING) => (list.state.kind === 'loading' ? '…' : word),
    /** The day of the last load, from which all days are counted. */
    today: () => today.value,
    daysText(time: unknown): string {
      const days = daysSince(time, today.value)
      return days === null ? MISSING : `${days} 天`
    },
    /** Saves the rows in sight, once all are there. */
    saveRows: (sheet: RowSheet<Task>) =>
      saveRows(deps, {
        lacks: list.state.text,
        done: exportedText,
        ...sheet,
        none:
          list.state.kind === 'loading'
            ? '清单还没取完，请稍后再导出'
            : (sheet.none ?? NOTHING_TO_EXPORT),
      }),

    /**
     * Whose tasks these are: 全集团, 本公司, 我经手的. What another screen has chosen in the top bar
     * narrows them too, and here no switch shows it: so the words do.
     */
    place(whole: string): string {
      const company = view.company && companyShortName(view.company)
      const places = whole === WHOLE_GROUP && company ? [company] : [whole, company]
      return [...places, shopName()].filter(Boolean).join(' · ')
    },
  })
}

/** What a search looks through; each list adds to it what its rows show besides. */
export const searchedText = (task: Task): string => task.title + task.companyName + ownerText(task)
