/*
 * Drives the assistant in the main window and in its own window, and checks what becomes of
 * questions, answers and drafts when the user stops, deletes, changes screens or logs out. Each
 * test starts with `openAssistant`, which logs in, begins a new conversation and returns the
 * locators and helpers for it. `ask` only types and sends, while `awaitAnswer` returns when the
 * answer has ended. The button 停止生成 serves as the sign that an answer is running.
 */
import { expect } from 'vitest'
import { test, until } from './harness'
import type { Client } from './harness'
import { aim, clickToClose, mouseOn } from './mouse'

async function openAssistant(client: Client) {
  await client.login('顾明岩')
  const main = await client.openScreen('assistant/thread')
  await main.getByRole('button', { name: '新建对话' }).click()
  await main.getByText('想了解什么经营情况？').waitFor()
  // After a stopped question, the client finds the new conversation by comparing it with this list.
  await main.getByRole('region', { name: '会话与入口' }).getByRole('listitem').first().waitFor()
  const box = main.getByRole('textbox', { name: '问题' })
  async function ask(question: string) {
    await box.fill(question)
    await box.press('Enter')
  }
  const stop = main.getByRole('button', { name: '停止生成' })
  /**
   * Runs `begin`, which asks a question, and waits until the answer is complete. The request is
   * held at first, as a fast answer could end before the test has seen it start.
   */
  async function awaitAnswer(begin: () => Promise<void>) {
    await client.service.fault({ path: '/api/ai/v2/chat', held: true })
    await begin()
    await stop.waitFor()
    await client.service.clearFaults()
    await stop.waitFor({ state: 'detached' })
  }
  return { main, box, ask, stop, awaitAnswer }
}

test('an AI answer shows the sources of its figures, and is kept together with a half-written question when the screen changes', async ({
  client,
}) => {
  const { main, box, ask, stop, awaitAnswer } = await openAssistant(client)
  await box.fill('利润')
  // Enter with `isComposing` set is what the browser reports when the user confirms a word in an
  // input method. It must not send the question, so no stop button may appear.
  await box.dispatchEvent('keydown', { key: 'Enter', isComposing: true })
  expect(await stop.count()).toBe(0)

  await awaitAnswer(async () => {
    await ask('演示全部')
    await stop.waitFor()
    // The first question is still held here, so Enter must leave this text in the box instead of
    // sending it.
    await box.fill('还有一句')
    await box.press('Enter')
    expect(await box.inputValue()).toBe('还有一句')
  })

  const thread = main.getByRole('region', { name: '对话记录' })
  await thread.getByRole('button', { name: '看依据' }).first().click()
  await main.getByRole('button', { name: /^关键数 K-\d{4}/, pressed: true }).waitFor()
  // The full text of the rows is compared after the return to this screen, so a table that came
  // back shorter or in another order would fail.
  const rows = await thread.getByRole('row').allInnerTexts()

  await client.openScreen('plans/schedule')
  await client.openScreen('assistant/thread')
  // `allInnerTexts` doesn't wait for anything, so without this line it could read the table before
  // it is back.
  await thread.getByRole('row').first().waitFor()
  expect(await thread.getByRole('row').allInnerTexts()).toEqual(rows)
  expect(await box.inputValue()).toBe('还有一句')
})

test('an AI answer can be stopped, a refused question retried, and a second click on 删除当前对话 hits no other button', async ({
  client,
}) => {
  const { main, ask, stop } = await openAssistant(client)
  await ask('演示长文')
  await main.getByText('正在生成，可以先看下面').waitFor()
  await stop.click()
  await main.getByText('已停止接收').waitFor()

  await ask('演示拒绝')
  await main.getByRole('button', { name: '重试' }).click()
  expect(await main.getByText('演示拒绝', { exact: true }).count()).toBe(2)

  // No other button may take the place of 删除当前对话, least of all 清空全部我的对话, which deletes
  // all conversations.
  const mouse = mouseOn(main)
  // The position is taken once, before the deletion. The second click goes to the same
  // coordinates, whatever stands there by then.
  const spot = await aim(main.getByRole('button', { name: '删除当前对话' }))
  await mouse.click(spot)
  await main.getByRole('button', { name: '删除', exact: true }).click()
  await main.getByText('已删除对话').waitFor()
  // While the dialog is still there, the second click could land on it and would prove nothing
  // about the buttons below.
  await main.getByRole('dialog').waitFor({ state: 'detached' })
  await mouse.click(spot)
  expect(await main.getByRole('dialog').count()).toBe(0)
})

