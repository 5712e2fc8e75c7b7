import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { clock, delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { NullableObjValueWrapper } from '#common/throttling.ts'
import { directories } from '#platform/files/files.ts'
import { StoreAlreadyOpenError, StoreSchemaError } from '#platform/object_store/errors.ts'
import { Store } from '#platform/object_store/store.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { Core } from '#src/core/core.ts'
import { openStore } from '#src/database/open_store.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { MediaStorage } from '#src/downloads/media_storage.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { StoreOpenFailureEvent } from '#src/events/events.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { TarnMobileService } from '#src/server_api/tarn_mobile_service.ts'
import { AppStartupProfiler } from './app_startup_profiler.ts'
import type { ConnectivityAppStart } from './connectivity/connectivity_app_start.ts'
import { LumoFeatureFlags } from './feature_flags.ts'
import { di } from './service_locator.ts'

/** There is no server to make a `Core` for. */
export class MissingConnectionCoreException extends Error {
  override name = 'MissingConnectionCoreException'
}

const indexKey = 'StorePreferences_storeIndex'
const openLimit = 10_000
const openPause = 1000
/** Gives the workers time to let go of the store. */
const closePause = 500

const logger = Logger.named('CoreAndConnectionManager')
const report = (step: string) => AppStartupProfiler.instance.reportEvent(step)

/** Makes the `Core` of the bound server and ends it. Every `Core` begins with an empty store in a directory of its own. */
export class CoreAndConnectionManager {
  readonly activeCore = new NullableObjValueWrapper<Core>()
  readonly #appStart: ConnectivityAppStart
  #store: Store | undefined
  #lastStep: Promise<unknown> = Promise.resolve()

  constructor(appStart: ConnectivityAppStart) {
    this.#appStart = appStart
  }

  /** Fails with a `MissingConnectionCoreException` when no server is chosen. */
  initializeCore(): Promise<Core> {
    return this.#inTurn(async () => {
      if (this.activeCore.value) await this.#endCore()
      if (!this.#appStart.hasServer) throw new MissingConnectionCoreException()
      report('  _createCore called')
      const core = await this.#createCore()
      unawaited(CoreAndConnectionManager.cleanupOlderStores(), 'removing older stores')
      report('  _createCore completed')
      this.activeCore.value = core
      return core
    })
  }

  readonly getActiveCore = (): Core | undefined => this.activeCore.value

  /** Also leaves the server. The next `Core` gets another directory, since this one may still be in use for a moment. */
  disposeCore(): Promise<void> {
    return this.#inTurn(async () => {
      logger.info('disposeCore')
      bus.emit(new Event('CoreEvent.coreDestroyed'))
      try {
        await this.#endCore()
      } finally {
        const preferences = di.get(Preferences)
        await preferences.setInt(indexKey, (preferences.getInt(indexKey) ?? 0) + 1)
      }
    })
  }

  static getStoreDirectory(): string {
    return storeDirectoryOf(di.get(Preferences).getInt(indexKey) ?? 0)
  }

  /** Opens the store, or attaches to it when a thread has it open. Tries for ten seconds. */
  static async createStore(directory: string): Promise<Store> {
    const end = clock.elapsed() + openLimit
    while (clock.elapsed() <= end) {
      const store = await tryToOpen(directory)
      if (store) return store
      await delay(openPause)
    }
    throw new Error('Unable to open store')
  }

  static async cleanupOlderStores(): Promise<void> {
    const current = di.get(Preferences).getInt(indexKey) ?? 0
    for (let index = 0; index < current; index++) await deleteDirectory(storeDirectoryOf(index))
  }

  /** A `Core` that is still being made when it is to end is finished first: one that came later would live on unseen. */
  #inTurn<T>(step: () => Promise<T>): Promise<T> {
    const result = this.#lastStep.then(step)
    this.#lastStep = result.catch(() => {})
    return result
  }

  async #createCore(): Promise<Core> {
    const directory = CoreAndConnectionManager.getStoreDirectory()
    logger.info(`Creating core at: ${directory}`)
    const store = await CoreAndConnectionManager.createStore(directory)
    this.#store = store
    report('    Store opened')
    const { path } = await MediaStorage.open()
    return new Core({
      createApi: core => new TarnMobileService(core),
      flags: LumoFeatureFlags.over(this.#appStart.port),
      imageDirectory: join(directories.documents, 'img'),
      mediaDirectory: path,
      connectivityAppStart: this.#appStart,
      store,
    })
  }

  /** What fails holds up nothing else: the data of this server must not be there for the next. */
  async #endCore(): Promise<void> {
    try {
      await this.activeCore.value?.unpair()
    } finally {
      if (this.activeCore.value) this.activeCore.value = undefined
      await this.#closeStore()
    }
  }

  async #closeStore(): Promise<void> {
    const store = this.#store
    this.#store = undefined
    if (store && !store.isClosed) {
      await store.awaitQueueCompletion()
      store.close()
      await delay(closePause)
    }
    const directory = CoreAndConnectionManager.getStoreDirectory()
    await deleteDirectory(directory)
    if (Store.isOpen(directory)) logger.severe('   store still open after reset')
  }
}

const storeDirectoryOf = (index: number) =>
  join(directories.documents, index < 1 ? 'objectstore/' : `objectstore_${index}/`)

async function deleteDirectory(directory: string): Promise<void> {
  if (!existsSync(directory)) return
  logger.info(`  deleting store directory contents: ${directory}`)
  await rm(directory, { recursive: true, force: true })
}

async function tryToOpen(directory: string): Promise<Store | undefined> {
  try {
    return await openStore(directory)
  } catch (error) {
    logger.warning('error opening store', error, stackOf(error))
    if (error instanceof StoreSchemaError) {
      bus.emit(new StoreOpenFailureEvent())
      throw new Error(`Unable to open store - ${error} (handled)`)
    }
    return error instanceof StoreAlreadyOpenError ? tryToAttach(directory) : undefined
  }
}

function tryToAttach(directory: string): Store | undefined {
  logger.info('Attempting to attach to store after failure to open (store is already open).')
  try {
    return Store.attach(directory, getStoreModel())
  } catch (error) {
    logger.warning('Store attach failed', error, stackOf(error))
    return undefined
  }
}
