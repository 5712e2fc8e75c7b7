import { clock } from '#common/clock.ts'
import type { S } from '#src/l10n/s.ts'

const day = 24 * 60 * 60 * 1000

/** "Added yesterday"; none without a date. By a server whose clock is ahead, it may still be to come. */
export const addedDaysAgoText = (s: S, date: Date | undefined): string | undefined =>
  date && s.addedXDaysAgo(Math.max(0, Math.trunc((clock.now() - date.getTime()) / day)))
