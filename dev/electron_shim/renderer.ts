/**
 * Stands in for the module `electron` in the bridge. It runs in the page itself, before the page's
 * own scripts. All values are cloned, as between Electron's processes.
 */
import type { ContextBridge, IpcRenderer, IpcRendererEvent } from 'electron'
import { HEAR, RELEASE, TELL, pack, unpack } from './page_channel'
import type { Answer, FromHost, FromPage, Note, TextUnderMouse } from './page_channel'
import type { PartOf } from './real'

type Listener = (event: IpcRendererEvent, ...args: unknown[]) => void

const scope = globalThis as unknown as Record<string, unknown>
const say = scope[TELL] as (text: string) => void
// eslint-disable-next-line @typescript-eslint/no-dynamic-delete
delete scope[TELL]
const send = (words: FromPage) => say(pack(words))
const tell = (note: Note, url: string) => send({ note, url })

const listeners = new Map<string, Set<Listener>>()
const waiting = new Map<number, (answer: Answer) => void>()
let lastId = 0

function hear(words: FromHost) {
  if ('id' in words) {
    waiting.get(words.id)?.(words.answer)
    waiting.delete(words.id)
    return
  }
  for (const listener of [...(listeners.get(words.channel) ?? [])])
    listener({} as IpcRendererEvent, ...words.args)
}
Object.defineProperty(scope, HEAR, { value: (text: string) => hear(unpack(text) as FromHost) })

const DEEPEST = 1000
/** Returns the value, unless it is nested too deeply for Electron's context bridge. */
function carried(value: unknown, depth = 0): unknown {
  if (depth > DEEPEST) throw new TypeError('Electron contextBridge recursion depth exceeded.')
  if (typeof value === 'object' && value !== null && !(value instanceof Uint8Array))
    for (const entry of Object.values(value)) carried(entry, depth + 1)
  return value
}

export const contextBridge = {
  exposeInMainWorld(key: string, api: unknown) {
    Object.defineProperty(scope, key, { value: Object.freeze(api), enumerable: true })
  },
} satisfies PartOf<ContextBridge>

export const ipcRenderer = {
  async invoke(channel: string, ...args: unknown[]) {
    const answer = await new Promise<Answer>((resolve) => {
      waiting.set((lastId += 1), resolve)
      send({ id: lastId, url: location.href, channel, args: structuredClone(args) })
    })
    if ('error' in answer)
      throw new Error(`Error invoking remote method '${channel}': ${answer.error}`)
    return carried(answer.value)
  },
  on(channel: string, listener: Listener) {
    const heard = listeners.get(channel) ?? new Set()
    listeners.set(channel, heard.add(listener))
    return this as unknown as IpcRenderer
  },
  removeListener(channel: string, listener: Listener) {
    listeners.get(channel)?.delete(listener)
    return this as unknown as IpcRenderer
  },
} satisfies Partial<IpcRenderer>

tell('started', location.href)

// Blocks navigation to other documents and asks the host instead, which may load the address.
navigation.addEventListener('navigate', (event) => {
  const { destination, hashChange } = event
  if (hashChange || destination.sameDocument) {
    tell('moved', destination.url)
  } else if (event.cancelable && event.downloadRequest === null) {
    event.preventDefault()
    tell('leaves', destination.url)
  }
})

// Makes Chromium ask before the window closes, so that the host can decide.
const holdOpen = (event: Event) => event.preventDefault()
addEventListener('beforeunload', holdOpen)
ipcRenderer.on(RELEASE, () => removeEventListener('beforeunload', holdOpen))

function open(address: string) {
  tell('opens', address)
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

// An Electron window without a menu has no shortcut for reloading the page.
addEventListener(
  'keydown',
  (event) => {
    const reloads = event.key === 'F5' || (event.key.toLowerCase() === 'r' && event.ctrlKey)
    if (reloads) event.preventDefault()
  },
  true,
)
