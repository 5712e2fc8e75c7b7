/*
 * Carries out one background task beside the running application: it joins the application's
 * connectivity, starts the services it needs, runs the downloads and takes its parts down again.
 * Control goes from runJoined to run(), which races #work against the application's request to
 * end. #start opens the parts in the order of their dependence, and #atEnd notes how they are
 * closed. #end goes through these notes backwards after a bounded wait for the start and the
 * latest synchronisation. Both ways out share #stopping, so the taking down happens once.
 */
import { delay, withTimeout } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { setHttpOverrides } from '#platform/http/http_client.ts'
import { Store } from '#platform/object_store/store.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { type Port, ReceivePort } from '#platform/threads/port.ts'
import { portNames } from '#platform/threads/port_names.ts'
import { registerSharedServices, startRemoteValues } from '#src/app/start/start_services.ts'
import { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import { DirectConnection } from '#src/connectivity/direct_connection.ts'
import { TarnMobileHttpOverrides } from '#src/connectivity/http/http_clients.ts'
import { storedServer } from '#src/connectivity/launch/stored_values.ts'
import { HttpBitsService } from '#src/connectivity/services/http_bits_service.ts'
import {
  appConnectivityIsolate,
  nativeHttpStackOf,
} from '#src/connectivity/workers/app_connectivity_isolate.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'
import { mainIsolatePort, terminateTask } from '#src/core/background_task_manager.ts'
import { createStore, getStoreDirectory } from '#src/core/core_stores.ts'
import { backgroundHandlers } from '#src/core/sync/sync_handlers.ts'
import { SyncManager } from '#src/core/sync/sync_manager.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { DownloadManager } from '#src/downloads/download_manager.ts'
import { MediaStorage } from '#src/downloads/storage/media_storage.ts'
import { bus } from '#src/events/event_bus.ts'
import { LocaleManager } from '#src/l10n/locale_manager.ts'
import { CoreDisposer } from '#src/logging/core_disposer.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { Logging } from '#src/logging/logging.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { TaskRunner } from '#src/tasks/task_runner.ts'
import { TaskRunnerConnectivity } from '#src/tasks/task_runner_connectivity.ts'
import { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import { endWorkerRun, runWorkerDownloads } from './worker_downloads.ts'

const logger = Logger.named('background download')

/** Does the task's work with a connection of its own, of which the main thread knows. */
export async function runJoined(taskName: string, bridge: Port): Promise<boolean> {
  Logging.initInWorker()
  const connectivity = await appConnectivityIsolate()
  try {
    const reader = await connectivity.join(bridge)
    logger.info(`Running ${taskName} on the background`)
    const application = portNames.lookUp(mainIsolatePort)
    if (!reader || !application) {
      logger.info(`the task ${taskName} got no context of the bridge, so it ends`)
      return true
    }
    await connectivity.runTask(() => new BackgroundRun(application, reader).run())
    return true
  } finally {
    logger.info('!!!3 background downloader quit')
    connectivity.close()
  }
}

/** The application waits five seconds for the end of a task. */
const longestDelay = 3000
/** What else the run had begun may come to its end meanwhile. */
const pauseAfterFailure = 5000

/** One task in the background. The application can end it at any time. */
class BackgroundRun {
  readonly #application: Port
  readonly #reader: IsolateConnectivityReader
  readonly #inbox = new ReceivePort()
  /** As the application knows the run. */
  #id = -1
  /** What is to end with the run, the last first. */
  readonly #endings: (() => unknown)[] = []
  /**
   * Covers the start alone, not the downloads that follow it, because #end waits for it.
   */
  #starting: Promise<unknown> = Promise.resolve()
  /** The last one that was asked for. */
  #synchronising: Promise<unknown> = Promise.resolve()
  /**
   * Set as soon as the run begins to end. It serves both as a flag and as the promise that further
   * callers of #stop share.
   */
  #stopping: Promise<void> | undefined

  constructor(application: Port, reader: IsolateConnectivityReader) {
    this.#application = application
    this.#reader = reader
  }

  async run(): Promise<void> {
    const ended = Promise.withResolvers<void>()
    // Listening begins before the port is sent, so no answer can come too early. A number is the
    // application's name for this run. The request to end settles `ended` after the endings are
    // through, not when the message arrives.
    this.#inbox.listen(message => {
      if (message === terminateTask) this.#stop().finally(ended.resolve)
      else if (typeof message === 'number') this.#id = message
    })
    this.#application.send(this.#inbox.port)
    try {
      // The scheduler ends the thread then, whatever it still does.
      await Promise.race([this.#work(), ended.promise])
    } catch (error) {
      // What the application ends may fail in any way.
      if (this.#stopping) return
      // The pause is cut short if the application asks for the end meanwhile. The error is then
      // logged and passed on, and the parts are still closed below.
      await Promise.race([delay(pauseAfterFailure), ended.promise])
      logger.severe('Error running background task', error, stackOf(error))
      throw error
    } finally {
      // Reached after success, failure and a request to end alike, so the application is told of
      // the stop in each case. If the stop is already under way, this waits for that one.
      await this.#stop()
    }
  }

  async #work(): Promise<void> {
    // #start runs up to its first await before the promise is stored. Without a download to do it
    // gives undefined, and the run is over at once.
    const starting = this.#start()
    this.#starting = starting
    const download = await starting
    await download?.()
  }

  /** Gives what there is to do, if anything. */
  async #start(): Promise<(() => Promise<void>) | undefined> {
    logger.info('Starting the app parts of the worker')
    setHttpOverrides(TarnMobileHttpOverrides)
    const preferences = new Preferences()
    di.registerSingleton(Preferences, preferences)
    await registerSharedServices(preferences)
    LocaleManager.initializeLocale()
    // First on the list and therefore the last to end: the task runner made later uses this same
    // IsolatePubSub.
    this.#atEnd(() => di.get(IsolatePubSub).terminate())
    await this.#startRemoteValues(preferences)
    const { serverId } = this.#reader
    if (serverId !== undefined) {
      Logging.setRemoteTag('core_id', serverId)
      Logging.updateAttribute('core_id', serverId)
    }
    // Checked before the store and the task runner are opened, so a run that can do nothing stays
    // cheap.
    const obstacle = this.#obstacle
    if (obstacle) {
      logger.info(`${obstacle}, aborting background execution`)
      return undefined
    }
    const store = await this.#openStore()
    const downloads = await this.#startDownloads(store, preferences)
    return () => runWorkerDownloads(downloads, store, this.#reader, di.get(PreferencesManager))
  }

  /** Nothing more is begun once the run is ending. */
  #atEnd(end: () => unknown): void {
    // Noted before the throw: a part opened while the run is ending is then on the list when #end,
    // having waited for the start, goes through it. The throw breaks off the rest of the start.
    this.#endings.push(end)
    if (this.#stopping) throw new Error('The application has ended the task')
  }

  async #startRemoteValues(preferences: Preferences): Promise<void> {
    const address = this.#reader.cloudEndpoints?.bitsService ?? ''
    // The state is given as a function, so isOnline is read when it is asked for and not fixed at
    // this moment.
    const connection = new DirectConnection(address, nativeHttpStackOf(preferences), () => ({
      session: undefined,
      isForcedOffline: !this.#reader.isOnline,
    }))
    this.#atEnd(() => connection.close())
    await startRemoteValues(new HttpBitsService(connection))
  }

  get #obstacle(): string | undefined {
    // The first obstacle found is the one that is logged; a profile matters only once account and
    // server are there.
    if (!this.#reader.account) return 'No account configured'
    if (this.#reader.serverId === undefined) return 'No tarn core configured'
    const { selectedProfileId } = di.get(PreferencesManager).profilePreferences
    return selectedProfileId === undefined ? 'Profile not selected' : undefined
  }

  async #openStore(): Promise<Store> {
    logger.info('Instantiating store object')
    const directory = getStoreDirectory()
    const store = Store.isOpen(directory)
      ? Store.attach(directory, getStoreModel())
      : await createStore(directory)
    // Noted before the parts that use the store, so it is closed after them.
    this.#atEnd(() => endWorkerRun(store))
    StoreBackgroundOpQueueManager.enable()
    this.#atEnd(() => StoreBackgroundOpQueueManager.disable())
    return store
  }

  async #startDownloads(store: Store, preferences: Preferences): Promise<DownloadManager> {
    const pubSub = di.get(IsolatePubSub)
    const taskRunner = new TaskRunner(pubSub, Promise.resolve())
    // Noted before start(), so that a runner whose start is broken off is terminated too.
    this.#atEnd(() => taskRunner.terminate())
    await taskRunner.start({
      storeDirectory: store.directory,
      joinConnectivity: TaskRunnerConnectivity.ofWorker,
    })
    di.registerSingleton(TaskRunner, taskRunner)
    const flags = LumoFeatureFlags.ofServer(await storedServer(preferences))
    // The handlers send their events to the application's port, as the application holds the
    // library objects that must follow the change.
    const syncManager = new SyncManager(
      { taskRunner, flags },
      backgroundHandlers(event => this.#application.send(event)),
    )
    const disposer = new CoreDisposer(bus)
    this.#atEnd(() => disposer.disposeAll())
    logger.info('Instantiating DownloadManager')
    const downloads = new DownloadManager({
      isBackgroundTask: true,
      store,
      disposer,
      taskRunner,
      mediaDirectory: MediaStorage.defaultPath,
      connectivity: this.#reader,
      // Keeps the newest synchronisation where #end can find it. Without this the store could be
      // closed while results are still being written.
      sync: () => {
        const result = syncManager.sync()
        this.#synchronising = result
        return result
      },
    })
    // Also noted before init(). Being the last entry, the downloads end first, while store, task
    // runner and connection still exist.
    this.#atEnd(() => downloads.destroy())
    await downloads.init()
    return downloads
  }

  #stop(): Promise<void> {
    // The application's request and the end of run() can both come here; the second caller gets
    // the first one's promise.
    this.#stopping ??= this.#end()
    return this.#stopping
  }

  async #end(): Promise<void> {
    // With 7 as the number of the run the messages read 7:stopping and 7:stopped. Before a number
    // has come, it is -1.
    this.#application.send(`${this.#id}:stopping`)
    // A thread that is just being started would outlive this one, and nobody else tells what a synchronisation has stored.
    await withTimeout(Promise.allSettled([this.#starting, this.#synchronising]), longestDelay).catch(() => {})
    for (const end of this.#endings.splice(0).reverse()) {
      // One failing part is logged and skipped, so that the others still get closed and the last
      // message is sent.
      try {
        await end()
      } catch (error) {
        logger.severe('A part of the background task did not end', error, stackOf(error))
      }
    }
    // Sent after the endings, so the application can take it as the sign that the parts are
    // closed. The inbox goes last.
    this.#application.send(`${this.#id}:stopped`)
    this.#inbox.close()
  }
}
