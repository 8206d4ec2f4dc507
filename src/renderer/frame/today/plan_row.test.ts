// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createApp, h, nextTick } from 'vue'
import type { ApiResult } from '../../../shared/records'
import { errorResponse } from '../../../shared/testing'
import { createToday } from './model'
import plan_row from './plan_row.vue'

test('the checkbox of a plan item is cleared if completing the item fails', async () => {
  let respond: () => void = () => undefined
  const refuse = () =>
    new Promise<ApiResult>((done) => {
      respond = () => done(errorResponse(500, '服务忙'))
    })
  const today = createToday({
    api: { get: refuse },
    plan: { today: refuse, tasks: refuse, setTaskStatus: refuse },
    now: Date.now,
    timers: { setTimeout, clearTimeout: (timer) => clearTimeout(timer as number) },
    showError: () => undefined,
    isHovered: () => false,
  })
  const day = { plan_date: '2026-03-01', planned_time: null }
  const item = { id: 1, title: '补货', status: 'pending', priority: 'high', ...day }
  const app = createApp(() => h(plan_row, { item, today }))
  app.component('ElButton', () => null)
  app.mount(document.body)

  const box = document.querySelector('input')
  box?.click()
  await nextTick()
  expect([box?.checked, box?.disabled]).toEqual([true, true])
  respond()
  await today.ticks.whenIdle()
  await nextTick()
  expect([box?.checked, box?.disabled]).toEqual([false, false])
  app.unmount()
})
