/*
 * Renews the cached pages of downloaded albums in a background task and then fetches their covers.
 * The caller checks the preferences and enqueues the task; the task emits the id of each album
 * whose page is cached, and the caller adds it to refreshedAlbums. That list is both the memory
 * for a later run, which leaves those albums out, and the work list for the covers. The flag that
 * asks for the refresh is cleared only between these two stages.
 */
import type { JsonObject } from '#common/json_records.ts'
import { ParallelAsyncStage } from '#common/parallel_async_stage.ts'
import { di } from '#common/service_locator.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { PageCache } from '#src/server_answers/page_cache.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import { TaskSpec } from '#src/tasks/task_spec.ts'

/**
 * The timeout of the page task alone; the covers are fetched after it, outside this limit.
 */
const longestRun = 60_000
const atATime = 10
/**
 * Shared by the emitting task and the listener of the caller; with two different names no progress
 * would be recorded.
 */
const cachedEvent = 'cachedAlbums'

interface RefreshParams {
  readonly browseSettings: JsonObject
  readonly profileId: string
  readonly refreshedAlbums: readonly string[]
}

/** Does the same for each, ten at a time. Gives those with which it failed. */
async function forEachAlbum(
  albumIds: readonly string[],
  work: (albumId: string) => Promise<unknown>,
  onEnd: (albumId: string, error?: unknown) => void,
): Promise<string[]> {
  // One iterator serves all the parallel work: each take moves it on, so no entry is handed out
  // twice, and at the end it yields undefined.
  const waiting = albumIds.values()
  const failed: string[] = []
  const stage = new ParallelAsyncStage<string, undefined>({
    maxParallel: atATime,
    take: () => waiting.next().value,
    process: async item => {
      await work(item)
      return { isSuccess: true, item, result: undefined }
    },
    onResult(result) {
      if (result.isSuccess) return onEnd(result.item)
      // A failure is collected and does not stop the rest.
      failed.push(result.item)
      onEnd(result.item, result.error)
    },
  })
  stage.wake()
  // The list of failures is complete only when the stage is idle, so it must not be returned
  // earlier.
  await stage.untilIdle()
  return failed
}

const refreshPages = threadFunction(
  import.meta.url,
  'refreshPages',
  async (context: TaskContext, { browseSettings, profileId, refreshedAlbums }: RefreshParams) => {
    const { connectivity, logger, store } = context
    const done = new Set(refreshedAlbums)
    const albums = store.box(DownloadableEntity).query({ objectType: 'album' }).values('objectId')
    // With downloaded albums a, b and c, and b refreshed before, only a and c are left to do.
    const albumIds = albums.filter(id => !done.has(id))
    logger.info(
      albumIds.length > 0
        ? `Refreshing the cache for ${albumIds.length} downloaded albums. AlbumIds: ${albumIds.join(', ')}`
        : 'No downloaded albums to refresh cache for',
    )
    const failed = await forEachAlbum(
      albumIds,
      albumId => PageCache.cacheAlbumPage(albumId, browseSettings, connectivity, profileId, store),
      (albumId, error) => {
        if (error !== undefined)
          return logger.warning(
            `Failed to refresh cache page for downloaded album ${albumId} with error ${error}`,
          )
        logger.info(`Refreshed page cache for downloaded album ${albumId}`)
        // Told album by album and not at the end, so pages already cached stay on record when the
        // task fails later on.
        void context.emit(cachedEvent, [albumId])
      },
    )
    logger.info(
      `Finished refreshing page cache for downloaded albums - ${albumIds.length - failed.length} pages successfully refreshed, ${failed.length} failed to refresh`,
    )
    // Thrown only after each album had its turn. If 2 of 12 fail, the other 10 have been emitted
    // already, and a run given the updated list takes just the 2.
    if (failed.length > 0) throw new Error(`${failed.length} albums failed to refresh cache`)
  },
)

interface Refresh {
  readonly taskRunner: TaskRunner
  /** Keeps an album's cover, with what has to be known for that. */
  cacheCover(albumId: string): Promise<unknown>
}

/** Sees to it that downloaded albums can be opened without a connection, when their pages may have been lost. */
export async function refreshDownloadedAlbums({ taskRunner, cacheCover }: Refresh): Promise<void> {
  const { browseSettings, downloadsPreferences, profilePreferences } = di.get(PreferencesManager)
  const { selectedProfileId: profileId } = profilePreferences
  const { refreshedAlbums, shouldRefreshDownloadedAlbumsCache: isDue } = downloadsPreferences
  if (!isDue || profileId === undefined)
    return Loggers.download.warning(
      `shouldRefreshDownloadedAlbumsCache is false or profileId is null (profileId: ${profileId}, shouldRefreshDownloadedAlbumsCache: ${isDue}) skipping refresh`,
    )
  // One task per profile: while one with this key is known, a further call returns without waiting
  // for it.
  const key = `refreshDownloadedAlbumsCache-${profileId}`
  // The runner may be terminated during the wait for containsTask, so that is looked at
  // afterwards.
  if ((await taskRunner.containsTask(key)) || taskRunner.isTerminated) return
  const task = taskRunner.enqueueTask(
    new TaskSpec({
      taskFunction: refreshPages,
      key,
      name: 'Refresh downloaded albums cache',
      args: { browseSettings: { ...browseSettings.toJSON() }, profileId, refreshedAlbums },
      timeout: longestRun,
      requiresConnection: true,
      priority: 6,
    }),
  )
  // Added with no await since the enqueueing, so that no early event slips by.
  task.addEventListener<string[]>(cachedEvent, albumIds => {
    downloadsPreferences.refreshedAlbums = [...downloadsPreferences.refreshedAlbums, ...albumIds]
  })
  await task.result
  // Not reached when the wait above throws; the flag then stays set and the refresh remains due.
  downloadsPreferences.shouldRefreshDownloadedAlbumsCache = false
  // Read again from the preferences, since the list has grown during the task. It also holds
  // albums of earlier runs, and the set drops repeated ids.
  const albumIds = [...new Set(downloadsPreferences.refreshedAlbums)]
  // A cover that fails is only logged. The flag is already cleared, so it does not make the
  // refresh due again.
  const failed = await forEachAlbum(albumIds, cacheCover, (albumId, error) => {
    if (error === undefined) Loggers.download.info(`Successfully cached album image for album ${albumId}`)
    else Loggers.download.warning(`Failed to cache album image for album ${albumId}: ${error}`)
  })
  if (failed.length > 0) Loggers.download.info(`Failed to cache ${failed.length} album images`)
  else Loggers.download.info(`finished caching ${albumIds.length} images for downloaded albums`)
}
