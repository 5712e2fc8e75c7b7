/*
 * Puts log files of its own into a directory and checks what the day, slice and browser code makes
 * of them: cutting at record borders, keeping the place across scans, the copied text and
 * failures. The helpers give records a running number, so an expectation can name the one it
 * wants. Files must be written before the scan that is to see them, because a LogDay keeps the
 * sizes it was made with.
 */
import { appendFileSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { LogBrowser } from './log_browser.ts'
import { readLogDays, recordsIn, sliceBytes } from './log_day.ts'
import { copiedLog, spanText } from './log_texts.ts'

givenTestApp({ APP_NAME: 'Tarn Lumo', DISPLAY_VERSION: '1.2', BRANCH: 'main' })
let directory = ''
let browser: LogBrowser

// Not recursive, so this throws if the home is missing or still has the logs of the test before.
beforeEach(() => {
  directory = join(process.env['LUMO_HOME']!, 'logs')
  mkdirSync(directory)
})

const nameOf = (day: string, sequence = 0) => `lumo_log.${day}.00${sequence}.txt`
const fileOf = (day: string, sequence?: number) => join(directory, nameOf(day, sequence))
/**
 * The time wraps after 3600 records, the number does not: 3999 is written at 10:06:39, as 399
 * would be at 10:06:39 too.
 */
const record = (number: number, text = '') =>
  `2026-05-07T10:${String(Math.floor(number / 60) % 60).padStart(2, '0')}:${String(number % 60).padStart(2, '0')}.000 INFO:   [Core] number ${number}${text}`

/** So many records of some length, now and then with a failure's calls, and letters of several bytes. */
const recordsFrom = (first: number, count: number) =>
  Array.from({ length: count }, (_, index) => {
    // A pair of these letters takes 5 bytes, so lengths vary by up to 745 bytes and slice borders
    // fall at uneven places. The indented call lines must stay with their record, as they don't
    // begin with a time.
    const number = first + index
    return record(
      number,
      ` ${'é…'.repeat(number % 150)}${number % 7 === 0 ? '\n    at one (a.ts)\n    at two' : ''}`,
    )
  })
/**
 * The line break at the end lets a later write to the same file begin a new record.
 */
const write = (path: string, records: readonly string[]) => appendFileSync(path, `${records.join('\n')}\n`)

async function browse(): Promise<LogBrowser> {
  browser = new LogBrowser(directory)
  await browser.scan()
  return browser
}

test('each record is in one slice, and whole, however many files a day has', async () => {
  const all = recordsFrom(0, 6000)
  write(fileOf('2026-05-07', 0), all.slice(0, 2500))
  write(fileOf('2026-05-07', 1), all.slice(2500))
  const [day] = await readLogDays(directory)
  expect(day!.sliceCount).toBeGreaterThan(3)
  const slices = await Promise.all(
    Array.from({ length: day!.sliceCount }, (_, index) => day!.readSlice(index)),
  )
  expect(slices.flatMap(recordsIn)).toEqual(all)
})

test('a line without an end is cut, but not left out', async () => {
  // With its line break this is one byte more than three slices, so there are four. No record
  // begins within the rest that is read behind a slice, hence the mark at the end; slice 1 finds
  // no beginning either and has a mark on both sides.
  write(fileOf('2026-05-07'), ['x'.repeat(3 * sliceBytes)])
  const [day] = await readLogDays(directory)
  expect(await day!.readSlice(0)).toMatch(/^x+…$/)
  expect(await day!.readSlice(1)).toMatch(/^…x+…$/)
})

test('who looks anew is as far in the same day as before, or at the end of the log', async () => {
  expect((await browse()).day).toBeUndefined()
  write(join(directory, 'lumo_log.old'), ['what is this'])
  write(fileOf('2026-05-07'), recordsFrom(0, 4000))
  await browser.scan()
  expect(browser.days!.map(({ key }) => key)).toEqual(['', '2026-05-07'])
  expect(browser.records.at(-1)).toContain('number 3999')
  const { sliceCount } = browser.day!

  // The browser is at the last slice, which counts as all the way in, so it follows the growing
  // day to its new end and does not jump to May 8.
  write(fileOf('2026-05-07'), recordsFrom(4000, 3000))
  write(fileOf('2026-05-08'), [record(0, ' good morning')])
  await browser.scan()
  expect([browser.day!.key, browser.day!.sliceCount > sliceCount]).toEqual(['2026-05-07', true])
  expect(browser.records.at(-1)).toContain('number 6999')
  await browser.selectSlice(0)
  const { records } = browser
  write(fileOf('2026-05-07'), recordsFrom(7000, 3000))
  await browser.scan()
  expect([browser.slice, browser.records]).toEqual([0, records])

  await browser.selectDay('')
  expect(browser.records).toEqual(['what is this'])
  // The chosen day is gone with its only file, so the newest day is taken, at its end.
  rmSync(join(directory, 'lumo_log.old'))
  await browser.scan()
  expect(browser.records).toEqual([record(0, ' good morning')])
})

test('a slice is copied with a head that says where it comes from', async () => {
  write(fileOf('2026-05-07'), [record(0), record(2, ' token=abc')])
  const { day, records } = await browse()
  expect(spanText(records)).toBe('May 7 10:00:00 → 10:00:02 (2s)')
  // The clock was set back.
  expect(spanText(records.toReversed())).toBe('May 7 10:00:02 → 10:00:00 (unknown)')
  const copied = await copiedLog(day!, 0)
  expect(copied).toContain(
    '\nslice: 1 of 1\nrange: 2026-05-07T10:00:00.000 → 2026-05-07T10:00:02.000\nbytes: ',
  )
  expect(copied).toContain(`\nfiles: ${nameOf('2026-05-07')}\n\n${record(0)}\n`)
  expect(copied).toContain('number 2 token=<hidden>\n\nLUMO LOG SLICE END\n')
})

test('files that can not be read are told of until they can', async () => {
  // The damaged line looks like the start of a record, but its time can't be parsed. The span
  // passes over it and takes both ends from record 0.
  write(fileOf('2026-05-07'), [record(0), '2026-13-45T99:99:99 this line is damaged'])
  await browse()
  // A plain file in place of the directory makes listing fail. The scan still resolves and leaves
  // the error in failure.
  renameSync(directory, `${directory} elsewhere`)
  writeFileSync(directory, '')
  await browser.scan()
  expect(String(browser.failure)).toContain('ENOTDIR')
  rmSync(directory)
  renameSync(`${directory} elsewhere`, directory)
  await browser.scan()
  expect([browser.failure, spanText(browser.records)]).toEqual([undefined, 'May 7 10:00:00 → 10:00:00 (0s)'])
})
