/*
 * Drives the transport source with a `TestPlayer` and checks what its streams tell and what its
 * commands make the player do. Each test gets a freshly started player and a source built over its
 * transport. Commands go in through the source or the player, and subscriptions collect what comes
 * out. Pending work runs while `app.time.advance` is awaited, so even an advance of 0 matters
 * before an expectation.
 */
import { firstValueFrom, NEVER } from 'rxjs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { delay } from '#common/clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { latestWish } from '#src/library/play_requests/latest_wish.ts'
import { TestPlayer } from '#src/playback/testing/test_player.ts'
import { TransportError } from '#src/transport/transport_errors.ts'
import { AndroidAutoTransportSource } from './transport_source.ts'

const app = givenTestApp()
let player: TestPlayer
let source: AndroidAutoTransportSource
beforeEach(async () => {
  player = new TestPlayer(app)
  await player.start()
  const { transport } = player
  const marks = { changes: NEVER }
  // Just three members of the core are given, hence the double cast; a source that reads another
  // one finds it undefined here.
  const core = { transport, favoriteManager: marks, libraryManager: marks }
  source = new AndroidAutoTransportSource(core as unknown as Core)
})
afterEach(() => player.dispose())

test('the car is told of each change of what plays, and of marks only when they are others', async () => {
  const track = player.library.track('a')
  const mark = (isFavorite: boolean) => () => {
    Object.assign(track, { isFavorite })
    track.notifyListeners()
  }
  Object.assign(track, { isInLibrary: true, isFavorite: false, markAsFavorite: mark(true) })
  const told: string[] = []
  const news = source.nowPlaying.subscribe(({ track, status, positionMs, favorite }) =>
    told.push(`${track?.title} ${status} at ${Math.trunc(positionMs / 1000)}, ${favorite}`),
  )
  player.play('a b')
  await player.untilNow('a playing')
  // Gives a copy, because the next call empties `told` itself.
  const toldWithin = async (milliseconds: number, action?: () => void) => {
    told.length = 0
    action?.()
    await app.time.advance(milliseconds)
    return [...told]
  }
  await toldWithin(1000)
  expect(await toldWithin(5000), 'how far it has come').toContain('a playing at 4, notFavorite')
  const { positionMs } = await firstValueFrom(source.nowPlaying)
  expect(await toldWithin(0, () => source.seekTo(positionMs + 100)), 'a short seek').not.toEqual([])
  expect(await toldWithin(1100, () => source.seekTo(2000))).toContain('a playing at 2, notFavorite')
  // The first call alters the mark and is told once; the second leaves both marks as they were, so
  // nothing is told.
  for (const expected of [['a playing at 3, favorite'], []])
    expect(await toldWithin(0, () => source.setFavorite(true))).toEqual(expected)
  expect(await toldWithin(0, () => source.resync())).toEqual(['a playing at 3, favorite'])
  expect(await toldWithin(8000)).toContain('b playing at 0, unavailable')
  news.unsubscribe()
  expect(await toldWithin(1000, () => source.pause())).toEqual([])
})

test('the car sees the beginning of the queue, from what plays on', async () => {
  const ids = Array.from({ length: 300 }, (_, index) => `t${index}`)
  let shown: string[] = []
  source.queue.subscribe(({ items, currentIndex }) => {
    shown = [`${items.length} ${currentIndex}`, ...items.map(({ queueItemId }) => queueItemId)]
  })
  expect(shown).toEqual(['0 undefined'])
  player.play(ids.join(' '))
  await player.untilNow('t0 playing')
  // `shown[0]` holds the counts, so index 11 is the entry at position 10, which is t10.
  source.playQueueItem(shown[11]!)
  await player.untilNow('t10 playing')
  source.playQueueItem('gone')
  await app.time.advance(0)
  const expected = player.queue.queue.at(10)!.transportItemId
  // From t10 on 290 of the 300 tracks are left; 200 of them are shown, and with the counts in
  // front `shown` has 201 entries.
  expect([shown[0], shown[1], shown.length]).toEqual(['200 0', expected, 201])
})

test('a tapped entry of the queue plays on, whatever was still being looked for', async () => {
  player.play('a b')
  await player.untilNow('a playing')
  // Would play `c` after 3 seconds, but the tap comes earlier, so `isWanted()` is false by then.
  const search = latestWish(async isWanted => {
    await delay(3000)
    if (isWanted()) player.play('c')
    return 'found'
  }, 'overtaken')
  source.playQueueItem(player.queue.queue.at(1)!.transportItemId)
  await player.untilNow('b playing')
  await app.time.advance(4000)
  expect([await search, player.now]).toEqual(['overtaken', 'b playing'])
})

test('a station plays under its own name, and is no music to go on with', async () => {
  expect(source.status).toBe('stopped')
  player.tuneIn('Harbour FM')
  await player.until(() => player.queue.isPlayingRadioStream)
  let title: string | undefined
  source.nowPlaying.subscribe(({ track }) => {
    title = track?.title
  })
  // The status depends on `currentlyPlaying`, which a station leaves empty.
  expect([title, source.status]).toEqual(['Harbour FM', 'stopped'])
})

test('the driver hears why the music has stopped, and not of what is passed over', async () => {
  const told: (string | undefined)[] = []
  source.transientErrors.subscribe(({ message }) => told.push(message))
  player.play('a')
  await player.untilNow('a playing')
  const fail = async (error: TransportError) => {
    player.queue.notifyDevError(error)
    await app.time.advance(0)
  }
  // The first error comes before the pause and the second is listed in `untold`, so just the third
  // gets through.
  await fail(TransportError.playbackFailedOpen)
  source.pause()
  await fail(TransportError.usbDriverErrorOpeningDevice)
  await fail(TransportError.playbackFailedDevice)
  expect(told).toEqual(['playback blocked: playback_failed_device'])
})
