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
