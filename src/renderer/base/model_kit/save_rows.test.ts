/*
 * Runs `saveRows` against recorded toasts and files, with one base sheet that each case overrides
 * in part. Just one of the three outcomes, a list with rows, may produce a file.
 */
import { expect, test } from 'vitest'
import { saveRows } from './save_rows'
import type { RowSheet } from './save_rows'
import { createTestDeps } from './testing'

interface Task {
  id: number
  title: string
}
const TASKS: RowSheet<Task> = {
  name: '单件任务',
  rows: [{ id: 7, title: '补货' }],
  columns: [
    ['任务号', ({ id }) => `T-${id}`],
    ['要做的事', ({ title }) => title],
  ],
  emptyText: '现在没有可导出的单',
  done: (count) => `已导出 ${count} 件`,
}

test.each([
  ['a list', 'success: 已导出 1 件', 1, {}],
  ['an empty list', 'info: 现在没有可导出的单', 0, { rows: [] }],
  ['a list that failed to load', 'error: 没有权限查看', 0, { failureText: '没有权限查看' }],
])('exporting %s shows the toast "%s" and saves %i file(s)', (_, message, files, more) => {
  // The success toast comes from the fake `saveCsv`, which shows the `done` text it is given.
  const { deps, recorded, saved } = createTestDeps()
  saveRows(deps, { ...TASKS, ...more })
  expect(recorded).toEqual([message])
  const sheet = ['单件任务.csv', ['任务号', '要做的事'], ['T-7', '补货']]
  expect(saved).toEqual([sheet].slice(0, files))
})
