/*
 * Renews the cached pages while needsToRebuildPageCache is set, a profile is selected and there is
 * a connection. Each try takes a new generation number, has the browser pages cached by a task
 * while the downloaded albums are refreshed, and only then prunes what still has an older number.
 * The flag is cleared only after a try that succeeded with no further request during it, so after
 * a failure or without a connection it stays set for a later run.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { di } from '#common/service_locator.ts'
import { allOf, lessThan, startsWith } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import type { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import { CachedMultipartPage } from '#src/database/cached_multipart_page.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import type { DownloadManager } from '#src/downloads/download_manager.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { PageCache } from '#src/server_answers/page_cache.ts'
import { TaskFailure } from '#src/tasks/task_result.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import { TaskSpec } from '#src/tasks/task_spec.ts'
import type { ProfileManager } from './profile_manager.ts'

interface CachingCore {
  readonly store: Store
  readonly flags: Pick<LumoFeatureFlags, 'enableFocus'>
  readonly connectivity: Pick<MainConnectivityPort, 'isOnline'>
  readonly profileManager: Pick<ProfileManager, 'selectedProfile'>
  readonly downloadManager: Pick<DownloadManager, 'refreshDownloadedAlbumsCache'>
  readonly pageCache: PageCache
  readonly taskRunner: TaskRunner
  readonly isShuttingDown: boolean
}

/** Other tasks wait meanwhile, synchronisations among them. */
const longestRun = 5 * 60_000

/**
 * Any thread: removes the pages of earlier generations, and gives their number. What downloaded albums show without a
 * connection stays, even if it could not be renewed.
 */
const pruneOldPages = threadFunction(import.meta.url, 'pruneOldPages', (generation: number, store: Store) => {
  const pages = store.box(CachedMultipartPage)
  // Spares old pages by lifting them to the present generation, so the removal at the end passes
  // them over.
  const keep = (prefix: string, isKept = (_key: string) => true) => {
    const old = allOf<CachedMultipartPage>(
      { key: startsWith(prefix) },
      { rebuildGeneration: lessThan(generation) },
    )
    for (const page of pages.query(old).find()) {
      if (!isKept(page.key)) continue
      page.rebuildGeneration = generation
      pages.put(page)
    }
  }
  const albums = store.box(DownloadableEntity).query({ objectType: 'album' }).find()
  // Relies on albumId being the first property in the key and on another one following it. The
  // quotes and the comma end the id, so 47:1:kept does not also match 47:1:kept2.
  for (const { objectId } of albums) keep(`/pages/album/{"albumId":${JSON.stringify(objectId)},`)
  const trackIds = new Set(albums.flatMap(({ requestedTrackIds }) => requestedTrackIds))
  const metadata = '/metadata/'
  // A metadata key holds its request as JSON after the prefix. A page for several objects stays as
  // soon as one of them is a track of a downloaded album.
  keep(metadata, key => {
    const { objectIds } = JSON.parse(key.slice(metadata.length)) as { objectIds: string[] }
    return objectIds.some(id => trackIds.has(id))
  })
  // Has to come last, since whatever was not lifted above goes now.
  return new PageCache({ store }).removeEntriesOlderThan(generation)
})

/** Keeps the library's pages on the phone, for when there is no connection, and renews them when they change. */
export class PageCacheRebuild {
  readonly #logger = Logger.named('Core')
  readonly #core: CachingCore
  readonly #browseSettings = di.get(PreferencesManager).browseSettings
  /**
   * Shared by all who ask while a run is going on, and undefined between runs.
   */
  #running: Promise<void> | undefined
  /** Counts what has changed the pages. */
  #changes = 0

  constructor(core: CachingCore) {
    this.#core = core
  }

  get isRunning(): boolean {
    return this.#running !== undefined
  }

  /** The pages are not any more what they were. */
  renew(): Promise<void> {
    // Set before the run, whose loop would otherwise end at once. It also outlasts a run that
    // can't do its work now.
    this.#browseSettings.needsToRebuildPageCache = true
    return this.run()
  }

