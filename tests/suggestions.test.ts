/*
 * Follows a suggestion from the first words to its submission, with the AI turning a chat into a
 * title and a text. The tests log in, open the screen from the tray menu and answer the AI's
 * question until the form is filled in.
 */
import { expect } from 'vitest'
import { test } from './harness'

test("a suggestion can be written with the AI's help, is kept when the screen changes, and can be sent although a similar one exists", async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await client.tray().choose('意见反馈')
  const title = main.getByRole('textbox', { name: '标题' })
  await main.getByRole('button', { name: '提交建议' }).click()
  await main.getByText('先写一个标题').waitFor()
  // The missing title must get the focus, not just a message.
  await expect.poll(() => title.evaluate((field) => field === document.activeElement)).toBe(true)
  await main.getByRole('button', { name: '让 AI 帮我整理' }).click()
  const box = main.getByRole('textbox', { name: '想说的话' })
  await box.fill('待上传清单想先选店铺')
  await box.press('Enter')
  await main.getByText('你希望它变成什么样').waitFor()
  await box.fill('导出前能选一家店')
  await box.press('Enter')
  await expect.poll(() => title.inputValue()).toBe('待上传清单想先选店铺')

  // The chat and the unsent text are kept while another screen is open.
  await box.fill('还有')
  await main.getByRole('navigation').getByRole('button', { name: '消息中心' }).click()
  // Waits until the screen is really gone. Otherwise the kept text could simply be that of a
  // screen that never closed.
  await title.waitFor({ state: 'detached' })
  await client.tray().choose('意见反馈')
  await main.getByText('你希望它变成什么样').waitFor()
  expect(await box.inputValue()).toBe('还有')
  await main.getByRole('button', { name: '提交建议' }).click()
  const similar = main.getByRole('region', { name: '已经有人提过类似的' })
  await similar.getByText('待上传清单希望能按店铺导出').waitFor()
  // The similar suggestion only interrupts the submission; this button completes it.
  await main.getByRole('button', { name: '不一样，仍然提交' }).click()
  await main.getByText(/^已提交，编号 S-\d+/).waitFor()

  await main.getByRole('button', { name: /^我的建议/ }).click()
  const row = main.getByRole('row', { name: /待上传清单想先选店铺/ })
  await row.getByRole('button', { name: '查看' }).click()
  await main.getByRole('dialog').getByText('导出前能选一家店').waitFor()
})

test('text that the AI draft has replaced can be restored and submitted', async ({ client }) => {
  const main = await client.login('程小溪')
  await client.tray().choose('意见反馈')
  const text = main.getByRole('textbox', { name: '意见' })
  await main.getByRole('textbox', { name: '标题' }).fill('按店铺导出')
  await main.getByRole('button', { name: '让 AI 帮我整理' }).click()
  const box = main.getByRole('textbox', { name: '想说的话' })
  await box.fill('待上传清单想先选店铺')
  await box.press('Enter')
  await main.getByText('你希望它变成什么样').waitFor()
  // Holds back the AI's answer, so that the user's own text can be typed while the draft is on its
  // way.
  await client.service.fault({ path: '/api/feedback/assist', held: true })
  await box.fill('导出前能选一家店')
  await box.press('Enter')
  await text.fill('one shop at a time')
  // The draft arrives only now and replaces the text typed meanwhile, which is the text that 换回我写的
  // must bring back.
  await client.releaseResponses()
  await main.getByText('AI 已把上面的标题和意见填好').waitFor()
  expect(await text.inputValue()).toContain('导出前能选一家店')

  await main.getByRole('button', { name: '换回我写的' }).click()
  expect(await text.inputValue()).toBe('one shop at a time')
  await main.getByRole('button', { name: '提交建议' }).click()
  // Either outcome will do, as a similar suggestion may be found first.
  await main
    .getByText(/^已提交，编号 S-\d+/)
    .or(main.getByText('已经有人提过类似的').first())
    .waitFor()
})
