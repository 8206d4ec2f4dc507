/*
 * Runs the bots model against a fake QQ service, with no network and no dialog on screen.
 * `openBots` builds the model, loads it once and hands back what the fakes recorded: toasts,
 * writes and confirmation questions. Each test then drives the model or its form and compares
 * those records with the model's state. The returned `service` flags can be flipped halfway
 * through a test, which is how a reload or a save is made to fail after a successful first load.
 */
import { expect, test } from 'vitest'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import type { Question } from '../../../kit/dialogs/confirm'
import { dataResponse, manageResponses, personWire } from '../records/testing'
import { createBots } from './bots_model'

const NO_BOT = { configured: false, enabled: false, bound: false }

async function openBots(
  bot: object = NO_BOT,
  binding: object = { bound: false },
  me = personOf('hq'),
) {
  const { deps, recorded: toasts } = createTestDeps(me)
  const sent: unknown[][] = []
  const questions: Question[] = []
  /** `fails` makes every read fail, `refuses` every save. */
  const service = { fails: false, refuses: false }
  // The flag is read when the request is made, not when the fake is built, so setting
  // `service.fails` after `openBots` affects later reads only.
  const read = (data: object) => () =>
    Promise.resolve(dataResponse(data, service.fails ? 503 : 200))
  // Records a write under the name `what` with its arguments, and answers with `data` even while
  // `fails` or `refuses` is set.
  const note =
    (what: string, data: unknown = null) =>
    (...fields: unknown[]) => {
      sent.push([what, ...fields])
      return Promise.resolve(dataResponse(data))
    }
  const model = createBots({
    ...deps,
    manage: manageResponses({
      people: [personWire({ id: 1, person_no: 'P1' }), personWire({ id: 2 })],
    }),
    qq: {
      mine: read(bot),
      binding: read(binding),
      save(app_id, ...more) {
        sent.push(['save', app_id, ...more])
        // The answer has `enabled` and `bound` false whatever was sent, so a save here also looks
        // like the loss of an existing binding.
        const saved = { ...NO_BOT, configured: true, app_id }
        return Promise.resolve(dataResponse(saved, service.refuses ? 503 : 200))
      },
      unbind: note('unbind', { removed: false }),
      remove: note('remove'),
    },
    // Keeps the question without running it. A test that wants the confirmed path has to call
    // `run` itself.
    ask(question) {
      questions.push(question)
      return Promise.resolve(false)
    },
  })
  await model.refresh()
  return { model, toasts, sent, questions, service }
}

test('saving a first bot requires a number and a password, and then clears the password', async () => {
  const { model, toasts, sent } = await openBots()
  model.configure()
  const { form } = model.state
  if (!form) throw new Error('no form')
  // The password 'x' in the first case leaves the number as the sole fault. In the second, ' 007 '
  // passes once trimmed, so the missing password is what stops it.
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
  // A single entry shows that the two rejected attempts sent nothing. The number is trimmed but
  // the password keeps its spaces, and `true` is the default for a bot that isn't configured yet.
  expect(sent).toEqual([['save', '007', ' pass ', true]])
  expect(form.fields.secret).toBe('')
  expect(toasts).toEqual(['success: 机器人配置已保存'])
})

test("the user's own bot is found by its number, and removed after a confirmation", async () => {
  const bot = { configured: true, enabled: true, bound: true, app_id: '555' }
  const { model, toasts, questions } = await openBots(bot, { bound: true })
  await Promise.all([model.binding.load(), model.binding.load()])
  // Three loads give two toasts: one from the refresh in `openBots`, and one from the pair above,
  // where the overtaken load stays silent.
  expect(toasts).toEqual(['success: QQ 已连上', 'success: QQ 已连上'])
  model.state.keyword = '555'
  expect(model.shown.map(({ id }) => id)).toEqual([1])
  await model.unbind()
  await model.removeBot()
  for (const { run } of questions) expect(await run?.()).toBeNull()
  expect(toasts).toContain('success: 本人当前没有 QQ 绑定')
  expect(toasts).toContain('success: 已删除本人的机器人配置')
})

test('a bot that connects while the screen is open is reported once', async () => {
  const binding = { bound: false }
  const { model, toasts } = await openBots({ ...NO_BOT, configured: true }, binding)
  await model.checkConnection()
  expect(toasts).toEqual([])
  binding.bound = true
  await model.checkConnection()
  // The binding is already known to be connected here, so this call sends no request and can't add
  // a second toast.
  await model.checkConnection()
  expect(model.binding.state.data?.bound).toBe(true)
  expect(toasts).toEqual(['success: QQ 已连上'])
})

test('a saved bot is shown even if the reload fails, and no other write starts during the save', async () => {
  const bot = { configured: true, enabled: true, bound: true, app_id: '555' }
  const { model, questions, service } = await openBots(bot, { bound: true })
  service.fails = true
  model.configure()
  const { form } = model.state
  if (!form) throw new Error('no form')
  Object.assign(form.fields, { appId: '7', secret: 'x' })
  // The save is deliberately not awaited, so that the close and the two blocked writes below
  // happen while it is running.
  const saved = form.save()
  form.close()
  expect(model.writingText).toBe('正在保存或解除绑定，请稍候')
  model.configure()
  await model.unbind()
  expect([model.state.form, questions]).toEqual([form, []])
  await saved
  // The reload fails, so these values can only come from the answer to the save. Its `bound:
  // false` also replaces the binding that was loaded as connected.
  expect([model.bot.state.data?.appId, model.binding.state.data?.bound]).toEqual(['7', false])
  expect([model.writingText, form.fields.secret]).toEqual([null, ''])

  await model.removeBot()
  await questions[0]?.run?.()
  expect(model.bot.state.data?.configured).toBe(false)
})

test("the bot's password is kept if saving fails after the form was closed", async () => {
  const { model, service } = await openBots()
  model.configure()
  const { form } = model.state
  if (!form) throw new Error('no form')
  form.attach('机器人')
  Object.assign(form.fields, { appId: '7', secret: 'x' })
  service.refuses = true
  const saved = form.save()
  // Closing while the save is running must not clear the password, or the user would have to type
  // it again after the failure.
  form.close()
  await saved
  expect([form.state.hasFailedLater, form.fields.secret]).toEqual([true, 'x'])
})

test("a read-only user can't configure or unbind a bot", async () => {
  const { model, questions } = await openBots(
    NO_BOT,
    { bound: true },
    personOf('hq', { read_only: true }),
  )
  model.configure()
  await model.unbind()
  expect([model.state.form, questions]).toEqual([null, []])
})
