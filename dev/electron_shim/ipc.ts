/*
 * Keeps one handler per channel and answers page requests with it, turning every failure into an
 * `error` outcome instead of a rejection.
 */
import type { IpcMain, IpcMainInvokeEvent, WebContents, WebFrameMain } from 'electron'
import type { Outcome, FromPage } from './page_channel'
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

/** Calls the host's handler for a page's request and returns the result. */
export async function handleRequest(
  sender: unknown,
  { url, channel, args }: Extract<FromPage, { channel: string }>,
): Promise<Outcome> {
  const handler = handlers.get(channel)
  const event = {
    sender: sender as WebContents,
    senderFrame: { url } as WebFrameMain,
  } as IpcMainInvokeEvent
  try {
    // Thrown inside the `try`, so that a page asking for an unknown channel gets an answer too.
    if (!handler) throw new Error(`No handler registered for '${channel}'`)
    // The clone detaches the result from the host's own objects. A result that can't be cloned,
    // such as a function, becomes an `error` outcome.
    return { value: structuredClone(await handler(event, ...args)) }
  } catch (error) {
    return { error: String(error) }
  }
}
