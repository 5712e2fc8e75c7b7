import { defineConfig } from 'vitest/config'

// Unit tests stand beside what they test; tests in a real browser stand in e2e and share the machine with it.
export default defineConfig({
  test: {
    experimental: { fsModuleCache: true },
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{common,platform,toolkit,src,dev_server}/**/*.test.{ts,tsx}'],
          testTimeout: 20_000,
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: ['e2e/**/*.test.{ts,tsx}'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 5000 } },
          // They fling, drag and listen in real time, for which a busy machine may be too slow once.
          maxWorkers: 4,
          retry: 1,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
