/*
 * Checks queued store operations, the metadata repository and the emptying of a large box against
 * a real store. `stored` holds a temporary store that is made anew for each test, and the queues
 * are enabled and disabled around it. The queued operations leave named tags behind, so the order
 * of names in a result tells in which order they ran.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { removeAllInBatches } from '#src/database/remove_all_in_batches.ts'
import type { StoreOperation } from '#src/database/store_background_op_queue.ts'
import { StoreBackgroundOpQueueManager as queues } from '#src/database/store_background_op_queue_manager.ts'
import { TagData } from '#src/database/tag_data.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { AlbumMetadata, TrackMetadata } from '#src/records/metadata.ts'
import { MetadataRepo } from '#src/tasks/metadata_repo.ts'
import { exit, failOnStore, tagAfter } from './testing/workers.ts'

let stored: ReturnType<typeof temporaryStore>
beforeEach(() => {
  stored = temporaryStore()
  queues.enable()
})
afterEach(async () => {
  // Awaited before the store is disposed, because an operation that is already running still
  // finishes its work on it.
  await queues.disable()
  stored[Symbol.dispose]()
})
const namesOf = (tags: TagData[] | undefined) => tags?.map(({ name }) => name)

test('operations of one name run one after the other, those of two side by side', async () => {
  const { store } = stored
  // The store is handed over in three forms: itself, wrapped in an object, and by its directory.
  // The first two share a queue name, so the quick one waits although it has no delay. The third
  // has a queue of its own and leaves its tag during the 500 ms of the slow one, hence 'other'
  // comes before 'slow'.
  const [slow, quick, other] = await Promise.all([
    queues.executeOperation(store, tagAfter.with(500, 'slow'), 'generalQueryOp'),
    queues.executeOperation({ store }, tagAfter.with(0, 'quick'), 'generalQueryOp'),
    queues.executeOperationWithStoreDir(tagAfter.with(0, 'other'), 'downloadableQueryOp', store.directory),
  ])
  expect([slow, quick, other].map(namesOf)).toEqual([
    ['other', 'slow'],
    ['other', 'slow', 'quick'],
    ['other'],
  ])
  expect(slow?.[0]).toBeInstanceOf(TagData)
})

/**
 * Reads `stored` at the call, so it uses the present test's store. The fixed queue name makes
 * operations wait for each other.
 */
const run = <R>(operation: StoreOperation<R>) =>
  queues.executeOperation(stored.store, operation, 'generalQueryOp')

test('an operation that fails gives none, also when its worker dies, and the next one runs', async () => {
  expect(await run(failOnStore)).toBeUndefined()
  expect(await run(exit)).toBeUndefined()
  expect(await run(tagAfter.with(0, 'next'))).toHaveLength(1)
})

test('what still waits when the queues are disabled gives none', async () => {
  await run(tagAfter.with(0, 'first'))
  // Both are queued in the same turn: the first is still in its 100 ms when the queues are
  // disabled, the second has not begun.
  const [running, waiting] = [100, 0].map(time => run(tagAfter.with(time, `after ${time}`)))
  await queues.disable()
  expect([namesOf(await running), namesOf(await waiting)]).toEqual([['first', 'after 100'], undefined])
  // A request made after disabling rejects, unlike one that was already waiting, which gives
  // undefined.
  await expect(run(failOnStore)).rejects.toThrow('StoreBackgroundOpQueueManager disabled')
})

test('metadata is kept once for each object, a track with its album', async () => {
  const repo = new MetadataRepo()
  await repo.start(stored.store.directory)
  const album = AlbumMetadata.parse({ albumId: 'a', title: 'Old', albumArtist: 'Artist' })
  const track = TrackMetadata.parse({
    ...{ trackId: 't', title: 'Track', album, credits: [] },
    ...{ hasLyrics: false, hasLRC: false, isPick: false, isLive: false, containsExplicitContent: false },
  })
  await repo.putMetadataObject('album', album)
  await repo.putMetadataObject('album', { ...album, title: 'New' })
  // The track carries the album with its old title. Storing it must not undo the newer album
  // record.
  await repo.putMetadataObject('track', track)
  await repo.putMetadataObject('performance', { performanceId: 'p' })
  // Written past the repository: the object is known but has no metadata, and reads like one that
  // is missing.
  stored.store.box(CoreObjectState).put(new CoreObjectState({ objectId: 'unknown' }))

  expect(await repo.getMetadataObject('album', 'a')).toEqual({ ...album, title: 'New' })
  expect(await repo.getMetadataObject('track', 't')).toEqual(track)
  expect(await repo.getMetadataObject('album', 'unknown')).toBeUndefined()
  expect(await repo.getMetadataObject('album', 'missing')).toBeUndefined()
  expect(await repo.getMetadataObject('performance', 'p')).toEqual({ performanceId: 'p' })
  const states = stored.store.box(CoreObjectState).getAll()
  expect(states.map(({ objectId, trackAlbumId }) => [objectId, trackAlbumId])).toEqual([
    ['a', undefined],
    ['t', 'a'],
    ['p', undefined],
    ['unknown', undefined],
  ])
  await repo.terminate()
})

test('a large box is emptied in batches', () => {
  const tags = stored.store.box(TagData)
  tags.putMany(Array.from({ length: 20_001 }, (_, index) => new TagData({ tagId: `${index}`, name: '' })))
  // One count for each batch: 20,001 objects make two full batches and a last one of 1. An empty
  // box gives no batch at all, not a zero.
  expect(removeAllInBatches(tags)).toEqual([10_000, 10_000, 1])
  expect(removeAllInBatches(tags)).toEqual([])
})
