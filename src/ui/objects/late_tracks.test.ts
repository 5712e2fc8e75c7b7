/*
 * Checks that tracks which arrive late are played only if nothing else was started meanwhile. Each
 * case taps something whose tracks the replaced api calls deliver after a delay; in the second
 * round another track is played before they come. What was heard is read from the requests that
 * the test core recorded.
 */
import { expect, test } from 'vitest'
import { delay } from '#common/clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import type { TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { TestCore, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { AsyncRequestUtility } from './albums/async_request_utility.ts'
import { playTrackOfTile } from './tracks/track_tile.tsx'

const app = givenTestApp()

test.each<[string, (core: Core) => unknown]>([
  ['a tile', core => playTrackOfTile(core, 'late')],
  [
    'some albums',
    core => AsyncRequestUtility.playAllTracksForAlbumsById({ mounted: true } as ViewContext, core, ['a']),
  ],
])('the tracks of %s play when they are there, unless something else was tapped since', async (_, tap) => {
  for (const expected of ['late', 'other']) {
    const core = new TestCore()
    const [late, other] = ['late', 'other'].map(id => new Track(core, trackMetadata(id))) as [Track, Track]
    // The answers take 3000 ms and the clock moves by 4000 below, so they are in before the
    // requests are read.
    const answer = <T>(data: T) => delay(3000).then(() => ({ data }))
    Object.assign(core.api, {
      getAlbumTracks: () => answer([late]),
      getMetadataObject: () => answer(late.state),
    })
    tap(core as unknown as Core)
    if (expected === 'other') other.play('playNow', [other])
    await app.time.advance(4000)
    const heard = core.played.map(request => request[4] as TrackWithSourcePlaylistItemId[])
    // The whole list is compared, so a late request that followed 'other' would fail too.
    expect(heard.map(([first]) => first!.track.id)).toEqual([expected])
  }
})
