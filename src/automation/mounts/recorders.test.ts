import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { SyncRecord, SyncRecords } from '#src/core/sync/sync_records.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { givenServer } from '../testing/test_server.ts'
import { DrellLumoPlaybackRecorder } from './drell_lumo_playback_recorder.ts'
import { DrellLumoSyncRecorder } from './drell_lumo_sync_recorder.ts'

const app = givenTestApp()
const { ask } = givenServer(() => [new DrellLumoPlaybackRecorder(), new DrellLumoSyncRecorder()])

const feedback = (kind: string) => bus.emit(new Event('playback.pslot.pbe', kind))
const tell = (name: string, payload?: unknown) =>
  bus.emit(new Event(`playback_performance_testing.${name}`, payload))

function startTakes(time: number, resuming: boolean, mediaSource: string): void {
  tell('start_source', { cacheTried: true, resuming, mediaSource })
  tell('overall_start_time', time)
}

test('how the music has played is known since the last reset', async () => {
  const since = '2026-01-01T12:00:00.000Z'
  const nothing = { seek_ms: [], ttfa_ms: null, errors: { open_failed: 0, output_lost: 0, cache_miss: 0 } }
  const scenario = 'cold_start'
  expect(await ask('POST', '/playback/reset', { scenario })).toEqual([
    200,
    { scenario, since, engine_state: 'unknown', ...nothing },
  ])
  tell('seek_done')
  startTakes(90, true, 'cache')
  startTakes(250.4, false, 'core')
  startTakes(300, false, 'unknown')
  for (const kind of ['Loading', 'Playing', 'Info']) feedback(kind)
  tell('seek_start')
  await app.time.advance(100)
  tell('seek_start')
  await app.time.advance(40)
  tell('seek_done')
  tell('open_failed')
  tell('pause_response', true)
  await settle()
  const known = { ttfa_ms: 250, seek_ms: [40], errors: { open_failed: 1, output_lost: 0, cache_miss: 1 } }
  expect(await ask('GET', '/playback')).toEqual([200, { scenario, since, engine_state: 'paused', ...known }])

  feedback('StoppedLostEndpoint')
  tell('pause_response', false)
  await settle()
  expect(await ask('GET', '/playback')).toMatchObject([
    200,
    { engine_state: 'stopped', errors: { output_lost: 1 } },
  ])
  expect(await ask('POST', '/playback/reset', { scenario: 5 })).toMatchObject([400, { error: 'BadRequest' }])
  expect(await ask('POST', '/playback/reset')).toMatchObject([200, { scenario: null, ...nothing }])
})

test('synchronisations that run are never forgotten, those that have ended one day', async () => {
  const add = (outcome: 'running' | 'deferred') => {
    const record = SyncRecord.now(['pull'], outcome)
    SyncRecords.app.add(record)
    return record
  }
  const first = add('running')
  const second = add('running')
  for (let count = 0; count < 49; count++) add('deferred')
  SyncRecords.app.add(second.ended('succeeded', 70))
  const [, full] = (await ask('GET', '/sync')) as [number, { syncs: { id: number }[] }]
  expect([full.syncs.length, full.syncs[0]!.id, full.syncs[1]!.id]).toEqual([50, first.id, second.id])

  const [, left] = await ask('POST', '/sync/reset')
  const success = { id: second.id, outcome: 'succeeded', duration_ms: 70 }
  expect(left).toMatchObject({ running: true, last_success: success, syncs: [{ id: first.id }] })
})
