import { randomBytes } from 'node:crypto'
import { linkSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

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

/** The id kept in this folder, made at the first call. Threads that ask at the same time get the same one. */
export function lastingId(folder: string): string {
  const file = join(folder, 'device_id')
  const known = read(file)
  if (known) return known
  const fresh = `${file}.${randomBytes(6).toString('hex')}`
  writeFileSync(fresh, randomBytes(8).toString('hex'), { mode: 0o600 })
  try {
    // Unlike a rename, a link never replaces the id that another thread has just made.
    linkSync(fresh, file)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  } finally {
    rmSync(fresh, { force: true })
  }
  const id = read(file)
  if (!id) throw new Error(`${file} holds no device id; remove it to get a new one`)
  return id
}
