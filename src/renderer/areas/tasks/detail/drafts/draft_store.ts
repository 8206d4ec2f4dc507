import { registerUnsentText } from '../../../../base/leave_guards'
import { screenDeps } from '../../../../base/model_kit/screen_deps'
import { registerReset } from '../../../../base/resets'
import { dataChanged } from '../../../../base/store'
import { postFieldNote } from '../../../dashboard_data/shared/field_note_api'
import { todoApi } from '../../shared/todo_api'
import { todoWorkbenchApi } from '../../shared/workbench_api'
import { createDraftStore } from './task_drafts'

/** The current user's drafts for all tasks. */
export const draftStore = createDraftStore({
  ...screenDeps,
  todos: todoApi,
  workbench: todoWorkbenchApi,
  send: postFieldNote,
  /** Reloads all screens, as any of them can show the changed task. */
  done: dataChanged,
})
registerReset(draftStore.clear)
registerUnsentText('任务里写了一半的回报和反馈', draftStore.hasUnsentText)
