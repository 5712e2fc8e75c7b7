import * as z from 'zod'

// Records that come from JSON and go back to it are zod schemas with these pieces. `schema.parse` reads; `toJson` writes
// every key, in the schema's order. Inside, none is undefined; in JSON it is null, and a missing key reads the same.

/** To the type checker a key that may be left out, which a plain codec can't say. */
type Codec<Schema extends z.ZodType, Absent> = z.ZodType<
  z.output<Schema> | Absent,
  z.input<Schema> | null | undefined
> & { _zod: { optin: 'optional' } }

/** Undefined where the JSON has null or lacks the key. */
export function orNone<Schema extends z.ZodType>(
  schema: Schema,
): Codec<Schema, undefined> & { _zod: { optout: 'optional' } } {
  // `any` lets a record without the key be written too.
  return z.codec(schema.nullish(), z.any(), {
    decode: value => value ?? undefined,
    encode: value => value ?? null,
  }) as never
}

/** What `absent` gives where the JSON has null or lacks the key. */
export function orElse<Schema extends z.ZodType>(
  schema: Schema,
  absent: () => z.output<Schema>,
): Codec<Schema, never> {
  return z.codec(schema.nullish(), z.any(), {
    decode: value => value ?? absent(),
    encode: value => value,
  }) as never
}

/** A list, empty where the JSON has none. */
export const listOf = <Item extends z.ZodType>(item: Item) => orElse(z.array(item), () => [])

/** Those items of a list that make sense here: the others may have names that only later versions know. */
export const readableItems = <Item extends z.ZodType>(item: Item) =>
  z.codec(z.array(z.unknown()), z.array(z.custom<z.output<Item>>()), {
    decode: all =>
      all.flatMap(each => {
        const { success, data } = item.safeParse(each)
        return success ? [data] : []
      }),
    encode: items => items.map(each => z.encode(item, each)),
  })

/** The same, empty where the JSON has none. */
export const readableListOf = <Item extends z.ZodType>(item: Item) => orElse(readableItems(item), () => [])

/** Takes any number and drops its fraction. */
export const wholeNumber = z.codec(z.number(), z.number(), { decode: Math.trunc, encode: value => value })

/** An enumeration whose members have other names in JSON. */
export function renamed<const Names extends Readonly<Record<string, string>>>(
  names: Names,
): z.ZodType<keyof Names & string, Names[keyof Names]> {
  const members = new Map(Object.entries(names).map(([member, name]) => [name, member]))
  return z.codec(z.enum(Object.values(names)), z.enum(Object.keys(names)), {
    decode: name => members.get(name) as string,
    encode: member => names[member] as string,
  }) as never
}

/** A name writtenLikeThis as it is written_in_json. */
export const snakeCaseOf = (name: string): string => name.replace(/[A-Z]/g, '_$&').toLowerCase()

/** A record whose keys are written_like_this in JSON. */
export function snakeKeyed<Schema extends z.ZodObject>(
  schema: Schema,
): z.ZodType<z.output<Schema>, JsonObject> {
  const keys = Object.keys(schema.shape).map(key => [key, snakeCaseOf(key)] as const)
  return z.codec(jsonObject, schema, {
    decode: json => Object.fromEntries(keys.map(([key, snakeKey]) => [key, json[snakeKey]])) as never,
    encode: record =>
      Object.fromEntries(keys.map(([key, snakeKey]) => [snakeKey, (record as JsonObject)[key]])),
  }) as never
}

export type JsonObject = Record<string, unknown>

/** Any JSON object, taken as it is. */
export const jsonObject = z.custom<JsonObject>(
  value => typeof value === 'object' && value !== null && !Array.isArray(value),
  'Expected a JSON object',
)

export function toJson<Schema extends z.ZodType>(schema: Schema, value: z.output<Schema>): z.input<Schema> {
  return z.encode(schema, value)
}

/** As compact text: equal values give equal texts. */
export function toJsonText<Schema extends z.ZodType>(schema: Schema, value: z.output<Schema>): string {
  return JSON.stringify(z.encode(schema, value))
}

export function fromJsonText<Schema extends z.ZodType>(schema: Schema, text: string): z.output<Schema> {
  return schema.parse(JSON.parse(text))
}
