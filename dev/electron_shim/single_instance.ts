/**
 * Allows one client per data folder. The first client listens on a socket named after the folder. A
 * later client sends its arguments there and quits.
 */
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const CALL = `
  const socket = require('node:net').connect(process.argv[1])
  socket.on('connect', () => socket.end(process.argv[2]))
  socket.on('error', () => process.exit(1))
`

function socketPathFor(folder: string) {
  const name = `oa-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`)
}

/**
 * Sends this client's arguments to the first client. Returns false if none is running. A helper
 * process connects, as the host needs the result synchronously.
 */
function notifyFirst(socketPath: string) {
  if (process.platform !== 'win32' && !existsSync(socketPath)) return false
  const greeting = JSON.stringify([process.argv, process.cwd()])
  const { status } = spawnSync(process.execPath, ['-e', CALL, socketPath, greeting], {
    timeout: 5000,
  })
  return status === 0
}

export function holdSingleInstance(
  folder: string,
  onSecond: (argv: string[], workingFolder: string) => void,
) {
  const socketPath = socketPathFor(folder)
  if (notifyFirst(socketPath)) return false
  // Removes the socket file of a client that was killed.
  rmSync(socketPath, { force: true })
  const server = createServer((socket) => {
    let greeting = ''
    socket.setEncoding('utf8')
    socket.on('data', (text: string) => (greeting += text))
    socket.on('end', () => {
      const [argv, workingFolder] = JSON.parse(greeting) as [string[], string]
      onSecond(argv, workingFolder)
    })
    socket.on('error', () => socket.destroy())
  })
  server.listen(socketPath)
  server.unref()
  // Also deletes the socket file.
  process.once('exit', () => server.close())
  return true
}
