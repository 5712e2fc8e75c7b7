/*
 * Plays whole albums and stations on a test player and compares what reaches the play history with
 * what was heard. The clock moves only when a test advances it, so the seconds in the expected
 * reports follow from the advances. Restarts are played through by putting a second player on the
 * same app, which finds what the first one stored.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { TestPlayer } from '../testing/test_player.ts'
import { coarseFormatOf } from './coarse_format.ts'

const app = givenTestApp()
let player: TestPlayer
beforeEach(async () => {
  player = new TestPlayer(app)
  await player.start()
})
afterEach(() => player.dispose())

/** Each track with its seconds, and with the stretches that were heard. */
const reports = () =>
  player.plays.map(({ trackId, playedSeconds, ranges = [] }) => {
    // Rounded to whole seconds, since positions need not fall exactly on them.
    const stretches = ranges.map(({ start = 0, end = 0 }) => `${Math.round(start)}-${Math.round(end)}`)
    return [trackId, playedSeconds, ...stretches].join(' ')
  })

/**
 * The new player starts with an empty list of plays, so a test sees only what is reported after
 * the last restart.
 */
async function restart(): Promise<void> {
  await player.dispose()
  player = new TestPlayer(app)
  await player.start()
}

// The first play of a has three seconds, a jump from 3 to 6, and one second more: 4 in all. The
// pause adds nothing. Going back to 0 from 7 ends that play, as the beginning of a ten-second
// track is its first 500 ms. The second b is still playing at the end, so it has no report yet.
test('only what is heard counts, and going back to the start is another play', async () => {
  player.play('a b b')
  await player.untilNow('a playing')
  await app.time.advance(3000)
  player.transport.seek(6000)
  await app.time.advance(1000)
  player.transport.setPause('Pause')
  await app.time.advance(9000)
  player.transport.seek(0)
  player.transport.setPause('Unpause')
  await player.untilNow('a playing')
  await app.time.advance(2000)
  player.transport.next()
  await player.untilNow('b playing')
  await app.time.advance(4000)
  // To the same music once more.
  player.transport.next()
  await app.time.advance(1000)
  expect(reports()).toEqual(['a 4 0-3 6-7', 'a 2 0-2', 'b 4 0-4'])
})

test('a station ends the play of the track before it', async () => {
  player.play('a b')
  await player.untilNow('a playing')
  await app.time.advance(6000)
  player.tuneIn('r')
  // A station has no current track, so the text starts with undefined.
  await player.untilNow('undefined playing')
  await app.time.advance(7000)
  expect(reports()).toEqual(['a 6 0-6'])
  player.play('c')
  await player.untilNow('c playing')
  await app.time.advance(2000)
  player.transport.next()
  await app.time.advance(1000)
  expect(reports()).toEqual(['a 6 0-6', 'c 2 0-2'])
})

test('a play goes on after a restart', async () => {
  player.play('a b')
  await player.untilNow('a playing')
  await app.time.advance(5000)
  await restart()
  // Once more, before anything was heard.
  await restart()
  player.transport.setPause('Unpause')
  await player.untilNow('a playing')
  await app.time.advance(3000)
  player.transport.next()
  await player.untilNow('b playing')
  const [play] = player.plays
  expect(play?.trackId).toBe('a')
  expect(play?.playedSeconds).toBeGreaterThanOrEqual(7)
  // Each start takes at least three seconds, so this holds only if the start time from before both
  // restarts was kept.
  expect(play!.endedAt!.getTime() - play!.startedAt!.getTime()).toBeGreaterThan(10_000)
})

test('a play that does not go on after a restart is reported by itself', async () => {
  player.play('a b')
  await player.untilNow('a playing')
  await app.time.advance(5000)
  await restart()
  player.play('c')
  await player.untilNow('c playing')
  await app.time.advance(1000)
  expect(player.plays).toMatchObject([{ trackId: 'a', format: 'lossless', playedSeconds: 5 }])
})

// Starting a at two seconds through startSeekMs keeps its play out of the reports, while b,
// reached from it, is reported as usual.
test('what another device has reported is not reported here', async () => {
  player.transport.playTracks('album', 'playNow', 'album', player.library.offer('a b'), { startSeekMs: 2000 })
  await player.untilNow('a playing')
  await app.time.advance(1000)
  player.transport.next()
  await player.untilNow('b playing')
  await app.time.advance(1000)
  player.transport.next()
  await app.time.advance(1000)
  expect(reports()).toEqual(['b 1 0-1'])
})

// Steps of other types, such as output, are passed over. A source that tells nothing, with quality
// high and format x, leaves the answer to the next step.
test.each([
  [[{ type: 'source', format: 'FLAC' }], 'lossless'],
  [
    [
      { type: 'output', quality: 'lossy' },
      { type: 'lumo', format: 'Ogg Vorbis' },
    ],
    'lossy',
  ],
  [
    [
      { type: 'source', quality: 'high', format: 'x' },
      { type: 'lumo', sample_subtype: 'MQA' },
    ],
    'mqa',
  ],
  [[{ type: 'source', format: 'dsd' }], undefined],
])('%j is %s', (signalPath, format) => {
  expect(coarseFormatOf(signalPath)).toBe(format)
})