test("a question with 20,000 full-width brackets doesn't freeze the conversation", async ({
  client,
}) => {
  const { main } = await openAssistant(client)
  await main.evaluate(() => {
    const nothing = { conversationId: null, companies: null, expert: null, context: null }
    const more = { tier: 'eco', taskId: null, evidence: null } as const
    return mv.aiV2Ask({ ...nothing, ...more, requestId: 'long-row', text: '（'.repeat(20_000) })
  })
  await client.openScreen('plans/schedule')
  await client.openScreen('assistant/thread')
  const time = await main
    .getByText(/（{99}/)
    .last()
    .evaluate((row) => {
      const begin = performance.now()
      // The new width makes the old layout invalid, and `getBoundingClientRect` forces the browser
      // to compute the new one at once. The measured time therefore includes breaking the long
      // text into lines.
      row.style.width = '50%'
      row.getBoundingClientRect()
      return performance.now() - begin
    })
  expect(time).toBeLessThan(5000)
})

test("the assistant's own window asks before it discards typed text, and its task list has no links", async ({
  client,
}) => {
  const { main } = await openAssistant(client)
  const popOut = main.getByRole('button', { name: '在单独窗口打开' })
  await popOut.click()
  const aiWindow = await client.window('ai_window')
  const question = aiWindow.getByRole('dialog', { name: '放弃填写的内容？' })
  const click = (name: string) => clickToClose(question.getByRole('button', { name }))
  // Waits until the dialog has gone, so that the next step can't meet the old one. The last step
  // of the test uses `click` alone, because there the whole window closes.
  async function choose(name: string) {
    await click(name)
    await question.waitFor({ state: 'detached' })
  }

  await aiWindow.getByRole('textbox', { name: '问题' }).fill('还没问完')
  await client.closeWindow(aiWindow)
  await choose('继续填写')
  // With the box empty there is nothing to discard, so the task list opens below without a
  // question to answer.
  await aiWindow.getByRole('textbox', { name: '问题' }).fill('')

  await aiWindow.getByText('单件任务', { exact: true }).click()
  const row = aiWindow.getByRole('row').nth(1)
  await row.getByText('素岩').first().waitFor()
  expect(await row.getByRole('link').count()).toBe(0)
  await aiWindow.getByRole('button', { name: '新建任务' }).click()
  const title = aiWindow.getByRole('dialog').getByRole('textbox').first()
  await title.fill('还没写完')
  // The button in the main window is pressed while this window is already open with a half-filled
  // task. That must ask too: 继续填写 keeps the title, and 放弃 leads back to the conversation.
  await popOut.click()
  await choose('继续填写')
  expect(await title.inputValue()).toBe('还没写完')
  await popOut.click()
  await choose('放弃')
  await aiWindow.getByRole('region', { name: '对话记录' }).waitFor()

  await aiWindow.getByText('单件任务', { exact: true }).click()
  // `row` is a locator, so it is looked up again in the list that has just been reopened.
  await row.click()
  await aiWindow.getByPlaceholder(/现场情况/).fill('供应商说推迟 5 天')
  await aiWindow.getByRole('button', { name: '返回AI经营助手' }).click()
  // The note about the supplier was typed in a task that this window no longer shows. Logging out
  // from the main window must still ask about it.
  await main.getByRole('button', { name: '账号菜单' }).click()
  await main.getByRole('button', { name: '退出登录' }).click()
  await main
    .getByRole('dialog')
    .getByText(/助手单独窗口/)
    .waitFor()
  await main.getByRole('button', { name: '继续填写' }).click()
  // The logout was called off, so the text is still there and closing the window asks once more.
  // This time it is given up, and the window must really close.
  await client.closeWindow(aiWindow)
  await click('放弃')
  await until('the window to close', () => !client.hasWindow('ai_window'))
})

