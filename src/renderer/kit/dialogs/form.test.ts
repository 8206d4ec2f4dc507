import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { recordToasts } from '../../base/model_kit/testing'
import { createForm } from './form'
import type { FormDeps, Refusal } from './form'

interface Fields {
  title: string
  day: string | null
}
type Answer = string | Refusal<Fields> | null

/** A form whose saves are answered by hand, one after the other. */
function open(who?: () => unknown) {
  const { noted, toast } = recordToasts()
  const waiting: ((answer: Answer) => void)[] = []
  const save: FormDeps<Fields>['save'] = () => new Promise((answer) => waiting.push(answer))
  const done = () => void noted.push('done')
  const form = createForm<Fields>({ title: '', day: '' }, { save, done, toast, who })
  const answer = async (text: Answer) => {
    const saved = form.save()
    waiting.shift()?.(text)
    await saved
  }
  return { ...form, noted, waiting, answer }
}

test('a refused field keeps its red edge until it is changed, the text stays', async () => {
  const { fields, state, refusalOf, answer } = open()
  await answer({ text: '请填写标题', fields: ['title'] })
  expect([refusalOf('title'), refusalOf('day'), state.open]).toEqual(['请填写标题', '', true])
  fields.title = '补货'
  expect([refusalOf('title'), state.problem]).toEqual(['', '请填写标题'])
  await answer(null)
  expect(state).toMatchObject({ open: false, problem: '' })
})

test('a form is unsaved while something stands in it that was not there at first', () => {
  const { fields, isUnsaved } = open()
  fields.day = null
  expect(isUnsaved()).toBe(false)
  fields.title = '补'
  expect(isUnsaved()).toBe(true)
  fields.title = ''
  expect(isUnsaved()).toBe(false)
})

test('one save at a time; who left it is told all the same', async () => {
  const { save, close, waiting, answer, noted } = open()
  const first = save()
  await save()
  expect(waiting).toHaveLength(1)
  close()
  waiting.shift()?.('没保存成')
  await first
  await answer(null)
  expect(noted).toEqual(['error: 没保存成', 'done'])
})

test('a form that was left comes back with its reason, as long as it is drawn', async () => {
  const { state, fields, save, draw, close, openAgain, waiting, noted } = open()
  const onGone = draw('新建计划')
  const failLater = async () => {
    const saved = save()
    close()
    waiting.shift()?.('没保存成')
    await saved
  }
  fields.title = '补货'
  await failLater()
  expect([state.returns, noted]).toEqual([true, []])
  openAgain()
  expect(state).toMatchObject({ open: true, returns: false, problem: '没保存成' })

  await failLater()
  onGone()
  await nextTick()
  expect(noted).toEqual(['error: 新建计划：没保存成'])
})

test('a form that waits open on a screen that was left says there and elsewhere why it failed', async () => {
  const { state, save, draw, waiting, noted } = open()
  const fail = async (leave?: () => void) => {
    const saved = save()
    leave?.()
    waiting.shift()?.('没保存成')
    await saved
    return [state.open, state.problem, noted.length]
  }
  const onGone = draw('回报进展')
  expect(await fail()).toEqual([true, '没保存成', 0])
  expect(await fail(onGone)).toEqual([true, '没保存成', 1])
  expect(noted).toEqual(['error: 回报进展：没保存成'])
  draw('回报进展')
  expect(await fail()).toEqual([true, '没保存成', 1])
})

test('the next person hears nothing of it', async () => {
  let person = 'P1'
  const { save, close, draw, state, waiting, noted } = open(() => person)
  const saved = save()
  person = 'P2'
  waiting.shift()?.(null)
  await saved

  const onGone = draw('新建计划')
  const savedAgain = save()
  close()
  waiting.shift()?.('没保存成')
  await savedAgain
  expect(state.returns).toBe(true)
  person = 'P3'
  onGone()
  await nextTick()
  expect(noted).toEqual([])
})
