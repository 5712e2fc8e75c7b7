/*
 * Takes PageCacheRebuild through a run without connection, one whose task fails, and one that is
 * asked for again while it works. The task runner is a mock that hands out prepared results and
 * stores no pages, so the page count shows only what the pruning removes. The flag and the count
 * are checked together, since neither may change before a run has succeeded.
 */
import { expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { CachedMultipartPage } from '#src/database/cached_multipart_page.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { PageCache } from '#src/server_answers/page_cache.ts'
import { TaskFailure, type TaskResult, TaskSuccess } from '#src/tasks/task_result.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import { PageCacheRebuild } from './page_cache_rebuild.ts'

givenTestApp()

test('old pages go when the new ones are there, but not those of downloaded albums', async () => {
  using temporary = temporaryStore()
  const { store } = temporary
  // The pruning is carried out through this manager, and a run without a result from it counts as
  // failed.
  StoreBackgroundOpQueueManager.enable()
  const { browseSettings } = di.get(PreferencesManager)
  // The third and fourth belong to the downloaded album below, one by its album id and the other
  // by its track.
  const keys = [
    PageCache.cacheKey('/pages/albumbrowser', { profileId: 'me' }),
    PageCache.cacheKey('/pages/album', { albumId: '47:1:visited', profileId: 'me' }),
    PageCache.cacheKey('/pages/album', { albumId: '47:1:kept', profileId: 'me' }),
    PageCache.cacheKey('/metadata', { objectIds: ['track', 'other'] }),
    PageCache.cacheKey('/metadata', { objectIds: ['of an album that was removed'] }),
  ]
  const pages = store.box(CachedMultipartPage)
  pages.putMany(keys.map(key => new CachedMultipartPage({ key, fragments: [], rebuildGeneration: 0 })))
  const kept = {
    objectId: '47:1:kept',
    objectType: 'album' as const,
    requestedTrackIds: ['track'],
    dbStatus: 'x',
  }
  store.box(DownloadableEntity).put(new DownloadableEntity(kept))

  // Each enqueued task takes the next result from the front.
  const results: TaskResult[] = []
  const enqueueTask = vi.fn(() => ({ result: Promise.resolve(results.shift()) }))
  const connectivity = { isOnline: false }
  const rebuild = new PageCacheRebuild({
    store,
    connectivity,
    flags: { enableFocus: true },
    profileManager: { selectedProfile: { profileId: 'me' } as never },
    downloadManager: { refreshDownloadedAlbumsCache: async () => {} },
    pageCache: new PageCache({ store }),
    taskRunner: { enqueueTask } as unknown as TaskRunner,
    isShuttingDown: false,
  })
  const state = () => [browseSettings.needsToRebuildPageCache, pages.count()]

  await rebuild.run()
  // Offline not even a task is enqueued, and all five pages stay.
  expect([enqueueTask.mock.calls.length, ...state()]).toEqual([0, true, 5])
  connectivity.isOnline = true
  results.push(new TaskFailure('1', 'The server has no pages now'))
  await rebuild.run()
  // The failure comes before the pruning, so the old pages survive it.
  expect(state()).toEqual([true, 5])

  // A setting that changes meanwhile needs another run.
  results.push(new TaskSuccess('2'), new TaskSuccess('3'))
  // Asks again in the middle of the first try, which makes that try's result outdated and forces a
  // second.
  enqueueTask.mockImplementationOnce(() => {
    void rebuild.renew()
    return { result: Promise.resolve(results.shift()) }
  })
  await Promise.all([rebuild.renew(), rebuild.renew()])
  // One call from the failed run and two from this one: the two simultaneous requests share a run,
  // and the one made during it adds a round.
  expect(enqueueTask).toHaveBeenCalledTimes(3)
  expect(state()).toEqual([false, 2])
  // One downloaded track among the requested ids is enough to keep a metadata page, so the one
  // with track and other stays.
  expect(pages.getAll().map(({ key }) => key)).toEqual(keys.slice(2, 4))
  await StoreBackgroundOpQueueManager.disable()
})
