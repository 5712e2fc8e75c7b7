import type * as z from 'zod'
import { unawaited } from '#common/failures.ts'
import { fromJsonText, toJsonText } from '#common/json_records.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'

interface StoredForms {
  bool: boolean
  int: number
  double: number
  text: string
  texts: readonly string[]
}
type Stored = StoredForms[keyof StoredForms]

const readers: { [Kind in keyof StoredForms]: (store: Preferences, key: string) => Stored | undefined } = {
  bool: (store, key) => store.getBool(key),
  int: (store, key) => store.getInt(key),
  double: (store, key) => store.getDouble(key),
  text: (store, key) => store.getText(key),
  texts: (store, key) => store.getTexts(key),
}

const writers: {
  [Kind in keyof StoredForms]: (store: Preferences, key: string, value: never) => Promise<void>
} = {
  bool: (store, key, value: boolean) => store.setBool(key, value),
  int: (store, key, value: number) => store.setInt(key, value),
  double: (store, key, value: number) => store.setDouble(key, value),
  text: (store, key, value: string) => store.setText(key, value),
  texts: (store, key, value: readonly string[]) => store.setTexts(key, value),
}

/** How a preference is kept in the store, and what it is as long as nothing is stored. */
export interface FieldType<V> {
  readonly kind: keyof StoredForms
  absent(): V
  /** Hands what it must leave out to `skip`, and throws when it can't read anything. */
  decode(stored: Stored, skip: (error: unknown) => void): V
  /** What the log says when nothing can be read and the stored value is therefore dropped. Without it, it stays. */
  readonly discardMessage?: string
  /** None removes the key. */
  encode(value: V): Stored | undefined
}

const logger = Logger.named('PreferencesNamespace')

/** One value under one key. */
export class PreferenceField<V> {
  readonly namespace: string
  readonly name: string
  readonly #type: FieldType<V>
  readonly #store: Preferences
  #stored: Stored | undefined
  #hasComplained = false

  constructor(store: Preferences, namespace: string, name: string, type: FieldType<V>) {
    this.#store = store
    this.namespace = namespace
    this.name = name
    this.#type = type
  }

  get key(): string {
    return `${this.namespace}_${this.name}`
  }

  get defaultValue(): V {
    return this.#type.absent()
  }

  /**
   * What the store has now, whoever wrote it. While the key is missing, the last value read or written stays. What
   * can't be read counts as never stored, and stays for a version that can read it.
   */
  get value(): V {
    try {
      this.#stored = readers[this.#type.kind](this.#store, this.key) ?? this.#stored
      if (this.#stored !== undefined)
        return this.#type.decode(this.#stored, error => this.#complain('Skipping a part of', error))
    } catch (error) {
      const { discardMessage } = this.#type
      if (discardMessage) {
        logger.severe(discardMessage, error, stackOf(error))
        this.clear()
      } else {
        this.#complain('Using the default for', error)
      }
    }
    return this.defaultValue
  }

  /** Stores it and tells nobody. */
  set value(value: V) {
    const stored = this.#type.encode(value)
    if (stored === undefined) {
      this.clear()
    } else {
      unawaited(writers[this.#type.kind](this.#store, this.key, stored as never), `storing ${this.key}`)
      this.#stored = stored
      this.#hasComplained = false
    }
  }

  clear(): void {
    this.#stored = undefined
    this.#hasComplained = false
    unawaited(this.#store.remove(this.key), `removing ${this.key}`)
  }

  /** Once, since values are read all the time. */
  #complain(what: string, error: unknown): void {
    if (this.#hasComplained) return
    this.#hasComplained = true
    logger.severe(`${what} ${this.key}, which does not decode`, error, stackOf(error))
  }
}

function plain<V extends Stored>(kind: keyof StoredForms, absent: V): FieldType<V> {
  return { kind, absent: () => absent, decode: stored => stored as V, encode: value => value }
}

export const bool = (absent = false) => plain<boolean>('bool', absent)
export const double = (absent = 0) => plain<number>('double', absent)
export const text = (absent = '') => plain<string>('text', absent)

/** A fraction is dropped. */
export const int = (absent = 0): FieldType<number> => ({
  ...plain<number>('int', absent),
  encode: Math.trunc,
})

export const texts = (absent: readonly string[] = []): FieldType<string[]> => ({
  kind: 'texts',
  absent: () => [...absent],
  decode: stored => [...(stored as readonly string[])],
  encode: value => [...value],
})

/** To the millisecond. */
export const date: FieldType<Date> = {
  kind: 'int',
  absent: () => new Date(0),
  decode: stored => new Date(stored as number),
  encode: value => value.getTime(),
}

/** As a text, which tells the zone or means the phone's own. */
export const dateText = (textOf: (date: Date) => string): Omit<FieldType<Date>, 'absent'> => ({
  kind: 'text',
  decode(stored) {
    const time = new Date(stored as string)
    if (Number.isNaN(time.getTime())) throw new SyntaxError(`${stored} is no date`)
    return time
  },
  encode: textOf,
})

/** None at first; storing none removes the key. */
export function optional<V>(type: Omit<FieldType<V>, 'absent'>): FieldType<V | undefined> {
  return {
    ...type,
    absent: () => undefined,
    encode: value => (value === undefined ? undefined : type.encode(value)),
  }
}

function knownMember<Name>(members: readonly Name[], name: unknown): Name {
  if (!members.includes(name as Name)) throw new RangeError(`Expected one of ${members.join(', ')}`)
  return name as Name
}

/** One of these names, as a text. */
export const member = <const Name extends string>(
  members: readonly Name[],
  absent: NoInfer<Name>,
): FieldType<Name> => ({
  kind: 'text',
  absent: () => absent,
  decode: stored => knownMember(members, stored),
  encode: value => value,
})

/** One of these names, as its position among them, whose order must therefore never change. */
export const memberIndex = <const Name extends string>(
  members: readonly Name[],
  absent: NoInfer<Name>,
): FieldType<Name> => ({
  kind: 'int',
  absent: () => absent,
  decode: stored => knownMember(members, members[stored as number]),
  encode: value => members.indexOf(value),
})

/** As JSON text; see `optional` for one without a default. */
export const jsonText = <Schema extends z.ZodType>(
  schema: Schema,
): Omit<FieldType<z.output<Schema>>, 'absent'> => ({
  kind: 'text',
  decode: stored => fromJsonText(schema, stored as string),
  encode: value => toJsonText(schema, value),
})

export const json = <Schema extends z.ZodType>(
  schema: Schema,
  absent: () => z.output<Schema>,
): FieldType<z.output<Schema>> => ({ ...jsonText(schema), absent })

/** Records, each as a JSON text of its own. One that can't be read is left out. */
export function jsonTexts<Schema extends z.ZodType>(
  schema: Schema,
  absent: () => z.output<Schema>[] = () => [],
): FieldType<z.output<Schema>[]> {
  return {
    kind: 'texts',
    absent,
    decode: (stored, skip) =>
      (stored as readonly string[]).flatMap(text => {
        try {
          return [fromJsonText(schema, text)]
        } catch (error) {
          skip(error)
          return []
        }
      }),
    encode: value => value.map(record => toJsonText(schema, record)),
  }
}
