/*
 * Checks how long an album page waits for the names of its discs, and what becomes of an artist
 * page that brings no parts. The album tests feed fragments by hand through a Subject while a
 * virtual clock stands in for real seconds, so the moment at which the promise resolves can be
 * compared exactly.
 */
import { lastValueFrom, Subject, toArray } from 'rxjs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { ServerUnreachableException } from '#src/connectivity/network/gate_exceptions.ts'
import { Album } from '#src/library/objects/album.ts'
import { Artist } from '#src/library/objects/artist.ts'
import { albumMetadata, TestCore } from '#src/library/objects/testing/test_core.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import { CarPlayRepository } from './car_play_repository.ts'
import { MockAPI } from './mock_api.ts'

givenTestApp()
let time: VirtualClock
// Installed before each repository call, since the wait for discs is measured from the clock's
// reading at the time of the call.
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

/** An album that is opened now, and in how many milliseconds it was shown. */
function openedAlbum() {
  const core = new TestCore()
  const page = new Subject<ResponseFragment>()
  // Put into the api object itself, which the spread copy of the core below still shares.
  Object.assign(core.api, { getAlbumPage: () => page })
  const flags = { enableBoxSets: true }
  const repository = new CarPlayRepository({ ...core, flags } as unknown as CarLibraryCore)
  const start = time.elapsed()
  // Handed out before the page resolves and filled in later, so tests must read shownAfter from
  // this object after moving the clock.
  const opened = { page, shownAfter: undefined as number | undefined }
  void repository.getAlbumPageWithDiscs(new Album(core, albumMetadata())).then(() => {
    opened.shownAfter = time.elapsed() - start
  })
  return opened
}

function part(type: string, body: object, isFromCache = false): ResponseFragment {
  const headers = { 'x-tarnhaus-fragment-type': [`page.album.${type}`] }
  return new ResponseFragment({}, { headers, body: Buffer.from(JSON.stringify(body)) }, { isFromCache })
}

// At 5 s the tracks still get two seconds more, hence 7; at 7 s the limit of eight leaves only
// one; at 9 s nothing is left to wait.
test.each([
  [1, 6],
  [5, 7],
  [7, 8],
  [9, 9],
])(
  'tracks that come after %i s wait for the names of the discs until %i s have passed',
  async (come, end) => {
    const opened = openedAlbum()
    await time.advance(come * 1000)
    // The Subject is neither completed nor given discs, so only the passing of time can end the
    // wait.
    opened.page.next(part('tracks', { tracks: [] }))
    await time.advance(10_000)
    expect(opened.shownAfter).toBe(end * 1000)
  },
)

test('an album whose page is on the phone opens at once, however slow the server is', async () => {
  const opened = openedAlbum()
  opened.page.next(part('tracks', { tracks: [] }, true))
  opened.page.next(part('discs', { discs: [] }, true))
  await time.advance(0)
  expect(opened.shownAfter).toBe(0)
})

test('a car can be tried with artists whose pages never come', async () => {
  const core = new TestCore()
  const api = new MockAPI(core as never)
  const artist = new Artist(core, ArtistMetadata.parse({ artistId: 'joni', name: 'Joni' }))
  const repository = new CarPlayRepository({ ...core, api } as unknown as CarLibraryCore)
  // The stream completes with nothing but the initial fragment, so the artist parts can't come
  // later.
  expect(await lastValueFrom(api.getArtistPage().pipe(toArray()))).toEqual([ResponseFragment.initial])
  await expect(repository.getArtistPage(artist)).rejects.toThrow(ServerUnreachableException)
})
