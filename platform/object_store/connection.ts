import { rmSync } from 'node:fs'
import { DatabaseSync, type StatementSync } from 'node:sqlite'
import { isMainThread } from 'node:worker_threads'
import { reportFailure } from '#common/failures.ts'
import { StoreError } from './errors.ts'

const busy = 5
const corrupt = 11
const notADatabase = 26
const mostStatements = 500
const patience = 60_000
const longWrite = 5
const pauseAfterLongWrite = 1.5
// SQLite's own waiting sleeps up to 100 ms at a time. The main thread asks most often, so that it comes next, whoever
// else waits: nothing moves on the screen meanwhile.
const askAgainAfter = isMainThread ? 0.1 : 1

const sleeper = new Int32Array(new SharedArrayBuffer(4))

/** Holds up this thread, in milliseconds. */
export function pause(time: number): void {
  Atomics.wait(sleeper, 0, 0, time)
}

const codeOf = (error: unknown): number => ((error as { errcode?: number }).errcode ?? 0) % 256

/** Whether another connection was in the way. */
export const isBusy = (error: unknown): boolean => codeOf(error) === busy

/** Whether it is the file itself that can't be read, so that no other try will help. */
export const isDamaged = (error: unknown): boolean => [corrupt, notADatabase].includes(codeOf(error))

/** Does it again, for up to a minute, as long as another connection is in the way. */
export function retrying<R>(action: () => R): R {
  let deadline = 0
  for (;;) {
    try {
      return action()
    } catch (error) {
      if (!isBusy(error)) throw error
      deadline ||= performance.now() + patience
      if (performance.now() > deadline) {
        throw new StoreError('Another writer held the database for too long', { cause: error })
      }
      pause(askAgainAfter)
    }
  }
}

/** One thread's connection to a database file that several threads write to. */
export class Connection {
  readonly database: DatabaseSync
  readonly #statements = new Map<string, StatementSync>()
  #writeBegan = 0
  #nextWrite = 0

  constructor(path: string) {
    this.database = new DatabaseSync(path)
    try {
      retrying(() => this.database.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL'))
      // Moving what was written to its final place takes long; where others write too, they get to it first.
      if (isMainThread) this.database.exec('PRAGMA wal_autocheckpoint = 4000')
    } catch (error) {
      this.database.close()
      throw error
    }
  }

  /** The prepared statement for this text; its rows are arrays. */
  statement(sql: string): StatementSync {
    let statement = this.#statements.get(sql)
    if (!statement) {
      statement = this.database.prepare(sql)
      statement.setReturnArrays(true)
      if (this.#statements.size >= mostStatements) {
        this.#statements.delete(this.#statements.keys().next().value as string)
      }
      this.#statements.set(sql, statement)
    }
    return statement
  }

  /** Waits for its turn, however many write. */
  beginWrite(): void {
    // Without a gap between its long writes, one thread would keep all others out.
    const now = performance.now()
    if (now < this.#nextWrite) pause(this.#nextWrite - now)
    const begin = this.statement('BEGIN IMMEDIATE')
    retrying(() => begin.run())
    this.#writeBegan = performance.now()
  }

  commitWrite(): void {
    this.statement('COMMIT').run()
    const now = performance.now()
    if (now - this.#writeBegan > longWrite) this.#nextWrite = now + pauseAfterLongWrite
  }

  /** After some failures, a full disk among them, SQLite has rolled back by itself. */
  rollBack(): void {
    if (this.database.isTransaction) this.statement('ROLLBACK').run()
  }

  /** Looks at the whole file, which takes its time. */
  isWhole(): boolean {
    try {
      const [finding] = retrying(() => this.database.prepare('PRAGMA quick_check(1)').all())
      return finding?.['quick_check'] === 'ok'
    } catch (error) {
      if (isDamaged(error)) return false
      throw error
    }
  }

  close(): void {
    this.#statements.clear()
    this.database.close()
  }
}

/** Rows of a file that is read alone, which takes no room on the disk; others that do so wait for a moment. */
export function readWithoutRoom(path: string, sql: string): unknown[] {
  try {
    // Whoever waits must let go of the file: two who hold it would wait for each other.
    return retrying(() => {
      const database = new DatabaseSync(path)
      try {
        database.exec('PRAGMA locking_mode = EXCLUSIVE')
        const statement = database.prepare(sql)
        statement.setReturnArrays(true)
        return statement.all()
      } finally {
        database.close()
      }
    })
  } catch {
    return []
  }
}

function openChecked(path: string, schema: string): Connection {
  const connection = new Connection(path)
  try {
    retrying(() => connection.database.exec(schema))
    if (!connection.isWhole()) throw Object.assign(new Error('Damaged'), { errcode: corrupt })
    return connection
  } catch (error) {
    connection.close()
    throw error
  }
}

/**
 * For what can be had again or done without, and must never hold up anything else: a damaged file is begun anew, and
 * where nothing can be written, as on a full disk, memory has to do.
 */
export function openExpendable(path: string, schema: string): Connection {
  try {
    return openChecked(path, schema)
  } catch (error) {
    reportFailure(error, `opening ${path}`)
    if (!isDamaged(error)) return openChecked(':memory:', schema)
  }
  try {
    for (const ending of ['', '-wal', '-shm']) rmSync(path + ending, { force: true })
    return openChecked(path, schema)
  } catch {
    return openChecked(':memory:', schema)
  }
}
