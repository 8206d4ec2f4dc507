/** What the lists of single tasks have in common. */
import { shallowRef } from 'vue'
import { companyShortName } from '../../../../core/companies'
import { shanghaiDate } from '../../../../core/tools/days'
import { text } from '../../../../core/tools/shapes'
import { createLoad } from '../../../base/models/load'
import type { Reading } from '../../../base/models/load'
import type { Loaded } from '../../../base/models/loaded'
import type { ScreenMeans } from '../../../base/models/screen_means'
import { isReadOnly, tdRoleOf } from '../../../base/roles'
import { ownerText } from '../shared/task'
import type { TodoTask, TodoTaskPage } from '../shared/task'
import { daysSince } from '../shared/task_days'
import { taskViewParams } from '../shared/task_pages'
import { MISSING } from './list_words'

const WHOLE_GROUP = '全集团'

export interface TaskListMeans extends ScreenMeans {
  /** The name of the shop that the top bar has chosen; empty without one. */
  readonly shopName: () => string
}

type Query = Readonly<Record<string, string>>

/** `wanted` is what the list is asked for besides the company and shop in view. */
export function createTaskList(
  { person, view, now, shopName }: TaskListMeans,
  wanted: () => Query,
  read: (query: Query, reading: Reading) => Promise<Loaded<TodoTaskPage>>,
) {
  const day = () => shanghaiDate(0, now())
  const today = shallowRef(day())
  const list = createLoad({
    scope: () => ({ ...taskViewParams(view), ...wanted() }),
    ask(query, reading: Reading) {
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
    missing: () => (list.state.kind === 'loading' ? '…' : MISSING),
    /** The day of the last load, from which all days are counted. */
    today: () => today.value,
    daysText(time: unknown): string {
      const days = daysSince(time, today.value)
      return days === null ? MISSING : `${days} 天`
    },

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
export const searchedText = (task: TodoTask): string =>
  task.title + text(task.company_name) + ownerText(task)
