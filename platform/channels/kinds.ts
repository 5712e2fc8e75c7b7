import { Double } from '#common/double.ts'
import type { MessageReader, MessageWriter } from './message_bytes.ts'

// What travels on a channel is described by a kind. It writes a value in the phone's compact form, a byte for its type and then
// its content, and reads it back, failing with a TypeError on anything else.

export interface Kind<Value> {
  readonly name: string
  write(out: MessageWriter, value: Value): void
  read(message: MessageReader): Value
}

export type ValueOf<Of> = Of extends Kind<infer Value> ? Value : never

const utf8 = new TextEncoder()
const fromUtf8 = new TextDecoder()

const types = {
  none: 0,
  true: 1,
  false: 2,
  int32: 3,
  int64: 4,
  float64: 6,
  text: 7,
  bytes: 8,
  list: 12,
  map: 13,
}
const lastPlainType = 128

function unexpected(type: number, wanted: string): never {
  throw new TypeError(`A message has a value of type ${type} in place of ${wanted}`)
}

/** One that has a type byte of its own. */
function plain<Value>(
  name: string,
  type: number,
  write: (out: MessageWriter, value: Value) => void,
  read: (message: MessageReader) => Value,
): Kind<Value> {
  return {
    name,
    write: (out, value) => {
      out.byte(type)
      write(out, value)
    },
    read: message => {
      const found = message.byte()
      return found === type ? read(message) : unexpected(found, name)
    },
  }
}

export const flag: Kind<boolean> = {
  name: 'a truth value',
  write: (out, value) => out.byte(value ? types.true : types.false),
  read: message => {
    const type = message.byte()
    return type === types.true || (type === types.false ? false : unexpected(type, 'a truth value'))
  },
}

/** Always written in its long form. */
export const integer: Kind<number> = {
  name: 'an integer',
  write: (out, value) => {
    out.byte(types.int64)
    out.int64(BigInt(value))
  },
  read: message => {
    const type = message.byte()
    if (type === types.int32) return message.int32()
    return type === types.int64 ? message.int64() : unexpected(type, 'an integer')
  },
}

export const float = plain<number>(
  'a floating-point number',
  types.float64,
  (out, value) => out.float64(value),
  message => message.float64(),
)
export const text = plain<string>(
  'a text',
  types.text,
  (out, value) => out.bytes(utf8.encode(value)),
  message => fromUtf8.decode(message.bytes()),
)
export const bytes = plain<Uint8Array>(
  'bytes',
  types.bytes,
  (out, value) => out.bytes(value),
  message => message.bytes(),
)

export function listOf<Item>(item: Kind<Item>): Kind<readonly Item[]> {
  return plain(
    'a list',
    types.list,
    (out, items) => {
      out.size(items.length)
      for (const each of items) item.write(out, each)
    },
    message => {
      // Not made in its length: that comes from outside.
      const items: Item[] = []
      for (let left = message.size(); left > 0; left--) items.push(item.read(message))
      return items
    },
  )
}

export function mapOf<Value>(value: Kind<Value>): Kind<ReadonlyMap<string, Value>> {
  return plain(
    'a map',
    types.map,
    (out, map) => {
      out.size(map.size)
      for (const [key, each] of map) {
        text.write(out, key)
        value.write(out, each)
      }
    },
    message => {
      const map = new Map<string, Value>()
      for (let left = message.size(); left > 0; left--) map.set(text.read(message), value.read(message))
      return map
    },
  )
}

export function optional<Value>(kind: Kind<Value>): Kind<Value | undefined> {
  return {
    name: `${kind.name} or none`,
    write: (out, value) => (value === undefined ? out.byte(types.none) : kind.write(out, value)),
    read: message => {
      // Of an enumeration, none may also stand behind its type.
      if ('type' in kind && message.next === kind.type && message.nextButOne === types.none) message.byte()
      if (message.next !== types.none) return kind.read(message)
      message.byte()
      return undefined
    },
  }
}

export interface Enumeration<Member extends string> extends Kind<Member> {
  readonly type: number
  readonly members: readonly Member[]
}

/** Travels as `type` and the member's place. */
export function enumeration<const Member extends string>(
  name: string,
  type: number,
  members: readonly Member[],
): Enumeration<Member> {
  const kind = plain<Member>(
    name,
    type,
    (out, member) => integer.write(out, members.indexOf(member)),
    message => {
      const place = integer.read(message)
      const member = members[place]
      if (member === undefined) throw new TypeError(`${name} has no member ${place}`)
      return member
    },
  )
  return { ...kind, type, members }
}

type Fields = Readonly<Record<string, Kind<unknown>>>
type NoneOf<Of extends Fields> = {
  [Name in keyof Of]: undefined extends ValueOf<Of[Name]> ? Name : never
}[keyof Of]

/** What may be none may be left out. */
export type RecordOf<Of extends Fields> = {
  readonly [Name in Exclude<keyof Of, NoneOf<Of>>]: ValueOf<Of[Name]>
} & { readonly [Name in NoneOf<Of>]?: ValueOf<Of[Name]> }

/** Travels as `type` and the list of its fields, in this order. Whoever reads it passes over fields that are added later. */
export function record<const Of extends Fields>(name: string, type: number, fields: Of): Kind<RecordOf<Of>> {
  const entries = Object.entries(fields)
  return plain<RecordOf<Of>>(
    name,
    type,
    (out, value) => {
      out.byte(types.list)
      out.size(entries.length)
      for (const [field, kind] of entries) kind.write(out, (value as Record<string, unknown>)[field])
    },
    message => {
      const found = message.byte()
      if (found !== types.list) unexpected(found, `the fields of ${name}`)
      const extra = message.size() - entries.length
      if (extra < 0) throw new TypeError(`${name} lacks fields`)
      const value = Object.fromEntries(entries.map(([field, kind]) => [field, kind.read(message)]))
      for (let left = extra; left > 0; left--) passOver(message)
      return value as RecordOf<Of>
    },
  )
}

/** An enumeration's member and a record are their type and one more value. */
function passOver(message: MessageReader): void {
  while (message.next > lastPlainType) message.byte()
  anything.read(message)
}

/** Any plain value, for those who know the kind only once they see it. A number with a point is a `Double`. */
export const anything: Kind<unknown> = {
  name: 'a plain value',
  write: (out, value) => {
    if (value === undefined || value === null) return out.byte(types.none)
    if (typeof value === 'boolean') return flag.write(out, value)
    if (typeof value === 'string') return text.write(out, value)
    if (value instanceof Double) return float.write(out, value.value)
    if (typeof value === 'number')
      return Number.isSafeInteger(value) ? integer.write(out, value) : float.write(out, value)
    if (value instanceof Uint8Array) return bytes.write(out, value)
    if (Array.isArray(value)) return listOf(anything).write(out, value)
    if (value instanceof Map) return mapOf(anything).write(out, value)
    return mapOf(anything).write(out, new Map(Object.entries(value)))
  },
  read: message => {
    const kind = plainKinds[message.next]
    return kind ? kind.read(message) : unexpected(message.next, 'a plain value')
  },
}

const plainKinds: Readonly<Record<number, Kind<unknown>>> = {
  [types.none]: optional(text),
  [types.true]: flag,
  [types.false]: flag,
  [types.int32]: integer,
  [types.int64]: integer,
  [types.float64]: { ...float, read: message => new Double(float.read(message)) },
  [types.text]: text,
  [types.bytes]: bytes,
  [types.list]: listOf(anything),
  [types.map]: mapOf(anything),
}
