import { clock } from '#common/clock.ts'
import type { S } from './s.ts'

const minute = 60_000
const hour = 60 * minute
const day = 24 * hour

/** How long ago something was, in the largest unit that fits: "2 months", "less than a minute". */
export function formatTimeAgoDetailed(s: S, time: Date, now = clock.now()): string {
  const elapsed = now - time.getTime()
  const whole = (unit: number) => Math.trunc(elapsed / unit)
  const months = Math.round(whole(day) / 30)
  const years = Math.round(months / 12)
  if (years > 0) return s.xYears(years)
  if (months > 0) return s.xMonths(months)
  if (whole(day) > 0) return s.xDays(whole(day))
  if (whole(hour) > 0) return s.xHours(whole(hour))
  return whole(minute) > 0 ? s.xMinutes(whole(minute)) : s.lessThanAMinute
}
