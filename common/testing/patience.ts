/*
 * Gives Vitest's polling waits the shared, long timeout unless a call names its own.
 */
import { vi } from 'vitest'
import { patience } from './limits.ts'

const patient = <Options extends object>(options: number | Options | undefined) =>
  typeof options === 'number' ? options : { timeout: patience, ...options }

/**
 * Taken before they are replaced, or the new functions would call themselves.
 */
const { waitFor, waitUntil } = vi
vi.waitFor = (check, options) => waitFor(check, patient(options))
vi.waitUntil = (check, options) => waitUntil(check, patient(options))
