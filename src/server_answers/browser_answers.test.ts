/*
 * Checks what the schemas put in place of things the server leaves out: a missing name becomes
 * null in the JSON written back, a missing list an empty one, a missing flag false.
 */
import { expect, test } from 'vitest'
import { toJson } from '#common/json_records.ts'
import { AlbumBrowser, ShowsGroup, TrackBrowser } from './browser_answers.ts'

test('a group of albums may say nothing of itself', () => {
  const item = { albumId: 'a', sortKey: '1' }
  const albums = AlbumBrowser.parse({ groups: [{ items: [item] }] })
  expect(toJson(AlbumBrowser, albums)).toEqual({
    groups: [
      {
        type: null,
        data: null,
        items: [{ ...item, sources: [], librarySources: [], isInLibrary: false }],
        collaboratorName: null,
      },
    ],
  })
  expect(ShowsGroup.parse({ items: [], year: 1987.5 })).toMatchObject({ year: 1987 })
  // `isNotCompleteCount` is left out here and must be read as 0.
  const recordings = { groups: [{ items: [] }], filterInfo: { isCompleteCount: 3 } }
  expect(TrackBrowser.parse(recordings).filterInfo).toEqual({ isCompleteCount: 3, isNotCompleteCount: 0 })
})
