// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from 'vitest'
import { effectScope, nextTick } from 'vue'
import type { EffectScope } from 'vue'
import { store } from '../../base/store'
import { useViewReadOnly } from './view_as_guard'

/**
 * Written out instead of imported, so that a changed `VIEW_READ_ONLY` makes the test fail.
 */
const READ_ONLY = '切换视角时只能看，不能改'

async function view(read_only: boolean) {
  const me = { person_no: 'A1', roles: [{ role: 'hq' }], read_only }
  store.auth = { loggedIn: true, me, loginBusy: false }
  // The guard's watcher has `flush: 'post'`, so the buttons change only after this tick.
  await nextTick()
}

const button = (id: string) => document.getElementById(id) as HTMLButtonElement

let scope: EffectScope
beforeEach(() => {
  // `off` is disabled from the start, `named` has its word only in the label, and `open` and `tab`
  // contain such words but are exempt. `marked` shows that `data-view-write` takes precedence over
  // the tab list.
  document.body.innerHTML = `
    <button id="save" title="草稿">保存草稿</button>
    <button id="off" disabled>删除</button>
    <button id="named" aria-label="标为已读"></button>
    <button id="refresh">刷新</button>
    <button id="open" data-view-control>上传记录</button>
    <div role="tablist"><button id="tab">已读</button><button id="marked" data-view-write>全部</button></div>`
  scope = effectScope()
  scope.run(useViewReadOnly)
})
afterEach(() => {
  scope.stop()
})

const disabled = () =>
  [...document.querySelectorAll('button')].filter((each) => each.disabled).map(({ id }) => id)

/** Polls, as a MutationObserver runs later than Vue's updates. */
const soonDisabled = (...ids: string[]) => expect.poll(disabled, { interval: 1 }).toEqual(ids)

test('viewing the client as somebody else disables the buttons that write, and returning restores them', async () => {
  await view(true)
  expect(disabled()).toEqual(['save', 'off', 'named', 'marked'])
  expect(button('save').title).toBe(READ_ONLY)

  await view(false)
  // `off` stays disabled because its stored state was already disabled.
  expect(disabled()).toEqual(['off'])
  expect([button('save').title, button('save').className]).toEqual(['草稿', ''])
})

test('disabled buttons stay disabled after a re-render, and buttons that write in a new dialog are disabled, too', async () => {
  await view(true)
  // Imitates a re-render that overwrites what the guard has set. The observer watches both
  // attributes and disables the button again.
  Object.assign(button('save'), { disabled: false, className: 'el-button' })
  document.body.insertAdjacentHTML('beforeend', '<div><button id="late">提交</button></div>')
  await soonDisabled('save', 'off', 'named', 'marked', 'late')
  expect(button('save').classList).toContain('admin-view-write-disabled')

  // The new label has no write word. The tooltip is judged by its stored text, 草稿, which has none
  // either, so `save` is restored and leaves the list.
  button('save').textContent = '关闭'
  await soonDisabled('off', 'named', 'marked', 'late')
})
