import * as z from 'zod'

/** A point in time that is an ISO 8601 text in JSON. */
export const isoTime = z.codec(z.string(), z.date(), {
  decode: (text, context) => {
    const date = new Date(text)
    if (!Number.isNaN(date.getTime())) return date
    context.issues.push({ code: 'custom', message: 'Not a time', input: text })
    return z.NEVER
  },
  encode: date => date.toISOString(),
})
