/*
 * Runs the phone's directories and both whole-file writers against a real file tree. Each test
 * gets a fresh temporary home through LUMO_HOME, so modes and leftovers are read back from the
 * disk itself.
 */
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { phoneHome } from '../phone_home.ts'
import { directories, writeWholeFile, writeWholeFileSync } from './files.ts'

let home: string

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'files-'))
  vi.stubEnv('LUMO_HOME', home)
})

afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

test('only its owner looks into the home of a phone, also into one that an earlier version has made', () => {
  for (const [name, mode] of [
    ['earlier', 0o775],
    ['shared', 0o1777],
    ['shared by a group', 0o2770],
  ] as const) {
    mkdirSync(join(home, name))
    // The umask can take bits away from the mode that mkdir is given, so chmod sets the exact
    // ones, sticky and setgid included.
    chmodSync(join(home, name), mode)
  }
  const modes = ['new/phone', 'earlier', 'shared', 'shared by a group'].map(name => {
    vi.stubEnv('LUMO_HOME', join(home, name))
    return (statSync(phoneHome()).mode & 0o7777).toString(8)
  })
  expect(modes).toEqual(['700', '700', '1777', '2770'])
})

test.each([writeWholeFile, writeWholeFileSync])('%o replaces a file whole or leaves it', async write => {
  const path = join(directories.documents, 'new/file')
  await write(path, 'old')
  await write(path, 'new', { mode: 0o600 })
  expect(readFileSync(path, 'utf8')).toBe('new')
  expect(statSync(path).mode & 0o777).toBe(0o600)
  // A directory with something in it stands at the target "files", so the last step, the rename,
  // fails; the listing then shows that no draft stays behind.
  mkdirSync(`${path}s/within`, { recursive: true })
  await expect((async () => write(`${path}s`, 'no'))()).rejects.toThrow()
  expect(readdirSync(join(home, 'documents/new'))).toEqual(['file', 'files'])
})
