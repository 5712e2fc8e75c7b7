/*
 * Mounts the real pager over a queue of sample tracks, scrolls it and checks what the queue then
 * plays. The first test covers steps, jumps, pausing and a swipe that is undone; the second covers
 * an entry that holds several tracks.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { mount } from '#toolkit/testing/mount.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { ActiveTrackPagedBuilder } from './active_track_pager.tsx'
import { PlayingCore } from './testing/playing_core.ts'

const idOf = (item: TransportItem | undefined) =>
  item?.currentTrack?.trackId.replace('sample ', '') ?? 'nothing'

test('a swipe plays what it leads to, and the pager goes back where nothing comes of it', async () => {
  const core = new PlayingCore()
  await core.play(6, 2)
  const { playQueue } = core.playing
  const screen = mount(
    <SampleCoreScope core={core}>
      <ActiveTrackPagedBuilder testID="pager" builder={item => <Text>{idOf(item)}</Text>} />
    </SampleCoreScope>,
  )
  // Settles before it reads the queue, so that what the swipe set off has taken effect.
  const swipeTo = async (page: number) => {
    await screen.scroll('pager', { page })
    await settle()
    return [playQueue.currentTrackIndex, playQueue.state]
  }
  expect(await swipeTo(3)).toEqual([3, 'playing'])
  expect(await swipeTo(2)).toEqual([2, 'playing'])
  playQueue.setPause('Pause')
  // From 2 to 5 is more than one step, so the pager plays the entry itself and then restores the
  // earlier pause.
  expect(await swipeTo(5)).toEqual([5, 'paused'])

  playQueue.setPause('Unpause')
  playQueue.seek(20_000)
  // One step back goes through previous(), which 20 seconds into a track starts it again. The
  // index stays 5, the position falls below 2000, and the pager has to return.
  expect(await swipeTo(4)).toEqual([5, 'playing'])
  expect(playQueue.currentTrackPosition).toBeLessThan(2000)

  // The page hasn't laid out yet what is played beyond the end of the queue.
  const { track } = playQueue.currentlyPlaying!
  playQueue.playTracks(undefined, 'playNow', 'user', 'track', undefined, [{ track }])
  await settle()
  // The six entries end at index 5, so the added one is at 6.
  expect(playQueue.currentTrackIndex).toBe(6)
  expect(await swipeTo(5)).toEqual([5, 'playing'])
})

test('a swipe from a work of several parts leads to the next entry, not to the next part', async () => {
  const core = new PlayingCore()
  await core.play(1, 0)
  const { playQueue } = core.playing
  const tracks = ['part 1', 'part 2', 'after'].map(id => {
    const track = new Track(core, trackMetadata(id, id === 'after' ? {} : { performanceId: 'work' }))
    // An own property hides the one of the class, so that these made-up tracks count as playable.
    Object.defineProperty(track, 'isAvailableForPlayback', { value: true })
    return { track }
  })
  playQueue.playTracks('album', 'playNow', 'user', 'album', undefined, tracks)
  const screen = mount(
    <SampleCoreScope core={core}>
      <ActiveTrackPagedBuilder testID="pager" builder={item => <Text>{idOf(item)}</Text>} />
    </SampleCoreScope>,
  )
  // Both parts share one entry, so the next page is "after". The cursor is at part 1, where next()
  // would lead to part 2.
  await screen.scroll('pager', { page: playQueue.currentTrackIndex! + 1 })
  await settle()
  expect(playQueue.currentlyPlaying?.trackId).toBe('after')
})
