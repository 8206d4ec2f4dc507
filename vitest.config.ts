import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  plugins: [vue()],
  resolve: {
    alias: {
      electron: fileURLToPath(new URL('dev/electron_shim/main_process.ts', import.meta.url)),
    },
  },
  test: {
    // Otherwise, Playwright asks the proxy in HTTP_PROXY for the client's windows.
    env: { no_proxy: '127.0.0.1' },
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['src/**/*.test.ts', 'dev/**/*.test.ts'],
          environment: 'node',
          // Generous, as the machine may be busy.
          testTimeout: 30_000,
          expect: { poll: { timeout: 20_000 } },
          // Test files of one worker run in the same process, which makes them three times as fast.
          // The setup file gives each of them fresh modules.
          isolate: false,
          setupFiles: ['dev/reset_modules.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'e2e',
          include: ['tests/**/*.test.ts'],
          testTimeout: 300_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 90_000 } },
          isolate: false,
          fileParallelism: true,
          maxWorkers: 3,
        },
      },
      {
        extends: true,
        test: {
          name: 'bench',
          include: ['dev/bench/*.bench.ts'],
          testTimeout: 300_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
})
