import { setImmediate as nextTurn } from 'node:timers/promises'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import type { SyncManager } from '#src/core/sync/sync_manager.ts'
import { bus } from '#src/events/event_bus.ts'
import type { CoreObjectCache } from '#src/library/objects/core_object_cache.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import { Logger } from '#src/logging/logger.ts'
import type { MetadataUpdateState } from '#src/preferences/general_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { TaskOnErrorRetry } from '#src/tasks/task_on_error_policy.ts'
import { TaskFailure } from '#src/tasks/task_result.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import { TaskSpec } from '#src/tasks/task_spec.ts'
import { markMetadataObjectsForUpdate } from './mark_metadata_for_update.ts'

interface DescribedCore {
  readonly connectivity: Pick<MainConnectivityPort, 'isOnline' | 'screenChanges'>
  readonly disposer: Pick<CoreDisposer, 'subscription'>
  readonly objectCache: Pick<CoreObjectCache, 'outdate'>
  readonly taskRunner: Pick<TaskRunner, 'enqueueTask'>
  readonly syncManager: Pick<SyncManager, 'fetchMetadata'>
  readonly isShuttingDown: boolean
  rebuildPageCache(): Promise<void>
}

const settingsChanged = 'preferences.localization_language_preferences_changed'
const settingsPageLeft = 'preferences.localization_language_preferences_page_left'

/**
 * Has the library described anew when the user has chosen other languages for it. How far that is, is stored: what was
 * interrupted is done when the next `Core` starts, and whatever has to wait for a connection as soon as there is one.
 */
export class LocalizationLanguageChangeManager {
  readonly #logger = Logger.named('MetadataLocalizationChangeManager')
  readonly #core: DescribedCore
  readonly #preferences = di.get(PreferencesManager)
  /** How often the languages were changed. */
  #changes = 0
  #waitsForConnection = false
  /** One after the other. */
  #updates = Promise.resolve()

  constructor(core: DescribedCore) {
    this.#core = core
    bus.addEventHandler(settingsChanged, this.#onSettingsChanged)
    bus.addEventHandler(settingsPageLeft, this.#onPageLeft)
    core.disposer.subscription(
      core.connectivity.screenChanges.subscribe(() => {
        if (this.#waitsForConnection) this.#goOn()
      }),
    )
    this.#goOn()
  }

  dispose(): void {
    bus.removeEventHandler(settingsChanged, this.#onSettingsChanged)
    bus.removeEventHandler(settingsPageLeft, this.#onPageLeft)
  }

  get metadataUpdateState(): MetadataUpdateState {
    return this.#preferences.localizationLanguageChangeData.metadataUpdateState
  }
  set metadataUpdateState(state: MetadataUpdateState) {
    this.#preferences.localizationLanguageChangeData.metadataUpdateState = state
  }

  readonly #onSettingsChanged = (): void => {
    this.#logger.info('metadata localization language settings touched')
    this.#changes++
    // There may be more to come, until the page is left.
    this.#waitsForConnection = false
    this.metadataUpdateState = 'settingsTouched'
  }

  readonly #onPageLeft = (): void => {
    if (this.metadataUpdateState !== 'settingsTouched') return
    this.#logger.info('metadata localization language settings page left')
    if (this.#core.connectivity.isOnline) this.metadataUpdateState = 'readyForUpdate'
    this.#goOn()
  }

  /** With what is left to do, now or once there is a connection. */
  #goOn(): void {
    this.#waitsForConnection = !this.#core.connectivity.isOnline
    if (this.#waitsForConnection) return
    const state = this.metadataUpdateState
    if (state === 'settingsTouched' || state === 'readyForUpdate') this.#start(() => this.#update())
    if (state === 'cacheCleared') this.#start(() => this.#rebuildPageCache(this.#changes))
  }

  #start(work: () => Promise<void>): void {
    // The `Core` may still be making its parts.
    this.#updates = this.#updates
      .then(() => nextTurn())
      .then(() => (this.#core.isShuttingDown ? undefined : work()))
    unawaited(this.#updates, 'describing the library in other languages')
  }

  async #update(): Promise<void> {
    const changes = this.#changes
    this.#logger.info('metadata localization language changed - starting metadata update')
    this.#logger.info('metadata localization language changed - clearing core object cache')
    this.#core.objectCache.outdate()
    const key = 'markMetadataObjectsForUpdate'
    const task = this.#core.taskRunner.enqueueTask(
      new TaskSpec({
        taskFunction: markMetadataObjectsForUpdate,
        key,
        name: key,
        args: undefined,
        onErrorPolicy: new TaskOnErrorRetry(5, 10_000),
      }),
      { insertAtFront: true },
    )
    this.#logger.info('metadata localization language changed - marking db objects for update')
    // The next `Core` tries again.
    if ((await task.result) instanceof TaskFailure) return
    this.#advance('cacheCleared', changes)
    this.#logger.info('metadata localization language changed - triggered fetch metadata')
    unawaited(this.#core.syncManager.fetchMetadata(), 'fetching metadata in other languages')
    await this.#rebuildPageCache(changes)
  }

  async #rebuildPageCache(changes: number): Promise<void> {
    this.#logger.info('metadata localization language changed - rebuilding page cache')
    // Whoever keeps pages renews them at any change of these settings, even while they are being renewed.
    this.#preferences.browseSettings.notifyListeners()
    await this.#core.rebuildPageCache()
    if (this.#core.isShuttingDown) return
    this.#logger.info('metadata localization language changed - done')
    this.#advance('none', changes)
  }

  /** Unless the languages were changed once more: that change has yet to be seen to. */
  #advance(state: MetadataUpdateState, changes: number): void {
    if (changes === this.#changes) this.metadataUpdateState = state
  }
}
