import type { Listenable } from '#common/change_notifier.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { Cache } from '#src/app/caches/cache.ts'
import type { AppConnectivityPort } from '#src/app/connectivity/app_connectivity_port.ts'
import type { ConnectivityAppStart } from '#src/app/connectivity/connectivity_app_start.ts'
import type { LumoFeatureFlags } from '#src/app/feature_flags.ts'
import type { Profile } from '#src/database/profile.ts'
import type { LocationManager } from '#src/library/location_manager.ts'
import type { TaskResult } from '#src/threads/task_result.ts'
import type { CoreDisposer } from './core_disposer.ts'
import type { SyncCause, SyncFailureReason } from './sync/sync_cause.ts'

/**
 * The session with the bound server: one from the opening of its store until it is unpaired.
 *
 * Its parts are made in this order, each with the `Core` alone; a part names what it needs of it in an interface of its
 * own, and may use in its constructor only what was made before:
 *
 * 1. `disposer`, `connectivity`, `openHeadphonesDatabaseManager`, `tagManager`, `recentManager`, `playlistManager`,
 *    `locationManager`
 * 2. the services that the locator has in the scope "core": `API`, `MetadataRepo`, `MutationsRepo`, `CoreObjectCache`,
 *    `CoreObjectsManager`, `LinkSharingService`, `MutationsManager`, `TaskRunner`
 * 3. `profileManager`, with the profiles loaded
 * 4. `libraryManager`, `albumRatingManager`, `banManager`, `favoriteManager`, `listenLaterManager`, whose `init` is called
 * 5. `cache`, `syncManager`, `downloadManager`, `availabilityManager`, `transport`, continue listening,
 *    `speechAssistantHandler`
 * 6. `dspPresetsManager` and `equalizerPresetsManager`, now or as soon as a profile is selected
 * 7. `cloudSyncManager`, `streamingQualityManager`, `bugReportingManager`, `eventHandlersManager`, `messagingManager`,
 *    `metadataLocalizationChangeManager`
 */
export interface Core extends Listenable {
  readonly store: Store
  readonly mediaDirectory: string
  readonly imageDirectory: string
  readonly flags: LumoFeatureFlags
  readonly connectivityAppStart: ConnectivityAppStart
  /** This `Core`'s own view of the connectivity: its streams complete when the `Core` begins to end. */
  readonly connectivity: AppConnectivityPort
  /** Takes what is to be undone when the `Core` ends. */
  readonly disposer: CoreDisposer
  readonly locationManager: LocationManager
  readonly cache: Cache
  /** The selected one. */
  readonly profile: Profile | undefined

  /** Resolves when the managers have their state, not when the synchronisation that it begins is through. */
  init(options?: { coreSync?: boolean }): Promise<void>

  /**
   * Asks for a synchronisation of the library. Resolves with the result of the run that serves the wish, which may be
   * long after: offline it waits for the server. Gives none when the `Core` is ending.
   */
  sync(options?: { cause?: SyncCause }): Promise<TaskResult | undefined>
  /** Holds synchronisations up for two seconds, so that something that matters more loads first. */
  preventSync(): void
  readonly isSyncInProgress: boolean
  readonly initialSyncCompleted: boolean
  readonly initialSyncFailed: boolean
  readonly syncFailureReason: SyncFailureReason | undefined
  readonly lastSuccessfulSync: Date | undefined
  /** Milliseconds. */
  readonly lastSyncDuration: number | undefined

  /** Synchronises the sound-processing presets with the maker's cloud. */
  cloudSync(): Promise<TaskResult | undefined>

  /** Deferred work of a `Core` does nothing once this is true. */
  readonly isShuttingDown: boolean
  /** Leaves the server, and ends this `Core` for ever. */
  unpair(): Promise<void>
}
