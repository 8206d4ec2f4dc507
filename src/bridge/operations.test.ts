/*
 * Tests the bridge without Electron, on an event emitter that stands in for `ipcRenderer` and
 * whose `invoke` each test supplies.
 */
import type { IpcRenderer } from 'electron'
import { EventEmitter } from 'node:events'
import { expect, test } from 'vitest'
import { EVENTS, INVOKE } from '../shared/channels'
import { createBridge } from './operations'

function bridgeTo(invoke: (channel: string, ...args: unknown[]) => unknown) {
  const events = new EventEmitter()
  // `Object.assign` returns the emitter itself, so what a test emits on `events` reaches the
  // listeners added through `mv.on`.
  const ipc = Object.assign(events, { invoke }) as unknown as IpcRenderer
  return { events, mv: createBridge(ipc) }
}

test('each bridge operation calls its own channel with unchanged arguments', async () => {
  // The fake host echoes channel and arguments, so the result shows exactly what was sent.
  const { mv } = bridgeTo((...message) => Promise.resolve(message))
  for (const [name, { channel }] of Object.entries(INVOKE)) {
    const operation = mv[name as keyof typeof INVOKE] as (...args: unknown[]) => Promise<unknown>
    expect(await operation(3, 'ended')).toEqual([channel, 3, 'ended'])
  }
})

// The second text itself begins with "Error: ", which must survive: only the first one, added in
// transit, is removed.
test.each(['只有主窗口可以调用', 'Error: odd, but the host said so'])(
  'an error of the host reaches the page without Electron’s prefix: %s',
  async (text) => {
    const { mv } = bridgeTo((channel) =>
      Promise.reject(new Error(`Error invoking remote method '${channel}': Error: ${text}`)),
    )
    // Given an Error, `toThrow` compares the whole message; a string would also match a message
    // that still has the prefix.
    await expect(mv.logout()).rejects.toThrow(new Error(text))
  },
)

test('event listeners get only the payload and can unsubscribe one by one', () => {
  const { events, mv } = bridgeTo(() => null)
  const received: unknown[][] = []
  const unsubscribe = mv.on(EVENTS.unread, (...args: unknown[]) =>
    received.push(['first', ...args]),
  )
  mv.on(EVENTS.unread, (...args: unknown[]) => received.push(['second', ...args]))

  events.emit(EVENTS.unread, { sender: 'host' }, 5)
  unsubscribe()
  events.emit(EVENTS.unread, { sender: 'host' }, 0)

  expect(received).toEqual([
    ['first', 5],
    ['second', 5],
    ['second', 0],
  ])
})

test('subscribing to an event that is not in the channel table throws', () => {
  const { events, mv } = bridgeTo(() => null)
  expect(() => mv.on('inbox:rubbish' as never, () => null)).toThrow('未登记的事件：inbox:rubbish')
  // The name is checked before anything is registered, so a refused subscription leaves no
  // listener behind.
  expect(events.eventNames()).toEqual([])
})
