/*
 * Runs the analytics against a store on disk, with a service that records the batches and a
 * connectivity the tests can change. `running` builds a new `AnalyticsImpl`, so calling it twice
 * in one test plays a restart: the second instance finds what the first one stored. Time is
 * virtual, so a rest between two runs passes by advancing the clock, and `settle` lets work that
 * is already due finish.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { Double } from '#common/double.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { directories } from '#platform/files/files.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { AnalyticsImpl } from './analytics.ts'
import { AnalyticsEvent, analyticsV2Event, roundDownToHour } from './analytics_event.ts'
import { CarSession } from './sessions.ts'

const app = givenTestApp()

/**
 * `answers` is asked anew for each batch, so a test can change the outcome midway through a
 * variable. The connectivity returned is the same object the analytics reads, which is why setting
 * `forcedOffline` on it later takes effect.
 */
function running(answers: (batch: readonly AnalyticsEvent[]) => boolean = () => true) {
  const batches: (readonly AnalyticsEvent[])[] = []
  const connectivity = { networkType: 'wifi', forcedOffline: false }
  const analytics = new AnalyticsImpl()
  const service = {
    async submitEvents(events: readonly AnalyticsEvent[]) {
      batches.push(events)
      return answers(events)
    },
  }
  analytics.init({ service, connectivity })
  return { analytics, batches, connectivity }
}

test('an event is sent with the kind of each property', () => {
  const date = new Date(Date.UTC(2024, 4, 1, 12))
  const event = new AnalyticsEvent('tarnmobile.page_load', {
    timestamp: date,
    userIds: ['tarn:1'],
    properties: {
      k: 'text',
      n: 3,
      d: new Double(3),
      f: false,
      at: date,
      map: { a: 1 },
      texts: ['a'],
      times: [date],
      none: undefined,
      empty: [],
    },
  })
  // `k` has a value already and keeps it; `more` is new and gets in.
  event.setAdditionalProperties({ k: 'other', more: 2.5 })
  // The value decides the kind: 3 is an INTEGER but `Double(3)` a FLOAT, and a map travels as JSON
  // text. `none` and `empty` offer nothing to tell a kind by and are left out.
  expect(event.toJson()).toEqual({
    user_ids: ['tarn:1'],
    timestamp: '2024-05-01T12:00:00.000Z',
    type: 'tarnmobile.page_load',
    properties: {
      'k:STRING': 'text',
      'n:INTEGER': 3,
      'd:FLOAT': new Double(3),
      'f:BOOLEAN': false,
      'at:TIMESTAMP': '2024-05-01T12:00:00.000Z',
      'map:STRING': '{"a":1}',
      'texts:STRING_REPEATED': ['a'],
      'times:TIMESTAMP_REPEATED': ['2024-05-01T12:00:00.000Z'],
      'more:FLOAT': 2.5,
    },
  })
  // A list needs one kind that fits all its items; none covers both 1 and 2.5.
  expect(() => new AnalyticsEvent('x', { properties: { mixed: [1, 2.5] } }).toJson()).toThrow(
    'Invalid type Array for key mixed',
  )
  const build = { displayVersion: '1.0', machineVersion: 1, branch: 'main', platform: 'android' }
  // 12:59:59.999 at +02:00 is 10:59:59.999 UTC, which is cut to 10:00. The `surface` handed in
  // below loses to the fixed one.
  const hour = roundDownToHour(new Date('2024-05-01T12:59:59.999+02:00'))
  expect(analyticsV2Event(build, hour, { surface: 'other' }).properties).toMatchObject({
    surface: 'lumo',
    client_timestamp: new Date('2024-05-01T10:00:00.000Z'),
  })
})

