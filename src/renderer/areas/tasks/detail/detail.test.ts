// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import type { ShallowRef } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { useOpened } from '../../../base/model_kit/opened'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { store } from '../../../base/store'
import type { TodoApi } from '../shared/todo_api'
import { createDraftStore } from './drafts/task_drafts'
import { createOpenedTask } from './opened/opened_task'
import type { OpenedTask } from './opened/opened_task'
import { createTaskChoice, taskOptions } from './opened/task_choice'

const raw = (id: number, more: object = {}) => ({
  id,
  title: `任务 ${id}`,
  detail: '',
  status: 'in_progress',
  actions: [],
  company_id: 'SH03',
  ...more,
})

/**
 * Holds the models that `show` created last. The tests share this variable, so it is stopped after
 * each one; otherwise the watchers of one page could still react when a later test changes
 * `store.pollTick`.
 */
let scope = effectScope()
afterEach(() => scope.stop())

/**
 * Sets up what outlasts the models of the page: `focus`, the service's answers and the draft store
 * are made once here, while `show` can run again. A test changes `service` or `focus` and compares
 * `sent` with the requests it expects.
 */
function openPage(role = 'operator') {
  const { deps: screenDeps, view, recorded } = createTestDeps(personOf(role))
  const focus = reactive({ id: null as number | null, consumedId: null as number | null })
  const service = {
    tasks: [raw(1), raw(2), raw(3)] as readonly ReturnType<typeof raw>[],
    fails: false,
    /**
     * The field notes (现场反馈) that are being sent. Call an entry with null to accept its note, or
     * with an error message to refuse it.
     */
    pendingNotes: [] as ((failure: string | null) => void)[],
  }
  const sent: unknown[] = []
  // Records a request when it is made, not when it is answered, so `sent` gives the order in which
  // requests began. `service.fails` is read at the same moment.
  const respond = (name: string, makeResponse: () => ApiResult) => {
    sent.push(name)
    return Promise.resolve(service.fails ? errorResponse(500) : makeResponse())
  }
  const todos: Partial<TodoApi> = {
    list: () => respond('list', () => okResponse({ items: service.tasks })),
    get: (id) =>
      respond(`get ${id}`, () => okResponse(service.tasks.find((task) => task.id === id))),
    opened: (id) => respond(`opened ${id}`, okResponse),
    // These two bypass `respond`, so they don't appear in `sent`, whose exact order a test
    // compares.
    evidence: () => Promise.resolve(errorResponse(404)),
    recheck: () => Promise.resolve(errorResponse(404)),
    ruleForms: () => Promise.resolve(okResponse({})),
  }
  const draftStore = createDraftStore({
    ...screenDeps,
    todos: todos as TodoApi,
    workbench: { feedback: () => Promise.resolve(okResponse()) },
    send: (text) => {
      // The promise stays open until a test calls the stored `resolve`, so the test can open
      // another task in between.
      sent.push(text)
      return new Promise((resolve) => void service.pendingNotes.push(resolve))
    },
    done: () => undefined,
  })
  /**
   * Creates the models of the screen. A second call first disposes of the old ones, like leaving
   * the screen and coming back.
   */
  function show() {
    // The old scope has to end before new models exist: disposing of an opened task calls
    // `draftStore.leave`, which could otherwise delete empty drafts that the new model already
    // holds. A stopped scope can't run anything again, hence the new one.
    scope.stop()
    scope = effectScope()
    return scope.run(() => {
      const choice = createTaskChoice({ ...screenDeps, todos: todos as TodoApi, focus })
      const deps = {
        ...screenDeps,
        todos: todos as TodoApi,
        scope: () => choice.state.scope,
        linkHosts: () => [],
        draftStore,
      }
      const opened = useOpened(
        () => choice.state.opening,
        () => (focus.id === null ? null : createOpenedTask(focus.id, deps)),
      )
      return { choice, opened }
    }) as { choice: ReturnType<typeof createTaskChoice>; opened: ShallowRef<OpenedTask | null> }
  }
  return { focus, service, sent, view, recorded, show }
}

/**
 * A response passes through several promises and then through watchers that can start more
 * requests, so one tick isn't enough. A longer chain in the models may need more turns.
 */
const settle = async () => {
  for (let at = 0; at < 12; at += 1) await nextTick()
}

