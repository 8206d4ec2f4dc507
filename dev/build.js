/**
 * Builds everything that the client runs from, into `dist`:
 * - `pages`: the windows' pages
 * - `shell`: main process (host) and preload script (bridge) for Electron
 * - `standin`: the same two, with `dev/electron_shim` in place of Electron
 * - `service`: the stand-in for the OA service
 */
import { realpathSync, rmSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'

const at = (path) => fileURLToPath(new URL(`../${path}`, import.meta.url))

const buildPage = (mode, page) =>
  build({
    configFile: at('vite.config.ts'),
    mode,
    logLevel: 'warn',
    build: { rollupOptions: { input: at(`src/renderer/${page}.html`) } },
  })

function buildPart(entry, outDir, file, format, alias, watch = null) {
  return build({
    configFile: false,
    root: at('.'),
    logLevel: 'warn',
    resolve: { alias },
    // Installed packages stay outside the bundle; our own code and the stand-in are included.
    ssr: { external: alias.electron ? ['playwright-core'] : true },
    build: {
      ssr: entry,
      outDir,
      emptyOutDir: false,
      target: 'node20',
      watch,
      rollupOptions: {
        external: alias.electron ? [] : ['electron'],
        output: { format, entryFileNames: file, codeSplitting: false },
      },
    },
  })
}

/**
 * With `watch`, returns a watcher that rebuilds the service after each change.
 */
export const buildService = (watch) =>
  buildPart('dev/service/main.ts', 'dist/service', 'main.js', 'esm', {}, watch)

async function buildClient({ mode = 'development' } = {}) {
  // Vite looks at NODE_ENV, not at the mode, to decide whether Vue prints warnings.
  process.env.NODE_ENV = mode
  rmSync(at('dist/pages'), { recursive: true, force: true })
  // The gallery of shared components is for development only.
  const pages = ['main', 'ai_window', 'popup', ...(mode === 'production' ? [] : ['gallery'])]
  await Promise.all([
    // Each page is built separately, so that a window loads only its own scripts.
    ...pages.map((page) => buildPage(mode, page)),
    buildPart('src/host/main.ts', 'dist/shell', 'main.js', 'esm', {}),
    buildPart('src/bridge/bridge.ts', 'dist/shell', 'bridge.cjs', 'cjs', {}),
    buildPart('src/host/main.ts', 'dist/standin', 'main.js', 'esm', {
      electron: at('dev/electron_shim/main_process.ts'),
    }),
    buildPart('src/bridge/bridge.ts', 'dist/standin', 'bridge.cjs', 'cjs', {
      electron: at('dev/electron_shim/renderer.ts'),
    }),
    // The program that the stand-in starts as the drawing application.
    buildPart('dev/drawing_app/program.ts', 'dist/standin', 'drawing.js', 'esm', {}),
    buildService(),
  ])
}

// Builds only if this file was started, not imported. `realpathSync` resolves symbolic links, such
// as the folder for temporary files on a Mac.
if (realpathSync(process.argv[1]) === fileURLToPath(import.meta.url)) {
  await buildClient({ mode: process.argv.includes('--release') ? 'production' : 'development' })
}
