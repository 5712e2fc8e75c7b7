/*
 * Plays music in a test app, lets things happen to it and checks whether it can still be heard
 * afterwards. Before each test a queue of three tracks is started and a is playing; the helpers
 * then send interruptions, output changes and car buttons to the player. The table runs the steps
 * of a row in order on one player, so a step builds on what the earlier ones left behind. The
 * tests after it look at the pause counters, a long absence and a page that goes away.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { delay } from '#common/clock.ts'
import { phoneControl } from '#platform/phone.ts'
import { ClockMaker } from '#platform/playback_engine/clock_maker.ts'
import type { OutputFacts } from '#platform/playback_engine/engine_channel.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { toneFile } from '#src/engine/testing/tone_file.ts'
import { TransportControl, type TransportControlType } from '#src/transport/transport_control.ts'
import { TestPlayer } from '../testing/test_player.ts'

const app = givenTestApp()
/**
 * The steps in the table must read this when they run: the table is built before any player
 * exists, so a copy taken there would be undefined.
 */
let player: TestPlayer
beforeEach(async () => {
  player = new TestPlayer(app)
  await player.start()
  player.play('a b c')
  await player.untilNow('a playing')
})
afterEach(() => player.dispose())

const { playbackEngine } = phoneControl
const interrupt = (text: string) => playbackEngine.interrupt(text)
const noisy = () => playbackEngine.channel.call('onAudioBecameNoisy')
/**
 * What is given in more wins over the defaults. Without it the type is also the id, so asking for
 * the same type again brings back the same device.
 */
const output = (type: string, more: OutputFacts = {}) =>
  playbackEngine.channel.changeOutput({ deviceId: type, name: type, type, ...more })
const pulled = { 'became noisy broadcast': 'true', 'detection from removal': 'true' }
const press = (type: TransportControlType) =>
  player.transport.notifyCarTransportControl(new TransportControl(type, 'androidAuto'))
const enterTunnel = () => {
  player.library.track('a').isAvailableForPlayback = false
}
const leaveTunnel = () => {
  player.library.track('a').isAvailableForPlayback = true
}

test.each<[string, ...[event: () => unknown, isHeard: boolean][]]>([
  [
    'a call',
    [() => interrupt('started+transient'), false],
    [() => app.time.advance(60_000), false],
    [() => interrupt('ended+resume'), true],
  ],
  [
    'a call that comes while a track is on its way',
    [
      async () => {
        // The address takes 2000 ms and the call comes after 500, so the track becomes ready 1500
        // ms into the call. That falls within the 3000 ms that pass before listening, and it must
        // stay silent.
        player.addresses.set('d', async () => {
          await delay(2000)
          return { data: [toneFile('d.wav', 20)] }
        })
        player.play('d')
        await app.time.advance(500)
        await interrupt('started+transient')
      },
      false,
    ],
    [() => interrupt('ended+resume'), true],
  ],
  [
    'a call in which somebody presses Play',
    [() => player.transport.setPause('Pause'), false],
    [() => interrupt('started+transient'), false],
    [() => player.transport.setPause('Unpause'), false],
    [() => interrupt('ended+resume'), true],
  ],
  [
    'a call during which the track goes and comes back',
    [() => interrupt('started+transient'), false],
    [
      () => {
        enterTunnel()
        return interrupt('ended+resume')
      },
      false,
    ],
    [leaveTunnel, true],
  ],
  [
    'a call that ends in a long tunnel',
    [() => interrupt('started+transient'), false],
    [
      async () => {
        enterTunnel()
        await interrupt('ended+resume')
        await app.time.advance(90_000)
      },
      false,
    ],
    [leaveTunnel, true],
  ],
  [
    'a button that is pressed while there is no network',
    [() => player.transport.setPause('Pause'), false],
    [
      () => {
        // The press is 903 seconds old when the track comes back: 900 here and 3 after the step.
        // By then it no longer starts anything, and only a new Unpause does.
        enterTunnel()
        press('buttonPlay')
        return app.time.advance(900_000)
      },
      false,
    ],
    [leaveTunnel, false],
    [() => player.transport.setPause('Unpause'), true],
  ],
  [
    'a button that is pressed in the second of two tunnels',
    [() => interrupt('started+transient'), false],
    [
      () => {
        enterTunnel()
        return interrupt('ended+resume')
      },
      false,
    ],
    [leaveTunnel, true],
    [() => player.transport.setPause('Pause'), false],
    [
      async () => {
        // Puts the second tunnel about 869 seconds after the first, counting the three seconds
        // after each step. The track returns some 932 seconds after the first tunnel began, but
        // only 63 after the press. A wait measured from the first tunnel would have run out, so
        // this row fails if the old start is kept.
        await app.time.advance(860_000)
        enterTunnel()
        press('buttonPlay')
        await app.time.advance(60_000)
      },
      false,
    ],
    [leaveTunnel, true],
  ],
  [
    'another player',
    [() => interrupt('started+permanent'), false],
    [() => interrupt('ended+resume'), false],
    [() => player.transport.setPause('Unpause'), true],
  ],
  [
    'headphones that are pulled out and put in again',
    [() => output('headphones'), true],
    [noisy, false],
    [() => output('internal', pulled), false],
    [() => output('headphones'), true],
  ],
  [
    'headphones that are pulled out for good',
    [() => output('headphones'), true],
    [noisy, false],
    [() => output('internal', pulled), false],
    [() => player.transport.setPause('Unpause'), true],
  ],
  [
    'a call over a headset',
    [() => output('bluetooth'), true],
    [() => output('bluetooth', { deviceId: 'call', btprofile: 'hfp' }), false],
    [() => output('bluetooth'), true],
  ],
  [
    'a question to the speech assistant',
    [() => player.transport.holdForSiriRequest(), false],
    [() => player.transport.releaseAfterSiriRequest(), true],
  ],
  [
    'a pause that the speech assistant was asked for',
    [() => player.transport.holdForSiriRequest(), false],
    [() => player.transport.setPause('Pause'), false],
    [() => player.transport.releaseAfterSiriRequest(), false],
  ],
  [
    'a track that the speech assistant was asked to play next',
    [() => player.transport.holdForSiriRequest(), false],
    [() => player.transport.playTracks('album', 'addNext', 'album', player.library.offer('d')), false],
    [() => player.transport.releaseAfterSiriRequest(), true],
  ],
  [
    'a car that presses play and pause when it connects',
    [
      () => {
        // No time passes between the two presses. The music has to survive the pause, which would
        // silence it if it were obeyed.
        press('buttonPlay')
        press('buttonPause')
      },
      true,
    ],
  ],
  [
    'a button in a car',
    [() => press('buttonPause'), false],
    [() => press('buttonPlay'), true],
    [() => app.time.advance(5000), true],
    [() => press('buttonStop'), false],
  ],
  ['a question for the formats of the output', [() => player.transport.wantFullAudioDeviceData(), true]],
])('%s', async (_, ...steps) => {
  // All steps run before anything is compared, so a failure shows the whole course of what was
  // heard and not just the first wrong step.
  const heard: boolean[] = []
  for (const [event] of steps) {
    await event()
    // Longer than an output takes to settle.
    await app.time.advance(3000)
    heard.push(await player.isHeard())
  }
  expect(heard).toEqual(steps.map(([, isHeard]) => isHeard))
})

