import type { IpcRenderer, IpcRendererEvent } from 'electron'
import { EVENTS, INVOKE } from '../shared/channels'
import type { Bridge, EventName } from '../shared/channels'

const NAMES: readonly string[] = Object.values(EVENTS)

/** Electron puts this before the host's error message. Pages show the message without it. */
const ELECTRON_PREFIX = /^Error invoking remote method '[^']*': (?:\w*Error: )?/

/**
 * Creates `mv`, the object through which pages call the main process. It has a function for each
 * request in `INVOKE`, and `on` to subscribe to events.
 */
export function createBridge(ipc: Pick<IpcRenderer, 'invoke' | 'on' | 'removeListener'>): Bridge {
  async function invoke(channel: string, args: readonly unknown[]) {
    try {
      return (await ipc.invoke(channel, ...args)) as unknown
    } catch (error) {
      throw new Error(String((error as Error).message).replace(ELECTRON_PREFIX, ''))
    }
  }

  const operations = Object.entries(INVOKE).map(([name, { channel }]) => [
    name,
    (...args: unknown[]) => invoke(channel, args),
  ])

  return {
    ...Object.fromEntries(operations),
    on(event: EventName, handle: (payload: never) => void) {
      if (!NAMES.includes(event)) throw new Error(`未登记的事件：${String(event)}`)
      const listener = (_event: IpcRendererEvent, payload: unknown) => handle(payload as never)
      ipc.on(event, listener)
      return () => void ipc.removeListener(event, listener)
    },
  } as Bridge
}
