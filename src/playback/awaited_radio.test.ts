/*
 * Checks what is heard when a track radio is asked for and the server is slow or has nothing to
 * offer. A test player runs on the app's controlled time with the radio calls of its api replaced,
 * so each test decides what happens between the request and the answer.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { delay } from '#common/clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { TransportControl } from '#src/transport/transport_control.ts'
import { TestPlayer } from './testing/test_player.ts'

const app = givenTestApp()
let player: TestPlayer
beforeEach(async () => {
  player = new TestPlayer(app)
  await player.start()
  const done = async () => ({ data: true })
  Object.assign(player.transport.core.api, {
    tarnRadioSessionNew: async () => {
      await delay(5000)
      const items = ['r1', 'r2'].map(id => ({ tracks: [trackMetadata(id, { lengthSeconds: 10 })] }))
      return { data: { status: 'ok', sessionId: 's', items } }
    },
    // No further tracks follow, so the radio consists of 'r1' and 'r2'.
    tarnRadioSessionNext: async () => ({ data: { items: [] } }),
    tarnRadioSessionNotifyPicked: done,
    tarnRadioSessionEnd: done,
  })
})
afterEach(() => player.dispose())

// Each case does its act 500 ms after the request, well before the answer at 5000 ms. The later
// choice has to win: only where nothing is done does 'r1' take over.
test.each<[string, act: () => unknown, now: string]>([
  ['a station has been chosen', () => player.tuneIn('s'), 'undefined playing'],
  ['the music has been paused', () => player.transport.setPause('Pause'), 'a paused'],
  [
    'it has been paused on a headset',
    () => player.transport.notifyCarTransportControl(new TransportControl('buttonPause')),
    'a paused',
  ],
  ['nothing else is wanted', () => {}, 'r1 playing'],
])('a radio for which the server takes some seconds, when meanwhile %s', async (_, act, now) => {
  player.play('a b c d')
  await player.untilNow('a playing')
  player.transport.playTrackRadio('me', 'a')
  await app.time.advance(500)
  await act()
  // Brings the time since the request to 6500 ms, past the answer, so a late radio would have had
  // its chance to replace the music.
  await app.time.advance(6000)
  await player.until(() => player.queue.state !== 'loading', 10)
  expect(player.now).toBe(now)
})

test('a radio is heard although the playing track ends before it is there', async () => {
  player.play('a b')
  await player.untilNow('a playing')
  // With these 8000 ms gone first, the answer comes 13 000 ms after 'a' was seen playing.
  await app.time.advance(8000)
  player.transport.playTrackRadio('me', 'a')
  await app.time.advance(6000)
  await player.untilNow('r1 playing', 10)
})

test('the music pauses when the radio that somebody has asked for can’t be had', async () => {
  const nothingAlike = async () => ({ data: { status: 'failedUnknown' } })
  // Replaces the slow answer from the set-up by an immediate one that carries no session and no
  // items.
  Object.assign(player.transport.core.api, { tarnRadioSessionNew: nothingAlike })
  player.play('a b')
  await player.untilNow('a playing')
  player.transport.playTrackRadio('me', 'a')
  await player.until(() => player.errors.length > 0, 10)
  // Gives the player time to go on by itself, so that the check shows 'a' staying paused rather
  // than a passing state.
  await app.time.advance(1000)
  expect(player.now).toBe('a paused')
})
