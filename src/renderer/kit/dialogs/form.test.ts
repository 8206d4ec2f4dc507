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
type Answer = string | Refusal<Fields> | null

/** Creates a form. `answer` saves it with the given result; `waiting` has the pending saves. */
function open(who?: () => unknown) {
  const { recorded, toast } = recordToasts()
  const waiting: ((answer: Answer) => void)[] = []
  const save: FormDeps<Fields>['save'] = () => new Promise((answer) => waiting.push(answer))
  const done = () => void recorded.push('done')
  const form = createForm<Fields>({ title: '', day: '' }, { save, done, toast, who })
  const answer = async (text: Answer) => {
    const saved = form.save()
    waiting.shift()?.(text)
    await saved
  }
  return { ...form, recorded, waiting, answer }
}

test("changing a refused field clears the field's error, but not the form's message", async () => {
  const { fields, state, refusalOf, answer } = open()
  await answer({ text: '请填写标题', fields: ['title'] })
  expect([refusalOf('title'), refusalOf('day'), state.open]).toEqual(['请填写标题', '', true])
  fields.title = '补货'
  expect([refusalOf('title'), state.problem]).toEqual(['', '请填写标题'])
  await answer(null)
  expect(state).toMatchObject({ open: false, problem: '' })
})

test('a form is unsaved only while its fields differ from their initial values', () => {
  const { fields, isUnsaved } = open()
  fields.day = null
  expect(isUnsaved()).toBe(false)
  fields.title = '补'
  expect(isUnsaved()).toBe(true)
  fields.title = ''
  expect(isUnsaved()).toBe(false)
})

test('saving twice sends one request, and a closed form still reports its result', async () => {
  const { save, close, waiting, answer, recorded } = open()
  const first = save()
  await save()
  expect(waiting).toHaveLength(1)
  close()
  waiting.shift()?.('没保存成')
  await first
  await answer(null)
  expect(recorded).toEqual(['error: 没保存成', 'done'])
})

test('a closed form that fails to save is offered until it is reopened or discarded', async () => {
  const { state, fields, save, draw, close, key, waiting, recorded } = open()
  const onGone = draw('新建计划')
  async function failLater() {
    const saved = save()
    close()
    waiting.shift()?.('没保存成')
    await saved
    return failedForms.get(key)
  }
  fields.title = '补货'
  const offer = await failLater()
  expect(offer).toMatchObject({ name: '新建计划', problem: '没保存成' })
  expect(recorded).toEqual([])
  offer?.reopen()
  expect(state).toMatchObject({ open: true, problem: '没保存成' })
  expect([fields.title, failedForms.size]).toEqual(['补货', 0])

  ;(await failLater())?.discard()
  expect([state.open, failedForms.size]).toEqual([false, 0])

  // Without a component that renders the form, the error becomes a toast.
  await failLater()
  onGone()
  await nextTick()
  expect([recorded, failedForms.size]).toEqual([['error: 新建计划：没保存成'], 0])
})

test('an open form that fails to save also shows a toast while no screen renders it', async () => {
  const { state, save, draw, waiting, recorded } = open()
  const fail = async (leave?: () => void) => {
    const saved = save()
    leave?.()
    waiting.shift()?.('没保存成')
    await saved
    return [state.open, state.problem, recorded.length]
  }
  const onGone = draw('回报进展')
  expect(await fail()).toEqual([true, '没保存成', 0])
  expect(await fail(onGone)).toEqual([true, '没保存成', 1])
  expect(recorded).toEqual(['error: 回报进展：没保存成'])
  draw('回报进展')
  expect(await fail()).toEqual([true, '没保存成', 1])
})

test('after another person has signed in, a form reports neither success nor failure', async () => {
  let person = 'P1'
  const { save, close, draw, waiting, recorded } = open(() => person)
  const saved = save()
  person = 'P2'
  waiting.shift()?.(null)
  await saved

  const onGone = draw('新建计划')
  const savedAgain = save()
  close()
  waiting.shift()?.('没保存成')
  await savedAgain
  expect(failedForms.size).toBe(1)
  person = 'P3'
  onGone()
  await nextTick()
  expect([recorded, failedForms.size]).toEqual([[], 0])
})
