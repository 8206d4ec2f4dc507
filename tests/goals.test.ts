/*
 * Changes one goal from the list, the drawer and the update dialog in turn, and checks after each
 * step that the goal's row in the list follows without a reload.
 */
import { test } from './harness'

test('completing a milestone in the list or adding one in the drawer updates the progress of its goal', async ({
  client,
}) => {
  await client.login('程小溪')
  const main = await client.openScreen('plans/goals')
  const list = main.getByRole('grid', { name: '里程碑' })
  const goal = list.getByRole('row', { name: /^新增 30 位代发客户/ })
  await goal.getByText('1/4').waitFor()
  const step = list.getByRole('row', { name: /^给前 50 位打电话/ })
  await step.getByRole('button', { name: '标完成' }).click()
  await step.getByRole('button', { name: '取消完成' }).waitFor()
  // Completing one more of the four milestones turns 1/4 into 2/4.
  await goal.getByText('2/4').waitFor()

  await goal.getByRole('button', { name: '新增 30 位代发客户' }).click()
  const drawer = main.getByRole('dialog', { name: /^新增 30 位代发客户/ })
  // Escape closes the calendar, not the drawer around it.
  await drawer.getByLabel('目标日期').click()
  const calendar = main.locator('.el-picker-panel')
  await calendar.waitFor()
  await main.keyboard.press('Escape')
  await calendar.waitFor({ state: 'hidden' })
  // Filling this field also shows that Escape has left the drawer open.
  await drawer.getByPlaceholder(/^新里程碑/).fill('回访第一批')
  await drawer.getByRole('button', { name: '添加' }).click()
  await drawer.getByRole('row', { name: /回访第一批/ }).waitFor()
  // The new milestone is not completed, so just the total grows, from 2/4 to 2/5.
  await goal.getByText('2/5').waitFor()

  await drawer.getByRole('button', { name: '更新进度' }).click()
  const dialog = main.getByRole('dialog', { name: '更新目标' })
  await dialog.getByRole('button', { name: '75%' }).click()
  await dialog.getByRole('button', { name: '保存' }).click()
  await goal.getByText('75%').waitFor()
})
