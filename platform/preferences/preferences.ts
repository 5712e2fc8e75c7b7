import { mkdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { Double } from '#common/double.ts'
import { Connection, retrying } from '../object_store/connection.ts'
import { phoneHome } from '../phone_home.ts'

export type PreferenceKind = 'bool' | 'int' | 'double' | 'text' | 'texts'
/** Doubles come and go as `Double` where nothing else tells them from whole numbers. */
export type PreferenceValue = boolean | number | Double | string | readonly string[]

/** A value is stored with another kind than the one that was asked for. */
export class PreferenceTypeError extends TypeError {
  override name = 'PreferenceTypeError'
}

/**
 * Small values by key, kept for good. Each thread has its own view in memory: it reads without waiting, has its own
 * writes at once, and sees those of other threads after `reload`. A write touches its key alone.
 */
export class Preferences {
  readonly #connection: Connection
  #entries = new Map<string, { kind: PreferenceKind; value: PreferenceValue }>()

  /** With the path ":memory:" they are kept nowhere, for tests. */
  constructor(path = join(phoneHome(), 'preferences.db')) {
    mkdirSync(dirname(path), { recursive: true })
    this.#connection = new Connection(path)
    retrying(() =>
      this.#connection.database.exec(`
        CREATE TABLE IF NOT EXISTS entries (key TEXT PRIMARY KEY, kind TEXT NOT NULL, value TEXT NOT NULL) WITHOUT ROWID`),
    )
    this.reload()
  }

  get keys(): string[] {
    return [...this.#entries.keys()]
  }

  has(key: string): boolean {
    return this.#entries.has(key)
  }

  /** The value of whatever kind it is. */
  get(key: string): PreferenceValue | undefined {
    const entry = this.#entries.get(key)
    return entry?.kind === 'double' ? new Double(entry.value as number) : entry?.value
  }

  getBool(key: string): boolean | undefined {
    return this.#read(key, 'bool') as boolean | undefined
  }

  getInt(key: string): number | undefined {
    return this.#read(key, 'int') as number | undefined
  }

  getDouble(key: string): number | undefined {
    return this.#read(key, 'double') as number | undefined
  }

  getText(key: string): string | undefined {
    return this.#read(key, 'text') as string | undefined
  }

  /** A new list. */
  getTexts(key: string): string[] | undefined {
    const texts = this.#read(key, 'texts') as string[] | undefined
    return texts && [...texts]
  }

  setBool(key: string, value: boolean): Promise<void> {
    return this.#write(key, 'bool', value)
  }

  setInt(key: string, value: number): Promise<void> {
    if (!Number.isSafeInteger(value))
      throw new PreferenceTypeError(`${key} takes a whole number, not ${value}`)
    return this.#write(key, 'int', value)
  }

  setDouble(key: string, value: number): Promise<void> {
    return this.#write(key, 'double', value)
  }

  setText(key: string, value: string): Promise<void> {
    return this.#write(key, 'text', value)
  }

  setTexts(key: string, value: readonly string[]): Promise<void> {
    return this.#write(key, 'texts', [...value])
  }

  async remove(key: string): Promise<void> {
    this.#entries.delete(key)
    retrying(() => this.#connection.statement('DELETE FROM entries WHERE key = ?').run(key))
  }

  /** Takes over what other threads have written. */
  reload(): void {
    const rows = retrying(() => this.#connection.statement('SELECT key, kind, value FROM entries').all())
    this.#entries = new Map(
      (rows as unknown as [string, PreferenceKind, string][]).map(([key, kind, text]) => [
        key,
        { kind, value: parse(kind, text) },
      ]),
    )
  }

  close(): void {
    this.#connection.close()
  }

  #read(key: string, kind: PreferenceKind): PreferenceValue | undefined {
    const entry = this.#entries.get(key)
    if (entry && entry.kind !== kind)
      throw new PreferenceTypeError(`${key} holds a ${entry.kind}, not a ${kind}`)
    return entry?.value
  }

  async #write(key: string, kind: PreferenceKind, value: PreferenceValue): Promise<void> {
    this.#entries.set(key, { kind, value })
    retrying(() =>
      this.#connection
        .statement('INSERT OR REPLACE INTO entries VALUES (?, ?, ?)')
        .run(key, kind, format(value)),
    )
  }
}

const format = (value: PreferenceValue): string =>
  typeof value === 'object' ? JSON.stringify(value) : String(value)

function parse(kind: PreferenceKind, text: string): PreferenceValue {
  switch (kind) {
    case 'bool':
      return text === 'true'
    case 'int':
    case 'double':
      return Number(text)
    case 'text':
      return text
    case 'texts':
      return JSON.parse(text)
  }
}
