/** Runs the commands of package.json: `start`, `dev`, `client`, `test`, `bench` and `package`. */
import { spawn, spawnSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { usesElectron, npm, electronPath, setUp } from './setup.js'

const isWindows = process.platform === 'win32'
const root = fileURLToPath(new URL('..', import.meta.url))

function runOrExit(program, args) {
  const { status } = spawnSync(program, args, { cwd: root, stdio: 'inherit' })
  if (status !== 0) process.exit(status ?? 1)
}

const build = () => runOrExit(process.execPath, ['dev/build.js'])

function startClient(env = {}) {
  const options = { cwd: root, stdio: 'inherit', env: { ...process.env, ...env } }
  return usesElectron()
    ? spawn(electronPath(), ['.'], options)
    : spawn(process.execPath, ['dist/standin/main.js'], options)
}

function startService() {
  return spawn(process.execPath, ['dist/service/main.js'], { cwd: root, stdio: 'inherit' })
}

/** Stops the other processes when the client ends, and all of them on SIGINT and SIGTERM. */
function endTogether(client, others = []) {
  const all = [client, ...others]
  const endAll = () => all.forEach((each) => each.kill())
  process.on('SIGINT', endAll)
  process.on('SIGTERM', endAll)
  client.on('exit', (code) => {
    endAll()
    process.exitCode = code ?? 0
  })
}

const COMMANDS = {
  start() {
    build()
    const service = startService()
    endTogether(startClient(), [service])
  },
  /**
   * Updates pages at once, and restarts the service after each change to its sources. Logins
   * survive.
   */
  async dev() {
    build()
    const { servePages, watchService } = await import('./watch.js')
    const stopService = await watchService(startService)
    const client = startClient({ OA_PAGE_SERVER: await servePages() })
    client.on('exit', () => {
      stopService()
      process.exit()
    })
  },
  client() {
    build()
    endTogether(startClient())
  },
  test() {
    runOrExit(...npm('run', 'check'))
    if (isWindows) {
      // Windows kills processes without letting them clean up, so the stand-in's browser would keep
      // running.
      console.log('Skipped the tests on the running client: they run only on Linux and macOS.')
      return
    }
    runOrExit(...npm('run', 'e2e'))
  },
  bench() {
    runOrExit(process.execPath, ['dev/build.js', '--release'])
    runOrExit(...npm('exec', '--', 'vite', 'build', '--config', 'dev/bench/vite.config.ts'))
    runOrExit(...npm('exec', '--', 'vitest', 'run', '--project', 'bench'))
  },
  package() {
    runOrExit(process.execPath, ['dev/build.js', '--release'])
    runOrExit(
      ...npm('exec', '--', 'electron-builder', '--win', '--x64', '--config', 'dev/installer.ts'),
    )
  },
}

// With NODE_ENV=production, npm doesn't install the packages that the commands need.
delete process.env.NODE_ENV

const command = process.argv[2]
/**
 * The program that shows the client's windows, for commands that don't use the platform's default.
 * Tests and benchmarks always use the stand-in.
 */
const WINDOWS = { test: isWindows ? 'none' : 'browser', bench: 'browser', package: 'none' }
setUp(WINDOWS[command] ?? (process.platform === 'linux' ? 'browser' : 'shell'))
await COMMANDS[command]()
