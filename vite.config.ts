import vue from '@vitejs/plugin-vue'
import { ElementPlusResolver } from 'unplugin-vue-components/resolvers'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vite'

/**
 * Puts modules that are needed together into one file, as many small files load more slowly:
 * - `start`: what a window loads first
 * - `frame`: the menu and top bar around the screens, the home page and the base of all screens
 * - `kit`: what many screens share
 */
const TOGETHER = [
  { name: 'start', tags: ['$initial' as const], priority: 2 },
  {
    name: 'frame',
    test: /[\\/]renderer[\\/](frame[\\/]td_app|areas[\\/]workbench[\\/]workbench|kit[\\/]screen[\\/]|base[\\/]model_kit[\\/]|routes[\\/]can_open)/,
    priority: 1,
  },
  { name: 'kit', test: /[\\/](core|base|kit|routes|shared|node_modules)[\\/]/, minShareCount: 4 },
]

/** Builds the windows' pages; `dev/build.js` chooses which. */
export default defineConfig({
  root: 'src/renderer',
  base: './',
  plugins: [
    vue(),
    // Imports each Element Plus component, with its styles, where its tag is used.
    components({ dts: false, dirs: [], resolvers: [ElementPlusResolver({ importStyle: 'css' })] }),
  ],
  build: {
    outDir: '../../dist/pages',
    emptyOutDir: false,
    target: 'chrome140',
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 1500,
    rollupOptions: {
      checks: { bundlerTimings: false },
      output: { codeSplitting: { groups: TOGETHER } },
    },
  },
})