  /**
   * Resolves when the pages are up to date or can't be now; there will be another try. Whoever asks while it runs has a
   * reason, and gets pages that were fetched afterwards. Never fails.
   */
  run(): Promise<void> {
    // Only a request during a run counts. The one that starts a run needs no second round.
    if (this.#running) this.#changes++
    this.#running ??= this.#run().finally(() => {
      this.#running = undefined
    })
    return this.#running
  }

  async #run(): Promise<void> {
    // Several settings may change in one go.
    await nextTurn()
    const { connectivity, profileManager } = this.#core
    // Checked anew before each try, as the connection may go or the core shut down during the last
    // one.
    while (
      this.#browseSettings.needsToRebuildPageCache &&
      connectivity.isOnline &&
      !this.#core.isShuttingDown
    ) {
      const profileId = profileManager.selectedProfile?.profileId
      // The flag stays set, so a later run can do the work once a profile is selected.
      if (profileId === undefined) return
      // Noted before anything is fetched. If it is 1 here and a request makes it 2 during the try,
      // the pages may be outdated and the loop goes round again.
      const changes = this.#changes
      try {
        await this.#rebuild(profileId)
      } catch (error) {
        // Ends the run instead of trying again at once. The flag is still set for the next one.
        return this.#logger.warning('failed to rebuild page cache', error, stackOf(error))
      }
      // Goes back to the loop's condition with the flag still set: a further change leads to
      // another try, a shutdown ends the run.
      if (changes !== this.#changes || this.#core.isShuttingDown) continue
      this.#logger.info('page cache rebuilt, setting needsToRebuildPageCache to false')
      this.#browseSettings.needsToRebuildPageCache = false
    }
  }

  async #rebuild(profileId: string): Promise<void> {
    this.#logger.info('rebuilding page cache')
    // Each try gets its own number, also after one that failed, and pages below it are the old
    // ones.
    const generation = this.#core.pageCache.incrementRebuildGeneration()
    // Both must succeed before anything is removed. If either fails, the old pages remain for use
    // without a connection.
    await Promise.all([this.#cacheBrowserPages(profileId), this.#refreshDownloadedAlbums()])
    const pruned = await StoreBackgroundOpQueueManager.executeOperation(
      this.#core,
      pruneOldPages.with(generation),
      'generalQueryOp',
    )
    // No number means that the operation gave no result, while 0 is a success with nothing to
    // remove. Throwing keeps the flag set.
    if (pruned === undefined) throw new Error('The old pages could not be removed')
    if (pruned > 0) this.#logger.info(`pruned ${pruned} orphan page cache entries`)
  }

  async #cacheBrowserPages(profileId: string): Promise<void> {
    const { flags, taskRunner } = this.#core
    const spec = new TaskSpec({
      taskFunction: PageCache.cacheBrowserPages,
      key: `cacheBrowserPages-${profileId}`,
      name: 'cacheBrowserPages',
      args: {
        browseSettings: { ...this.#browseSettings.toJSON() },
        enableFocus: flags.enableFocus,
        profileId,
      },
      requiresConnection: true,
      timeout: longestRun,
    })
    const result = await taskRunner.enqueueTask(spec, { insertAtFront: true }).result
    // A failed task resolves with a TaskFailure instead of rejecting, so it has to be thrown here
    // to stop the pruning.
    if (result instanceof TaskFailure) throw new Error(result.error)
  }

  async #refreshDownloadedAlbums(): Promise<void> {
    const { downloadsPreferences } = di.get(PreferencesManager)
    // The flag is set and the list of albums already refreshed is emptied before the call, so that
    // this round starts from the beginning.
    downloadsPreferences.shouldRefreshDownloadedAlbumsCache = true
    downloadsPreferences.refreshedAlbums = []
    await this.#core.downloadManager.refreshDownloadedAlbumsCache()
  }
}
