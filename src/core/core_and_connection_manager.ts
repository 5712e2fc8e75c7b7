import { NullableObjValueWrapper } from '#common/change_notifier.ts'
import { delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { oneByOne } from '#common/one_by_one.ts'
import { Store } from '#platform/object_store/store.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import { type ConnectivityAppStart, choicesStored } from '#src/connectivity/launch/connectivity_app_start.ts'
import { Core } from '#src/core/core.ts'
import { MediaStorage } from '#src/downloads/storage/media_storage.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Logger } from '#src/logging/logger.ts'
import { TarnMobileService } from '#src/server_api/tarn_mobile_service.ts'
import {
  cleanupOlderStores,
  createStore,
  deleteStore,
  getStoreDirectory,
  isUnreadable,
  replaceUnreadableStore,
  takeNextStoreDirectory,
  takeStoreDirectoryOf,
} from './core_stores.ts'

/** There is no server to make a `Core` for. */
export class MissingConnectionCoreException extends Error {
  override name = 'MissingConnectionCoreException'
}

/** Gives the workers time to let go of the store. */
const closePause = 500

const logger = Logger.named('CoreAndConnectionManager')
const report = (step: string) => AppStartupProfiler.instance.reportEvent(step)

/** Makes the `Core` of the bound server and ends it. Every `Core` begins with an empty store in a directory of its own. */
export class CoreAndConnectionManager {
  readonly activeCore = new NullableObjValueWrapper<Core>()
  readonly #appStart: ConnectivityAppStart
  #store: Store | undefined
  /** A `Core` that is still being made when it is to end is finished first: one that came later would live on unseen. */
  readonly #inTurn = oneByOne()

  constructor(appStart: ConnectivityAppStart) {
    this.#appStart = appStart
  }

  /**
   * Fails with a `MissingConnectionCoreException` when no server is chosen. After any other failure the library is still
   * there for another try with this server: it may have edits that nobody else knows.
   */
  initializeCore(): Promise<Core> {
    return this.#inTurn(async () => {
      if (this.activeCore.value) await this.#leave()
      // For a server that has just been chosen, the profile of an earlier binding is still being forgotten.
      await choicesStored(this.#appStart)
      const { server } = this.#appStart.port
      if (!server) throw new MissingConnectionCoreException()
      report('  _createCore called')
      const create = async () => {
        const directory = await takeStoreDirectoryOf(server.coreId)
        // The first two were there before; whoever compares starts looks for them all the same.
        report('    SharedPreferences instance loaded')
        report('    Get application documents directory')
        report('    Get store directory')
        return this.#createCore(directory)
      }
      const core = await create().catch(async error => {
        if (!isUnreadable(error)) throw error
        await replaceUnreadableStore()
        return create()
      })
      unawaited(cleanupOlderStores(), 'removing older stores')
      report('  _createCore completed')
      this.activeCore.value = core
      return core
    })
  }

  /**
   * Also leaves the server. The library may stay on the phone, for another try with the same server; one that is damaged
   * would only fail again.
   */
  disposeCore({ keepsLibrary = false } = {}): Promise<void> {
    return this.#inTurn(() => {
      logger.info(`disposeCore on core ${this.#store?.directory}`)
      bus.emit(new Event('CoreEvent.coreDestroyed'))
      return keepsLibrary && this.#store?.isWhole() !== false ? this.#endCore() : this.#leave()
    })
  }

  async #createCore(directory: string): Promise<Core> {
    logger.info(`Creating core at: ${directory}`)
    const store = await createStore(directory)
    this.#store = store
    report('    Store opened')
    let begun: Core | undefined
    try {
      const { path } = await MediaStorage.open()
      logger.info('Using real TarnMobileService')
      return new Core({
        createApi(core) {
          begun = core
          return new TarnMobileService(core)
        },
        flags: LumoFeatureFlags.over(this.#appStart.port),
        mediaDirectory: path,
        connectivityAppStart: this.#appStart,
        store,
      })
    } catch (error) {
      await begun?.abandon()
      await this.#closeStore()
      throw error
    }
  }

  /**
   * The next `Core` gets another directory, and that is settled first: however the application ends meanwhile, no other
   * server gets this one's data and edits. Only the downloads are noted down before, for when the same user comes back.
   * What fails holds up nothing else.
   */
  async #leave(): Promise<void> {
    const directory = getStoreDirectory()
    try {
      await this.activeCore.value?.downloadManager.persistDownloadsForAppReset()
    } catch (error) {
      logger.warning('the downloads are noted down later', error)
    }
    try {
      await takeNextStoreDirectory()
    } finally {
      try {
        await this.#endCore()
      } finally {
        if (Store.isOpen(directory)) logger.severe('   store still open after reset')
        await deleteStore(directory)
      }
    }
  }

  async #endCore(): Promise<void> {
    const core = this.activeCore.value
    try {
      if (core) logger.info('Core dispose specific core')
      await core?.unpair()
    } finally {
      if (core) this.activeCore.value = undefined
      await this.#closeStore()
    }
  }

  async #closeStore(): Promise<void> {
    const store = this.#store
    this.#store = undefined
    if (!store || store.isClosed) return
    await store.awaitQueueCompletion()
    store.close()
    await delay(closePause)
  }
}