test('events survive a restart and go out oldest first, a hundred at a time', async () => {
  // A service that refuses leaves all 250 events in the store for the second instance.
  const first = running(() => false)
  first.analytics.setSuperProperty('locale', 'en')
  const now = new Date(app.time.now())
  first.analytics.setSuperProperty('since', now)
  first.analytics.addUserId('tarn:1')
  // The repeated id changes nothing, neither the list nor its order.
  first.analytics.addUserId('tarn:1')
  first.analytics.addUserId('tarnmobile:2')
  for (let number = 0; number < 250; number++)
    first.analytics.report(new AnalyticsEvent('x', { properties: { number, session_id: 'own' } }))
  await settle()

  const { analytics, batches } = running()
  expect(analytics.userIds).toEqual(['tarnmobile:2', 'tarn:1'])
  await settle()
  // One run sends all three batches without a rest between them, because it goes on while more
  // than a hundred events were waiting.
  expect(batches.map(batch => batch.length)).toEqual([100, 100, 50])
  expect(batches.flat().map(({ properties }) => properties['number'])).toEqual([...Array(250).keys()])
  expect(batches[0]?.[0]?.properties).toMatchObject({
    session_id: 'own',
    session_time_seconds: 0,
    connectivity: 'wifi',
    locale: 'en',
    since: now,
  })
})

test('what could not be sent is tried again after a rest; offline by choice nothing is touched', async () => {
  let accepts = false
  const { analytics, batches, connectivity } = running(() => accepts)
  analytics.report(new AnalyticsEvent('x'))
  // The first run found nothing, and rests.
  await app.time.advance(31_000)
  // The refused event stays stored, and the next attempt has to wait for another rest.
  expect(batches).toHaveLength(1)
  accepts = true
  await app.time.advance(31_000)
  expect(batches).toHaveLength(2)

  connectivity.forcedOffline = true
  analytics.report(new AnalyticsEvent('old'))
  // 31 days exceed the age limit of 30, but a run that finds `forcedOffline` returns before it
  // deletes. The first run after that drops the old event unsent.
  await app.time.advance(31 * 24 * 3_600_000)
  analytics.flush()
  await app.time.advance(60_000)
  connectivity.forcedOffline = false
  analytics.report(new AnalyticsEvent('new'))
  await app.time.advance(60_000)
  expect(batches.slice(2).map(batch => batch.map(({ type }) => type))).toEqual([['new']])
})

test('a damaged store is begun anew', async () => {
  // Has to happen before `running`, which opens the file.
  writeFileSync(join(directories.database, 'analytics.db'), 'not a database at all, however long it may be')
  const { analytics, batches } = running()
  analytics.report(new AnalyticsEvent('x'))
  await app.time.advance(30_000)
  expect(batches).toHaveLength(1)
})

test('a session lasts until half an hour without any event', async () => {
  const { analytics, batches } = running()
  // These are gaps, not moments: the events come at minutes 0, 29, 58 and 89. Only the last gap
  // exceeds 30 minutes, so the fourth event begins a new session.
  for (const minutes of [0, 29, 29, 31]) {
    await app.time.advance(minutes * 60_000)
    analytics.report(new AnalyticsEvent('x'))
  }
  await app.time.advance(60_000)
  const sessions = batches
    .flat()
    .map(({ properties }) => [properties['session_id'], properties['session_time_seconds']])
  expect(sessions.map(([id, seconds]) => [id === sessions[0]?.[0], seconds])).toEqual([
    [true, 0],
    [true, 29 * 60],
    [true, 58 * 60],
    [false, 0],
  ])
})

test('one playback is the first of a drive, however many start at once', async () => {
  const drive = new CarSession()
  expect([drive.claimFirstPlay(), drive.claimFirstPlay()]).toEqual([true, false])
  // Asked while the claim is still open, so the answer waits for `settleFirstPlay`. False passes
  // the first play to the one that waits, and nothing is left for the next; true, as below, leaves
  // it with the claimer.
  const waiting = drive.takeFirstPlayAfterHold()
  drive.settleFirstPlay(false)
  expect([await waiting, await drive.takeFirstPlayAfterHold()]).toEqual([true, false])

  const next = new CarSession()
  next.claimFirstPlay()
  const other = next.takeFirstPlayAfterHold()
  next.settleFirstPlay(true)
  expect(await other).toBe(false)
})
