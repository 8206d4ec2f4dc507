/*
 * Tests the dialog for receive settings from loading to saving, using a fake hub and voice
 * service. Requests and callbacks go into one shared log, so the tests check their order as well
 * as their content. Toasts are recorded separately. Each test gets freshly loaded settings from
 * the open helper and overrides just the responses it needs.
 */
import { expect, test } from 'vitest'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { recordToasts } from '../../../base/model_kit/testing'
import { createReceiveSettings } from './settings_model'

const row = (group: string, more = {}) => ({
  group,
  mute: false,
  required: false,
  popup: true,
  qq: false,
  voice: true,
  ...more,
})

/**
 * One plain group, one muted, one required whose stored mute and popup values must be ignored, and
 * one whose name is no group but exists on every plain object.
 */
const ROWS = [
  row('order'),
  row('promo', { mute: true }),
  row('finance', { required: true, mute: true, popup: false }),
  row('constructor'),
]

async function open(responses: Partial<Record<string, ApiResult>> = {}, person = () => 'P1') {
  const log: unknown[] = []
  const { recorded: toasts, toast } = recordToasts()
  const respond = async (name: string, ...sent: unknown[]) => {
    if (sent.length > 0) log.push([name, ...sent])
    // A request without a prepared response succeeds with an empty reply.
    return responses[name] ?? okResponse()
  }
  const settings = createReceiveSettings({
    hub: {
      channels: async () =>
        responses.channels ?? okResponse({ items: ROWS, urgent: { voice: true } }),
      setUrgentVoice: (voice) => respond('setUrgentVoice', voice),
      setChannels: (group, body) => respond(`set_${group}`, body),
      setMute: (group, mute) => respond('setMute', group, mute),
      readGroup: (group, scope) => respond('readGroup', group, scope),
    },
    voices: {
      // The 3 is a malformed entry among the voice names.
      voices: async () => responses.voices ?? okResponse({ voices: ['a', 'b', 3], current: 'a' }),
      saveVoice: (voice) => respond('saveVoice', voice),
    },
    readOnly: () => false,
    scope: () => ({ company: 'SH03', shop: '' }),
    toast,
    changed: () => void log.push('changed'),
    close: () => void log.push('close'),
    hearSample: async () => undefined,
    who: person,
  })
  await settings.load()
  return { ...settings, log, toasts }
}

test("switches show the settings in effect, and a locked switch can't be turned off", async () => {
  const { state, flip } = await open()
  // Promo is all off because it is muted, although popup and voice are stored as on. Finance has
  // popup and QQ on because it is required, and the unknown group is left out.
  expect(state.edits).toEqual({
    order: { popup: true, qq: false, voice: true },
    promo: { popup: false, qq: false, voice: false },
    finance: { popup: true, qq: true, voice: true },
  })
  flip('finance', 'popup')
  expect(state.edits.finance?.popup).toBe(true)
})

test('only changed settings are sent, and failures are listed by name', async () => {
  const { state, flip, save, log, toasts } = await open({
    saveVoice: errorResponse(503),
    set_order: okResponse(row('order', { qq: true })),
    set_promo: okResponse({}),
  })
  state.selectedVoice = 'b'
  flip('order', 'qq')
  // Flipped twice, the voice switch is back at its loaded value and must not be sent.
  flip('order', 'voice')
  flip('order', 'voice')
  // Popup is stored as on for promo but is off in effect, so turning it on counts as a change.
  flip('promo', 'popup')
  await save()
  // One confirmed group is enough to report a change, while the failures keep the dialog open.
  expect(log).toEqual([
    ['saveVoice', 'b'],
    ['set_order', { qq: true }],
    ['set_promo', { popup: true }],
    'changed',
  ])
  expect(state.failed).toBe(
    '已保存：订单；未保存或未确认：音色：数据服务暂时不可用，请稍后刷新；推广：返回不完整，保存结果未确认',
  )
  expect(toasts).toEqual([`error: ${state.failed}`])
})

test('saving without changes closes the dialog, and switches are locked while a save is running', async () => {
  const { state, flip, save, log, toasts } = await open({
    setUrgentVoice: okResponse({ voice: false }),
  })
  // Nothing was edited, so this only closes the dialog and logs no request.
  await save()
  state.urgentVoice = false
  const saving = save()
  // Flipped while the save is still running, so it must have no effect.
  flip('order', 'qq')
  await saving
  expect(state.edits.order?.qq).toBe(false)
  expect(log).toEqual(['close', ['setUrgentVoice', false], 'changed', 'close'])
  expect(toasts).toEqual(['info: 没有改动，不用保存', 'success: 已保存：紧急语音'])
})

test('muting a group is saved at once, and marking it as read covers the selected company and shop', async () => {
  const { state, flip, setMute, readGroup, log, toasts } = await open({
    setMute: okResponse({ mute: true }),
    readGroup: okResponse({ changed: 0, skipped_urgent: 0 }),
  })
  // This unsaved edit is dropped when the group is muted: its switches then show all channels off.
  flip('order', 'qq')
  await setMute('order', true)
  expect(state.edits.order).toEqual({ popup: false, qq: false, voice: false })
  await readGroup('order')
  // The first log entry, for the muting itself, is skipped. Marking as read reports a change even
  // when the reply counts 0 messages.
  expect(log.slice(1)).toEqual([['readGroup', 'order', { company: 'SH03', shop: '' }], 'changed'])
  expect(toasts).toEqual([
    'info: 免打扰已立即生效；其他提醒方式仍需点保存',
    'info: 本类没有可标为已读的消息',
  ])
})

// In the second case the reply lacks the urgent part, which makes the whole reply unusable.
test.each([
  ['failed to load', errorResponse(404), '提醒方式没取到：这项功能还没开通'],
  ['are incomplete', okResponse({ items: ROWS }), '提醒方式返回不完整，请重试；取到前不能保存'],
])('saving is refused if the receive settings %s', async (_, channels, text) => {
  const { state, save, log } = await open({ channels, voices: okResponse({ voices: [] }) })
  expect([state.failed, state.voiceFailed]).toEqual([text, '音色清单为空，尚未配置可用音色'])
  await save()
  // The log stays empty, so the refusal happens before any request.
  expect([state.failed, log]).toEqual(['提醒方式没取到，请先重试，暂时不能保存', []])
})

test('saving the receive settings stops when another person signs in', async () => {
  let person = 'P1'
  const { state, flip, save, log, toasts } = await open({}, () => person)
  state.selectedVoice = 'b'
  flip('order', 'qq')
  const pending = save()
  // The voice request is already out when the person changes. The group's request, the toast and
  // the callbacks must not follow.
  person = 'P2'
  await pending
  expect([log, toasts]).toEqual([[['saveVoice', 'b']], []])
})
