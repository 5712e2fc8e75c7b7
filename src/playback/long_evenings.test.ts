/*
 * Puts a whole player through eight random evenings of buttons, interruptions, changed outputs and
 * failing tracks. Each step picks one happening; now and then the player gets time to settle, and
 * what the queue says is compared with what is heard. At the end the obstacles are cleared away
 * and the music must start when asked for.
 */
import { afterEach, expect, test } from 'vitest'
import { chanceOf } from '#common/testing/chance.ts'
import { phoneControl } from '#platform/phone.ts'
import type { OutputFacts } from '#platform/playback_engine/engine_channel.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { TransportControl } from '#src/transport/transport_control.ts'
import { TestPlayer } from './testing/test_player.ts'

const app = givenTestApp()
let player: TestPlayer
afterEach(() => player.dispose())

/**
 * The two phones share an id, so going from one to the other is no change of device for the
 * interruption manager. The 'hfp' profile makes a bluetooth device count as one for speech.
 */
const outputs: OutputFacts[] = [
  { deviceId: 'phone', type: 'internal' },
  {
    deviceId: 'phone',
    type: 'internal',
    'became noisy broadcast': 'true',
    'detection from removal': 'true',
  },
  { deviceId: 'ear', type: 'headphones' },
  { deviceId: 'bt', type: 'bluetooth' },
  { deviceId: 'call', type: 'bluetooth', btprofile: 'hfp' },
  { deviceId: 'car', type: 'car' },
]
/**
 * Picked without regard to order, so an end may come with no beginning, and a beginning twice.
 */
const interruptions = ['started', 'started+transient', 'started+permanent', 'ended', 'ended+resume']
const buttons = ['buttonPlay', 'buttonPause', 'buttonPlayPause', 'buttonStop', 'buttonNext'] as const
const reasons = ['none', 'androidAuto', 'audioFocusGain'] as const
const refusals = ['TidalNotLoggedIn', 'KKBoxPlayingOnAnotherDevice', 'NoTimeNow']
const ids = [...'abcdef']

test.each(Array.from({ length: 8 }, (_, evening) => evening))(
  'whatever happens in evening %s, the queue says whether there is music, and plays when asked to',
  async evening => {
    // The choices below all draw on this one source, made from the number of the evening.
    const chance = chanceOf(evening)
    const pick = <T>(all: readonly T[]) => all[chance(all.length)] as T
    player = new TestPlayer(app)
    await player.start()
    const { playbackEngine } = phoneControl
    const { transport, queue, addresses } = player
    const happenings = [
      () => player.play(ids.slice(chance(3), 3 + chance(4)).join(' ')),
      () => player.tuneIn(pick(['r', 's'])),
      () => transport.setPause(pick(['Pause', 'Unpause', 'TogglePause'])),
      () => transport.notifyCarTransportControl(new TransportControl(pick(buttons), pick(reasons))),
      () => transport.notifyCarConnectionStatus(chance(2) === 0),
      () => transport.next(),
      () => transport.previous(),
      () => transport.seek(chance(10_000)),
      () => {
        queue.loopMode = pick(['off', 'loop', 'loopOne'])
      },
      () => playbackEngine.interrupt(pick(interruptions)),
      () => playbackEngine.channel.changeOutput(pick(outputs)),
      () => playbackEngine.channel.changeOutput({ deviceId: `new ${chance(1000)}`, type: 'headphones' }),
      () => playbackEngine.channel.call('onAudioBecameNoisy'),
      () => transport.wantFullAudioDeviceData(),
      () => addresses.set(pick(ids), () => ({ data: ['/nowhere'] })),
      () => addresses.set(pick(ids), () => ({ error: pick(refusals) })),
      () => addresses.clear(),
      () => {
        // Two times in three the track can be played.
        player.library.track(pick(ids)).isAvailableForPlayback = chance(3) > 0
      },
      () => app.time.advance(chance(400)),
      () => app.time.advance(chance(20_000)),
    ]
    player.play('a b c d')
    for (let count = 0; count < 40; count++) {
      await pick(happenings)()
      // About one step in eight goes on to the check, some five in an evening, so happenings pile
      // up in between.
      if (chance(8) > 0) continue
      // Longer than any output takes to settle.
      await app.time.advance(2500)
      await player.until(() => queue.state !== 'loading', 100)
      // Listening takes time, and the queue may move on meanwhile. The state is noted before and
      // compared after, and the result counts just when both agree.
      const { state } = queue
      const isHeard = await player.isHeard()
      if (queue.state === state) expect(isHeard).toBe(state === 'playing')
    }

    // From here on nothing stands in the way: no interruption, no refused address, no unavailable
    // track.
    await playbackEngine.interrupt('ended')
    addresses.clear()
    for (const id of ids) player.library.track(id).isAvailableForPlayback = true
    // Outlasts the settling of an output, the ban on resuming and the 8000 ms after a submix, but
    // not the 15 minutes after which a refused start is given up.
    await app.time.advance(40_000)
    await player.until(() => queue.state !== 'loading', 100)
    // What is heard now may end in the next moment.
    if (queue.queue.current) transport.seek(0)
    else player.play('a')
    // An outright wish, because the evening may have ended in a pause that nothing would lift.
    transport.setPause('Unpause')
    await player.until(() => queue.state === 'playing', 50)
  },
)
