import { vi } from 'vitest'

/** Milliseconds, after which something will never come, however busy the machine is. */
const patience = 30_000

const { waitFor } = vi
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: patience, ...options })
