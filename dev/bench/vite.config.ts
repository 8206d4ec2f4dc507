import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'

const PAGES = ['empty', 'vue_alone', 'lists']

/** Builds the benchmarks' own pages, such as an empty one to compare the client's with. */
export default defineConfig({
  root: 'dev/bench/pages',
  base: './',
  logLevel: 'warn',
  plugins: [vue()],
  build: {
    outDir: '../../../dist/bench',
    emptyOutDir: true,
    target: 'chrome140',
    modulePreload: { polyfill: false },
    rollupOptions: { input: PAGES.map((page) => `dev/bench/pages/${page}.html`) },
  },
})
