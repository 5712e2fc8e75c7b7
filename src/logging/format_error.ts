import type * as z from 'zod'
import { timeFrom } from '#common/iso_time.ts'

/** What another side has sent, or what is stored, can't be read. The message never repeats what was there. */
export class FormatError extends Error {
  override name = 'FormatError'
}

const strictUtf8 = new TextDecoder('utf-8', { fatal: true })

/** Reads JSON that comes from outside. Fails with a `FormatError`. */
export function readJson<Schema extends z.ZodType>(
  schema: Schema,
  text: string | Uint8Array,
): z.output<Schema> {
  let json: unknown
  try {
    json = JSON.parse(typeof text === 'string' ? text : strictUtf8.decode(text))
  } catch {
    throw new FormatError('no JSON')
  }
  const { data, error } = schema.safeParse(json)
  if (!error) return data
  const [issue] = error.issues
  throw new FormatError(`${issue?.path.join('.') || 'the whole value'}: ${issue?.message}`)
}

/** A point in time that comes as ISO 8601 text. Fails with a `FormatError`. */
export function timeOf(text: string): number {
  const time = timeFrom(text)
  if (Number.isNaN(time)) throw new FormatError('a time that is none')
  return time
}
