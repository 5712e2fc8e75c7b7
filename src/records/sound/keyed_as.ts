/*
 * Builds a codec that moves each field of a zod object between its own name and its JSON key; the
 * given schema then checks the values.
 */
import * as z from 'zod'
import { type JsonObject, jsonObject } from '#common/json_records.ts'

/** A record some of whose fields have other keys in JSON. */
export function keyedAs<Schema extends z.ZodObject>(
  keys: Partial<Record<keyof z.output<Schema>, string>>,
  schema: Schema,
): z.ZodType<z.output<Schema>, JsonObject> {
  const fields = Object.keys(schema.shape).map(
    field => [field, (keys as Record<string, string>)[field] ?? field] as const,
  )
  return z.codec(jsonObject, schema, {
    // A key that the JSON lacks arrives as undefined, so the schema decides whether the field may
    // be absent.
    decode: json => Object.fromEntries(fields.map(([field, key]) => [field, json[key]])) as never,
    encode: record => Object.fromEntries(fields.map(([field, key]) => [key, (record as JsonObject)[field]])),
  }) as never
}
