import { createServer } from 'node:net'
import type { Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const NONCE = /^[0-9a-f]{32}$/
const NAME = 'lhoa-pixora-launch-'
const PIPE_MAX_CONNECTIONS = 4

/** The path of the pipe: a named pipe on Windows, a temporary socket file on other systems. */
export function pipeName(nonce: string, platform: NodeJS.Platform = process.platform): string {
  if (!NONCE.test(nonce)) throw new Error('nonce 不合法')
  const name = NAME + nonce
  return platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), name)
}

/** A connection to one program. Errors only appear as `onClose` or in the callback of `write`. */
export interface Connection {
  readonly onData: (listener: (chunk: Uint8Array) => void) => void
  readonly onClose: (listener: () => void) => void
  readonly write: (text: string, done: (error: Error | null | undefined) => void) => void
  /** Closes after all data have been written. */
  readonly end: () => void
  /** Closes at once. */
  readonly destroy: () => void
}

const wrap = (socket: Socket): Connection => {
  socket.on('error', () => undefined)
  return {
    onData: (listener) => void socket.on('data', listener),
    onClose: (listener) => void socket.on('close', listener),
    write: (text, done) => void socket.write(text, done),
    end: () => void socket.end(),
    destroy: () => void socket.destroy(),
  }
}

/** Creates a listener for one pipe. Closing the listener keeps the open connections. */
export function createNetPipeListener() {
  const server = createServer()
  server.maxConnections = PIPE_MAX_CONNECTIONS

  return Object.freeze({
    listen: (name: string, onConnection: (connection: Connection) => void) =>
      new Promise<void>((resolve, reject) => {
        server.on('error', reject)
        server.on('connection', (socket) => onConnection(wrap(socket)))
        server.listen(name, resolve)
      }),
    close: () => void server.close(),
  })
}

export type PipeListener = ReturnType<typeof createNetPipeListener>
