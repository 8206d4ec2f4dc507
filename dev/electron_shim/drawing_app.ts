/**
 * The environment of the drawing application: its folders, a small registry, and its window. The
 * application isn't installed at the start.
 */
import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright-core'
import { SOCKET_VARIABLE } from '../drawing_app/shim_socket'
import type { ShowRequest } from '../drawing_app/shim_socket'
import { openTab } from './browser'
import { folderOf } from './folders'
import { drawingSite } from './service_place'

const PROGRAM = fileURLToPath(new URL('drawing.js', import.meta.url))
const KEY = 'HKCU\\Software\\Pixora\\Tuvela'
const LOGGED_IN = '/pixora/desk/'

/** Stands in for reg.exe, which prints a registry key. Each key is stored as a file. */
const REG_TOOL = '#!/bin/sh\nexec cat "$(dirname "$0")/$2"\n'

let window: Page | null = null
let system = ''

const isOpen = () => window !== null && !window.isClosed()

async function show({ page }: ShowRequest) {
  // Starting the application also adds its registry key.
  writeFileSync(join(system, KEY), '    LaunchApi    REG_DWORD    0x1\n')
  if (!isOpen()) window = await openTab()
  if (page !== null) await window?.goto(drawingSite + page)
  await window?.bringToFront()
}

/** Starts the application through its launch address. Throws if it isn't registered. */
export function openLaunchAddress(url: string) {
  readFileSync(join(system, KEY))
  spawn(process.execPath, [PROGRAM, url], { stdio: 'ignore' })
}

export function prepareDrawingApp() {
  const home = join(folderOf('userData'), 'drawing')
  process.env.LOCALAPPDATA = home
  // Nothing to simulate on Windows: it has a real registry, and can't run the sample installer, a
  // shell script.
  if (process.platform === 'win32') return
  system = join(home, 'System32')
  rmSync(home, { recursive: true, force: true })
  mkdirSync(system, { recursive: true })
  writeFileSync(join(system, 'reg.exe'), REG_TOOL, { mode: 0o755 })

  const socketPath = join(tmpdir(), `oa-drawing-${process.pid}.sock`)
  const clear = () => rmSync(socketPath, { force: true })
  clear()
  process.on('exit', clear)
  const server = createServer((program) => {
    const isLoggedIn = isOpen() && window?.url().includes(LOGGED_IN) === true
    program.on('error', () => undefined)
    program.write(`${JSON.stringify({ isLoggedIn })}\n`)
    createInterface({ input: program }).once('line', (line) => {
      // Fails if the user closes the window or quits in the meantime.
      show(JSON.parse(line) as ShowRequest).catch(() => undefined)
    })
  })
  server.listen(socketPath)
  server.unref()

  Object.assign(process.env, {
    SystemRoot: home,
    [SOCKET_VARIABLE]: socketPath,
    OA_DRAWING_NODE: process.execPath,
    OA_DRAWING_PROGRAM: PROGRAM,
  })
}
