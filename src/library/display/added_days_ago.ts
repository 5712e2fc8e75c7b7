import { clock } from '#common/clock.ts'
import type { S } from '#src/l10n/s.ts'

const day = 24 * 60 * 60 * 1000

/** "Added yesterday"; none without a date. */
export const addedDaysAgoText = (s: S, date: Date | undefined): string | undefined =>
  date && s.addedXDaysAgo(Math.trunc((clock.now() - date.getTime()) / day))
