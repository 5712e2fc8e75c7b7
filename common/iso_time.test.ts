/*
 * Checks which spellings of a date and time are read, and that others give NaN.
 */
import { expect, test } from 'vitest'
import { timeFrom } from './iso_time.ts'

const noon = Date.UTC(2026, 0, 2, 12)

// Texts without a zone mean local time, so their expected values are built locally and hold in any
// zone. Digits beyond milliseconds are cut: .123456 gives 123.
test.each<[string, number]>([
  ['2026-01-02T12:00:00Z', noon],
  ['20260102T120000Z', noon],
  ['2026-01-02 12:00z', noon],
  ['2026-01-02T13:00:00+01', noon],
  ['2026-01-02T06:30:00.000-0530', noon],
  ['2026-01-02T12:00:00,123Z', noon + 123],
  ['2026-01-02T12:00:00.123456Z', noon + 123],
  ['2026-01-02T12:00:00', new Date(2026, 0, 2, 12).getTime()],
  ['2026-01-02', new Date(2026, 0, 2).getTime()],
  ['2026-13-02', Number.NaN],
  ['2026-01-02T12:00:00 or so', Number.NaN],
  ['May 1977', Number.NaN],
])('the time of %s', (text, time) => expect(timeFrom(text)).toBe(time))
