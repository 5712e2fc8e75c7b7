import * as z from 'zod'
import { localDateText } from '#common/date_text.ts'
import { timeFrom } from '#common/iso_time.ts'

/** When a show was played, as ISO 8601 text. `shownDate` gives the day that people read. */
export const PerformanceDate = z.codec(z.string(), z.string(), {
  decode: (text, context) => {
    const hasZone = /[T ].*(Z|[+-]\d\d(:?\d\d)?)$/i.test(text)
    const date = new Date(timeFrom(text))
    if (!Number.isNaN(date.getTime())) return hasZone ? date.toISOString() : localDateText(date)
    context.issues.push({ code: 'custom', message: 'Not a date', input: text })
    return z.NEVER
  },
  encode: text => text,
})
export type PerformanceDate = z.infer<typeof PerformanceDate>

/** A show's day is the one at its place, wherever the phone is: its fields are read as they are written. */
export const shownDate = (date: PerformanceDate): Date => new Date(date.replace('Z', ''))
