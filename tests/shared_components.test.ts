/*
 * Drives the built gallery page in a real Chromium and checks how shared parts such as tables,
 * tooltips, dialogs, forms, selects and charts behave for mouse and keyboard. One browser serves
 * all the tests, while each test gets a page of its own, kept in a variable that tests and helpers
 * share. Warnings and errors reported by that page are collected while the test runs, and any of
 * them fails the test once the page is closed. The page comes from the dist folder, so it has to
 * be built first.
 */
import { chromium } from 'playwright-core'
import type { Browser, Locator, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { findBrowser } from '../dev/setup.js'
import { TIMEOUT_MS } from './harness'
import { mouseOn } from './mouse'

/**
 * Resolved from the module's own address, so the page is found whatever folder the tests are
 * started in.
 */
const GALLERY = new URL('../dist/pages/gallery.html', import.meta.url)

let browser: Browser
let page: Page
/**
 * Belongs to the current test only: it is replaced before the page is created and must still be
 * empty after the page is closed.
 */
let warnings: string[]

beforeAll(async () => {
  // If findBrowser returns null, undefined leaves the choice of browser to Playwright. The
  // argument lets a page that was opened from a file load other files, which Chromium otherwise
  // restricts.
  browser = await chromium.launch({
    executablePath: findBrowser() ?? undefined,
    args: ['--allow-file-access-from-files'],
  })
})
afterAll(() => browser.close())

beforeEach(async () => {
  warnings = []
  page = await browser.newPage({ viewport: { width: 900, height: 600 } })
  page.setDefaultTimeout(TIMEOUT_MS.timeout)
  // Both listeners are added before the page is opened, so that problems during loading count too.
  // Uncaught exceptions arrive here, not as console messages.
  page.on('pageerror', (error) => warnings.push(error.message))
  page.on('console', (message) => {
    if (['warning', 'error'].includes(message.type())) warnings.push(message.text())
  })
  await page.goto(GALLERY.href)
})
afterEach(async () => {
  // Closed before the check, so that a failing check doesn't leave the page open in the shared
  // browser.
  await page.close()
  expect(warnings).toEqual([])
})

test('a table of 10,000 rows renders few elements, and keeps its header in place and its rows selected when it scrolls', async () => {
  const table = page.getByRole('grid', { name: '一万行' })
  const head = table.getByRole('columnheader', { name: '操作' })
  const first = table.getByRole('checkbox', { name: '选择第 1 行', exact: true })
  await first.check()
  const before = await head.boundingBox()

  // Keys go to the focused element, so the focus moves from the checkbox ticked above to the table
  // itself.
  await table.focus()
  await page.keyboard.press('End')
  const last = table.getByRole('checkbox', { name: '选择第 10000 行', exact: true })
  await last.waitFor()
  // Row 1 must be gone from the document, not just out of sight, so its selection can't be held by
  // its checkbox alone.
  expect(await first.count()).toBe(0)
  // The box is measured relative to the viewport, so equal boxes mean that the header didn't
  // scroll away with the rows.
  expect(await head.boundingBox()).toEqual(before)
  // Counts every descendant of the table. With all rows rendered, even one element per row would
  // give 10,000.
  expect(await table.locator('*').count()).toBeLessThan(600)

  // Space selects the row that End has moved to. With row 1, which is no longer rendered, that
  // makes 2.
  await page.keyboard.press('Space')
  await page.getByText('已选 2 行').waitFor()
  await page.keyboard.press('Home')
  await first.waitFor()
  expect(await first.isChecked()).toBe(true)

  // Ticking the box for all rows must also select those that aren't rendered, hence the full
  // 10,000.
  await table.getByRole('checkbox', { name: '全选' }).check()
  await page.getByText('已选 10000 行').waitFor()
})

test("clicking a table row opens it, but clicking a button or checkbox in the row doesn't", async () => {
  const table = page.getByRole('grid', { name: '待办清单' })
  const row = (at: number) => table.getByRole('row').nth(at)
  await row(4).getByRole('button', { name: '去处理' }).click()
  await row(4).getByRole('checkbox').check()
  // Row 2 is still the marked one, so neither the button nor the checkbox has opened row 4.
  expect(await row(2).getAttribute('aria-selected')).toBe('true')
  // Without a position, the click would land in the middle of the row. This point is 80 pixels
  // from its left edge and 10 from its top, and must not hit a control.
  await row(4).click({ position: { x: 80, y: 10 } })
  expect(await row(4).getAttribute('aria-selected')).toBe('true')
})

test('a table shows whether it is loading, has failed or is empty, and keeps old rows when a reload fails', async () => {
  // The exact title keeps a panel from being found by a heading that merely contains the same
  // words.
  const panel = (title: string) =>
    page
      .locator('.td-panel')
      .filter({ has: page.getByRole('heading', { name: title, exact: true }) })
  const empty = page.getByText('当前筛选下没有待办')
  await panel('没有内容').locator(empty).waitFor()
  // Counted over the whole page, so the panels that are loading or have failed must not claim to
  // be empty.
  expect(await empty.count()).toBe(1)
  // Being in the document is enough here; the text need not be visible.
  await panel('第一次读取').getByText('正在读取').waitFor({ state: 'attached' })

  const rows = (title: string) => panel(title).getByRole('row', { name: /冬季围巾/ })
  // The alert and the old rows have to be in the same panel: the failed reload is reported, but
  // takes nothing away.
  await panel('清单没更新').getByRole('alert').waitFor()
  await rows('清单没更新').waitFor()
  // Here the first read failed, so the rows appear only after a retry, which must also remove the
  // alert.
  await panel('清单没取到').getByRole('button', { name: '重试' }).click()
  await rows('清单没取到').waitFor()
  expect(await panel('清单没取到').getByRole('alert').count()).toBe(0)
})

/** Hovers over an element after scrolling to it, as scrolling hides tooltips. */
async function pointAt(target: Locator) {
  await target.scrollIntoViewIfNeeded()
  // The browser reports scrolling with the next frame. Hovering before that could open a tooltip
  // which the late scroll event closes again. The promise passes its resolve function straight to
  // requestAnimationFrame.
  await page.evaluate(() => new Promise(requestAnimationFrame))
  await target.hover()
}

test('a disabled button shows its reason when it is hovered over or focused', async () => {
  // A disabled button can't take the focus, so the reason is attached to a group around it, which
  // is what the test hovers over and focuses.
  const reason = page.getByRole('group', { name: '只看身份不能改消息状态' })
  const tip = page.getByRole('tooltip')
  await pointAt(reason)
  await tip.waitFor()
  expect(await tip.textContent()).toBe('只看身份不能改消息状态')
  // The pointer is still over the group, so the tooltip has to go because of the key and not
  // because the pointer left.
  await page.keyboard.press('Escape')
  await tip.waitFor({ state: 'hidden' })

  await page.getByRole('button', { name: '导出当前清单' }).focus()
  // Going back by one from the export button must reach the group. If the group couldn't take the
  // focus, no tooltip would appear.
  await page.keyboard.press('Shift+Tab')
  await tip.waitFor()
})

test('a tooltip also appears when the pointer is over a child of its element', async () => {
  await pointAt(page.getByText('最久的一件过了 6 天'))
  await page.getByRole('tooltip').getByText('过了期限还没办完的').waitFor()
})

test('a control that the pointer only crosses shows no tooltip', async () => {
  // Installed before the hover, so that a timer started by the hover already runs on the
  // controlled clock.
  await page.clock.install()
  await pointAt(page.getByRole('group', { name: '只看身份不能改消息状态' }))
  await mouseOn(page).moveAway()
  // Moves the page's clock on by 1,000 ms. A pending tooltip with a shorter delay would be shown
  // by now, without a real wait of that length.
  await page.clock.runFor(1000)
  expect(await page.getByRole('tooltip').count()).toBe(0)
})

test('closing a toast leaves the focus in the field that the user is typing in', async () => {
  await page.getByRole('button', { name: '导出没取全的清单' }).click()
  const toast = page.getByRole('alert').filter({ hasText: '清单没有取全' })
  const owner = page.getByRole('search').first().getByRole('combobox', { name: '负责人' })
  await owner.focus()
  // A mouse click normally moves the focus to the button, and removing the toast would then leave
  // no field focused.
  await toast.getByRole('button', { name: '关闭' }).click()
  await toast.waitFor({ state: 'detached' })
  expect(await owner.evaluate((field) => field === document.activeElement)).toBe(true)
})

test('a confirm dialog stays open while its action runs and when the action fails', async () => {
  await page.getByRole('button', { name: '问一句' }).click()
  const question = page.getByRole('dialog', { name: '删除这条日程？' })
  await question.getByRole('button', { name: '删除' }).click()
  // Pressed while the deletion is still running, so it must not close the dialog. The alert
  // awaited next is inside the dialog, so it can only be seen if the dialog has outlived both the
  // key and the failure.
  await page.keyboard.press('Escape')
  await question.getByRole('alert').waitFor()
  await question.getByRole('button', { name: '取消' }).click()
  await question.waitFor({ state: 'hidden' })
  await page.getByText('没删').waitFor()
})

test('a form used by keyboard keeps its text when a field is invalid, saving fails or closing is cancelled', async () => {
  await page.getByRole('button', { name: '存不成的计划' }).click()
  const form = page.getByRole('dialog', { name: '新建计划' })
  const title = form.getByRole('textbox', { name: '计划标题' })
  // Polled because the focus may arrive a little after the dialog opens. The Enter and the typing
  // below name no field, so they rely on the title having it.
  await expect.poll(() => title.evaluate((field) => field === document.activeElement)).toBe(true)
  await page.keyboard.press('Enter')
  await form.getByText('请填写计划标题').waitFor()

  await page.keyboard.type('盘点')
  const time = form.getByRole('textbox', { name: '开始时间' })
  await time.fill('930')
  // This Enter only turns 930 into 09:30. The title being still enabled shows that saving hasn't
  // begun; the next Enter starts it.
  await page.keyboard.press('Enter')
  await expect.poll(() => time.inputValue()).toBe('09:30')
  expect(await title.isEnabled()).toBe(true)
  await page.keyboard.press('Enter')
  await form.getByText('数据服务暂时不可用').waitFor()

  const question = page.getByRole('dialog', { name: '放弃填写的内容？' })
  await title.focus()
  // While pinyin is being typed, Escape cancels only the pinyin, not the form.
  await title.dispatchEvent('keydown', { key: 'Process', code: 'Escape', isComposing: true })
  expect(await question.count()).toBe(0)
  // The first Escape asks whether to discard the text. The second answers that question with no,
  // so the form and its title stay.
  await page.keyboard.press('Escape')
  await question.waitFor()
  await page.keyboard.press('Escape')
  await question.waitFor({ state: 'hidden' })
  expect(await title.inputValue()).toBe('盘点')

  // The point lies near the corner of the 900 by 600 viewport, outside the form, and a click there
  // must ask the same question as Escape.
  await page.mouse.click(5, 5)
  await question.getByRole('button', { name: '放弃' }).click()
  await form.waitFor({ state: 'hidden' })

  await page.getByRole('button', { name: '新计划' }).click()
  await form.waitFor()
  // Discarded text must not come back, even though the dialog has the same name as before.
  expect(await title.inputValue()).toBe('')
})

test('after a click, Tab stays in the dialog on top, and a form gets the focus back when leaving it is cancelled', async () => {
  /** Presses Tab 12 times, and returns the dialogs in which a control was focused. */
  async function tabThrough() {
    const dialogs = new Set<string>()
    for (let count = 0; count < 12; count += 1) {
      await page.keyboard.press('Tab')
      const dialog = await page.evaluate(() => {
        // After the last control, Tab leads to the browser's own controls.
        if (document.activeElement === document.body) return null
        // A control outside every dialog gives undefined, because closest finds nothing, and is
        // recorded as 'none' below. Null is kept for steps that are to be left out, so the two
        // must not be merged.
        return document.activeElement?.closest('[role=dialog]')?.getAttribute('aria-label')
      })
      if (dialog !== null) dialogs.add(dialog ?? 'none')
    }
    return [...dialogs]
  }
  await page.getByRole('button', { name: '存不成的计划' }).click()
  const form = page.getByRole('dialog', { name: '新建计划' })
  const title = form.getByRole('textbox', { name: '计划标题' })
  await title.fill('盘点')
  await form.getByRole('button', { name: '保存' }).click()
  await form.getByRole('alert').waitFor()
  // The list has to hold this one name. A control behind the form would add 'none' to it.
  expect(await tabThrough()).toEqual(['新建计划'])

  // Gives the title the focus and the caret again after the tabbing, as the text typed later must
  // continue in it.
  await title.click()
  await page.mouse.click(5, 5)
  const question = page.getByRole('dialog', { name: '放弃填写的内容？' })
  await question.waitFor()
  expect(await tabThrough()).toEqual(['放弃填写的内容？'])
  // Types with the page's keyboard instead of filling a field, so the text reaches the title only
  // if closing the question has given the focus back.
  async function typeAfterQuestion(text: string) {
    await question.getByRole('button', { name: '继续填写' }).click()
    await question.waitFor({ state: 'hidden' })
    await page.keyboard.type(text)
  }
  await typeAfterQuestion('和理货')
  // This click is on a button of the form, yet the focus has to return to the title and not to
  // that button.
  await form.getByRole('button', { name: '取消' }).click()
  await typeAfterQuestion('、收货')
  // Put together from 盘点, 和理货 and 、收货. A lost focus or a moved caret would leave a part out or
  // change the order.
  expect(await title.inputValue()).toBe('盘点和理货、收货')
})

test('a date can be picked by mouse and keyboard, and an unreadable date is not saved', async () => {
  await page.getByRole('button', { name: '新计划' }).click()
  const form = page.getByRole('dialog', { name: '新建计划' })
  const day = form.getByRole('textbox', { name: '日期' })
  const cell = (name: string) => form.getByRole('gridcell', { name, exact: true })
  await form.getByRole('textbox', { name: '计划标题' }).fill('盘点')
  await form.getByRole('textbox', { name: '开始时间' }).fill('930')

  // February has no 30th day in any year, so this can't be read as a date.
  await day.fill('2-30')
  await day.press('Enter')
  await form.getByText('没看懂').waitFor()
  // A second Enter must neither save the form nor replace the text with some other date.
  await day.press('Enter')
  expect(await day.inputValue()).toBe('2-30')
  await day.click()
  // Choosing a month doesn't change the date yet.
  await form.getByRole('button', { name: /^\d+ 月$/ }).click()
  await form.getByRole('gridcell').filter({ hasText: '三月' }).click()
  expect(await day.inputValue()).toBe('2-30')
  await cell('17').click()
  // Only the month and day are compared, because the typed text names no year.
  await expect.poll(() => day.inputValue()).toMatch(/-03-17$/)

  // The calendar opens at the date that has just been typed.
  await day.fill('3-20')
  // Moves from the field into the calendar. The selected cell is awaited, so that ArrowRight
  // starts from the typed 20th and ends on the 21st.
  await page.keyboard.press('ArrowDown')
  await form.getByRole('gridcell', { selected: true }).waitFor()
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Enter')
  // The calendar has to be gone before the next Enter, which is meant to save the form and not to
  // pick a day.
  await form.getByRole('grid').waitFor({ state: 'detached' })
  expect(await day.inputValue()).toMatch(/-03-21$/)
  await page.keyboard.press('Enter')
  await page.getByText('已新建计划').waitFor()
})

test('after scrolling by wheel or keyboard, a click selects the row that is now under the pointer', async () => {
  const table = page.getByRole('grid', { name: '一万行' })
  const mouse = mouseOn(page)
  // The pointer stays at this spot for the whole test. Each later click hits whatever row has
  // scrolled beneath it.
  await mouse.moveTo(table.getByRole('checkbox', { name: '选择第 3 行', exact: true }))
  await mouse.clickHere()
  await page.getByText('已选 1 行').waitFor()
  // Row 13 takes the place of row 3: 10 rows in 360 pixels, so 36 pixels each.
  await page.mouse.wheel(0, 360)
  // The row is rendered before it is visible, so wait until it is under the pointer.
  const nextRow = table.getByRole('checkbox', { name: '选择第 13 行', exact: true })
  await nextRow.and(page.locator(':hover')).waitFor()
  await mouse.clickHere()
  await page.getByText('已选 2 行').waitFor()
  await page.keyboard.press('End')
  await table.getByRole('checkbox', { name: '选择第 10000 行', exact: true }).waitFor()
  // The count reaches 3 only if this click hits a row that wasn't selected yet. Acting on the row
  // from before the jump would not add one.
  await mouse.clickHere()
  await page.getByText('已选 3 行').waitFor()
})

test("a form that opens on a double click stays open, and clicking a closing dropdown list doesn't change the choice", async () => {
  // Stretches closing animations to 2 seconds, so that a closing list is still on the screen when
  // it is clicked.
  const slowly = '[class*=-leave-active] { transition-duration: 2s !important }'
  await page.addStyleTag({ content: slowly })
  // The second click comes when the form may already be opening, and must not count as a click
  // outside it.
  await page.getByRole('button', { name: '新计划' }).dblclick()
  const form = page.getByRole('dialog', { name: '新建计划' })
  const priority = form.getByRole('combobox', { name: '优先级' })
  await priority.press('Enter')
  await page.getByRole('option', { name: '高' }).hover()
  // Measured while the list is still fully open, as the position is needed after another option
  // has been chosen.
  const other = await page.getByRole('option', { name: '高' }).boundingBox()
  await page.getByRole('option', { name: '中' }).click()
  // Clicks at plain coordinates, because a click on the option itself would first wait for it to
  // stop moving. The offsets put the point inside the option, and 中 must stay chosen.
  await page.mouse.click((other?.x ?? 0) + 20, (other?.y ?? 0) + 10)
  await form.locator('.el-select').filter({ hasText: '中' }).waitFor()
})

test('in a select, Enter picks the first option that matches the typed text, and keeps the choice if nothing was typed', async () => {
  const owner = page.getByRole('search').first().getByRole('combobox', { name: '负责人' })
  await owner.focus()
  await owner.pressSequentially('梁')
  await page.keyboard.press('Enter')
  const chosen = page.getByRole('search').first().locator('.el-select').filter({ hasText: '梁栋' })
  await chosen.waitFor()
  // The list has to be gone, so that the options awaited after the next Enter belong to a newly
  // opened list.
  await page.getByRole('option').first().waitFor({ state: 'detached' })
  await owner.press('Enter')
  await page.getByRole('option').first().waitFor()
  // Nothing has been typed since the list opened, so Enter must close it without picking its first
  // option.
  await owner.press('Enter')
  await page.getByRole('option').first().waitFor({ state: 'detached' })
  await chosen.waitFor()
})

test('a form that was closed while saving can be reopened if saving fails, once no other form is open', async () => {
  // Locators are looked up anew at each use, so these two serve for both the first form and the
  // one opened after it.
  const form = page.getByRole('dialog', { name: '新建计划' })
  const title = form.getByRole('textbox', { name: '计划标题' })
  await page.getByRole('button', { name: '存不成的计划' }).click()
  await title.fill('盘点')
  await form.getByRole('textbox', { name: '开始时间' }).fill('09:30')
  await form.getByRole('button', { name: '保存' }).focus()
  // Sends both keys at once, as saving could end before a slow page handles a later Escape.
  await Promise.all([page.keyboard.press('Enter'), page.keyboard.press('Escape')])
  await form.waitFor({ state: 'hidden' })

  await page.getByRole('button', { name: '新计划' }).click()
  await title.fill('理货')
  // The failure of the first form is reported while the second is open, and must not overwrite
  // what was typed there.
  await page.getByText('没有新建').waitFor()
  expect(await title.inputValue()).toBe('理货')
  await form.getByRole('textbox', { name: '开始时间' }).fill('10:30')
  await form.getByRole('button', { name: '保存' }).click()
  // The second form has to be saved and closed before the first is brought back from its notice.
  await form.waitFor({ state: 'hidden' })
  const notice = page.getByRole('alert').filter({ hasText: '盘点' })
  await notice.getByRole('button', { name: '继续填写' }).click()
  await form.getByText('数据服务暂时不可用').waitFor()
  // Checks two things at once: the first form's text is back, and the focus is in the field that
  // holds it.
  await expect.poll(() => page.locator('input:focus').inputValue()).toBe('盘点')
})

test('the button of a running row action keeps the focus, so that the arrow keys still work', async () => {
  const table = page.getByRole('grid', { name: '一行能做的事' })
  await table.getByRole('button', { name: '完成' }).first().press('Enter')
  await table.locator('.is-loading:focus').waitFor()
  // Keys go to the focused element. Had the running button lost the focus, this key would go to
  // the page body and never reach the table.
  await page.keyboard.press('ArrowLeft')
  await page.locator('table:focus').waitFor()
})

test("a row's menu stays open when the table reloads, and works by keyboard", async () => {
  const row = page.getByRole('grid', { name: '一行能做的事' }).getByRole('row').nth(2)
  await row.getByRole('button', { name: '更多' }).press('Enter')
  const entry = row.getByRole('menuitem', { name: '改派' })
  await entry.waitFor()
  const readCount = page.getByText(/读取了 \d+ 次/)
  const before = await readCount.textContent()
  // A changed count proves that the table was read again while the menu was open. Only then are
  // the keys pressed.
  await expect.poll(() => readCount.textContent()).not.toBe(before)
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await page.getByText('已改派').waitFor()
  await entry.waitFor({ state: 'hidden' })
})

test('the dialogs of a task work by keyboard, and a required field that was left empty gets the focus', async () => {
  await page.getByRole('button', { name: '接单' }).press('Enter')
  const claim = page.getByRole('dialog', { name: '接单' })
  // The submit button has to have the focus before Enter is pressed, or the key would go
  // elsewhere.
  await claim.locator('button[type=submit]:focus').waitFor()
  await page.keyboard.press('Enter')
  await page.getByText('办好了').waitFor()

  await page.getByRole('button', { name: '回报清仓' }).press('Enter')
  const report = page.getByRole('dialog', { name: '回报进展' })
  const note = report.getByLabel('做了什么')
  await note.fill('挪了库位')
  // Enter in this field submits the report while the required 处理方式 is still empty.
  await report.getByLabel('执行方式').press('Enter')
  await report.getByRole('alert').getByText('请选处理方式').waitFor()
  await report.locator('.is-error :focus').waitFor()
  // The focus has moved to the field with the error, so Enter opens its list without a click or
  // Tab.
  await page.keyboard.press('Enter')
  await page.getByRole('option', { name: '调拨' }).waitFor()
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await report.locator('.is-error').waitFor({ state: 'detached' })
  expect(await note.inputValue()).toBe('挪了库位')
  // The note and the choice would be lost, so Escape must ask first.
  await page.keyboard.press('Escape')
  await page.getByRole('dialog', { name: '放弃填写的内容？' }).waitFor()
})

test('in an AI answer, a table can be copied and exported and a chart explored by keyboard', async () => {
  // The test reads the clipboard itself, which a page may not do without this permission.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const answer = page.locator('.answer-view')
  const table = answer
    .locator('section')
    .filter({ has: page.getByRole('table', { name: '关键数' }) })
  await table.getByRole('button', { name: '复制表格' }).press('Enter')
  await page.getByText('表格已复制').waitFor()
  const copied = await page.evaluate(() => navigator.clipboard.readText())
  expect(copied.split('\n')[1]).toBe('扣推广后利润（发货口径）\t¥61,840\t¥84,260\t−26.6%')

  // Starts waiting before the button is pressed, as a download that began earlier would be missed.
  const saving = page.waitForEvent('download')
  await table.getByRole('button', { name: '导出表格' }).press('Enter')
  expect((await saving).suggestedFilename()).toMatch(/^关键数_\d{4}-\d\d-\d\d\.csv$/)

  const chart = answer.getByRole('img', { name: /^近 14 天扣推广后利润/ })
  const drawn = () =>
    chart.locator('canvas').evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL())
  await chart.focus()
  // Taken after the chart got the focus, so the later difference comes from the arrow key and not
  // from a focus mark. The chart is a canvas, so its pixels are all there is to compare.
  const before = await drawn()
  await chart.press('ArrowRight')
  await expect.poll(drawn).not.toBe(before)
})

