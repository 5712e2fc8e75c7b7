import { defineConfig } from 'vitest/config'
import { patience, testPatience } from './common/testing/limits.ts'

// Unit tests stand beside what they test; tests in a real browser stand in e2e and share the machine with it.
export default defineConfig({
  test: {
    experimental: { fsModuleCache: true },
    testTimeout: testPatience,
    hookTimeout: testPatience,
    expect: { poll: { timeout: patience } },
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
          // They fling, drag and listen in real time, for which a busy machine may be too slow now and then.
          maxWorkers: 4,
          retry: 2,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
