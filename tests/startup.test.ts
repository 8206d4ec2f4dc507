/*
 * Runs the whole client and checks that a login outlasts a restart but not a logout, that a second
 * instance brings back the first one's window, and that the access token can't be read in files,
 * pages or output.
 */
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect } from 'vitest'
import { test, until } from './harness'

const PERSON = '顾明岩'

test('a login through the browser is kept after a restart, until the user logs out', async ({
  client,
}) => {
  const main = await client.login(PERSON)
  expect(await client.isShown(main)).toBe(true)

  await client.restart()
  // The restart ends the old window, so its page has to be fetched again.
  const again = await client.window('main')
  await again.getByText(PERSON).first().waitFor()

  await client.logout()
  await client.restart()
  await (await client.window('main')).getByRole('button', { name: '登录', exact: true }).waitFor()
})

test('starting a second instance of the client only shows the hidden window of the first', async ({
  client,
}) => {
  const main = await client.window('main')
  await client.closeWindow(main)
  await until('the window to hide', async () => !(await client.isShown(main)))
  await expect.poll(client.tray().balloons).toEqual([expect.stringContaining('OA 还在运行')])

  expect(await client.startSecondInstance()).toBe(0)
  await until('the window to show', () => client.isShown(main))
})

test('no file, page or terminal output contains the access token in plain text', async ({
  client,
}) => {
  const main = await client.login(PERSON)
  const [token = ''] = client.service.tokens()
  // A missing token becomes an empty string, so this fails before a meaningless search begins.
  expect(token.length).toBeGreaterThan(20)

  const files = await readdir(client.dataFolder, { recursive: true, withFileTypes: true })
  for (const file of files.filter((each) => each.isFile())) {
    const path = join(file.parentPath, file.name)
    // Searches the raw bytes, so binary files are covered too. The path names the file if the
    // check fails.
    expect((await readFile(path)).includes(token), path).toBe(false)
  }
  const pages = [main, client.tray().page, await client.tab('/cb')]
  for (const page of pages) expect(await page.content()).not.toContain(token)
  expect(client.output()).not.toContain(token)
})
