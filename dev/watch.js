/**
 * The parts of `npm run dev`: a server for the pages' sources, and a service that restarts when its
 * own sources change.
 */
import { existsSync, readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { createServer } from 'vite'
import { buildService } from './build.js'

const CONTROLS = fileURLToPath(
  new URL('../node_modules/element-plus/es/components', import.meta.url),
)

/**
 * Styles of all Element Plus controls. If Vite found them only when a screen first shows a control,
 * it would reload the window.
 */
const controlStyles = () =>
  readdirSync(CONTROLS)
    .filter((name) => existsSync(`${CONTROLS}/${name}/style/css.mjs`))
    .map((name) => `element-plus/es/components/${name}/style/css`)

/**
 * Relaxes the page's content security policy for hot module replacement (HMR), which opens a
 * connection and may load Vue twice.
 */
const widerPolicy = {
  name: 'wider-policy',
  transformIndexHtml: (page) =>
    page
      .replace("default-src 'none'", "$&; connect-src 'self'")
      .replace('trusted-types default vue', "$& 'allow-duplicates'"),
}

/** Serves the pages with hot module replacement. Returns their address. */
export async function servePages() {
  // Building the service sets NODE_ENV to production, in which every change reloads the window.
  process.env.NODE_ENV = 'development'
  const server = await createServer({
    plugins: [widerPolicy],
    // Keeps earlier output in the terminal, such as the DevTools address of the client's windows.
    clearScreen: false,
    server: { host: '127.0.0.1', port: 5173 },
    optimizeDeps: { include: ['element-plus/es', ...controlStyles()] },
  })
  await server.listen()
  return `http://127.0.0.1:${server.config.server.port}`
}

/**
 * Starts the service, and restarts it when its sources change. Returns a function that stops the
 * service and the restarts.
 */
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
