/** The screen's models, each on those before it. */
import type { ScreenMeans } from '../../../base/models/screen_means'
import { createReminderFeedback } from '../shared/reminder_feedback/reminder_feedback'
import { createSiteFeedback } from '../shared/site_feedback'
import type { SiteFeedbackDeps } from '../shared/site_feedback'
import type { TodoApi } from '../shared/todo_api'
import type { TodoWorkbenchApi } from '../shared/workbench_api'
import { createExporting } from './exporting'
import { createFigures } from './figures'
import { createHandling } from './handling'
import { createListChoice } from './list_choice'
import { createLists } from './lists_load'
import { createLookingBack } from './looking_back'
import { createReminders } from './reminders_load'
import { createRowChoice } from './row_choice'
import { createRows } from './rows_load'
import type { ThemeApi } from './theme/theme_api'

export interface MyListsDeps extends ScreenMeans {
  readonly themes: ThemeApi
  readonly todos: TodoApi
  readonly workbench: TodoWorkbenchApi
  readonly shopName: () => string
  readonly sendFeedback: SiteFeedbackDeps['send']
  readonly siteNote?: SiteFeedbackDeps['note']
  /** Something was handled: what is shown is out of date. */
  readonly changed: () => void
}

export function createMyLists(deps: MyListsDeps) {
  const { todos, workbench, person, sendFeedback, siteNote } = deps
  const lists = createLists(deps)
  const choice = createListChoice({ ...deps, lists })
  const rows = createRows({ ...deps, lists, choice })
  const rowChoice = createRowChoice({ ...deps, lists, choice, rows })
  const figures = createFigures({ ...deps, lists, choice, rows, rowChoice })
  const ownCompany = () => (choice.role === 'hq' ? null : person()?.company_id) ?? 'group'
  return Object.freeze({
    lists,
    choice,
    rows,
    rowChoice,
    figures,
    handling: createHandling({ ...deps, lists, choice, rowChoice }),
    exporting: createExporting({ ...deps, lists, choice, rows, rowChoice, figures }),
    lookingBack: createLookingBack({ ...deps, lists, choice }),
    reminders: createReminders(todos, lists),
    feedback: createReminderFeedback({
      ...deps,
      workbench,
      readOnly: () => choice.readOnly || choice.isPast,
    }),
    siteFeedback: createSiteFeedback({
      ...deps,
      send: sendFeedback,
      note: siteNote,
      company: () => choice.chosen?.companyId ?? ownCompany(),
    }),
  })
}
export type MyLists = ReturnType<typeof createMyLists>
