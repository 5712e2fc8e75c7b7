import { defineConfig } from 'vitest/config'

// Unit tests stand beside what they test; tests in a real browser stand in e2e and share the machine with it.
export default defineConfig({
  test: {
    experimental: { fsModuleCache: true },
    // Time limits only end what hangs: a busy machine may take twenty times as long as a free one.
    testTimeout: 120_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 30_000 } },
    // Many run real threads, processes and servers side by side. What was tried again is marked so in the output.
    retry: 1,
    setupFiles: ['common/testing/patience.ts'],
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{common,platform,toolkit,src,dev_server}/**/*.test.{ts,tsx}'],
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: ['e2e/**/*.test.{ts,tsx}'],
          // They fling, drag and listen in real time.
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
