/*
 * Builds the API client, the task runner and the library managers of one `Core` and registers them
 * in a locator scope of their own. The constructor pushes that scope, fills it and starts the
 * workers on the core's store directory without waiting; `started` tells when they are ready.
 * `end` goes through it in order: workers first, then the object cache, then the scope.
 */
import { di } from '#common/service_locator.ts'
import { MutationsManager } from '#src/library/edits/mutations_manager.ts'
import { LinkSharingService } from '#src/library/link_sharing_service.ts'
import { CoreObjectCache } from '#src/library/objects/core_object_cache.ts'
import { CoreObjectsManager } from '#src/library/objects/core_objects_manager.ts'
import { API } from '#src/server_api/api.ts'
import type { TarnMobileService } from '#src/server_api/tarn_mobile_service.ts'
import { MetadataRepo } from '#src/tasks/metadata_repo.ts'
import { TaskRunner } from '#src/tasks/task_runner.ts'
import { TaskRunnerConnectivity } from '#src/tasks/task_runner_connectivity.ts'
import { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import type { Core } from './core.ts'

const scope = 'core'

/** What the whole application finds in the service locator while a `Core` lives. */
export class CoreServices {
  readonly api: TarnMobileService
  readonly taskRunner: TaskRunner
  readonly objectCache = new CoreObjectCache()
  readonly objects: CoreObjectsManager
  readonly mutationsManager: MutationsManager
  /** Resolves when the workers are there. */
  readonly started: Promise<unknown>
  /**
   * Made before the constructor body runs, like the object cache, so both exist before the scope
   * is pushed.
   */
  readonly #metadataRepo = new MetadataRepo()

  constructor(core: Core, createApi: (core: Core) => TarnMobileService) {
    const pubSub = di.get(IsolatePubSub)
    // Has to come before the registrations, or they would land in the scope beneath and outlast
    // `end`.
    di.pushNewScope(scope)
    this.api = createApi(core)
    this.taskRunner = new TaskRunner(pubSub, core.connectivityAppStart.waitForRoot())
    this.objects = new CoreObjectsManager(core, this.objectCache, this.#metadataRepo)
    this.mutationsManager = new MutationsManager(core)
    di.registerSingleton(API, this.api)
    di.registerSingleton(MetadataRepo, this.#metadataRepo)
    di.registerSingleton(CoreObjectCache, this.objectCache)
    di.registerSingleton(CoreObjectsManager, this.objects)
    di.registerSingleton(LinkSharingService, new LinkSharingService())
    di.registerSingleton(MutationsManager, this.mutationsManager)
    di.registerSingleton(TaskRunner, this.taskRunner)
    const storeDirectory = core.store.directory
    // Both start side by side; the first failure rejects `started`, while the other start goes on.
    this.started = Promise.all([
      this.#metadataRepo.start(storeDirectory),
      this.taskRunner.start({
        storeDirectory,
        joinConnectivity: TaskRunnerConnectivity.ofApp,
      }),
    ])
  }

  /** Resolves when the workers have let go of the store. */
  async end(): Promise<void> {
    // The cache and the registrations stay until both have ended.
    await Promise.all([this.taskRunner.terminate(), this.#metadataRepo.terminate()])
    this.objectCache.dispose()
    await di.popScopesTill(scope)
  }
}
