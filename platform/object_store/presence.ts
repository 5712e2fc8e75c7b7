import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { isBusy, pause, retrying } from './connection.ts'

const fileIn = (directory: string) => join(directory, 'open.lock')

/**
 * Who has the store in a directory open, across threads. Each handle holds a reader's lock on a small file beside the
 * data: SQLite and the system take it away however the handle's thread or process ends.
 */
export class Presence {
  readonly #lock: DatabaseSync

  constructor(directory: string) {
    this.#lock = new DatabaseSync(fileIn(directory))
  }

  static isAnybodyIn(directory: string): boolean {
    if (!existsSync(fileIn(directory))) return false
    const lock = new DatabaseSync(fileIn(directory))
    try {
      // Another thread that asks the same at this moment is in the way too, but not for long.
      for (let attempt = 0; attempt < 4; attempt++) {
        if (attempt > 0) pause(0.5)
        try {
          // A journal on the disk would fail where that is full.
          lock.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE; ROLLBACK')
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
    this.#lock.exec('BEGIN')
    retrying(() => this.#lock.exec('SELECT count(*) FROM sqlite_schema'))
  }

  leave(): void {
    this.#lock.close()
  }
}
