/*
 * Drives `createForm` without any component, so the test decides when each save ends and with what
 * result. `open` builds a form whose `save` dependency only queues its resolver, and whose toasts
 * and `done` calls land in one `recorded` list, so their order can be compared. The tests settle a
 * queued save before awaiting it; awaited first, it would never finish.
 */
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { recordToasts } from '../../base/model_kit/testing'
import { failedForms } from './failed_forms'
import { createForm } from './form'
import type { FormDeps, Refusal } from './form'

interface Fields {
  title: string
  day: string | null
}
type SaveResult = string | Refusal<Fields> | null

/** Creates a form. `saveWith` saves it with the given result. */
function open(who?: () => unknown) {
  const { recorded, toast } = recordToasts()
  const pendingSaves: ((result: SaveResult) => void)[] = []
  const save: FormDeps<Fields>['save'] = () => new Promise((resolve) => pendingSaves.push(resolve))
  const done = () => void recorded.push('done')
  const form = createForm<Fields>({ title: '', day: '' }, { save, done, toast, who })
  const saveWith = async (result: SaveResult) => {
    // `form.save()` runs synchronously up to the `save` dependency, so its resolver is already
    // queued when the next line takes it.
    const saved = form.save()
    pendingSaves.shift()?.(result)
    await saved
  }
  return { ...form, recorded, pendingSaves, saveWith }
}

test("changing a refused field clears the field's error, but not the form's message", async () => {
  const { fields, state, refusalOf, saveWith } = open()
  await saveWith({ text: '请填写标题', fields: ['title'] })
  expect({ title: refusalOf('title'), day: refusalOf('day'), isOpen: state.open }).toEqual({
    title: '请填写标题',
    day: '',
    isOpen: true,
  })
  // The refusal was stored with the value '', so any other value hides the field's error, while
  // `state.problem` stays until the next save.
  fields.title = '补货'
  expect([refusalOf('title'), state.problem]).toEqual(['', '请填写标题'])
  await saveWith(null)
  expect(state).toMatchObject({ open: false, problem: '' })
})

test('a form is unsaved only while its fields differ from their initial values', () => {
  const { fields, isUnsaved } = open()
  // Null is serialized as '', so a cleared day equals the initial ''.
  fields.day = null
  expect(isUnsaved()).toBe(false)
  fields.title = '补'
  expect(isUnsaved()).toBe(true)
  fields.title = ''
  expect(isUnsaved()).toBe(false)
})

test('saving twice sends one request, and a closed form still reports its result', async () => {
  const { save, close, pendingSaves, saveWith, recorded } = open()
  const first = save()
  // Returns at once because the form is busy, leaving one resolver in the queue.
  await save()
  expect(pendingSaves).toHaveLength(1)
  close()
  pendingSaves.shift()?.('没保存成')
  await first
  await saveWith(null)
  // The second save first closes the toast of the first failure, then calls `done` although the
  // form is closed.
  expect(recorded).toEqual(['error: 没保存成', 'closed: 没保存成', 'done'])
})

test('a form that fails to save after it was closed can be reopened or discarded', async () => {
  const { state, fields, save, attach, close, key, pendingSaves, recorded } = open()
  const remove = attach('新建计划')
  async function failLater() {
    const saved = save()
    close()
    pendingSaves.shift()?.('没保存成')
    await saved
    return failedForms.get(key)
  }
  fields.title = '补货'
  const offer = await failLater()
  expect(offer).toMatchObject({ name: '新建计划 · 补货', problem: '没保存成' })
  expect(recorded).toEqual([])
  offer?.reopen()
  expect(state).toMatchObject({ open: true, problem: '没保存成' })
  expect([fields.title, failedForms.size]).toEqual(['补货', 0])

  ;(await failLater())?.discard()
  expect([state.open, failedForms.size]).toEqual([false, 0])

  // Without a component that renders the form, the error becomes a toast.
  await failLater()
  remove()
  // The function from `attach` waits a tick before it gives up on the form, so the toast appears
  // only after this.
  await nextTick()
  expect([recorded, failedForms.size]).toEqual([['error: 新建计划：没保存成'], 0])
})

test('an open form that fails to save also shows a toast while no screen renders it, until it is saved again', async () => {
  const { state, save, attach, pendingSaves, recorded } = open()
  const fail = async (leave?: () => void) => {
    const saved = save()
    leave?.()
    pendingSaves.shift()?.('没保存成')
    await saved
    expect(state).toMatchObject({ open: true, problem: '没保存成' })
    return recorded
  }
  const remove = attach('回报进展')
  expect(await fail()).toEqual([])
  // `remove` runs while the save is pending, so the failure finds the form open but no longer
  // rendered.
  expect(await fail(remove)).toEqual(['error: 回报进展：没保存成'])
  attach('回报进展')
  expect(await fail()).toEqual(['error: 回报进展：没保存成', 'closed: 回报进展：没保存成'])
})

test('after another person has signed in, a form reports neither success nor failure', async () => {
  let person = 'P1'
  const { save, close, attach, pendingSaves, recorded } = open(() => person)
  const saved = save()
  // The save began under P1, so its success is dropped before `done` is called.
  person = 'P2'
  pendingSaves.shift()?.(null)
  await saved

  const remove = attach('新建计划')
  const savedAgain = save()
  close()
  pendingSaves.shift()?.('没保存成')
  await savedAgain
  expect(failedForms.size).toBe(1)
  person = 'P3'
  remove()
  await nextTick()
  expect([recorded, failedForms.size]).toEqual([[], 0])
})
