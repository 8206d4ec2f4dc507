/*
 * Checks the client's windows from outside: what a page is allowed to do, the context menu of a
 * text field, the tray, and recovery from a crash. Windows hide, reload and reopen with a delay,
 * so the tests wait for a state with `until` or a locator before they go on.
 */
import { expect } from 'vitest'
import { test, until } from './harness'

test("a page can't navigate to another site, open windows or use Node, and may only write to the clipboard", async ({
  client,
}) => {
  const main = await client.window('main')
  await main.getByRole('button', { name: '登录', exact: true }).waitFor()
  const address = main.url()

  const outcomes = await main.evaluate(async () => {
    // Turns a refusal into 'no', as a rejected promise would otherwise make the whole `evaluate`
    // call fail.
    const outcomeOf = (attempt: Promise<unknown>) =>
      attempt.then(
        () => 'yes',
        () => 'no',
      )
    // Assigning an address doesn't stop the script, so the other attempts still run. The address
    // is compared afterwards.
    location.href = 'https://oa.example/'
    return {
      opened: window.open('https://oa.example/'),
      copying: await outcomeOf(navigator.clipboard.writeText('岚禾')),
      reading: await outcomeOf(navigator.clipboard.readText()),
      notifying: await Notification.requestPermission(),
      node: 'require' in globalThis || 'process' in globalThis,
    }
  })

  expect(outcomes).toEqual({
    opened: null,
    copying: 'yes',
    reading: 'no',
    notifying: 'denied',
    node: false,
  })
  expect(main.url()).toBe(address)

  // Marks the current page's global object. A reload creates a new one without the mark, which
  // tells the new page from the old.
  await main.evaluate(() => {
    Object.assign(globalThis, { old: true })
    location.reload()
  })
  await until('the new page', () => main.evaluate(() => !('old' in globalThis)))
  await main.getByRole('button', { name: '登录', exact: true }).waitFor()
})

test("a text field's context menu can select, cut and paste", async ({ client }) => {
  const main = await client.login('顾明岩')
  await client.openScreen('workbench/alerts')
  const search = main.getByPlaceholder('搜类型、公司、标题或正文')
  await search.fill('围巾')
  const textAndSelection = () =>
    search.evaluate((field: HTMLInputElement) => [
      field.value,
      field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0),
    ])
  // The steps build on each other: cutting needs the selection made before it and fills the
  // clipboard for both pastes. Pasting leaves the caret behind the text with nothing selected, so
  // the second paste adds to the first and gives 围巾围巾.
  for (const [row, text, selection] of [
    ['全选', '围巾', '围巾'],
    ['剪切', '', ''],
    ['粘贴', '围巾', ''],
    ['粘贴', '围巾围巾', ''],
  ] as const) {
    await search.click({ button: 'right' })
    // The menu's items are found in the tray's page, not in the page that was clicked.
    await client.tray().page.getByRole('menuitem', { name: row }).click()
    await expect.poll(textAndSelection).toEqual([text, selection])
  }
})

test('the tray can show the window and quit the client', async ({ client }) => {
  const main = await client.window('main')
  const tray = client.tray()
  await until(
    'the tooltip',
    async () => (await tray.tooltip()) === '岚禾百货·OA：未登录，提醒已暂停',
  )

  // Closing the window must only hide it, as the tray has to bring it back and quit the client
  // later.
  await client.closeWindow(main)
  await until('the window to hide', async () => !(await client.isShown(main)))
  await tray.doubleClick()
  await until('the window to show', () => client.isShown(main))

  await tray.choose('退出岚禾百货·OA')
  await client.ended()
})

test('after its renderer process has crashed, the window reopens at the same screen', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  await client.openScreen('settings/preferences')
  const address = main.url()
  await client.crashPage(main)
  // Gives false while the client still reports the crashed page, and the page itself once it is a
  // different one, which `until` then returns.
  const again = await until('the new page', async () => {
    const page = await client.window('main')
    return page !== main && page
  })
  await again.getByRole('button', { name: '账号菜单' }).waitFor()
  expect(again.url()).toBe(address)
  expect(await client.isShown(again)).toBe(true)
})
