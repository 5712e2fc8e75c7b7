/*
 * Checks the storage against real files in a temporary directory, fresh for each test. Several
 * storages share that directory, to show that they agree on the secret and on the order of work.
 * The damage tests change the files behind the storage's back.
 */
import { copyFile, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { SecureStorage, SecureStorageError } from './secure_storage.ts'

let home: string
let directory: string
let storage: SecureStorage

beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'secure-'))
  directory = join(home, 'secure')
  storage = new SecureStorage(directory)
})

afterEach(() => rm(home, { recursive: true }))

/**
 * Entry files have hashed names, so leaving out `key` drops just the file with the secret, even
 * when an entry's own key is 'key'.
 */
const entries = async () =>
  (await readdir(directory)).filter(name => name !== 'key').map(name => join(directory, name))

test('keeps texts that only their owner can read', async () => {
  expect(await storage.read('token')).toBeUndefined()
  // Both storages find no secret yet and must end up with the same one, or `later` couldn't read
  // both entries.
  await Promise.all([
    storage.write('token', 'geheim'),
    new SecureStorage(directory).write('../other', 'Schlüssel'),
  ])
  const later = new SecureStorage(directory)
  expect(await later.read('token')).toBe('geheim')
  expect(await later.read('../other')).toBe('Schlüssel')
  for (const path of [join(directory, 'key'), ...(await entries())]) {
    expect((await stat(path)).mode & 0o777).toBe(0o600)
    expect((await readFile(path)).includes('geheim')).toBe(false)
  }
  await later.delete('token')
  expect(await storage.read('token')).toBeUndefined()
})

test('does what is asked for a key in that order', async () => {
  // Nothing is awaited here, so the order comes from the calls alone, across both storages.
  const asked = ['a', 'b', 'c'].map(value => storage.write('key', value))
  const read = new SecureStorage(directory).read('key')
  const deleted = storage.delete('key')
  expect(await read).toBe('c')
  await Promise.all([...asked, deleted])
  expect(await storage.read('key')).toBeUndefined()
})

// The nonce takes 12 bytes and the tag 16, so filling from 28 changes only the text, and cutting
// at 20 leaves half a tag. An empty file still counts as an entry.
test.each([
  ['changed', async (path: string) => writeFile(path, (await readFile(path)).fill(1, 28))],
  ['cut off', async (path: string) => writeFile(path, (await readFile(path)).subarray(0, 20))],
  ['empty', async (path: string) => writeFile(path, '')],
  [
    'that of another key',
    async (path: string) => {
      await storage.write('other', 'value')
      await copyFile((await entries()).find(entry => entry !== path)!, path)
    },
  ],
])('an entry that is %s fails', async (_, damage) => {
  await storage.write('key', 'value')
  await damage((await entries())[0]!)
  await expect(storage.read('key')).rejects.toThrow(SecureStorageError)
  await storage.write('key', 'new')
  expect(await storage.read('key')).toBe('new')
})
