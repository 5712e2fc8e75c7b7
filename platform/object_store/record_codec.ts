import { Builder, ByteBuffer, Encoding } from 'flatbuffers'
import { type EntityModel, type PropertyModel, PropertyType } from './model.ts'

/** A property's value between object and record: dates are milliseconds, relations the target's id. */
export type StoredValue = string | number | boolean | readonly string[] | undefined

const builder = new Builder(4096)
builder.forceDefaults(true)

/**
 * A record is one FlatBuffers table; the slot of a property is its id less one. Values are in the order of the model.
 * Defaults are written too, so that an absent slot always means "none".
 */
export function writeRecord(entity: EntityModel, values: readonly StoredValue[]): Uint8Array {
  builder.clear()
  const offsets = values.map(value => {
    if (typeof value === 'string') return builder.createString(value)
    if (typeof value !== 'object') return 0
    const texts = value.map(text => builder.createString(text))
    builder.startVector(4, texts.length, 4)
    for (let index = texts.length - 1; index >= 0; index--) builder.addOffset(texts[index]!)
    return builder.endVector()
  })
  builder.startObject(entity.lastProperty.id + 1)
  for (const [index, { id }] of entity.properties.entries()) {
    const value = values[index]
    if (value === undefined) continue
    if (typeof value === 'number') builder.addFieldInt64(id - 1, BigInt(value), 0n)
    else if (typeof value === 'boolean') builder.addFieldInt8(id - 1, value ? 1 : 0, 0)
    else builder.addFieldOffset(id - 1, offsets[index]!, 0)
  }
  builder.finish(builder.endObject())
  return builder.asUint8Array()
}

export function readRecord(entity: EntityModel, bytes: Uint8Array): StoredValue[] {
  const buffer = new ByteBuffer(bytes)
  const table = buffer.readInt32(0)
  return entity.properties.map(property => readProperty(buffer, table, property))
}

function readProperty(buffer: ByteBuffer, table: number, { id, type }: PropertyModel): StoredValue {
  const offset = buffer.__offset(table, 2 + 2 * id)
  if (offset === 0) return undefined
  const position = table + offset
  switch (type) {
    case PropertyType.boolean:
      return buffer.readInt8(position) !== 0
    case PropertyType.text:
      return buffer.__string(position, Encoding.UTF16_STRING) as string
    case PropertyType.texts: {
      const start = buffer.__vector(position)
      return Array.from(
        { length: buffer.__vector_len(position) },
        (_, index) => buffer.__string(start + 4 * index, Encoding.UTF16_STRING) as string,
      )
    }
    default:
      return Number(buffer.readInt64(position))
  }
}
