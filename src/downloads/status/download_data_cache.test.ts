/*
 * Checks `DownloadDataCache` against a temporary store and a bus of its own. Records are put
 * straight into the store, and the cache hears of them through `updateAll` or an event.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { EventBus } from '#src/events/event_bus.ts'
import { DownloadableItemsChangeEvent } from '#src/events/events.ts'
import { CoreDisposer } from '#src/logging/core_disposer.ts'
import { DownloadDataCache } from './download_data_cache.ts'

let stored: ReturnType<typeof temporaryStore>
beforeEach(() => {
  stored = temporaryStore()
  StoreBackgroundOpQueueManager.enable()
})
afterEach(async () => {
  // The queue ends before the store that its reads use.
  await StoreBackgroundOpQueueManager.disable()
  stored[Symbol.dispose]()
})

test('rows hear of a batch of changes at once, and items that come later are read', async () => {
  const bus = new EventBus()
  const cache = new DownloadDataCache(new CoreDisposer(bus), stored.store)
  const items = stored.store.box(DownloadableEntity)
  const itemOf = (objectId: string) => ({
    objectId,
    downloadStatus: undefined,
    notifyDownloadStatus: vi.fn(),
  })
  const [one, two] = [itemOf('one'), itemOf('two')]
  const setStatus = (objectId: string, dbStatus: string) =>
    items.put(new DownloadableEntity({ objectId, objectType: 'album', dbStatus }))
  setStatus('one', 'pending')
  const onChange = vi.fn()
  cache.addListener(onChange)

  // Not awaited yet, so `getData` finds the read under way and waits for it instead of returning
  // nothing.
  const read = cache.populateCache([one])
  expect((await cache.getData(one))?.downloadStatus).toBe('pending')
  await read
  expect(onChange).toHaveBeenCalledTimes(1)
  // All three changes fall within one refresh pause, so only the last status is read and
  // `onChange` is called once more.
  for (const status of ['enqueued', 'inProgress', 'completed']) {
    setStatus('one', status)
    cache.updateAll(['one', 'two'])
  }
  await vi.waitFor(() => expect(onChange).toHaveBeenCalledTimes(2))
  expect(one.notifyDownloadStatus.mock.calls).toEqual([
    ['pending', 0, 0],
    ['completed', 0, 1],
  ])
  // `two` was named in `updateAll`, but the cache has no item for it to read.
  expect([cache.hasMissingItems, cache.getKeyCachedData('two')]).toEqual([true, undefined])

  // Both are handed over, but only `two` is read, as `one` has an entry already; its count of
  // calls stays at 2.
  cache.downloadablesForObjectIds = async () => [one, two]
  bus.emit(new DownloadableItemsChangeEvent([{ objectId: 'two', objectType: 'album' }]))
  await vi.waitFor(() => expect(cache.hasMissingItems).toBe(false))
  expect(one.notifyDownloadStatus).toHaveBeenCalledTimes(2)

  // What can't be read stays as it was, and holds nothing up.
  setStatus('one', 'from the future')
  // The failed read is caught inside the cache, so this resolves and the entry keeps `completed`.
  await cache.populateCache([one])
  expect((await cache.getData(one))?.downloadStatus).toBe('completed')
})
