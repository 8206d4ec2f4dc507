/** What `npm run dev` adds: a server that hands out the pages' sources, and a service that follows its own. */
import { existsSync, readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { createServer } from 'vite'
import { buildService } from './build.js'

const CONTROLS = fileURLToPath(
  new URL('../node_modules/element-plus/es/components', import.meta.url),
)

/** Found only when a screen first shows a control, these would load the window anew. */
const controlStyles = () =>
  readdirSync(CONTROLS)
    .filter((name) => existsSync(`${CONTROLS}/${name}/style/css.mjs`))
    .map((name) => `element-plus/es/components/${name}/style/css`)

/** Changes of the sources come by a connection, and may bring Vue a second time. */
const widerPolicy = {
  name: 'wider-policy',
  transformIndexHtml: (page) =>
    page
      .replace("default-src 'none'", "$&; connect-src 'self'")
      .replace('trusted-types default vue', "$& 'allow-duplicates'"),
}

/** Answers the address of the pages, which show a change without being loaded anew. */
export async function servePages() {
  // Building the service has set it to production, where each change loads the window anew.
  process.env.NODE_ENV = 'development'
  const server = await createServer({
    plugins: [widerPolicy],
    // The terminal has the address of the windows.
    clearScreen: false,
    server: { host: '127.0.0.1', port: 5173 },
    optimizeDeps: { include: ['element-plus/es', ...controlStyles()] },
  })
  await server.listen()
  return `http://127.0.0.1:${server.config.server.port}`
}

/** Starts the service, and again whenever its sources have changed; answers how to end it. */
export async function watchService(start) {
  let service = null
  const watcher = await buildService({})
  await new Promise((started) => {
    watcher.on('event', ({ code }) => {
      if (code !== 'END') return
      service?.kill()
      service = start()
      started()
    })
  })
  return () => {
    service?.kill()
    void watcher.close()
  }
}
