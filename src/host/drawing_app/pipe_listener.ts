import { createServer } from 'node:net'
import type { Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const NONCE = /^[0-9a-f]{32}$/
const NAME = 'lhoa-pixora-launch-'
const PIPE_MAX_CONNECTIONS = 4

/** Windows has a place of its own for pipes; elsewhere they are files. */
export function pipeName(nonce: string, platform: NodeJS.Platform = process.platform): string {
  if (!NONCE.test(nonce)) throw new Error('nonce 不合法')
  const name = NAME + nonce
  return platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), name)
}

/** One program at the other end of the pipe. Its faults show as a close, or as a failed write. */
export interface Connection {
  readonly onData: (hear: (chunk: Uint8Array) => void) => void
  readonly onClose: (hear: () => void) => void
  readonly write: (text: string, done: (error: Error | null | undefined) => void) => void
  /** Closes once all is written. */
  readonly end: () => void
  /** Closes at once. */
  readonly destroy: () => void
}

const wrap = (socket: Socket): Connection => {
  socket.on('error', () => undefined)
  return {
    onData: (hear) => void socket.on('data', hear),
    onClose: (hear) => void socket.on('close', hear),
    write: (text, done) => void socket.write(text, done),
    end: () => void socket.end(),
    destroy: () => void socket.destroy(),
  }
}

/** Listens at one pipe. Closing it leaves the connections that are open. */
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
