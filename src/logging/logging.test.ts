/*
 * Checks the way from configured level names to finished log lines. Bits set the levels, the
 * levels decide which records are made, and a sink in memory stands in for the log files. Loggers,
 * bits and the `Logging` service are shared by all tests here, so each test has to take back what
 * it attached. The last test does the same across a thread boundary.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { callThread } from '#platform/threads/call.ts'
import { Isolate } from '#platform/threads/isolate.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Bits } from '#src/bits/bits.ts'
import { Logger, type LogRecord, levels, stackOf } from './logger.ts'
import { Logging } from './logging.ts'
import {
  applyResolvedLogLevels,
  Loggers,
  LoggingCategory,
  logBenchmark,
  loggingCategories,
  resolveLogLevel,
} from './logging_category.ts'
import { isTalkative, talk } from './testing/talking_worker.ts'

givenTestApp()
// Unsetting the bits isn't enough, since the loggers keep their level until levels are applied
// again.
afterEach(() => {
  for (const bit of Bits.bits.values()) bit.unset()
  applyResolvedLogLevels()
})

/**
 * Adds to the bits set earlier in the same test, and takes none of them back.
 */
const setLevels = (bits: Record<string, string>) => {
  for (const [name, level] of Object.entries(bits)) Bits.get(`tarnmobile.logging.${name}`).set(level)
  applyResolvedLogLevels()
}
const levelsNow = () =>
  [Logger.root, ...loggingCategories.map(({ logger }) => logger)].map(({ level }) => level)

test('levels come from the override, the category, the global value and the fallback, in this order', () => {
  expect(loggingCategories).toHaveLength(29)
  setLevels({})
  expect(new Set(levelsNow())).toEqual(new Set([levels.severe]))
  // 'no level' can't be read as a level, so the download category falls back to the global 'Info'.
  setLevels({ global: 'Info', playback: 'fine', download: 'no level' })
  expect(resolveLogLevel()).toBe(levels.info)
  expect(Loggers.playback.level).toBe(levels.fine)
  expect(Loggers.download.level).toBe(levels.info)
  expect(LoggingCategory.playback.child('slot').isLoggable(levels.fine)).toBe(true)
  // The bits from before are still set, so this shows that the override beats even a category's
  // own level.
  setLevels({ override: 'off' })
  expect(new Set(levelsNow())).toEqual(new Set([levels.off]))
})

// The wish of the log files can only make loggers say more: INFO lowers the threshold from SEVERE,
// while OFF and SHOUT leave it there.
test.each([
  ['INFO', levels.info],
  ['OFF', levels.severe],
  ['SHOUT', levels.severe],
])('log files that want %s get it from every logger', (local, expected) => {
  setLevels({ global: 'SEVERE', 'local_disk.level': local })
  expect(new Set(levelsNow())).toEqual(new Set([expected]))
})

test('a line has its time, level, logger, message, error and stack', () => {
  const record: LogRecord = {
    level: levels.warning,
    message: 'x',
    loggerName: 'General',
    time: new Date(2026, 0, 2, 3, 4, 5, 6).getTime(),
  }
  const line = '2026-01-02T03:04:05.006 WARN:   [General] x'
  expect(Logging.formatRecord(record)).toBe(line)
  // A stack is written only along with an error.
  expect(Logging.formatRecord({ ...record, stackTrace: 'at a' })).toBe(line)
  const error = new TypeError('no')
  expect(Logging.formatRecord({ ...record, error })).toBe(`${line} TypeError: no`)
  expect(Logging.formatRecord({ ...record, error, stackTrace: 'at a' })).toBe(`${line} TypeError: no\nat a`)
  // 'OFF' has no tag of its own, and only tags are padded to eight characters.
  expect(Logging.formatRecord({ ...record, level: levels.off })).toContain('006 OFF:[General]')
  expect(stackOf(error)).toMatch(/^ +at .*logging\.test\.ts/)
})

test('records reach the log files; a message is made only when it is wanted', () => {
  const appended = vi.fn()
  Logging.fileSink = { isOpen: true, append: appended }
  Logger.root.addListener(Logging.onLogRecord)
  const message = vi.fn(() => 'made')
  // Only the benchmark category gets INFO. The general one stays at the fallback, severe, so its
  // first message is never made.
  setLevels({ benchmark: 'INFO' })
  Loggers.general.info(message)
  expect(message).not.toHaveBeenCalled()
  Loggers.general.severe(message)
  logBenchmark('Rows', new Map([['first', 3]]))
  LoggingCategory.benchmark.child('x').info('y')
  Logger.root.removeListener(Logging.onLogRecord)
  Logging.fileSink = undefined
  // Cuts off the time, which takes 23 characters, and the space after it. Records from severe
  // upwards ask for a flush at once.
  expect(appended.mock.calls.map(([line, flush]) => [line.slice(24), flush])).toEqual([
    ['SEVERE: [General] made', true],
    ['INFO:   [Benchmark] Benchmark, Rows (milliseconds):\n\tfirst: 3\n', false],
    ['INFO:   [Benchmark.x] y', false],
  ])
})

test('what another thread logs is kept with the rest', async () => {
  const kept: string[] = []
  // Keeps the first line alone, as the stack below it depends on the place of the code.
  Logging.fileSink = { isOpen: true, append: line => kept.push(line.slice(24).split('\n')[0]!) }
  const isolate = await Isolate.spawn(talk)
  await vi.waitFor(() => expect(kept).toHaveLength(2))
  Logging.fileSink = undefined
  expect(kept).toEqual(['WARN:   [Worker] something odd', 'SEVERE: [General] work failed TypeError: no'])

  // Remote values change how much it says.
  for (const [global, playback] of [
    ['fine', 'off'],
    ['severe', 'finest'],
  ] as const) {
    setLevels({ global, playback })
    // New levels travel to the worker in a call that nobody awaits, so the question is repeated
    // until the answer fits. In the second round playback speaks although the global level is
    // severe.
    await vi.waitFor(async () =>
      expect(await callThread(isolate.thread, isTalkative)).toEqual([global === 'fine', playback !== 'off']),
    )
  }
  isolate.kill()
})
