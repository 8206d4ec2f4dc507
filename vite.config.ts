import vue from '@vitejs/plugin-vue'
import { ElementPlusResolver } from 'unplugin-vue-components/resolvers'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vite'

/**
 * Opening a file takes longer than reading it, so what is needed together comes together: all that a
 * window starts with; the frame, with the home page and what every screen stands on; what many
 * screens share.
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

/** How the windows' pages are built; `dev/build.js` says which ones. */
export default defineConfig({
  root: 'src/renderer',
  base: './',
  plugins: [
    vue(),
    // Control-kit components are found by their tag, with their styles; nothing is registered whole.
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