test("the assistant's own window continues the main window's conversation, and answers keep streaming while its task list is open", async ({
  client,
}) => {
  const { main, ask, stop, awaitAnswer } = await openAssistant(client)
  await awaitAnswer(() => ask('演示反问'))
  await main.getByRole('button', { name: '在单独窗口打开' }).click()

  const aiWindow = await client.window('ai_window')
  const thread = aiWindow.getByRole('region', { name: '对话记录' })
  await thread.getByText('演示反问', { exact: true }).waitFor()
  await aiWindow.getByRole('textbox', { name: '问题' }).fill('演示长文')
  await aiWindow.getByRole('textbox', { name: '问题' }).press('Enter')
  await aiWindow.getByRole('button', { name: '停止生成' }).waitFor()

  // In this window, too, a list that failed to load is reloaded after the next inbox poll.
  await client.service.fault({ path: '/api/plan/todo', status: 500 })
  await aiWindow.getByText('单件任务', { exact: true }).click()
  await aiWindow.getByRole('button', { name: '重试' }).waitFor()
  await client.service.clearFaults()
  await main.evaluate(() => mv.pollNow())
  // The click waits for a second row, so it gets through only when the list has loaded after its
  // failure.
  await aiWindow.getByRole('row').nth(1).click()
  await aiWindow.getByRole('button', { name: '返回单件任务' }).click()
  await aiWindow.getByRole('button', { name: '返回AI经营助手' }).click()
  // The stop button must still be here after the way through the list and a task, which shows that
  // leaving the conversation did not end the long answer.
  await aiWindow.getByRole('button', { name: '停止生成' }).click()
  await aiWindow.getByText('已停止接收').waitFor()
  // `stop` is the button of the main window: an answer that is stopped in one window may not seem
  // to run on in the other.
  expect(await stop.count()).toBe(0)

  await aiWindow.getByRole('button', { name: '会话' }).click()
  await aiWindow.getByRole('button', { name: '删除当前对话' }).click()
  await aiWindow.getByRole('button', { name: '删除', exact: true }).click()
  await aiWindow.getByText('已删除对话').waitFor()
  await aiWindow.getByText('想了解什么经营情况？').waitFor()
})

test('after a failed or stopped question, 删除当前对话 deletes no earlier conversation', async ({
  client,
}) => {
  const { main, ask, stop, awaitAnswer } = await openAssistant(client)
  // Asks the service rather than reading the list on the screen, which ends after 50 conversations
  // and can't show what was really deleted.
  const storedTitles = async () => {
    const path = '/api/ai/v2/conversations?limit=200'
    const response = await client.service.requestAs('顾明岩', 'GET', path)
    return (response?.items as { title: string }[]).map(({ title }) => title)
  }
  async function removeCurrent() {
    await main.getByRole('button', { name: '删除当前对话' }).click()
    await main.getByRole('button', { name: '删除', exact: true }).click()
    await main.getByRole('dialog').waitFor({ state: 'detached' })
  }
  // Makes one chat request fail with 502. With `held: true`, that request also waits until
  // `clearFaults`, which leaves time to stop the question first.
  const refuse = (how = {}) =>
    client.service.fault({ path: '/api/ai/v2/chat', status: 502, times: 1, ...how })

  // The list shows the latest 50 conversations, so deleting one adds an older one at the end. The
  // client must not mistake that for the conversation that the next question creates.
  await main.getByRole('region', { name: '会话与入口' }).getByRole('listitem').first().click()
  await removeCurrent()
  // Taken after the first deletion. From here on, a question that succeeds adds one conversation
  // and `removeCurrent` takes it away again, so the titles must come out the same.
  const before = await storedTitles()
  expect(before.length).toBeGreaterThan(50)
  await refuse()
  await ask('演示反问')
  await awaitAnswer(() => main.getByRole('button', { name: '重试' }).click())
  await removeCurrent()
  expect(await storedTitles()).toEqual(before)

  // Another client adds a conversation. Then a question is stopped before the service handles it.
  await main.evaluate(() => {
    const nothing = { conversationId: null, companies: null, expert: null, context: null }
    const more = { tier: 'eco', taskId: null, evidence: null } as const
    return mv.aiV2Ask({ ...nothing, ...more, requestId: 'elsewhere', text: '别处问的' })
  })
  await refuse({ held: true })
  await ask('演示反问')
  await stop.click()
  await client.service.clearFaults()
  await awaitAnswer(() => ask('演示反问'))
  await removeCurrent()
  // 别处问的 is also new since the stopped question. If the client had taken it for the conversation
  // of its own question, `removeCurrent` would have deleted it and it would be missing here.
  expect(await storedTitles()).toEqual(['别处问的', ...before])
})

