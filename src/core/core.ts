import { ChangeNotifier } from '#common/change_notifier.ts'
import { delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import type { Store } from '#platform/object_store/store.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import type { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import type { AppConnectivityPort } from '#src/connectivity/launch/app_connectivity_port.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import { startContinueListening } from '#src/continue_listening/start_continue_listening.ts'
import type { Profile } from '#src/database/profile.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { DownloadManager } from '#src/downloads/download_manager.ts'
import { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import { EqualizerPresetsManager } from '#src/dsp/equalizer_presets_manager.ts'
import { TarnOpenHeadphonesDatabaseManager } from '#src/dsp/headphones/tarn_open_headphones_database_manager.ts'
import { drellLumoNullOutputOverride } from '#src/engine/null_output_override.ts'
import { bus } from '#src/events/event_bus.ts'
import type { MutationsManager } from '#src/library/edits/mutations_manager.ts'
import { ListenLaterManager } from '#src/library/listen_later/listen_later_manager.ts'
import { AlbumRatingManager } from '#src/library/marks/album_rating_manager.ts'
import { BanManager } from '#src/library/marks/ban_manager.ts'
import { FavoriteManager } from '#src/library/marks/favorite_manager.ts'
import { LibraryManager } from '#src/library/marks/library_manager.ts'
import { AvailabilityManager } from '#src/library/objects/availability_manager.ts'
import type { CoreObjectCache } from '#src/library/objects/core_object_cache.ts'
import type { CoreObjectsManager } from '#src/library/objects/core_objects_manager.ts'
import { LocationManager } from '#src/library/objects/location_manager.ts'
import { PlaylistManager } from '#src/library/playlists/playlist_manager.ts'
import { RecentManager } from '#src/library/recents/recent_manager.ts'
import { TagManager } from '#src/library/tags/tag_manager.ts'
import { CoreDisposer } from '#src/logging/core_disposer.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { MessagingManager } from '#src/messaging/messaging_manager.ts'
import { EventHandlersManager } from '#src/playback/diagnostics/event_handlers_manager.ts'
import { playbackManagers } from '#src/playback/playback_managers.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { registeredReviewReadiness } from '#src/reviews/review_readiness.ts'
import type { PageCache } from '#src/server_answers/page_cache.ts'
import type { TarnMobileService } from '#src/server_api/tarn_mobile_service.ts'
import { SpeechAssistantHandler } from '#src/speech_assistant/speech_assistant_handler.ts'
import { BugReportingManager } from '#src/support/bug_reporting_manager.ts'
import { TaskOnErrorRetry } from '#src/tasks/task_on_error_policy.ts'
import { type TaskResult, TaskSuccess } from '#src/tasks/task_result.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import { TaskSpec } from '#src/tasks/task_spec.ts'
import type { ZoneFacts } from '#src/transport/analytics/zone_properties.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import { StreamingQualityManager } from '#src/transport/streaming_quality_manager.ts'
import { Transport } from '#src/transport/transport.ts'
import { BackgroundTaskManager } from './background_task_manager.ts'
import { Cache } from './cache.ts'
import { CloudSyncManager } from './cloud_sync/cloud_sync_manager.ts'
import { CoreEvents } from './core_events.ts'
import { CoreServices } from './core_services.ts'
import { unpairCore } from './core_unpair.ts'
import { LocalizationLanguageChangeManager } from './localization_language_change_manager.ts'
import { PageCacheRebuild } from './page_cache_rebuild.ts'
import { ProfileManager } from './profile_manager.ts'
import { migrateCoreObjectStates } from './sync/core_object_state_migrator.ts'
import { CoreSyncs } from './sync/core_syncs.ts'
import { handleSyncEvent } from './sync/follow_task.ts'
import type { SyncCause, SyncFailureReason } from './sync/sync_cause.ts'
import { coreHandlers } from './sync/sync_handlers.ts'
import { SyncManager } from './sync/sync_manager.ts'
import { zoneFactsOf } from './zone_facts.ts'

/** What the application makes a `Core` from, once it has opened the server's store. */
export interface CoreInputs {
  readonly createApi: (core: Core) => TarnMobileService
  readonly flags: LumoFeatureFlags
  /** Of the downloads. */
  readonly mediaDirectory: string
  readonly connectivityAppStart: ConnectivityAppStart
  readonly store: Store
}

/** Half a second would be seen. */
const browseDownloadsAfter = 100
const askForProfileEvery = 1000
const headphonesDatabaseLifetime = 300_000

/**
 * The session with the bound server: one from the opening of its store until it is unpaired.
 *
 * The constructor makes its parts in an order on which they rely, each with the `Core` alone. A part names what it needs of
 * it in an interface of its own, and may use in its constructor only what was made before.
 */
export class Core extends ChangeNotifier {
  readonly flags: LumoFeatureFlags
  readonly mediaDirectory: string
  readonly connectivityAppStart: ConnectivityAppStart
  readonly store: Store
  /** This `Core`'s own view of the connectivity: its streams complete when the `Core` begins to end. */
  readonly connectivity: AppConnectivityPort
  /** Takes what is to be undone when the `Core` ends. */
  readonly disposer = new CoreDisposer(bus)

  readonly backgroundTaskManager: BackgroundTaskManager
  readonly openHeadphonesDatabaseManager: TarnOpenHeadphonesDatabaseManager
  readonly tagManager: TagManager
  readonly recentManager: RecentManager
  readonly playlistManager: PlaylistManager
  readonly locationManager: LocationManager
  readonly profileManager: ProfileManager
  readonly libraryManager: LibraryManager
  readonly albumRatingManager: AlbumRatingManager
  readonly banManager: BanManager
  readonly favoriteManager: FavoriteManager
  readonly listenLaterManager: ListenLaterManager
  readonly cache: Cache
  readonly syncManager: SyncManager
  readonly downloadManager: DownloadManager
  readonly availabilityManager: AvailabilityManager
  readonly transport: Transport
  readonly speechAssistantHandler: SpeechAssistantHandler
  readonly cloudSyncManager: CloudSyncManager
  readonly streamingQualityManager: StreamingQualityManager
  readonly bugReportingManager: BugReportingManager
  readonly eventHandlersManager: EventHandlersManager
  readonly messagingManager: MessagingManager
  readonly metadataLocalizationChangeManager: LocalizationLanguageChangeManager
  /** None until a profile is selected, like the next. */
  dspPresetsManager: DSPPresetsManager | undefined
  equalizerPresetsManager: EqualizerPresetsManager | undefined

  readonly #logger = Logger.named('Core')
  readonly #services: CoreServices
  readonly #syncs: CoreSyncs
  readonly #pages: PageCacheRebuild
  readonly #events: CoreEvents
  /** What `init` waits for. */
  readonly #loading: Promise<unknown>[] = []
  #isShuttingDown = false
  #unpairing: Promise<void> | undefined

  constructor(inputs: CoreInputs) {
    super()
    const report = (step: string) => AppStartupProfiler.instance.reportEvent(step)
    const made = (name: string) => report(`      ${name} instantiated`)
    const load = (manager: { init(): Promise<void> }, name: string) => {
      const loading = manager.init()
      // A `Core` that ends before anybody has called `init` has nobody to tell of it.
      loading.catch(() => {})
      this.#loading.push(loading)
      made(name)
    }
    this.flags = inputs.flags
    this.mediaDirectory = inputs.mediaDirectory
    this.connectivityAppStart = inputs.connectivityAppStart
    this.store = inputs.store
    this.connectivity = inputs.connectivityAppStart.port.view()
    const preferences = di.get(PreferencesManager)

    this.backgroundTaskManager = new BackgroundTaskManager({
      onSyncEvent: event => handleSyncEvent(event, coreHandlers(this)),
      onTaskEnded: () => {
        preferences.reload()
        unawaited(this.downloadManager.reload(), 'reading what was downloaded in the background')
      },
    })
    this.openHeadphonesDatabaseManager = new TarnOpenHeadphonesDatabaseManager({
      cacheLifetime: headphonesDatabaseLifetime,
    })
    this.tagManager = new TagManager(this)
    this.recentManager = new RecentManager(this)
    this.playlistManager = new PlaylistManager(this)
    this.locationManager = new LocationManager(this.store)
    this.#services = new CoreServices(this, inputs.createApi)
    this.#syncs = new CoreSyncs(this)
    report('    Core constructor called')
    StoreBackgroundOpQueueManager.enable()

    this.profileManager = new ProfileManager(this)
    made('ProfileManager')
    this.profileManager.loadProfiles()
    report('      profiles loaded')
    this.libraryManager = new LibraryManager(this)
    load(this.libraryManager, 'LibraryManager')
    this.albumRatingManager = new AlbumRatingManager(this)
    load(this.albumRatingManager, 'AlbumRatingManager')
    this.banManager = new BanManager(this)
    load(this.banManager, 'BanManager')
    this.favoriteManager = new FavoriteManager(this)
    load(this.favoriteManager, 'FavoriteManager')
    this.listenLaterManager = new ListenLaterManager(this)
    load(this.listenLaterManager, 'ListenLaterManager')

    this.cache = new Cache(this)
    made('Cache')
    this.syncManager = new SyncManager(this, coreHandlers(this))
    made('SyncManager')
    this.downloadManager = new DownloadManager(this)
    load(this.downloadManager, 'DownloadManager')
    made('SmartDownloadManager')
    this.availabilityManager = new AvailabilityManager(this)
    made('AvailabilityManager')
    this.transport = new Transport(this, drellLumoNullOutputOverride, playbackManagers())
    made('Transport')
    di.registerSingleton(ContinueListeningCubit, startContinueListening(this), cubit => cubit.close())
    this.speechAssistantHandler = new SpeechAssistantHandler(this)
    made('SpeechAssistantHandler')

    this.#initDSPPresetsManager()
    report('      inited DSPPresetsManager')
    this.cloudSyncManager = new CloudSyncManager(this)
    made('CloudSyncManager')
    this.streamingQualityManager = new StreamingQualityManager(
      this.connectivity,
      preferences.streamingQualityPreferences,
    )
    made('StremingQualityManager')
    preferences.browseSettings.preventDisablingUiLanguageAsLocalizationLanguage()
    report('      preventDisablingUiLanguageAsLocalizationLanguage finished')
    preferences.browseSettings.startWithUiLanguage()
    this.bugReportingManager = new BugReportingManager(this)
    made('BugReportingManager')
    this.eventHandlersManager = new EventHandlersManager(this)
    made('EventHandlersManager')
    this.messagingManager = new MessagingManager(this)
    made('MessagingManager')
    this.metadataLocalizationChangeManager = new LocalizationLanguageChangeManager(this)
    made('LocalizationLanguageChangeManager')
    this.#later('starting the messages', this.#services.started, () => this.messagingManager.init())
    report('      messagingManager inited')
    // These two need no step of their own any more, but start-ups are compared by them.
    report('      taskRunner started')
    report('      downloadManager resumeDownloads finished')

    this.#pages = new PageCacheRebuild(this)
    this.#events = new CoreEvents(this, this.#pages)
    report('      _initEventHandlers finished')
    report('    Core constructor finished')
    this.#later('listing downloads', delay(browseDownloadsAfter), () =>
      this.downloadManager.populateDownloadDataCache(),
    )
    this.#later('renewing the pages of downloaded albums', this.#profileSelected(), () =>
      this.downloadManager.refreshDownloadedAlbumsCache(),
    )
  }

  // — What others ask of it —

  get api(): TarnMobileService {
    return this.#services.api
  }

  get objects(): CoreObjectsManager {
    return this.#services.objects
  }

  get objectCache(): CoreObjectCache {
    return this.#services.objectCache
  }

  get mutationsManager(): MutationsManager {
    return this.#services.mutationsManager
  }

  get taskRunner(): TaskRunner {
    return this.#services.taskRunner
  }

  /** The pages that are kept on the phone. */
  get pageCache(): PageCache {
    return this.cache.pageCache
  }

  /** None while nobody asks for reviews. */
  get reviewReadiness(): PlaybackCore['reviewReadiness'] {
    return registeredReviewReadiness()
  }

  /** Resolves when the workers are there. */
  get servicesStarted(): Promise<unknown> {
    return this.#services.started
  }

  /** The selected one. */
  get profile(): Profile | undefined {
    return this.profileManager.selectedProfile
  }

  /** What the phone is as a zone, for reports on playing. */
  get zoneFacts(): ZoneFacts {
    return zoneFactsOf(this)
  }

  // — Its beginning —

  /**
   * To be called once. Resolves when the managers have their state; the synchronisation that it begins may take long, and
   * waits for the server.
   */
  async init({ coreSync = true } = {}): Promise<void> {
    unawaited(this.cloudSync(), 'synchronising the presets')
    this.#later('preparing what needs the library', coreSync ? this.sync() : Promise.resolve(), () =>
      this.#onSynchronised(),
    )
    await Promise.all(this.#loading)
  }

  #onSynchronised(): void {
    unawaited(this.#migrateObjectStates(), 'bringing stored objects up to date')
    this.profileManager.loadProfiles()
    this.#initDSPPresetsManager()
    unawaited(this.rebuildPageCache(), 'caching pages')
    unawaited(this.playlistManager.playlistFolderChildrenCache.warmCache(), 'listing playlist folders')
  }

  /** Until it succeeds, every start tries it. */
  async #migrateObjectStates(): Promise<void> {
    const { corePreferences } = di.get(PreferencesManager)
    if (!corePreferences.needsCoreObjectStateMigration) return
    const key = 'coreObjectStateMigrations'
    const task = this.taskRunner.enqueueTask(
      new TaskSpec({
        taskFunction: migrateCoreObjectStates,
        key,
        name: key,
        args: undefined,
        onErrorPolicy: new TaskOnErrorRetry(3, 60_000),
      }),
    )
    if ((await task.result) instanceof TaskSuccess) corePreferences.needsCoreObjectStateMigration = false
  }

  /** Now, or as soon as a profile is selected. */
  readonly #initDSPPresetsManager = (): void => {
    this.profileManager.removeListener(this.#initDSPPresetsManager)
    if (!this.profile) return this.profileManager.addListener(this.#initDSPPresetsManager)
    this.#logger.info('Initializing DSP/Eq Presets Managers')
    this.dspPresetsManager ??= new DSPPresetsManager(this)
    this.equalizerPresetsManager ??= new EqualizerPresetsManager(this)
    queueMicrotask(() => {
      this.transport
        .lateInit()
        .catch(error => this.#logger.severe('transport late init failed', error, stackOf(error)))
    })
  }

  async #profileSelected(): Promise<void> {
    const { profilePreferences } = di.get(PreferencesManager)
    while (profilePreferences.selectedProfileId === undefined && !this.isShuttingDown) {
      await delay(askForProfileEvery)
    }
  }

  /** The same user may have had downloads from this server before. */
  onFirstProfile(profileId: string): void {
    const { server, account } = this.connectivity
    if (!server || !account) return
    const { coreId } = server
    const { userId } = account
    const { downloadManager } = this
    unawaited(
      downloadManager
        .cleanupDownloadsIfDifferentServerOrUser(coreId, userId)
        .then(() => downloadManager.restoreDownloadsIfAvailable(profileId, coreId, userId)),
      'restoring downloads',
    )
  }

  /** Work of a `Core` that is put off is not done any more once it has begun to end. */
  #later(what: string, when: Promise<unknown>, action: () => unknown): void {
    unawaited(
      when.then(() => (this.isShuttingDown ? undefined : action())),
      what,
    )
  }

  // — Synchronisation —

  /**
   * Asks for a synchronisation of the library. Resolves with the result of the run that serves the wish, which may be long
   * after: offline it waits for the server. Gives none when the `Core` is ending.
   */
  sync({ cause = 'other' }: { cause?: SyncCause } = {}): Promise<TaskResult | undefined> {
    this.mutationsManager.storeEdits()
    return this.#syncs.sync(cause)
  }

  /** Holds synchronisations up for two seconds, so that something that matters more loads first. */
  preventSync(): void {
    this.#syncs.hold()
  }

  get isSyncInProgress(): boolean {
    return this.#syncs.isInProgress
  }

  get initialSyncCompleted(): boolean {
    return this.#syncs.initialSyncCompleted
  }

  get initialSyncFailed(): boolean {
    return this.#syncs.initialSyncFailed
  }

  get syncFailureReason(): SyncFailureReason | undefined {
    return this.#syncs.syncFailureReason
  }

  get lastSuccessfulSync(): Date | undefined {
    return this.#syncs.lastSuccessfulSync
  }

  /** Milliseconds. */
  get lastSyncDuration(): number | undefined {
    return this.#syncs.lastSyncDuration
  }

  /** Synchronises the sound-processing presets with the maker's cloud. */
  async cloudSync(): Promise<TaskResult | undefined> {
    await this.servicesStarted
    return this.isShuttingDown ? undefined : this.cloudSyncManager.sync()
  }

  /** Renews the kept pages if something has changed them. */
  rebuildPageCache(): Promise<void> {
    return this.#pages.run()
  }

  // — Its end —

  /** Once this is true, nothing new begins. */
  get isShuttingDown(): boolean {
    return this.#isShuttingDown
  }

  /**
   * Leaves the server, and ends this `Core` for ever. When a step fails, it rejects after all others: whatever comes next
   * must come all the same.
   */
  unpair(): Promise<void> {
    this.#unpairing ??= unpairCore(this, {
      stopStartingNewWork: () => this.#stopStartingNewWork(),
      endServices: () => this.#services.end(),
    })
    return this.#unpairing
  }

  /** For one whose constructor has failed: ends what it had begun. */
  async abandon(): Promise<void> {
    this.#isShuttingDown = true
    this.connectivity.end()
    this.transport?.destroy()
    this.backgroundTaskManager?.dispose()
    await this.downloadManager?.destroy()
    await this.disposer.disposeAll()
    await this.#services?.end()
  }

  #stopStartingNewWork(): void {
    this.#isShuttingDown = true
    this.connectivity.end()
    this.#logger.info('  removing core event listeners')
    this.#events.removeListeners()
    this.#syncs.stop()
    this.profileManager.removeListener(this.#initDSPPresetsManager)
    this.#logger.info('  disposing event handlers')
    this.eventHandlersManager.dispose()
    this.#logger.info('  stopping transport')
    this.transport.destroy()
    this.dspPresetsManager?.dispose()
    this.speechAssistantHandler.destroy()
  }
}
