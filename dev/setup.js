/**
 * Installs what a fresh clone lacks: the npm packages, Chromium and the fonts.
 * Plain JavaScript without dependencies, since nothing is installed when it runs.
 */
import { execFileSync, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

const say = (text) => console.log(`[setup] ${text}`)

const run = (program, args, env = {}) =>
  execFileSync(program, args, { cwd: root, stdio: 'inherit', env: { ...process.env, ...env } })

/** The browser that the windows are made of: the one named in OA_BROWSER, else one on the path. */
export function findBrowser() {
  if (process.env.OA_BROWSER) return process.env.OA_BROWSER
  const folders = (process.env.PATH ?? '').split(delimiter)
  for (const name of BROWSERS) {
    const folder = folders.find((each) => existsSync(join(each, name)))
    if (folder) return join(folder, name)
  }
  return null
}

function hasFont(pattern) {
  const answer = spawnSync('fc-list', [pattern, 'family'], { encoding: 'utf8' })
  return answer.status === 0 && answer.stdout.trim() !== ''
}

function installPackages() {
  const lock = readFileSync(join(root, 'package-lock.json'))
  const wanted = createHash('sha256').update(lock).digest('hex')
  const mark = join(root, 'node_modules', '.installed')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return
  say('installing the npm packages')
  run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])
  writeFileSync(mark, wanted)
}

function installSystemPackages() {
  const missing = []
  if (!findBrowser()) missing.push('chromium')
  if (process.platform === 'linux') {
    if (!hasFont(':lang=zh')) missing.push('fonts-noto-cjk', 'fontconfig')
    // Without it Latin signs come from the Chinese font: a "·" is then as wide as a word.
    if (!hasFont('Noto Sans')) missing.push('fonts-noto-core')
  }
  if (missing.length === 0) return
  const canInstall = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')
  if (!canInstall) {
    console.error(
      `Please install with your system's package manager, then try again: ${missing.join(', ')}.\n` +
        'A browser that stands elsewhere (Chromium or Chrome) can be named in OA_BROWSER.',
    )
    process.exit(1)
  }
  say(`installing ${missing.join(', ')}`)
  const quiet = { DEBIAN_FRONTEND: 'noninteractive' }
  run('apt-get', ['update', '-qq'], quiet)
  run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...missing], quiet)
}

export function setUp() {
  installPackages()
  installSystemPackages()
}