test('a half-written question is kept when another conversation or screen opens, and logging out asks about it', async ({
  client,
}) => {
  const { main, box, ask, stop } = await openAssistant(client)
  // Opened before typing: the first time, `openScreen` reloads the page for a screen that the menu
  // hides, which would lose a draft.
  await client.openScreen('assistant/questions')
  await client.openScreen('assistant/thread')
  const thread = main.getByRole('region', { name: '对话记录' })
  const conversations = main.getByRole('region', { name: '会话与入口' })
  async function open(question: string) {
    await conversations.getByText(question).click()
    await thread.getByText(question, { exact: true }).waitFor()
  }
  // Polls, because the box can be on the screen before the draft has been put back into it.
  const waitForDraft = (text: string) => until(text, async () => (await box.inputValue()) === text)

  // A draft from one conversation is finished and sent in another.
  await open('哪几款商品 60 天没有动销')
  await box.fill('还有')
  await open('上周哪些代发客户掉得最厉害')
  await waitForDraft('还有')
  await ask('还有哪些')
  await stop.click()
  // The new question moves its conversation to the top of the list.
  const latest = conversations.getByRole('listitem').first()
  await latest.getByText('上周哪些代发客户掉得最厉害').waitFor()
  await open('哪几款商品 60 天没有动销')
  // The draft was sent from the other conversation as part of 还有哪些, so no copy of it may remain in
  // the one where it was begun.
  expect(await box.inputValue()).toBe('')
  await box.fill('留在这里')
  // Unlike the change between two stored conversations above, a new conversation starts with an
  // empty box.
  await main.getByRole('button', { name: '新建对话' }).click()
  await waitForDraft('')

  // A draft below a failed question is kept, even if another screen asks a question.
  await client.service.fault({ path: '/api/ai/v2/chat', status: 502, times: 1 })
  await ask('利润')
  await main.getByRole('button', { name: '重试' }).waitFor()
  await box.fill('下一问')
  await client.openScreen('plans/schedule')
  await client.openScreen('assistant/thread')
  await waitForDraft('下一问')
  // The failed question is no longer shown after the change of screens, only the greeting of an
  // empty conversation, but the draft has stayed.
  await main.getByText('想了解什么经营情况？').waitFor()
  await client.openScreen('assistant/questions')
  await main.getByRole('button', { name: '去问' }).first().click()
  await stop.click()
  await waitForDraft('下一问')
  await box.fill('')

  // The product that a link asks about replaces the shop that was chosen before.
  await main.getByRole('button', { name: '按店问数' }).click()
  await main.getByRole('combobox', { name: '店铺' }).click()
  await main.getByRole('option').first().click()
  await box.fill('卖得怎么样')
  await client.openScreen('plans/schedule')
  await main.evaluate(() => mv.openLink('/ai?object=旋转调料盒'))
  await waitForDraft('卖得怎么样')
  await box.press('Enter')
  await thread.getByText('卖得怎么样', { exact: true }).waitFor()
  await stop.click()

  await main.getByRole('button', { name: '账号菜单' }).click()
  await main.getByRole('button', { name: '退出登录' }).click()
  // The last question has been sent and 下一问 was cleared. The text that was neither sent nor
  // cleared is 留在这里, typed in another conversation, so logging out must look beyond the box on the
  // screen.
  await main.getByRole('dialog').getByText('智能助手里没问完的问题').waitFor()
})
