// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createApp, h, nextTick } from 'vue'
import { createToday } from './model'
import plan_row from './plan_row.vue'

test('the box of an item that could not be completed is empty again', async () => {
  const refused = { ok: false, status: 500, data: null, error: '服务忙', noAudioReason: null }
  const refuse = () => new Promise<typeof refused>((done) => setTimeout(done, 5, refused))
  const today = createToday({
    api: { get: refuse },
    plan: { today: refuse, tasks: refuse, setTaskStatus: refuse },
    now: Date.now,
    timers: { setTimeout, clearTimeout: (timer) => clearTimeout(timer as number) },
    complain: () => undefined,
  })
  const day = { plan_date: '2026-03-01', planned_time: null }
  const item = { id: 1, title: '补货', status: 'pending', priority: 'high', ...day }
  const app = createApp(() => h(plan_row, { item, today }))
  app.component('ElButton', () => null)
  app.mount(document.body)

  const box = document.querySelector('input')
  box?.click()
  expect(today.ticks.state.rows.get(1)).toBe('busy')
  await today.ticks.atRest()
  await nextTick()
  expect([box?.checked, box?.disabled]).toEqual([false, false])
  app.unmount()
})
