import { isAscii } from 'node:buffer'
import { type EntityModel, PropertyType } from './model.ts'

/** A property's value between object and record: dates are milliseconds, relations the target's id. */
export type StoredValue = string | number | boolean | readonly string[] | undefined

interface Field {
  readonly type: PropertyType
  /** Where the table's directory says whether and where the value is. */
  readonly slot: number
  /** Where this codec puts the value, from the start of the table. */
  readonly offset: number
}

const directoryStart = 4
const high = 2 ** 32

/** In bytes: more is needed only for a long page, once in a while. */
const mostKept = 1_000_000

let scratch = Buffer.alloc(0)
let view = new DataView(scratch.buffer)

function reserve(size: number): void {
  if (size <= scratch.length) return
  const larger = Buffer.alloc(2 * size)
  scratch.copy(larger)
  scratch = larger
  view = new DataView(larger.buffer, larger.byteOffset)
}

/**
 * A record is one FlatBuffers table; the slot of a property is its id less one. Defaults are written too, so that an
 * absent slot always means "none". Since every record of an entity has the same layout here, writing and reading take
 * a third of the time that a general builder needs, and that time is most of what the store adds to SQLite's.
 */
export class RecordCodec {
  readonly #fields: readonly Field[]
  readonly #table: number
  /** Everything before the texts, without values. */
  readonly #head: Buffer

  constructor({ properties, lastProperty }: EntityModel) {
    const directorySize = 4 + 2 * (lastProperty.id + 1)
    // The table begins with four bytes, and its numbers of eight bytes stand at multiples of eight.
    this.#table = Math.ceil((directoryStart + directorySize - 4) / 8) * 8 + 4
    let end = 4
    const offsets = new Map<number, number>()
    for (const size of [8, 4, 1]) {
      for (const { id, type } of properties) {
        if (sizeOf(type) !== size) continue
        offsets.set(id, end)
        end += size
      }
    }
    this.#fields = properties.map(({ id, type }) => ({ type, slot: 2 + 2 * id, offset: offsets.get(id)! }))
    this.#head = Buffer.alloc(align(this.#table + end))
    this.#head.writeUInt32LE(this.#table, 0)
    this.#head.writeUInt16LE(directorySize, directoryStart)
    this.#head.writeUInt16LE(end, directoryStart + 2)
    this.#head.writeInt32LE(this.#table - directoryStart, this.#table)
  }

  /** Of values in the order of the model. */
  write(values: readonly StoredValue[]): Uint8Array {
    let end = this.#head.length
    reserve(end)
    scratch.set(this.#head)
    for (let index = 0; index < this.#fields.length; index++) {
      const value = values[index]
      if (value === undefined) continue
      const { slot, offset } = this.#fields[index]!
      const position = this.#table + offset
      view.setUint16(directoryStart + slot, offset, true)
      if (typeof value === 'number') {
        view.setInt32(position, value, true)
        view.setInt32(position + 4, Math.floor(value / high), true)
      } else if (typeof value === 'boolean') {
        view.setUint8(position, value ? 1 : 0)
      } else {
        view.setUint32(position, end - position, true)
        end = typeof value === 'string' ? writeText(value, end) : writeTexts(value, end)
      }
    }
    const record = new Uint8Array(scratch.subarray(0, end))
    if (scratch.length > mostKept) {
      scratch = Buffer.alloc(0)
      view = new DataView(scratch.buffer)
    }
    return record
  }

  /** Values in the order of the model. */
  read(record: Uint8Array): StoredValue[] {
    const bytes = Buffer.from(record.buffer, record.byteOffset, record.length)
    const data = new DataView(record.buffer, record.byteOffset, record.length)
    const table = data.getUint32(0, true)
    const directory = table - data.getInt32(table, true)
    const directorySize = data.getUint16(directory, true)
    const values: StoredValue[] = []
    for (const { type, slot } of this.#fields) {
      const offset = slot < directorySize ? data.getUint16(directory + slot, true) : 0
      values.push(offset === 0 ? undefined : readValue(type, table + offset, data, bytes))
    }
    return values
  }
}

function sizeOf(type: PropertyType): number {
  if (type === PropertyType.boolean) return 1
  return type === PropertyType.text || type === PropertyType.texts ? 4 : 8
}

const align = (position: number): number => (position + 3) & ~3

/** Gives the place after it. */
function writeText(text: string, start: number): number {
  reserve(start + 4 + 3 * text.length + 4)
  const length = scratch.write(text, start + 4)
  view.setUint32(start, length, true)
  const end = start + 4 + length
  scratch.fill(0, end, align(end + 1))
  return align(end + 1)
}

function writeTexts(texts: readonly string[], start: number): number {
  let end = start + 4 + 4 * texts.length
  reserve(end)
  view.setUint32(start, texts.length, true)
  for (const [index, text] of texts.entries()) {
    const position = start + 4 + 4 * index
    view.setUint32(position, end - position, true)
    end = writeText(text, end)
  }
  return end
}

function readValue(type: PropertyType, position: number, data: DataView, bytes: Buffer): StoredValue {
  switch (type) {
    case PropertyType.boolean:
      return data.getUint8(position) !== 0
    case PropertyType.text:
      return readText(position, data, bytes)
    case PropertyType.texts: {
      const start = position + data.getUint32(position, true)
      return Array.from({ length: data.getUint32(start, true) }, (_, index) =>
        readText(start + 4 + 4 * index, data, bytes),
      )
    }
    default:
      return data.getInt32(position + 4, true) * high + data.getUint32(position, true)
  }
}

function readText(position: number, data: DataView, bytes: Buffer): string {
  const start = position + data.getUint32(position, true)
  const length = data.getUint32(start, true)
  const text = bytes.subarray(start + 4, start + 4 + length)
  // A hundred times as fast, where there is much of it.
  return text.toString(length > 100_000 && isAscii(text) ? 'latin1' : 'utf8')
}
