/*
 * Checks how a SyncScheduler merges wishes, by reading the journal's records as they pass through
 * SyncRecords.app. Each run stays pending until the test calls `end`, which lets wishes arrive
 * while it is under way. Time is virtual, so holds end exactly when a test advances the clock far
 * enough.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { TaskFailure, TaskSuccess } from '#src/tasks/task_result.ts'
import type { SyncCause } from './sync_cause.ts'
import { SyncJournal } from './sync_journal.ts'
import { type SyncRecord, SyncRecords } from './sync_records.ts'
import { SyncScheduler } from './sync_scheduler.ts'

let time: VirtualClock
let records: SyncRecord[]
let scheduler: SyncScheduler
/** Ends the run under way. */
let end: (result: TaskSuccess | TaskFailure | Error) => void
const ended = vi.fn()
let isShuttingDown = false

beforeEach(() => {
  time = new VirtualClock().install()
  records = []
  ended.mockClear()
  isShuttingDown = false
  // The stream is shared by the whole application and the listener looks up `records` anew each
  // time. Without the unsubscribe returned below, the next test would see its records twice.
  const subscription = SyncRecords.app.stream.subscribe(record => records.push(record))
  const journal = new SyncJournal()
  // Each run puts its own resolver into `end`, so a call ends the run that started last. An Error
  // is journalled and thrown, whereas a TaskFailure is an ordinary result.
  const run = async (causes: ReadonlySet<SyncCause>) => {
    const entry = journal.start(causes)
    const result = await new Promise<TaskSuccess | TaskFailure | Error>(resolve => {
      end = resolve
    })
    if (!(result instanceof Error)) {
      journal.end(entry, result)
      return result
    }
    journal.endWithError(entry, result)
    throw result
  }
  scheduler = new SyncScheduler(journal, { run, ended, isShuttingDown: () => isShuttingDown })
  return () => subscription.unsubscribe()
})
afterEach(() => time.restore())

const sync = (...causes: SyncCause[]) => scheduler.sync(new Set(causes))
/**
 * Empties the list as it reads, so each call tells what has happened since the one before.
 */
const told = () =>
  records.splice(0).map(record => {
    const { outcome, causes } = record.toJson()
    return `${outcome}: ${causes.join(', ')}`
  })

test('wishes during a run are served by one follow-up, whose failure is a result to them', async () => {
  const first = sync('pull')
  expect(scheduler.isRunning).toBe(true)
  // Three wishes with two different causes: the follow-up runs once, for 'edit' and 'app_resume'.
  const others = [sync('edit'), sync('appResume'), sync('edit')]
  await time.advance(500)
  end(new TaskSuccess('1'))
  expect(await first).toEqual(new TaskSuccess('1'))
  expect(ended).toHaveBeenCalledOnce()
  expect(told()).toEqual([
    'running: pull',
    'queued_while_running: edit',
    'queued_while_running: app_resume',
    'queued_while_running: edit',
    'succeeded: pull',
    'running: edit, app_resume',
  ])
  // By now `end` belongs to the follow-up. Its error reaches those who waited as a TaskFailure,
  // while the caller of a direct run would get a rejection.
  end(new Error('broken'))
  for (const other of others) expect(await other).toMatchObject({ taskId: 'sync', error: 'Error: broken' })
  expect(scheduler.isRunning).toBe(false)
})

test('a hold gathers wishes, and queues them behind a run still under way', async () => {
  const run = sync('pull')
  const queued = sync('other')
  scheduler.hold()
  const deferred = sync('pageLoad')
  await time.advance(1500)
  // Restarts the two seconds: the release comes 3500 ms after the first hold, not 2000.
  scheduler.hold()
  await time.advance(1999)
  // Throws away what was recorded so far. Had the release come too early, its record would be lost
  // here and the next expectation would find nothing.
  told()
  await time.advance(1)
  expect(told()).toEqual(['queued_while_running: page_load'])
  // This hold must start before the run ends, so that the follow-up is deferred together with
  // 'page_load' instead of starting at once.
  scheduler.hold()
  end(new TaskSuccess('1'))
  await run
  await time.advance(0)
  // The follow-up finds the hold.
  expect(told()).toEqual(['succeeded: pull', 'deferred: other, page_load'])
  await time.advance(2000)
  expect(told()).toEqual(['running: other, page_load'])
  end(new TaskFailure('2', 'no'))
  expect(await Promise.all([queued, deferred])).toEqual([
    new TaskFailure('2', 'no'),
    new TaskFailure('2', 'no'),
  ])

  // With nothing deferred, a release starts no run, so the sole new record is the end of the
  // previous one.
  scheduler.hold()
  await time.advance(2000)
  expect(told()).toEqual(['failed: other, page_load'])
})

test('the end of a run repeats its beginning', async () => {
  const run = sync('languageChange')
  await time.advance(1234.5)
  // The run lasts 1234.5 ms, which toJson cuts to 1234. Both records keep the id and the time of
  // the start.
  end(new TaskFailure('1', 'no'))
  await run
  const [start, finish] = records
  const at = '2026-01-01T12:00:00.000Z'
  const causes = ['language_change']
  const { id } = start!
  expect(start?.toJson()).toEqual({ id, causes, outcome: 'running', at, duration_ms: null, error: null })
  expect(finish?.toJson()).toEqual({ id, causes, outcome: 'failed', at, duration_ms: 1234, error: 'no' })
})

test('nothing runs or is written once the Core ends', async () => {
  scheduler.hold()
  const deferred = sync('edit')
  told()
  // The scheduler asks through a function, so this takes effect at once, for the new wish and for
  // the deferred one when its hold ends.
  isShuttingDown = true
  expect(await sync('pull')).toBeUndefined()
  await time.advance(2000)
  expect(await deferred).toBeUndefined()
  expect(told()).toEqual([])
})
