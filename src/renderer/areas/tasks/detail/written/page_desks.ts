/*
 * Creates the desks shared by everything that imports this module, and registers them to be
 * emptied on a reset and asked for unsent words on leaving.
 */
import { registerWords } from '../../../../base/leaving'
import { screenMeans } from '../../../../base/models/screen_means'
import { registerReset } from '../../../../base/resets'
import { dataChanged } from '../../../../base/store'
import { postFieldNote } from '../../../figures/shared/field_note_api'
import { todoApi } from '../../shared/todo_api'
import { todoWorkbenchApi } from '../../shared/workbench_api'
import { createDesks } from './desks'

/** What the person of this page has begun. */
export const desks = createDesks({
  ...screenMeans,
  todos: todoApi,
  workbench: todoWorkbenchApi,
  send: postFieldNote,
  /** What was done counts everywhere. */
  done: dataChanged,
})
// Both functions close over the map, so they work without their object.
registerReset(desks.clear)
registerWords('任务里写了一半的回报和反馈', desks.hasWords)
