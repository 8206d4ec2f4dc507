/** The project's commands: `npm start`, `npm run dev`, `npm run client`, `npm test`, `npm run bench`. */
import { spawn, spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { setUp } from './setup.js'

const root = fileURLToPath(new URL('..', import.meta.url))

/** The real desktop shell, on computers where `npx install-electron` has fetched it. */
const hasRealShell = () => existsSync(new URL('../node_modules/electron/dist', import.meta.url))

function must(program, ...args) {
  const { status } = spawnSync(program, args, { cwd: root, stdio: 'inherit' })
  if (status !== 0) process.exit(status ?? 1)
}

const build = () => must(process.execPath, 'dev/build.js')

function startClient(env = {}) {
  const options = { cwd: root, stdio: 'inherit', env: { ...process.env, ...env } }
  return hasRealShell()
    ? spawn('npx', ['electron', '.'], options)
    : spawn(process.execPath, ['dist/standin/main.js'], options)
}

function startService() {
  return spawn(process.execPath, ['dist/service/main.js'], { cwd: root, stdio: 'inherit' })
}

/** Everything ends together, whoever ends first. */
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
  /** Pages show a change at once; the service is built and started anew, and the login stays. */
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
    must('npm', 'run', 'check')
    build()
    must('npm', 'run', 'running')
  },
  bench() {
    must(process.execPath, 'dev/build.js', '--release')
    must('npx', 'vite', 'build', '--config', 'dev/bench/vite.config.ts')
    must('npx', 'vitest', 'run', '--project', 'bench')
  },
}

setUp()
await COMMANDS[process.argv[2]]()
