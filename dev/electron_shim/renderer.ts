/**
 * Stands in for the module `electron` in the bridge, the client's preload script. Both run in the
 * page itself, before the page's own scripts. All values are cloned, as between Electron's
 * processes.
 */
import type { ContextBridge, IpcRenderer, IpcRendererEvent } from 'electron'
import { RECEIVE_FROM_HOST, RELEASE, SEND_TO_HOST, pack, unpack } from './page_channel'
import type { Outcome, FromHost, FromPage, PageEvent, TextUnderMouse } from './page_channel'
import type { PartOf } from './real'

type Listener = (event: IpcRendererEvent, ...args: unknown[]) => void

const scope = globalThis as unknown as Record<string, unknown>
const sendText = scope[SEND_TO_HOST] as (text: string) => void
// eslint-disable-next-line @typescript-eslint/no-dynamic-delete
delete scope[SEND_TO_HOST]
const send = (message: FromPage) => sendText(pack(message))
const report = (event: PageEvent, url: string) => send({ event, url })

const listeners = new Map<string, Set<Listener>>()
const waiting = new Map<number, (outcome: Outcome) => void>()
let lastId = 0

function receive(message: FromHost) {
  if ('id' in message) {
    waiting.get(message.id)?.(message.outcome)
    waiting.delete(message.id)
    return
  }
  for (const listener of [...(listeners.get(message.channel) ?? [])])
    listener({} as IpcRendererEvent, ...message.args)
}
Object.defineProperty(scope, RECEIVE_FROM_HOST, {
  value: (text: string) => receive(unpack(text) as FromHost),
})

const DEEPEST = 1000
/** Throws if a value is nested too deeply for Electron's context bridge, and else returns it. */
function checkDepth(value: unknown, depth = 0): unknown {
  if (depth > DEEPEST) throw new TypeError('Electron contextBridge recursion depth exceeded.')
  if (typeof value === 'object' && value !== null && !(value instanceof Uint8Array))
    for (const entry of Object.values(value)) checkDepth(entry, depth + 1)
  return value
}

export const contextBridge = {
  exposeInMainWorld(key: string, api: unknown) {
    Object.defineProperty(scope, key, { value: Object.freeze(api), enumerable: true })
  },
} satisfies PartOf<ContextBridge>

export const ipcRenderer = {
  async invoke(channel: string, ...args: unknown[]) {
    const outcome = await new Promise<Outcome>((resolve) => {
      waiting.set((lastId += 1), resolve)
      send({ id: lastId, url: location.href, channel, args: structuredClone(args) })
    })
    if ('error' in outcome)
      throw new Error(`Error invoking remote method '${channel}': ${outcome.error}`)
    return checkDepth(outcome.value)
  },
  on(channel: string, listener: Listener) {
    const known = listeners.get(channel) ?? new Set()
    listeners.set(channel, known.add(listener))
    return this as unknown as IpcRenderer
  },
  removeListener(channel: string, listener: Listener) {
    listeners.get(channel)?.delete(listener)
    return this as unknown as IpcRenderer
  },
} satisfies Partial<IpcRenderer>

report('started', location.href)

// Blocks navigation to other documents and asks the host instead, which may load the address.
navigation.addEventListener('navigate', (event) => {
  const { destination, hashChange } = event
  if (hashChange || destination.sameDocument) {
    report('moved', destination.url)
  } else if (event.cancelable && event.downloadRequest === null) {
    event.preventDefault()
    report('leaves', destination.url)
  }
})

// Makes Chromium ask before the window closes, so that the host can decide.
const holdOpen = (event: Event) => event.preventDefault()
addEventListener('beforeunload', holdOpen)
ipcRenderer.on(RELEASE, () => removeEventListener('beforeunload', holdOpen))

function open(address: string) {
  report('opens', address)
  return null
}
window.open = (address = 'about:blank') => open(new URL(address, location.href).href)

/**
 * Handles links that a browser would open in a new window, because of their `target` or the way
 * they were clicked.
 */
function followElsewhere(event: MouseEvent) {
  const link = event.composedPath().find((each) => each instanceof HTMLAnchorElement)
  if (!link?.href || event.defaultPrevented) return
  const elsewhere = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey
  if (!elsewhere && ['', '_self'].includes(link.target)) return
  event.preventDefault()
  open(link.href)
}
addEventListener('click', followElsewhere)
addEventListener('auxclick', followElsewhere)

function textAt(event: MouseEvent): TextUnderMouse {
  const [target] = event.composedPath()
  const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
  const isEditable = isField ? !target.disabled && !target.readOnly : false
  const selectionText = isField
    ? target.value.slice(target.selectionStart ?? 0, target.selectionEnd ?? 0)
    : String(getSelection())
  const canCopy = selectionText !== ''
  const canCut = isEditable && canCopy
  const editFlags = { canCut, canCopy, canPaste: isEditable, canSelectAll: true }
  return { isEditable, selectionText, editFlags }
}
// Electron's pages have no context menu of their own; the host may open one.
addEventListener('contextmenu', (event) => {
  if (!event.defaultPrevented) send({ menuFor: textAt(event) })
  event.preventDefault()
})

addEventListener('mouseup', () => send({ mouse: 'mouseUp' }), true)

// Disables Chromium's shortcuts for reloading. An Electron window without a menu has none.
addEventListener(
  'keydown',
  (event) => {
    const reloads = event.key === 'F5' || (event.key.toLowerCase() === 'r' && event.ctrlKey)
    if (reloads) event.preventDefault()
  },
  true,
)
