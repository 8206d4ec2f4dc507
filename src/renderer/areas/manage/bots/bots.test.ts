import { expect, test } from 'vitest'
import { notedMeans, personOf } from '../../../base/models/testing'
import type { Question } from '../../../kit/dialogs/confirm'
import { answer, manageAnswers, personWire } from '../shared/testing'
import { createBots } from './bots_model'

const NO_BOT = { configured: false, enabled: false, bound: false }

async function openBots(
  bot: object = NO_BOT,
  binding: object = { bound: false },
  me = personOf('hq'),
) {
  const { means, noted } = notedMeans(me)
  const sent: unknown[][] = []
  const questions: Question[] = []
  const note =
    (what: string, data: unknown = null) =>
    (...fields: unknown[]) => {
      sent.push([what, ...fields])
      return Promise.resolve(answer(data))
    }
  const model = createBots({
    ...means,
    manage: manageAnswers({
      people: [personWire({ id: 1, person_no: 'P1' }), personWire({ id: 2 })],
    }),
    qq: {
      mine: () => Promise.resolve(answer(bot)),
      binding: () => Promise.resolve(answer(binding)),
      save: note('save', { ...NO_BOT, configured: true }),
      unbind: note('unbind', { removed: false }),
      remove: note('remove'),
    },
    ask(question) {
      questions.push(question)
      return Promise.resolve(false)
    },
  })
  await model.refresh()
  return { model, noted, sent, questions }
}

test('a first bot needs a number and a password, and neither outlives the form', async () => {
  const { model, noted, sent } = await openBots()
  model.configure()
  const { form } = model.state
  if (!form) throw new Error('no form')
  for (const [appId, secret, problem] of [
    ['12a', 'x', '请填写正确的机器人编号，只能填写数字'],
    [' 007 ', '', '首次配置请填写机器人密码'],
  ] as const) {
    Object.assign(form.fields, { appId, secret })
    await form.save()
    expect(form.state.problem).toBe(problem)
  }
  form.fields.secret = ' pass '
  await form.save()
  expect(sent).toEqual([['save', '007', ' pass ', true]])
  expect(form.fields.secret).toBe('')
  expect(noted).toEqual(['success: 机器人配置已保存'])
})

test('one’s own bot is found by its number, and removed after a question', async () => {
  const bot = { configured: true, enabled: true, bound: true, app_id: '555' }
  const { model, noted, questions } = await openBots(bot, { bound: true })
  await Promise.all([model.binding.load(), model.binding.load()])
  expect(noted).toEqual(['success: QQ 已连上', 'success: QQ 已连上'])
  model.state.keyword = '555'
  expect(model.shown.map(({ id }) => id)).toEqual([1])
  await model.unbind()
  await model.removeBot()
  for (const { run } of questions) expect(await run?.()).toBeNull()
  expect(noted).toContain('success: 本人当前没有 QQ 绑定')
  expect(noted).toContain('success: 已删除本人的机器人配置')
})

test('who only looks changes nothing', async () => {
  const { model, questions } = await openBots(
    NO_BOT,
    { bound: true },
    personOf('hq', { read_only: true }),
  )
  model.configure()
  await model.unbind()
  expect([model.state.form, questions]).toEqual([null, []])
})
