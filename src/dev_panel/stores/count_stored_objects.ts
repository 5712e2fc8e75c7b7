/*
 * Counts the stored objects by kind, one page at a time, and returns lines ready to be shown. As a
 * thread function that is handed an open store, it can run away from the thread that draws.
 */
import { greaterThan } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'

const readAtOnce = 100

/** What the store has of the library's objects. */
export const countStoredObjects = threadFunction(import.meta.url, 'countStoredObjects', (store: Store) => {
  const count = { all: 0, albums: 0, tracks: 0, migrated: 0 }
  const box = store.box(CoreObjectState)
  // Each page begins after the last id of the one before, which relies on rows coming in ascending
  // id. With 102 rows the pages hold 100 and 2, and the short one ends the loop. With exactly 100
  // an empty second page ends it, before `at(-1)!` could meet an empty page.
  for (let last = 0, page: CoreObjectState[]; ; last = page.at(-1)!.id) {
    page = box.query({ id: greaterThan(last) }, { limit: readAtOnce }).find()
    for (const { metadata, trackAlbumId } of page) {
      count.all++
      if (!metadata) continue
      // `album` is tested first, so an object that has both fields counts as a track.
      if (metadata['album'] != null) count.tracks++
      else if (metadata['albumFormat'] != null) count.albums++
      if (trackAlbumId !== undefined) count.migrated++
    }
    if (page.length < readAtOnce) break
  }
  return [
    `total count: ${count.all}`,
    `album count: ${count.albums}`,
    `track count: ${count.tracks}`,
    `migrated track count: (and has trackAlbumId property after migration): ${count.migrated}`,
  ]
})
