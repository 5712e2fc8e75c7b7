import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { isBusy, pauseBriefly, retrying } from './connection.ts'

/**
 * Who has the store in a directory open, across threads. Each handle holds a reader's lock on a small file beside the
 * data: SQLite and the system take it away however the handle's thread or process ends.
 */
export class Presence {
  readonly #lock: DatabaseSync

  constructor(directory: string) {
    this.#lock = new DatabaseSync(join(directory, 'open.lock'), { timeout: 0 })
  }

  static isAnybodyIn(directory: string): boolean {
    let lock: DatabaseSync
    try {
      lock = new DatabaseSync(join(directory, 'open.lock'), { timeout: 0, readOnly: false })
    } catch {
      return false
    }
    try {
      // Another thread that asks the same at this moment is in the way too, but not for long.
      for (let attempt = 0; attempt < 4; attempt++) {
        if (attempt > 0) pauseBriefly()
        try {
          lock.exec('BEGIN EXCLUSIVE; ROLLBACK')
          return false
        } catch (error) {
          if (!isBusy(error)) throw error
        }
      }
      return true
    } finally {
      lock.close()
    }
  }

  enter(): void {
    retrying(() => this.#lock.exec('BEGIN; SELECT count(*) FROM sqlite_schema'))
  }

  close(): void {
    this.#lock.close()
  }
}
