import { Subject } from 'rxjs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Album } from '#src/library/objects/album.ts'
import { albumMetadata, TestCore } from '#src/library/objects/testing/test_core.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import { CarPlayRepository } from './car_play_repository.ts'

givenTestApp()
let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

test.each([
  [1, 6],
  [5, 7],
  [7, 8],
  [9, 9],
])(
  'tracks that come after %i s wait for the names of the discs until %i s have passed',
  async (come, end) => {
    const core = new TestCore()
    const page = new Subject<ResponseFragment>()
    Object.assign(core.api, { getAlbumPage: () => page })
    const repository = new CarPlayRepository({
      ...core,
      flags: { enableBoxSets: true },
    } as unknown as CarLibraryCore)
    let shownAfter: number | undefined
    const start = time.elapsed()
    const shown = repository.getAlbumPageWithDiscs(new Album(core, albumMetadata())).then(() => {
      shownAfter = time.elapsed() - start
    })
    await time.advance(come * 1000)
    const headers = { 'x-tarnhaus-fragment-type': ['page.album.tracks'] }
    page.next(new ResponseFragment({}, { headers, body: Buffer.from('{"tracks":[]}') }))
    await time.advance(10_000)
    await shown
    expect(shownAfter).toBe(end * 1000)
  },
)
