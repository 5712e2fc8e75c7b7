import * as z from 'zod'
import { localDateText } from '#common/date_text.ts'

const pattern = /^\d{4}-\d\d-\d\d([T ]\d\d:\d\d(:\d\d([.,]\d+)?)?(Z|[+-]\d\d:?\d\d)?)?$/i

/** When a show was played, as ISO 8601 text. `shownDate` gives the day that people read. */
export const PerformanceDate = z.codec(z.string().regex(pattern), z.string(), {
  decode: (text, context) => {
    const hasZone = /(Z|\d[+-]\d\d:?\d\d)$/i.test(text)
    // The day alone would be taken for one in UTC.
    const date = new Date(text.length === 10 ? `${text}T00:00` : text.replace(',', '.'))
    if (!Number.isNaN(date.getTime())) return hasZone ? date.toISOString() : localDateText(date)
    context.issues.push({ code: 'custom', message: 'Not a date', input: text })
    return z.NEVER
  },
  encode: text => text,
})
export type PerformanceDate = z.infer<typeof PerformanceDate>

/** A show's day is the one at its place, wherever the phone is: its fields are read as they are written. */
export const shownDate = (date: PerformanceDate): Date => new Date(date.replace('Z', ''))
