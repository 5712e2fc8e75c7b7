import { DatabaseSync, type StatementSync } from 'node:sqlite'
import { StoreError } from './errors.ts'

const busy = 5
const mostStatements = 500
const patience = 60_000

const pause = new Int32Array(new SharedArrayBuffer(4))

export const isBusy = (error: unknown): boolean =>
  ((error as { errcode?: number }).errcode ?? 0) % 256 === busy

/** One thread's connection to a database file that several threads write to. */
export class Connection {
  readonly database: DatabaseSync
  readonly #statements = new Map<string, StatementSync>()

  constructor(path: string) {
    // SQLite's own waiting sleeps up to 100 ms at a time, and the thread that waits may be the screen's. So it waits
    // only briefly, and `retrying` asks again.
    this.database = new DatabaseSync(path, { timeout: 3 })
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

  run(sql: string): void {
    this.statement(sql).run()
  }

  /** Waits for its turn to write, however many others there are. */
  beginWrite(): void {
    retrying(() => this.run('BEGIN IMMEDIATE'))
  }

  close(): void {
    this.#statements.clear()
    this.database.close()
  }
}

export function pauseBriefly(): void {
  Atomics.wait(pause, 0, 0, 0.5)
}

/** Does it again, for up to a minute, as long as another thread holds the file. */
export function retrying<R>(action: () => R): R {
  let deadline = 0
  for (;;) {
    try {
      return action()
    } catch (error) {
      if (!isBusy(error)) throw error
      deadline ||= performance.now() + patience
      if (performance.now() > deadline) {
        throw new StoreError('The database was held by another writer for too long', { cause: error })
      }
      pauseBriefly()
    }
  }
}