test('a task opened by another screen loads before the list, stays open, and reloads if opened again', async () => {
  const { focus, sent, show } = openPage()
  focus.id = 3
  const { choice, opened } = show()
  await choice.candidates.load()
  await settle()
  expect([opened.value?.id, sent]).toEqual([3, ['get 3', 'list', 'opened 3']])

  // The id stays 3, but clearing `consumedId` makes the two differ, so the watcher in
  // `createTaskChoice` counts another opening.
  Object.assign(focus, { id: 3, consumedId: null })
  await settle()
  expect(sent.slice(3)).toEqual(['get 3', 'opened 3'])
})

test('if no task is chosen, the first of the list opens, also after a change of company', async () => {
  const { service, show, view } = openPage('hq')
  const { choice, opened } = show()
  await choice.candidates.load()
  await settle()
  expect(opened.value?.id).toBe(1)
  service.tasks = [raw(9)]
  // The company is part of the scope of the candidates. Its change resets the choice to null, so
  // nothing is open until the new list has loaded.
  view.company = 'SH01'
  await settle()
  expect(opened.value).toBeNull()
  await choice.candidates.load()
  await settle()
  expect(opened.value?.id).toBe(9)
})

test('drafts survive reloads, failed loads, opening another task and leaving the screen', async () => {
  const { focus, sent, service, show } = openPage()
  focus.id = 1
  const first = show()
  await settle()
  const drafts = first.opened.value?.drafts
  const task = first.opened.value?.task.state.data
  if (!drafts || !task) throw new Error('no task was opened')
  drafts.fieldNote.write('供应商说推迟 5 天')
  drafts.actions.open('report', task)
  const form = drafts.actions.state.action?.form
  if (form) form.fields.note = '写了十分钟'

  store.pollTick += 1
  service.fails = true
  store.pollTick += 1
  await settle()
  service.fails = false
  // Closes task 1. Its drafts aren't empty, so `leave` keeps them.
  first.choice.choose(2)
  await settle()
  expect(first.opened.value?.drafts.fieldNote.state.text).toBe('')
  const second = show()
  await settle()
  expect(second.opened.value?.id).toBe(2)
  second.choice.choose(1)
  await settle()
  const back = second.opened.value?.drafts
  expect(back?.fieldNote.state.text).toBe('供应商说推迟 5 天')
  expect(back?.actions.state.action?.form).toMatchObject({
    state: { open: true },
    fields: { note: '写了十分钟' },
  })
  // Once for the first opening and once for the return to task 1; the reloads in between must not
  // add another.
  expect(sent.filter((name) => name === 'opened 1')).toHaveLength(2)
})

test("a field note is sent with the task's title, and a late response leaves another task's note unchanged", async () => {
  const { focus, recorded, sent, service, show } = openPage()
  focus.id = 1
  const { choice, opened } = show()
  await settle()
  const fieldNote = opened.value?.drafts.fieldNote
  // The prefix has 9 characters, which leaves 491 for the note.
  expect(fieldNote?.maxLength()).toBe(500 - '关于「任务 1」：'.length)
  fieldNote?.write(' 换规格 ')
  // Not awaited, as the note is answered only after task 2 has been opened.
  void fieldNote?.submit()
  choice.choose(2)
  await settle()
  const other = opened.value?.drafts.fieldNote
  other?.write('另一件')
  service.pendingNotes[0]?.(null)
  await settle()
  expect(sent).toContain('关于「任务 1」：换规格')
  expect(other?.state).toMatchObject({ text: '另一件', busy: false, notice: '' })
  expect(recorded).toEqual(['success: 现场反馈已提交'])
})

test('the task select offers any typed task number, and the open task while nothing is typed', () => {
  const tasks = Array.from({ length: 300 }, (_, at) => raw(at + 1)) as never[]
  const ids = (typed: string, current = null) =>
    taskOptions(tasks, current, typed).map(({ value }) => value)
  expect(ids('T-4711')).toEqual([4711])
  expect(ids('任务 30')).toEqual([30, 300])
  // The task with exactly this number comes first, followed by the others whose label contains 30,
  // in list order.
  expect(ids('30').slice(0, 3)).toEqual([30, 130, 230])
  // Task 29 itself and the ten from 290 to 299.
  expect(ids('t-29')).toHaveLength(11)
  expect(ids('', raw(999) as never).slice(0, 2)).toEqual([999, 1])
  // Task 251 is in the list but beyond the first 100 matches, so it is put in front.
  expect(ids('', tasks[250]).slice(0, 2)).toEqual([251, 1])
})
