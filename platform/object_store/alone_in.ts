import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { delay } from '#common/clock.ts'
import { isBusy } from './connection.ts'

const pause = 50

/**
 * Lets one thread at a time do what takes many transactions on the store in a directory. SQLite and the system let the next
 * one in however this one ends.
 */
export async function aloneIn<T>(directory: string, name: string, action: () => Promise<T>): Promise<T> {
  const lock = new DatabaseSync(join(directory, `${name}.lock`))
  try {
    while (!isTaken(lock)) await delay(pause)
    return await action()
  } finally {
    lock.close()
  }
}

function isTaken(lock: DatabaseSync): boolean {
  try {
    // A journal on the disk would fail where that is full.
    lock.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE')
    return true
  } catch (error) {
    if (isBusy(error)) return false
    throw error
  }
}
