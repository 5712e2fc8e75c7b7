import { defineConfig } from 'vitest/config'
import { patience, testPatience } from './common/testing/limits.ts'

const inOtherBrowsers = 'e2e/other_browsers.test.ts'
const otherBrowsers = process.env.OTHER_BROWSERS?.split(',') ?? []

// They fling, drag and listen in real time, for which a busy machine may be too slow now and then.
const inRealTime = { maxWorkers: 4, retry: 2, sequence: { groupOrder: 1 } }

// Unit tests stand beside what they test; tests in a real browser stand in e2e and share the machine with it.
export default defineConfig({
  test: {
    experimental: { fsModuleCache: true },
    testTimeout: testPatience,
    hookTimeout: testPatience,
    expect: { poll: { timeout: patience } },
    setupFiles: ['common/testing/own_home.ts', 'common/testing/patience.ts'],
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
          exclude: [inOtherBrowsers],
          ...inRealTime,
        },
      },
      ...otherBrowsers.map(name => ({
        extends: true as const,
        test: {
          name,
          include: [inOtherBrowsers],
          env: { TEST_BROWSER: name },
          ...inRealTime,
          // Beside all others, WebKit now and then needs a second try.
          sequence: { groupOrder: 2 },
        },
      })),
    ],
  },
})
