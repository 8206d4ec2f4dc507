/** Creates the models of the 我的清单 screen and connects them. */
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { createFieldNote } from '../opinions/field_note'
import type { FieldNoteDeps } from '../opinions/field_note'
import { createReminderFeedback } from '../shared/reminder_feedback/reminder_feedback'
import type { TodoApi } from '../shared/todo_api'
import type { TodoWorkbenchApi } from '../shared/workbench_api'
import { createExporting } from './exporting'
import { createFigures } from './figures'
import { createHandling } from './handling'
import { createListChoice } from './list_choice'
import { createListHistory } from './list_history'
import { createLists } from './lists_load'
import { createReminders } from './reminders_load'
import { createRowChoice } from './row_choice'
import { createRows } from './rows_load'
import type { ThemeApi } from './theme_lists/theme_api'

export interface MyListsDeps extends ScreenDeps {
  readonly themes: ThemeApi
  readonly todos: TodoApi
  readonly workbench: TodoWorkbenchApi
  readonly shopName: () => string
  readonly sendFieldNote: FieldNoteDeps['send']
  readonly noteDraft?: FieldNoteDeps['note']
  /** Called after a change to the service's data, so that the screens reload. */
  readonly changed: () => void
}

/**
 * The models are created in order of dependence: the lists, the choice among them, the rows of the
 * chosen lists, then the choice of rows and the figures. They are connected by functions instead
 * of values, because a value read here would stay as it was at creation, while a function reads
 * the current state at each call. Scope and tier have one home, `query`, which the other models
 * read through such functions.
 */
export function createMyLists(deps: MyListsDeps) {
  const { todos, workbench, person, sendFieldNote, noteDraft } = deps
  const lists = createLists(deps)
  const { inView, requestInView, query } = lists
  const { scope } = lists.lists
  const whose = () => query.scope
  const choice = createListChoice({ ...deps, lists: () => lists.lists.state.data, scope, whose })

  const chosen = () => choice.chosen
  const targets = () => choice.targets
  const latest = () => choice.latest
  const isCompact = () => choice.response?.compactView ?? false
  const rows = createRows({
    ...deps,
    requestInView,
    // Identifies what the loaded rows belong to: the scope of the lists, whether a response with
    // lists has arrived, and the picked list, whose id is undefined if none is picked. The row
    // choice gets its scope from the rows, so both change together.
    scope: () => [scope(), choice.response !== null, choice.state.picked?.list.id],
    targets,
    chosen,
    isCompact,
  })
  const rowChoice = createRowChoice({
    ...deps,
    // Before the first successful load this is an empty list, so the row choice never has to
    // handle null.
    rows: () => rows.state.data?.entries ?? [],
    scope: rows.scope,
    isCompact,
    choices: () => choice.state.choices,
    // The ticks are stored with the list choice, because a newer list may replace the chosen one
    // only while no row is ticked.
    ticked: () => choice.state.ticked,
    setTicked: (ids) => void (choice.state.ticked = ids),
    tier: () => query.tier,
    setTier(tier) {
      // The tier must be set before the two loads start, so that their requests can use the new
      // one. Neither load is awaited, and the caller continues at once.
      query.tier = tier
      void lists.lists.load()
      void rows.load()
    },
  })

  const filtered = () => rowChoice.filtered
  const figures = createFigures({
    ...deps,
    isHeadOffice: () => choice.role === 'hq',
    chosen,
    targets,
    latest,
    behind: () => choice.behind,
    tiersOf: (list) => choice.response?.tierCounts.get(list),
    rows: () => rows.state.data,
    filtered,
  })
  // Company to use when no list is chosen. Head office gets `group`; other users get their own
  // company, or `group` if no person or company is known.
  const ownCompany = () => (choice.role === 'hq' ? null : person()?.company_id) ?? 'group'
  return Object.freeze({
    lists,
    choice,
    rows,
    rowChoice,
    figures,
    handling: createHandling({
      ...deps,
      inView,
      chosen,
      entries: () => rowChoice.entries,
      selected: () => rowChoice.selected,
      untick: rowChoice.untick,
    }),
    exporting: createExporting({
      ...deps,
      inView,
      chosen,
      filtered,
      // While the lists have no data, missing rows say nothing about the rows themselves, so the
      // export explains itself with the state of the lists. After that, the state of the rows
      // counts.
      source: () => (lists.lists.state.data === null ? lists.lists : rows).state,
      day: () => figures.day,
      missingNotice: () => figures.exportNotice,
    }),
    history: createListHistory({ ...deps, inView, chosen, latest, choose: choice.choose }),
    reminders: createReminders({ todos, scope, whose }),
    feedback: createReminderFeedback({
      ...deps,
      workbench,
      readOnly: () => choice.readOnly || choice.isPast,
    }),
    fieldNote: createFieldNote({
      ...deps,
      send: sendFieldNote,
      note: noteDraft,
      // The company of the chosen list comes first, for head office too: with no list chosen, head
      // office sends its note for `group`.
      company: () => choice.chosen?.companyId ?? ownCompany(),
    }),
  })
}
export type MyLists = ReturnType<typeof createMyLists>
