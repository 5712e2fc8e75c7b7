/*
 * Tries `Preferences` on a real database in a temporary folder that is new for each test. Other
 * views, threads, plain SQL and overwritten files act on the same path, and a reload or a new
 * instance then shows what the file really holds.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Double } from '#common/double.ts'
import { callApart } from '../threads/call_apart.ts'
import { Preferences, PreferenceTypeError } from './preferences.ts'
import { writeMany, writesEach } from './testing/write_many.ts'

let directory: string
let path: string
let preferences: Preferences

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'preferences-'))
  // The folder `phone` doesn't exist yet; opening the database has to create it.
  path = join(directory, 'phone/preferences.db')
  preferences = new Preferences(path)
})

afterEach(() => {
  preferences.close()
  rmSync(directory, { recursive: true })
})

test('values keep their kind', async () => {
  await preferences.setBool('bool', false)
  // The lowest safe integer, -9007199254740991; one less would be refused.
  await preferences.setInt('int', -(2 ** 53) + 1)
  await preferences.setDouble('double', 16)
  await preferences.setDouble('none', Number.NaN)
  await preferences.setText('text', '')
  await preferences.setTexts('texts', [])
  // Opened anew, so that the values are parsed from their stored text and not taken from memory.
  preferences.close()
  preferences = new Preferences(path)
  expect(preferences.getBool('bool')).toBe(false)
  expect(preferences.getInt('int')).toBe(-(2 ** 53) + 1)
  expect(preferences.getDouble('double')).toBe(16)
  expect(preferences.get('double')).toEqual(new Double(16))
  expect(preferences.getDouble('none')).toBeNaN()
  expect(preferences.getText('text')).toBe('')
  expect(preferences.getTexts('texts')).toEqual([])
  expect(preferences.getText('Text')).toBeUndefined()
  expect(() => preferences.getInt('double')).toThrow(PreferenceTypeError)
  // `setInt` isn't async and throws at once, so no rejection is awaited here.
  expect(() => preferences.setInt('int', 0.5)).toThrow(PreferenceTypeError)
})

test('each has its own view until it reloads', async () => {
  const other = new Preferences(path)
  // Not awaited yet: the own view must have the value before the promise is settled.
  const stored = preferences.setText('key', 'new')
  expect(preferences.getText('key')).toBe('new')
  await stored
  // `other` read the file when it was made, before this write.
  expect(other.has('key')).toBe(false)
  other.reload()
  expect(other.keys).toEqual(['key'])
  await other.remove('key')
  preferences.reload()
  expect(preferences.getText('key')).toBeUndefined()
  other.close()
})

test('threads that write at the same time lose nothing', async () => {
  const writers = ['a', 'b', 'c']
  await Promise.all(writers.map(writer => callApart(writeMany, path, writer)))
  preferences.reload()
  expect(preferences.keys).toHaveLength(writers.length * writesEach + 1)
  expect(preferences.getInt(`c.${writesEach - 1}`)).toBe(writesEach - 1)
})

test('an entry that can not be read costs no other', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  await preferences.setTexts('names', ['a', 'b'])
  await preferences.setInt('count', 3)
  const file = new DatabaseSync(path)
  // The JSON breaks off in the middle, so parsing this row throws while the row of `count` is
  // still read.
  file.exec(`UPDATE entries SET value = '["a", "b' WHERE key = 'names'`)
  file.close()
  preferences.reload()
  expect([preferences.getInt('count'), preferences.getTexts('names')]).toEqual([3, undefined])
  expect(report).toHaveBeenCalled()
  report.mockRestore()
})

test('a damaged file is set aside, and what cannot be written now is written later', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  // About 13 kB of JSON, so that the file reaches beyond the bytes overwritten below.
  await preferences.setTexts(
    'key',
    Array.from({ length: 2000 }, (_, index) => `${index}`),
  )
  preferences.close()
  const whole = readFileSync(path)
  // The first has no database header; the second keeps its first 4096 bytes and is damaged after
  // them.
  const damages = [Buffer.from('no database at all'), Buffer.from(whole).fill(7, 4096, 8192)]
  for (const content of damages) {
    writeFileSync(path, content)
    preferences = new Preferences(path)
    expect(preferences.keys).toEqual([])
    await preferences.setText('new', 'value')
    preferences.reload()
    expect(preferences.keys).toEqual(['new'])
    // In the second round the renamed file replaces the copy from the first.
    expect(readFileSync(`${path}.damaged`)).toEqual(content)
    preferences.close()
  }

  rmSync(path)
  // A directory in place of the file makes opening fail without counting as damage, so nothing is
  // set aside.
  mkdirSync(path)
  preferences = new Preferences(path)
  await expect(preferences.setText('early', 'value')).rejects.toThrow()
  await expect(preferences.remove('late')).rejects.toThrow()
  // The failed write still shows in memory and waits in `#unwritten`, as does the removal of
  // `late`.
  expect(preferences.keys).toEqual(['early'])
  rmSync(path, { recursive: true })
  // This takes the place of the waiting removal, and `early` is written along with it.
  await preferences.setText('late', 'value')
  preferences.reload()
  expect(preferences.keys).toEqual(['early', 'late'])
  // Two damaged files and the directory. Failed writes reject their promise and report nothing.
  expect(report).toHaveBeenCalledTimes(3)
  report.mockRestore()
})
