import vue from '@vitejs/plugin-vue'
import { ElementPlusResolver } from 'unplugin-vue-components/resolvers'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vite'

const PAGES = ['main', 'ai_window', 'popup']

/** The pages of the three windows. The gallery of shared components is built for development only. */
export default defineConfig(({ mode }) => ({
  root: 'src/renderer',
  base: './',
  plugins: [
    vue(),
    // Control-kit components are found by their tag, with their styles; nothing is registered whole.
    components({ dts: false, dirs: [], resolvers: [ElementPlusResolver({ importStyle: 'css' })] }),
  ],
  build: {
    outDir: '../../dist/pages',
    emptyOutDir: true,
    target: 'chrome140',
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 1500,
    rollupOptions: {
      input: [...PAGES, ...(mode === 'production' ? [] : ['gallery'])].map(
        (page) => `src/renderer/${page}.html`,
      ),
    },
  },
}))
