import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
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

test.each([writeWholeFile, writeWholeFileSync])('%o replaces a file whole or leaves it', async write => {
  const path = join(directories.documents, 'new/file')
  await write(path, 'old')
  await write(path, 'new', { mode: 0o600 })
  expect(readFileSync(path, 'utf8')).toBe('new')
  expect(statSync(path).mode & 0o777).toBe(0o600)
  mkdirSync(`${path}s/within`, { recursive: true })
  await expect((async () => write(`${path}s`, 'no'))()).rejects.toThrow()
  expect(readdirSync(join(home, 'documents/new'))).toEqual(['file', 'files'])
})
