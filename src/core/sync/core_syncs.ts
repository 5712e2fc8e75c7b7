import { filter, merge, type Subscription } from 'rxjs'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { Profile } from '#src/database/profile.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import { Logger } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { TaskFailure, type TaskResult, TaskSuccess } from '#src/tasks/task_result.ts'
import type { SyncCause, SyncFailureReason } from './sync_cause.ts'
import { SyncJournal } from './sync_journal.ts'
import type { SyncManager } from './sync_manager.ts'
import { SyncScheduler } from './sync_scheduler.ts'

/** Of the first synchronisation that has all that this application needs. */
const completeVersion = 3

interface SyncingCore {
  readonly store: Store
  readonly connectivity: Pick<MainConnectivityPort, 'serverAnswerChanges' | 'networkChanges'>
  readonly syncManager: Pick<SyncManager, 'sync'>
  readonly isShuttingDown: boolean
  /** Resolves when the workers are there. */
  readonly servicesStarted: Promise<unknown>
  notifyListeners(): void
  /** Somebody has chosen a profile for the first time on this server. */
  onFirstProfile(profileId: string): unknown
}

/** Runs the synchronisations of a `Core`, and remembers how they went. */
export class CoreSyncs {
  readonly #logger = Logger.named('Core')
  readonly #core: SyncingCore
  readonly #journal = new SyncJournal()
  readonly #scheduler: SyncScheduler
  readonly #preferences = di.get(PreferencesManager).corePreferences
  readonly #connections: Subscription
  #hasFailed = false
  /** The server answers again, or there is another network, since the last run began. */
  #isConnectedAnew = false
  /** The last run came to nothing, and none before it has brought the whole library. */
  initialSyncFailed = false
  syncFailureReason: SyncFailureReason | undefined
  lastSuccessfulSync: Date | undefined
  /** Milliseconds that it took. */
  lastSyncDuration: number | undefined

  constructor(core: SyncingCore) {
    this.#core = core
    this.#scheduler = new SyncScheduler(this.#journal, {
      isShuttingDown: () => core.isShuttingDown,
      run: causes => this.#run(causes),
      ended: () => {
        if (!core.isShuttingDown) core.notifyListeners()
      },
    })
    const { serverAnswerChanges, networkChanges } = core.connectivity
    this.#connections = merge(serverAnswerChanges.pipe(filter(Boolean)), networkChanges).subscribe(() => {
      this.#isConnectedAnew = true
      this.#sendWaitingEdits()
    })
    // What the preferences tell may be of a library that has gone.
    if (core.store.box(Profile).isEmpty) this.#preferences.initialSyncVersion = 0
    // The application may have ended while the user was asked who it is.
    const { selectedProfileId } = di.get(PreferencesManager).profilePreferences
    if (this.initialSyncCompleted && selectedProfileId === undefined) this.#awaitFirstProfile()
  }

  get isInProgress(): boolean {
    return this.#scheduler.isRunning
  }

  get initialSyncCompleted(): boolean {
    return this.#preferences.initialSyncVersion === completeVersion
  }

  sync(cause: SyncCause): Promise<TaskResult | undefined> {
    return this.#scheduler.sync(new Set([cause]))
  }

  hold(): void {
    this.#scheduler.hold()
  }

  /** For the end of the `Core`. */
  stop(): void {
    this.#connections.unsubscribe()
    bus.removeEventHandler('sync.failureReason', this.#onFailure)
    bus.removeEventHandler('core.profile.changed', this.#onFirstProfile)
  }

  async #run(causes: ReadonlySet<SyncCause>): Promise<TaskResult | undefined> {
    const core = this.#core
    const run = this.#journal.start(causes)
    this.#hasFailed = false
    this.#isConnectedAnew = false
    let result: TaskSuccess | TaskFailure
    let start: number
    try {
      this.initialSyncFailed = false
      core.notifyListeners()
      const isInitialSync = !this.initialSyncCompleted
      if (isInitialSync) {
        bus.removeEventHandler('sync.failureReason', this.#onFailure)
        bus.addEventHandler('sync.failureReason', this.#onFailure)
      }
      await core.servicesStarted
      if (core.isShuttingDown) {
        this.#journal.cancel(run)
        return undefined
      }
      start = clock.elapsed()
      this.#logger.info('syncing')
      result = await core.syncManager.sync({ isInitialSync })
    } catch (error) {
      this.#journal.endWithError(run, error)
      throw error
    }
    this.#journal.end(run, result)
    if (!core.isShuttingDown) this.#take(result, clock.elapsed() - start)
    return result
  }

  /**
   * Without a connection, a run waits for one. But the server may go, or the network change, before the phone knows of it:
   * then the run fails, and its edits go as soon as there is a connection again.
   */
  #sendWaitingEdits(): void {
    if (!this.#hasFailed || !this.#isConnectedAnew) return
    if (this.#core.store.box(PendingMutation).isEmpty) return
    unawaited(this.sync('edit'), 'synchronising edits over a new connection')
  }

  #take(result: TaskSuccess | TaskFailure, duration: number): void {
    if (result instanceof TaskSuccess) {
      if (!this.initialSyncCompleted) {
        this.#preferences.initialSyncVersion = completeVersion
        this.#welcomeFirstProfile()
      }
      this.lastSuccessfulSync = new Date(clock.now())
      this.lastSyncDuration = duration
    } else if (!this.initialSyncCompleted) {
      this.initialSyncFailed = true
    }
    this.#hasFailed = result instanceof TaskFailure
    this.#sendWaitingEdits()
    const status = result instanceof TaskFailure ? `failed (${result.error})` : 'succeeded'
    const reason = this.syncFailureReason
      ? `syncFailureReason SyncFailureReason.${this.syncFailureReason}`
      : ''
    this.#logger.info(
      `sync status=${status}, initialSyncCompleted=${this.initialSyncCompleted}, initialSyncFailed=${this.initialSyncFailed} ${reason}`,
    )
  }

  readonly #onFailure = ({ payload }: Event<SyncFailureReason>): void => {
    this.syncFailureReason = payload
    bus.removeEventHandler('sync.failureReason', this.#onFailure)
  }

  /** After an end in the middle of leaving the server, the one that was chosen before still holds, and isn't chosen anew. */
  #welcomeFirstProfile(): void {
    const { selectedProfileId: profileId } = di.get(PreferencesManager).profilePreferences
    if (profileId !== undefined && this.#core.store.box(Profile).query({ profileId }).findFirst())
      this.#core.onFirstProfile(profileId)
    else this.#awaitFirstProfile()
  }

  #awaitFirstProfile(): void {
    bus.addEventHandler('core.profile.changed', this.#onFirstProfile)
  }

  readonly #onFirstProfile = ({ payload }: Event<string>): void => {
    bus.removeEventHandler('core.profile.changed', this.#onFirstProfile)
    this.#core.onFirstProfile(payload)
  }
}