test('a pause counts as kept once it is clear that it lasts', async () => {
  const counts = () => [player.transport.keptPauses, player.transport.audioDeviceResumes]
  await output('headphones')
  await app.time.advance(3000)
  await noisy()
  await output('internal', pulled)
  await app.time.advance(3000)
  expect(counts()).toEqual([0, 0])
  await output('headphones')
  await app.time.advance(3000)
  expect(counts()).toEqual([0, 1])
  await noisy()
  // The spread comes first, so the broadcast turns to false while the removal stays true. This
  // time the pause counts as kept, whereas the same noise followed by the internal output left the
  // count at 0.
  await output('speaker', { ...pulled, 'became noisy broadcast': 'false' })
  await app.time.advance(3000)
  expect([player.now, ...counts()]).toEqual(['a paused', 1, 1])
})

test('whoever comes back after a long interruption finds silence', async () => {
  await interrupt('started')
  await app.time.advance(1000)
  player.transport.notifyDidChangeAppLifecycleState('paused')
  // With the second before it, the interruption has lasted 902 seconds when it ends. The table's
  // call of about a minute goes on after the same ended+resume; this one must not.
  await app.time.advance(901_000)
  player.transport.notifyDidChangeAppLifecycleState('resumed')
  await interrupt('ended+resume')
  await app.time.advance(3000)
  expect(player.now).toBe('a paused')
})

test('the music outlasts a page that is loaded anew, but not one that is gone', async () => {
  // The player from beforeEach has to go first, as this test needs one made with other options.
  // Assigning the new one to the shared variable lets afterEach dispose of it.
  await player.dispose()
  player = new TestPlayer(app, { nullOutput: undefined })
  const maker = new ClockMaker()
  const isConnected = new ValueNotifier(true)
  playbackEngine.usePage({
    isConnected,
    isHeldBack: new ValueNotifier(false),
    reports: maker.reports,
    send: command => maker.send(command),
  })
  await player.start()
  player.play('a b')
  await player.untilNow('a playing')
  isConnected.value = false
  await app.time.advance(2000)
  isConnected.value = true
  await app.time.advance(4000)
  expect(player.now).toBe('a playing')
  // The first gap of 2000 ms was bridged; this one lasts 3500 and ends in a real pause. The
  // connection isn't restored afterwards, so Unpause has to bring the music back without the page.
  isConnected.value = false
  await app.time.advance(3500)
  expect([player.now, await player.isHeard()]).toEqual(['a paused', false])
  player.transport.setPause('Unpause')
  await player.untilNow('a playing', 10)
})
