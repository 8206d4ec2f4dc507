/**
 * Installs what a fresh clone lacks: the npm packages, and the program that shows the client's
 * windows (Chromium or Electron). On Linux, Chromium also needs fonts.
 * Plain JavaScript without dependencies, as nothing is installed yet when it runs.
 */
import { execFileSync, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
/** On a Mac browsers aren't on the PATH. */
const MAC_BROWSERS = ['Google Chrome', 'Chromium'].map(
  (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
)

const log = (text) => console.log(`[setup] ${text}`)

const run = (program, args, env = {}) =>
  execFileSync(program, args, { cwd: root, stdio: 'inherit', env: { ...process.env, ...env } })

/**
 * npm is a script on Windows and can't be spawned by name: run the one that started this command.
 */
export function npm(...args) {
  const script = process.env.npm_execpath
  return script ? [process.execPath, [script, ...args]] : ['npm', args]
}

/** The path of Electron's program. Electron is downloaded on first use. */
export const electronPath = () => createRequire(import.meta.url)('electron')

/**
 * Whether to run the client on Electron. On Linux it runs on a stand-in that uses Chromium, unless
 * `npx install-electron` has been run.
 */
export const usesElectron = () =>
  process.platform !== 'linux' || existsSync(join(root, 'node_modules', 'electron', 'dist'))

/**
 * The path of the browser that stands in for Electron's windows: OA_BROWSER, or else an installed
 * browser. Null if none is found.
 */
export function findBrowser() {
  if (process.env.OA_BROWSER) return process.env.OA_BROWSER
  const folders = (process.env.PATH ?? '').split(delimiter)
  for (const name of BROWSERS) {
    const folder = folders.find((each) => existsSync(join(each, name)))
    if (folder) return join(folder, name)
  }
  return (process.platform === 'darwin' && MAC_BROWSERS.find((each) => existsSync(each))) || null
}

function hasFont(pattern) {
  const result = spawnSync('fc-list', [pattern, 'family'], { encoding: 'utf8' })
  return result.status === 0 && result.stdout.trim() !== ''
}

function installPackages() {
  const lock = readFileSync(join(root, 'package-lock.json'))
  const wanted = createHash('sha256').update(lock).digest('hex')
  const mark = join(root, 'node_modules', '.installed')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return
  log('Installing the npm packages')
  run(...npm('ci', '--no-audit', '--no-fund', '--loglevel=error'))
  writeFileSync(mark, wanted)
}

function installSystemPackages() {
  const missing = []
  if (!findBrowser()) missing.push('chromium')
  if (process.platform === 'linux') {
    if (!hasFont(':lang=zh')) missing.push('fonts-noto-cjk', 'fontconfig')
    // Without this font, Latin characters come from the Chinese one, in which a "·" is as wide as a
    // Chinese character.
    if (!hasFont('Noto Sans')) missing.push('fonts-noto-core')
  }
  if (missing.length === 0) return
  const canInstall = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')
  if (!canInstall) {
    console.error(
      `Install these packages with your system's package manager, then try again: ${missing.join(', ')}.\n` +
        'To use a Chromium or Chrome that is installed elsewhere, set OA_BROWSER to its path.',
    )
    process.exit(1)
  }
  log(`Installing ${missing.join(', ')}`)
  const quiet = { DEBIAN_FRONTEND: 'noninteractive' }
  run('apt-get', ['update', '-qq'], quiet)
  run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...missing], quiet)
}

/** `windows` is what the client's windows run on: 'browser', 'shell' (Electron) or 'none'. */
export function setUp(windows) {
  installPackages()
  if (windows === 'browser') installSystemPackages()
  if (windows === 'shell') electronPath()
}
