/**
 * What the drawing application finds on a person's computer, and the client finds of it: folders and
 * a registry of its own, and a window. Each start begins without the application.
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

/** Prints a key as the system's tool does; each key is a file. */
const REG_TOOL = '#!/bin/sh\nexec cat "$(dirname "$0")/$2"\n'

let window: Page | null = null
let system = ''

const isOpen = () => window !== null && !window.isClosed()

async function show({ page }: ShowRequest) {
  // Whoever was started once is known to the system from then on.
  writeFileSync(join(system, KEY), '    LaunchApi    REG_DWORD    0x1\n')
  if (!isOpen()) window = await openTab()
  if (page !== null) await window?.goto(drawingSite + page)
  await window?.bringToFront()
}

/** Starts the application as its launch address does; throws while nobody has installed it. */
export function openLaunchAddress(url: string) {
  readFileSync(join(system, KEY))
  spawn(process.execPath, [PROGRAM, url], { stdio: 'ignore' })
}

export function prepareDrawingApp() {
  const home = join(folderOf('userData'), 'drawing')
  process.env.LOCALAPPDATA = home
  // The sample is a script that Windows doesn't run, and the registry there is the person's own.
  if (process.platform === 'win32') return
  system = join(home, 'System32')
  rmSync(home, { recursive: true, force: true })
  mkdirSync(system, { recursive: true })
  writeFileSync(join(system, 'reg.exe'), REG_TOOL, { mode: 0o755 })

  const place = join(tmpdir(), `oa-drawing-${process.pid}.sock`)
  const clear = () => rmSync(place, { force: true })
  clear()
  process.on('exit', clear)
  const server = createServer((program) => {
    const isLoggedIn = isOpen() && window?.url().includes(LOGGED_IN) === true
    program.on('error', () => undefined)
    program.write(`${JSON.stringify({ isLoggedIn })}\n`)
    createInterface({ input: program }).once('line', (line) => {
      // The person may close the window, or quit, while it comes.
      show(JSON.parse(line) as ShowRequest).catch(() => undefined)
    })
  })
  server.listen(place)
  server.unref()

  Object.assign(process.env, {
    SystemRoot: home,
    [SOCKET_VARIABLE]: place,
    OA_DRAWING_NODE: process.execPath,
    OA_DRAWING_PROGRAM: PROGRAM,
  })
}
