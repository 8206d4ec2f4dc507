/*
 * Works through the schedule screen: the life of a plan item, typed and chosen dates and times, a
 * shift handover and the calendar of the week. Items are found by lane and title, and a move is
 * proven by the row leaving one lane and appearing in another. Dates are computed from the current
 * day in Shanghai, so the tests don't depend on when they run.
 */
import type { Locator } from 'playwright-core'
import { expect } from 'vitest'
import { shanghaiDate } from '../src/core/tools/days'
import { TIMEOUT_MS, test } from './harness'
import { mouseOn } from './mouse'

test('a plan item can be created, postponed, completed, reopened and deleted', async ({
  client,
}) => {
  await client.login('程小溪')
  const main = await client.openScreen('plans/schedule')
  await main.getByRole('button', { name: '新建日程' }).click()
  const dialog = main.getByRole('dialog', { name: '新建计划' })
  await dialog.getByLabel('计划标题').fill('清点样品间')
  await dialog.getByLabel('开始时间').fill('9')
  await dialog.getByRole('button', { name: '保存' }).click()

  // Looks the row up by lane, because the item moves from 今天 to 明天 during the test. The row is
  // searched again on each call.
  const item = (lane: string) =>
    main.getByRole('grid', { name: `${lane}的日程` }).getByRole('row', { name: /清点样品间/ })
  await item('今天').hover()
  await item('今天').getByRole('button', { name: '推迟' }).click()
  // The pattern covers the whole label: the day changes, while the 9 typed above has to show up as
  // 09:00.
  await main.getByRole('menuitem', { name: /^明天 · 明天 09:00$/ }).click()
  await main.getByText('已推迟到明天 09:00').waitFor()
  await item('今天').waitFor({ state: 'detached' })

  await main.getByRole('button', { name: /^明天/ }).click()
  await item('明天').getByRole('button', { name: '完成' }).click()
  // The completed row has to stay reachable in its lane, or there would be no button to reopen it.
  await item('明天').getByRole('button', { name: '改回待办' }).click()
  await item('明天').getByText('待办', { exact: true }).waitFor()
  await item('明天').click()
  const drawer = main.getByRole('dialog', { name: '清点样品间' })
  await drawer.getByText('1 次').waitFor()
  // The top bar stays usable while the drawer is open.
  await main.getByRole('button', { name: '账号菜单' }).click()
  await main.keyboard.press('Escape')
  const remove = drawer.getByRole('button', { name: '删除日程' })
  await remove.click()
  await main.getByRole('button', { name: '取消', exact: true }).click()
  // Cancelling has to give the focus back to the button that opened the question. It is polled, as
  // this may happen shortly after the click.
  const isFocused = () => remove.evaluate((button) => button === document.activeElement)
  await expect.poll(isFocused, TIMEOUT_MS).toBe(true)
  await remove.click()
  await main.getByRole('button', { name: '确定删除' }).click()
  await drawer.waitFor({ state: 'detached' })
  await expect.poll(() => item('明天').count(), TIMEOUT_MS).toBe(0)
})

test('the date of a plan item can be typed, its time typed or chosen, and an unreadable date is refused', async ({
  client,
}) => {
  await client.login('程小溪')
  const main = await client.openScreen('plans/schedule')
  const mouse = mouseOn(main)
  // `Number` drops leading zeros, so 2030-03-07 gives 3 and 7, typed below as 3月7日.
  const [, month, day] = shanghaiDate(1, Date.now()).split('-').map(Number)
  // Uses a real click and real keys, unlike `fill`. Selecting everything first makes the new text
  // replace the old.
  const retype = async (field: Locator, text: string) => {
    await mouse.click(field)
    await main.keyboard.press('ControlOrMeta+A')
    await main.keyboard.type(text)
  }

  await main.getByRole('button', { name: '新建日程' }).click()
  const createDialog = main.getByRole('dialog', { name: '新建计划' })
  const save = createDialog.getByRole('button', { name: '保存' })
  await createDialog.getByLabel('计划标题').fill('清点样品间')
  await mouse.click(createDialog.getByLabel('开始时间'))
  await mouse.click(main.getByRole('option', { name: '14:30' }))
  // A date that the field can't read: saving has to keep the dialog open with a message, so that
  // the date can be corrected.
  await retype(createDialog.getByLabel('日期'), '后天')
  await mouse.click(save)
  await createDialog.getByText('没看懂').waitFor()
  await retype(createDialog.getByLabel('日期'), `${String(month)}月${String(day)}日`)
  await mouse.click(save)
  await createDialog.waitFor({ state: 'detached' })

  await main.getByRole('button', { name: /^明天/ }).click()
  // The row's name begins with its time, so this checks the chosen 14:30 as well as the typed
  // date.
  await main.getByRole('row', { name: /^14:30 清点样品间/ }).click()
  await main.getByRole('button', { name: '调整时间' }).click()
  const moveDialog = main.getByRole('dialog', { name: '调整时间' })
  // A complete time shows no suggestions, which would cover the button.
  await retype(moveDialog.getByLabel('开始时间'), '11:00')
  await mouse.click(moveDialog.getByRole('button', { name: '保存' }))
  await main.getByRole('row', { name: /^11:00 清点样品间/ }).waitFor()
})

test('the handover of a shift to a colleague can be recorded', async ({ client }) => {
  await client.login('程小溪')
  const main = await client.openScreen('plans/schedule')
  // The list moves the panel below it when it has loaded.
  await main.locator('tbody tr[data-index]').first().waitFor()
  await main.getByText('本周班次与交接', { exact: true }).click()
  await main.getByRole('button', { name: '登记交接' }).click()
  const dialog = main.getByRole('dialog', { name: '登记交接' })
  // The colleague has to be filled in before the entry is saved, since the row checked at the end
  // contains that name.
  await dialog.getByText('叶南橙').waitFor()
  await dialog.getByLabel('班次').fill('中班')
  // `exact` keeps 登记 from also matching longer names such as 登记交接.
  await dialog.getByRole('button', { name: '登记', exact: true }).click()
  await main.getByRole('row', { name: /中班 程小溪 叶南橙/ }).waitFor()
})

test('clicking a day in the calendar of the week scrolls the list of the week into view', async ({
  client,
}) => {
  await client.login('程小溪')
  const main = await client.openScreen('plans/schedule')
  const days = main.getByRole('region', { name: '本周安排' }).getByRole('listitem')
  const week = main.getByRole('grid', { name: '本周的日程' })
  // Index 1 skips the first row of the grid. The row must lie in the window with its whole height,
  // not just touch it.
  const isVisible = () =>
    week
      .getByRole('row')
      .nth(1)
      .evaluate((row) => {
        const { top, bottom } = row.getBoundingClientRect()
        return top >= 0 && bottom <= innerHeight
      })
  // Tries the first and the seventh day. Each round scrolls to the day first, so the click has to
  // bring the list back into view.
  for (const at of [0, 6]) {
    await days.nth(at).scrollIntoViewIfNeeded()
    await days.nth(at).getByRole('button').click()
    await expect.poll(isVisible, TIMEOUT_MS).toBe(true)
  }
})
