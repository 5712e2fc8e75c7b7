import * as z from 'zod'

const day = /(?<year>\d{4})-?(?<month>\d\d)-?(?<date>\d\d)/.source
const time = /(?<hour>\d\d)(:?(?<minute>\d\d)(:?(?<second>\d\d)([.,](?<fraction>\d+))?)?)?/.source
const zone = /(?<utc>Z)|(?<offset>[+-]\d\d)(:?(?<offsetMinute>\d\d))?/.source
const forms = new RegExp(`^${day}([T ]${time}(${zone})?)?$`, 'i')

/**
 * What ISO 8601 text stands for, in milliseconds since 1970: `Date` reads few of its forms. `NaN` for what is no time.
 * Without a zone it is the phone's own time.
 */
export function timeFrom(text: string): number {
  const parts = forms.exec(text)?.groups
  if (!parts) return Number.NaN
  const { year, month, date, hour = '00', minute = '00', second = '00', fraction = '0' } = parts
  const { offset, offsetMinute = '00' } = parts
  const end = parts['utc'] ? 'Z' : offset ? `${offset}:${offsetMinute}` : ''
  return Date.parse(`${year}-${month}-${date}T${hour}:${minute}:${second}.${fraction}${end}`)
}

/** A point in time that is an ISO 8601 text in JSON. */
export const isoTime = z.codec(z.string(), z.date(), {
  decode: (text, context) => {
    const date = new Date(timeFrom(text))
    if (!Number.isNaN(date.getTime())) return date
    context.issues.push({ code: 'custom', message: 'Not a time', input: text })
    return z.NEVER
  },
  encode: date => date.toISOString(),
})