// The style '* {}' changes nothing. The other one hides the rest of the gallery, so that little or
// nothing is left above the answer to scroll.
test.each([
  ['with the answer further down the page', '* {}'],
  [
    'with the answer at the top of the page',
    '.gallery > :not(:has(.answer-view)), .td-panel-head { display: none }',
  ],
])('the visible part of an AI answer stays in place when the answer ends, %s', async (_, style) => {
  const answer = page.locator('.answer-view')
  await page.getByRole('button', { name: '逐字播放' }).click()
  await page.addStyleTag({ content: style })
  const conclusion = answer.getByText('一半是三个老客户没有下单')
  await conclusion.waitFor()
  await conclusion.evaluate((text) => text.scrollIntoView({ block: 'center' }))
  // Measured while the answer is still being played. The text awaited next appears at its end,
  // when the position must be exactly the same.
  const before = await conclusion.boundingBox()
  await answer.getByText('纯文本回答，可整段复制').waitFor()
  expect((await conclusion.boundingBox())?.y).toBe(before?.y)

  const tools = answer.getByText(/^参数：/).first()
  expect(await tools.isVisible()).toBe(true)
  await page.locator('.gallery').evaluate((gallery) => gallery.scrollBy(0, 300))
  // The tool details go only once the reader scrolls. Their removal must not add to the movement,
  // so the conclusion ends up exactly 300 pixels higher.
  await tools.waitFor({ state: 'detached' })
  expect((await conclusion.boundingBox())?.y).toBe((before?.y ?? 0) - 300)
})
