import { randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { writeWholeFileSync } from '../files/files.ts'

const wholeId = /^[0-9a-f]{16}$/

function read(file: string): string | undefined {
  try {
    const id = readFileSync(file, 'utf8').trim()
    return wholeId.test(id) ? id : undefined
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}

/** The id kept in this folder; a new one at the first call, or when what is there is none. */
export function lastingId(folder: string): string {
  const file = join(folder, 'device_id')
  const known = read(file)
  if (known) return known
  const id = randomBytes(8).toString('hex')
  writeWholeFileSync(file, id, { mode: 0o600 })
  return id
}
