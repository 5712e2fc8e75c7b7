/*
 * Writes real files in the test app's directory, under a virtual clock, and reads them back. The
 * tests cover what decides where a line ends up: restarts, a new day, full files, a busy disk and
 * a disk that fails. Opening and writing happen in a queue behind `append`, so a test awaits
 * `flush` before it looks at the files or counts on a new file being in use.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { directories } from '#platform/files/files.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Bits } from '#src/bits/bits.ts'
import { Logger, type LogRecord } from '#src/logging/logger.ts'
import { LogFileWriter } from './log_file_writer.ts'
import { sortedLogFiles } from './log_files.ts'

const app = givenTestApp({ DISPLAY_VERSION: '2.1', MACHINE_VERSION: '7', BRANCH: 'main' })
const budgets = ['max_file_mb', 'max_total_mb'].map(name => Bits.get(`tarnmobile.logging.local_disk.${name}`))
let directory: string
let writer: LogFileWriter
beforeEach(() => {
  directory = join(directories.support, 'logs')
  writer = new LogFileWriter()
})
afterEach(async () => {
  // Does nothing for a writer that has already ended, so tests may dispose theirs themselves.
  await writer.dispose()
  for (const bit of budgets) bit.unset()
})

/**
 * The slice removes the empty text after the last line break, so a file that doesn't end with one
 * would lose its last line here.
 */
const read = (name: string) => readFileSync(join(directory, name), 'utf8').split('\n').slice(0, -1)
const names = async () => (await sortedLogFiles(directory)).map(path => basename(path))
const mebibytes = (count: number) => 'x'.repeat(count * 2 ** 20)

test('each day has a file, which goes on after a restart; the first line of a new day ends the old one', async () => {
  await writer.start(directory)
  writer.append('one')
  await writer.dispose()
  // A disposed writer ignores lines, so this one must not turn up below.
  writer.append('lost')
  writer = new LogFileWriter()
  await writer.start(directory)
  writer.append('two')
  await app.time.advance(24 * 3_600_000)
  // This line starts the roll but is still written to the old file, because waiting lines are
  // written before the files are swapped. "four" is the first in the new one.
  writer.append('three')
  await writer.flush()
  writer.append('four')
  await writer.flush()
  const opened =
    /^=== Tarn Lumo log — version 2\.1 \(machine version 7, main\) on android — opened 2026-01-0\dT[\d:.]+ ===$/
  expect(await names()).toEqual(['lumo_log.2026-01-01.000.txt', 'lumo_log.2026-01-02.000.txt'])
  expect(read('lumo_log.2026-01-01.000.txt')).toEqual([
    expect.stringMatching(opened),
    'one',
    expect.stringMatching(/^=== Tarn Lumo log — closed 2026-01-01T[\d:.]+ \(logging stopped\) ===$/),
    expect.stringMatching(opened),
    'two',
    'three',
    expect.stringMatching(/\(rolled\) ===$/),
  ])
  expect(read('lumo_log.2026-01-02.000.txt')).toEqual([expect.stringMatching(opened), 'four'])
})

test('full files are followed by the next, and the oldest go when there are too many', async () => {
  mkdirSync(directory, { recursive: true })
  // Together 8 MiB. "x" has no day and sorts before the others, and 7 comes before 009 as
  // sequences are compared as numbers.
  for (const name of ['x', '2025-12-31.7', '2025-12-31.010', '2025-12-31.009'])
    writeFileSync(join(directory, `lumo_log.${name}.txt`), mebibytes(2))
  writeFileSync(join(directory, 'other.txt'), '')
  for (const bit of budgets) bit.set(1)
  // The budgets are read when a writer is made, so the one from `beforeEach` still has the earlier
  // ones.
  writer = new LogFileWriter()
  await writer.start(directory)
  // The second line finds the file full and starts 001, but still goes into 000. The files besides
  // 001 then take a little over 10 MiB, so "x" and 7 are deleted, which leaves about 6.
  for (let number = 0; number < 3; number++) {
    writer.append(mebibytes(1))
    await writer.flush()
  }
  await writer.dispose()
  // 8 MiB are the least that is kept, besides the present file.
  expect(await names()).toEqual([
    'lumo_log.2025-12-31.009.txt',
    'lumo_log.2025-12-31.010.txt',
    'lumo_log.2026-01-01.000.txt',
    'lumo_log.2026-01-01.001.txt',
  ])
  writer = new LogFileWriter()
  // 001 holds its banner and 1 MiB, so it is full and the new writer starts 002.
  await writer.start(directory)
  expect(await names()).toContain('lumo_log.2026-01-01.002.txt')
})

test('while the disk is busy only so many lines wait', async () => {
  await writer.start(directory)
  writer.append('first')
  // Lets the write of "first" begin. From then on the lines below have to wait, and the limit
  // applies.
  await Promise.resolve()
  for (let number = 0; number < 2050; number++) writer.append(`${number}`)
  await writer.flush()
  const lines = read('lumo_log.2026-01-01.000.txt').slice(1)
  expect(lines.slice(0, 3)).toEqual([
    'first',
    '=== Tarn Lumo log — 2 line(s) dropped while flushing ===',
    '2',
  ])
  expect(lines).toHaveLength(2050)
})

test('a disk that fails ends the writing, which is logged once', async () => {
  const records: string[] = []
  const hear = ({ message }: LogRecord) => records.push(message)
  Logger.root.addListener(hear)
  await writer.start(directory)
  rmSync(directory, { recursive: true })
  // A plain file in the directory's place makes the `mkdir` for the next day's file fail.
  writeFileSync(directory, '')
  await app.time.advance(24 * 3_600_000)
  writer.append('a')
  await writer.flush()
  writer.append('b')
  await writer.flush()
  Logger.root.removeListener(hear)
  expect([writer.isOpen, records]).toEqual([false, ['local log file writing disabled']])
})
