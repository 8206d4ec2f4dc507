import vue from '@vitejs/plugin-vue'
import { ElementPlusResolver } from 'unplugin-vue-components/resolvers'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vite'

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
    rollupOptions: { checks: { bundlerTimings: false } },
  },
})
