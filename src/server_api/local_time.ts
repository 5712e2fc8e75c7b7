import { localDateText } from '#common/date_text.ts'

/** "+05:30", of an offset in minutes. */
export function formatUtcOffset(minutes: number): string {
  const padded = (value: number) => String(value).padStart(2, '0')
  const size = Math.abs(minutes)
  return `${minutes < 0 ? '-' : '+'}${padded(Math.trunc(size / 60))}:${padded(size % 60)}`
}

/** The time here, and how it differs from that at Greenwich. */
export const localTimeWithOffset = (time: Date): string =>
  localDateText(time) + formatUtcOffset(-time.getTimezoneOffset())
