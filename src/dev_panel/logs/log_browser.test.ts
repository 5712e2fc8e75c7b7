import { appendFileSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { LogBrowser } from './log_browser.ts'
import { readLogDays, recordsIn, sliceBytes } from './log_day.ts'
import { copiedLog, spanText } from './log_texts.ts'

const app = givenTestApp({ APP_NAME: 'Tarn Lumo', DISPLAY_VERSION: '1.2', BRANCH: 'main' })
let directory = ''
let browser: LogBrowser

beforeEach(() => {
  directory = join(process.env['LUMO_HOME']!, 'logs')
  mkdirSync(directory)
})
afterEach(() => browser?.dispose())

const nameOf = (day: string, sequence = 0) => `lumo_log.${day}.00${sequence}.txt`
const fileOf = (day: string, sequence?: number) => join(directory, nameOf(day, sequence))
const record = (number: number, text = '') =>
  `2026-05-07T10:${String(Math.floor(number / 60) % 60).padStart(2, '0')}:${String(number % 60).padStart(2, '0')}.000 INFO:   [Core] number ${number}${text}`

/** So many records of some length, now and then with a failure's calls, and letters of several bytes. */
const recordsFrom = (first: number, count: number) =>
  Array.from({ length: count }, (_, index) => {
    const number = first + index
    return record(
      number,
      ` ${'é…'.repeat(number % 150)}${number % 7 === 0 ? '\n    at one (a.ts)\n    at two' : ''}`,
    )
  })
const write = (path: string, records: readonly string[]) => appendFileSync(path, `${records.join('\n')}\n`)

/** The files are looked at again by then. */
async function aMomentLater(): Promise<void> {
  await app.time.advance(2000)
  await browser.refresh()
}

async function browse(): Promise<LogBrowser> {
  browser = new LogBrowser(directory)
  await browser.refresh()
  return browser
}

test('each record is in one slice, and whole, however many files a day has', async () => {
  const all = recordsFrom(0, 6000)
  write(fileOf('2026-05-07', 0), all.slice(0, 2500))
  write(fileOf('2026-05-07', 1), all.slice(2500))
  const [day] = await readLogDays(directory)
  expect(day!.sliceCount).toBeGreaterThan(3)
  const slices = await Promise.all(
    Array.from({ length: day!.sliceCount }, (_, index) => day!.readSlice(index * sliceBytes)),
  )
  expect(slices.flatMap(recordsIn)).toEqual(all)
})

test('a line without an end is cut, but not left out', async () => {
  write(fileOf('2026-05-07'), ['x'.repeat(3 * sliceBytes)])
  const [day] = await readLogDays(directory)
  expect(await day!.readSlice(0)).toMatch(/^x+…$/)
  expect(await day!.readSlice(sliceBytes)).toMatch(/^…x+…$/)
})

test('who looks at the end of the log stays there while it grows, all others where they are', async () => {
  expect((await browse()).day).toBeUndefined()
  write(fileOf('2026-05-06'), recordsFrom(0, 10))
  write(join(directory, 'lumo_log.old'), ['what is this'])
  write(fileOf('2026-05-07'), recordsFrom(0, 4000))
  await aMomentLater()
  expect(browser.days!.map(({ key }) => key)).toEqual(['', '2026-05-06', '2026-05-07'])
  expect(browser.records.at(-1)).toContain('number 3999')

  write(fileOf('2026-05-07'), recordsFrom(4000, 3000))
  await aMomentLater()
  expect(browser.records.at(-1)).toContain('number 6999')

  await browser.selectSlice(1)
  const before = browser.records
  write(fileOf('2026-05-07'), recordsFrom(7000, 4000))
  await aMomentLater()
  write(fileOf('2026-05-08'), recordsFrom(5, 4000))
  await aMomentLater()
  expect([browser.slice, browser.records]).toEqual([1, before])
  await browser.selectDay('')
  expect(browser.records).toEqual(['what is this'])
  rmSync(join(directory, 'lumo_log.old'))
  await aMomentLater()
  expect(browser.day!.key).toBe('2026-05-08')
  write(fileOf('2026-05-09'), [record(0, ' good morning')])
  await aMomentLater()
  expect(browser.records).toEqual([record(0, ' good morning')])
})

test('who reads in the middle of a day stays there when its oldest file is deleted', async () => {
  for (const sequence of [0, 1, 2]) write(fileOf('2026-05-07', sequence), recordsFrom(5000 * sequence, 5000))
  await browse()
  await browser.selectSlice(browser.slice - 1)
  const { records, slice } = browser
  rmSync(fileOf('2026-05-07', 0))
  await aMomentLater()
  expect(browser.records).toEqual(records)
  expect(browser.slice).toBeLessThan(slice)
  rmSync(fileOf('2026-05-07', 1))
  rmSync(fileOf('2026-05-07', 2))
  await aMomentLater()
  expect([browser.day, browser.records]).toEqual([undefined, []])
})

test('what was logged before a refresh is known after it, also when another one overtakes it', async () => {
  write(fileOf('2026-05-07'), recordsFrom(0, 3000))
  await browse()
  write(fileOf('2026-05-07'), recordsFrom(3000, 1))
  const lookAnew = () => {
    browser.removeListener(lookAnew)
    queueMicrotask(() => void browser.searchFor(''))
  }
  browser.addListener(lookAnew)
  await browser.refresh()
  expect(browser.records.at(-1)).toContain('number 3000')
})

test('all of a day is searched, and what comes later too', async () => {
  const all = recordsFrom(0, 6000)
  write(fileOf('2026-05-07'), [record(0, ' It BROKE\n    at one'), ...all, record(1, ' it broke')])
  await browse()
  await browser.searchFor('It broke')
  expect(browser.records).toHaveLength(2)
  write(fileOf('2026-05-07'), [record(2, ' broken: it broke token=abc')])
  await aMomentLater()
  expect(browser.records.map(text => text.split('\n')[0])).toEqual([
    record(0, ' It BROKE'),
    record(1, ' it broke'),
    record(2, ' broken: it broke token=abc'),
  ])
  expect(spanText(browser.records)).toBe('May 7 10:00:00 → 10:00:02 (2s)')

  const copied = copiedLog(browser, browser.day!)
  expect(copied).toContain('\nsearch: it broke\nrange: 2026-05-07T10:00:00.000 → 2026-05-07T10:00:02.000\n')
  expect(copied).toContain('it broke token=<hidden>\n\nLUMO LOG SLICE END\n')
  await browser.searchFor('')
  const { sliceCount } = browser.day!
  expect(copiedLog(browser, browser.day!)).toContain(`\nslice: ${sliceCount} of ${sliceCount}\n`)
})

test('files that can not be read are told of until they can', async () => {
  write(fileOf('2026-05-07'), [record(0), '2026-13-45T99:99:99 this line is damaged'])
  await browse()
  renameSync(directory, `${directory} elsewhere`)
  writeFileSync(directory, '')
  await aMomentLater()
  expect(String(browser.failure)).toContain('ENOTDIR')
  rmSync(directory)
  renameSync(`${directory} elsewhere`, directory)
  await aMomentLater()
  expect([browser.failure, spanText(browser.records)]).toEqual([undefined, 'May 7 10:00:00 → 10:00:00 (0s)'])
})
