/*
 * Connects a page's requests with the host's functions. `ipcMain.handle` stores one handler for
 * each channel in a shared map, and `answerPage` looks it up there. Either a value or an error
 * text comes back, so a failing handler doesn't make the promise reject.
 */
import type { IpcMain, IpcMainInvokeEvent, WebContents, WebFrameMain } from 'electron'
import type { Answer } from './page_channel'
import type { PartOf } from './real'

type Handler = (event: IpcMainInvokeEvent, ...args: unknown[]) => unknown

const handlers = new Map<string, Handler>()

export const ipcMain = {
  handle(channel: string, handler: Handler) {
    if (handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`)
    }
    handlers.set(channel, handler)
  },
} satisfies PartOf<IpcMain>

/** Lets the host answer a page's request; `address` is that of the asking frame. */
export async function answerPage(
  sender: unknown,
  address: string,
  channel: string,
  args: readonly unknown[],
): Promise<Answer> {
  const handler = handlers.get(channel)
  const event = {
    sender: sender as WebContents,
    senderFrame: { url: address } as WebFrameMain,
  } as IpcMainInvokeEvent
  try {
    if (!handler) throw new Error(`No handler registered for '${channel}'`)
    // Awaiting inside the `try` also catches a handler's later rejection. A result that can't be
    // cloned, such as a function, becomes an error answer too.
    return { value: structuredClone(await handler(event, ...args)) }
  } catch (error) {
    return { error: String(error) }
  }
}
