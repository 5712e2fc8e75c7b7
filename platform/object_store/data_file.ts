import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Connection } from './connection.ts'

const pageSize = 4096
const fourGigabytes = 4 * 1024 * 1024

/** `maximumSize` is in kilobytes. */
export function openDataFile(directory: string, maximumSize = fourGigabytes): Connection {
  const connection = new Connection(join(directory, 'data.db'))
  const { database } = connection
  database.exec(`PRAGMA max_page_count = ${Math.floor((maximumSize * 1024) / pageSize)}`)
  // SQLite itself knows upper and lower case of English letters alone.
  database.function('contains', { deterministic: true }, (text, part) =>
    typeof text === 'string' && text.toLowerCase().includes(part as string) ? 1 : 0,
  )
  return connection
}

const damageNoteIn = (directory: string) => join(directory, 'damaged')

/** For whoever opens it next: most of a damaged file can be read, and that a part is missing would show again and again. */
export function noteDamage(directory: string): void {
  try {
    writeFileSync(damageNoteIn(directory), '')
  } catch {
    // It will be found again.
  }
}

export const hasDamageNote = (directory: string): boolean => existsSync(damageNoteIn(directory))
