import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { Double } from '#common/double.ts'
import { reportFailure } from '#common/failures.ts'
import { Connection, isDamaged, readWithoutRoom, retrying } from '../object_store/connection.ts'
import { phoneHome } from '../phone_home.ts'

export type PreferenceKind = 'bool' | 'int' | 'double' | 'text' | 'texts'
/** Doubles come and go as `Double` where nothing else tells them from whole numbers. */
export type PreferenceValue = boolean | number | Double | string | readonly string[]

/** A value is stored with another kind than the one that was asked for. */
export class PreferenceTypeError extends TypeError {
  override name = 'PreferenceTypeError'
}

interface Entry {
  readonly kind: PreferenceKind
  readonly value: PreferenceValue
}
type Row = [key: string, kind: PreferenceKind, text: string]

const selectAll = 'SELECT key, kind, value FROM entries'
// With a long play queue among the values, REPLACE would take several times as long, as would a table WITHOUT ROWID.
const put = `
  INSERT INTO entries VALUES (?, ?, ?)
  ON CONFLICT (key) DO UPDATE SET kind = excluded.kind, value = excluded.value`

/**
 * Small values by key, kept for good. Each thread has its own view in memory: it reads without waiting, has its own
 * writes at once, and sees those of other threads after `reload`. A write touches its key alone.
 *
 * The application starts with them whatever has happened to their file: a damaged one is set aside, and what can't be
 * written, as on a full disk, is tried again with the next write.
 */
export class Preferences {
  readonly #path: string
  #connection: Connection | undefined
  #entries = new Map<string, Entry>()
  /** What the file doesn't have yet; none: the key is to go. */
  readonly #unwritten = new Map<string, Entry | undefined>()

  /** With the path ":memory:" they are kept nowhere, for tests. */
  constructor(path = join(phoneHome(), 'preferences.db')) {
    this.#path = path
    try {
      this.#load()
    } catch (error) {
      reportFailure(error, `reading ${path}`)
      if (isDamaged(error)) this.#setAside()
      else this.#entries = entriesOf(readWithoutRoom(path, selectAll) as Row[])
    }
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
    return this.#write(key, { kind: 'bool', value })
  }

  setInt(key: string, value: number): Promise<void> {
    if (!Number.isSafeInteger(value))
      throw new PreferenceTypeError(`${key} takes a whole number, not ${value}`)
    return this.#write(key, { kind: 'int', value })
  }

  setDouble(key: string, value: number): Promise<void> {
    return this.#write(key, { kind: 'double', value })
  }

  setText(key: string, value: string): Promise<void> {
    return this.#write(key, { kind: 'text', value })
  }

  setTexts(key: string, value: readonly string[]): Promise<void> {
    return this.#write(key, { kind: 'texts', value: [...value] })
  }

  remove(key: string): Promise<void> {
    return this.#write(key, undefined)
  }

  /** Takes over what other threads have written. If that can't be read, all stays as it is. */
  reload(): void {
    try {
      this.#load()
    } catch (error) {
      reportFailure(error, `reading ${this.#path}`)
    }
  }

  #load(): void {
    const rows = retrying(() => this.#opened().statement(selectAll).all())
    this.#entries = entriesOf(rows as unknown as Row[])
    for (const [key, entry] of this.#unwritten) this.#keep(key, entry)
  }

  close(): void {
    this.#connection?.close()
  }

  #read(key: string, kind: PreferenceKind): PreferenceValue | undefined {
    const entry = this.#entries.get(key)
    if (entry && entry.kind !== kind)
      throw new PreferenceTypeError(`${key} holds a ${entry.kind}, not a ${kind}`)
    return entry?.value
  }

  #keep(key: string, entry: Entry | undefined): void {
    if (entry) this.#entries.set(key, entry)
    else this.#entries.delete(key)
  }

  async #write(key: string, entry: Entry | undefined): Promise<void> {
    this.#keep(key, entry)
    this.#unwritten.set(key, entry)
    const connection = this.#opened()
    for (const [key, entry] of this.#unwritten) {
      retrying(() =>
        entry
          ? connection.statement(put).run(key, entry.kind, format(entry.value))
          : connection.statement('DELETE FROM entries WHERE key = ?').run(key),
      )
      this.#unwritten.delete(key)
    }
  }

  #opened(): Connection {
    if (this.#connection) return this.#connection
    mkdirSync(dirname(this.#path), { recursive: true })
    const connection = new Connection(this.#path)
    try {
      // 16 MB: a long play queue is stored anew with each change, which takes twice as long when it doesn't fit.
      connection.database.exec('PRAGMA cache_size = -16000')
      retrying(() =>
        connection.database.exec(`
          CREATE TABLE IF NOT EXISTS entries (key TEXT PRIMARY KEY, kind TEXT NOT NULL, value TEXT NOT NULL)`),
      )
    } catch (error) {
      connection.close()
      throw error
    }
    this.#connection = connection
    return connection
  }

  /** Whoever looks into it may still find something. */
  #setAside(): void {
    this.#connection?.close()
    this.#connection = undefined
    for (const ending of ['', '-wal']) {
      if (existsSync(this.#path + ending)) renameSync(this.#path + ending, `${this.#path}.damaged${ending}`)
    }
    rmSync(`${this.#path}-shm`, { force: true })
  }
}

/** One that can't be read costs no other. */
function entriesOf(rows: readonly Row[]): Map<string, Entry> {
  const entries = new Map<string, Entry>()
  for (const [key, kind, text] of rows) {
    try {
      entries.set(key, { kind, value: parse(kind, text) })
    } catch (error) {
      reportFailure(error, `reading the preference ${key}`)
    }
  }
  return entries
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
