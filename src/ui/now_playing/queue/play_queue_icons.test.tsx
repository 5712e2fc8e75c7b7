/*
 * Checks that the next button follows the connection while the entries of the queue stay the same.
 * Two tracks that read their availability live from the availability manager are queued, the
 * button is mounted once, and the connection is then switched back and forth, with the button's
 * disabled flag noted after each turn.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { mount } from '#toolkit/testing/mount.tsx'
import { PlayingCore } from '../testing/playing_core.ts'
import { PlayQueueNavigationIcon } from './play_queue_icons.tsx'

test('in each tunnel there is no next track, and after it there is one again', async () => {
  const core = new PlayingCore()
  await core.play(1, 0)
  const { playQueue } = core.playing
  const tracks = ['harbour', 'hills'].map(id => {
    const track = new Track(core, trackMetadata(id))
    Object.defineProperty(track, 'isAvailableForPlayback', {
      get: () => core.availabilityManager.hasConnectivity,
    })
    return { track }
  })
  playQueue.playTracks('album', 'playNow', 'user', 'album', undefined, tracks)
  const screen = mount(
    <SampleCoreScope core={core}>
      <PlayQueueNavigationIcon iconType="next" />
    </SampleCoreScope>,
  )
  // Connectivity has to be set before the queue processes the change, and settle lets the update
  // reach the mounted button before it is read. Two losses in the sequence show that the button
  // recovers more than once.
  const seen: unknown[] = []
  for (const hasConnectivity of [true, false, true, false, true]) {
    Object.assign(core.availabilityManager, { hasConnectivity })
    playQueue.processConnectionChange()
    await settle()
    const [button] = screen.all(({ props }) => props.accessibilityLabel === 'Next')
    seen.push(button!.props.disabled)
  }
  expect(seen).toEqual([false, true, false, true, false])
})
