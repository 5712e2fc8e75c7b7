/*
 * Prepares, through test hooks, what a `Core` needs to run against the development server, and
 * hands out an object that starts one on demand. `givenCore` has to be called while tests are
 * being collected, since it registers hooks. One `IsolatePubSub` serves all tests of the caller,
 * while the launch, store and core are made by each `start`.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { profileIds } from '#dev_server/music_server/demo_people.ts'
import type { Store } from '#platform/object_store/store.ts'
import { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import { givenPhoneHome, pair } from '#src/connectivity/launch/testing/launched_app.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { openStore } from '#src/database/open_store.ts'
import { MediaStorage } from '#src/downloads/storage/media_storage.ts'
import { TarnMobileService } from '#src/server_api/tarn_mobile_service.ts'
import { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import { Core } from '../core.ts'
import { getStoreDirectory } from '../core_stores.ts'

/** A phone that is signed in and bound to the development server, on which a `Core` can be started for each test. */
export function givenCore() {
  const cloud = givenRealCloud()
  const home = givenPhoneHome()
  const pubSub = new IsolatePubSub()
  let appStart: ConnectivityAppStart
  let store: Store
  let core: Core | undefined
  beforeAll(() => pubSub.start())
  afterAll(() => pubSub.terminate())
  beforeEach(() => {
    di.registerSingleton(IsolatePubSub, pubSub)
  })
  afterEach(async () => {
    // Unpairing may fail without failing the test, and the store is closed only after it, unless
    // that has already happened.
    await core?.unpair().catch(() => {})
    core = undefined
    if (!store.isClosed) store.close()
  })
  // Getters, because the values are assigned only in `start` and change from test to test.
  const phone = {
    get server() {
      return cloud.server
    },
    get appStart() {
      return appStart
    },
    get store() {
      return store
    },
    /** With an empty store. */
    async start(): Promise<Core> {
      // The order matters: the core takes the launched app, already paired, and the open store.
      appStart = await home.launch()
      await pair(appStart, cloud.server)
      // Where a task in the background finds it too.
      store = await openStore(getStoreDirectory())
      core = new Core({
        createApi: made => new TarnMobileService(made),
        flags: LumoFeatureFlags.over(appStart.port),
        mediaDirectory: (await MediaStorage.open()).path,
        connectivityAppStart: appStart,
        store,
      })
      return core
    },
    /** With all that the server has, and a selected profile. */
    async startWithLibrary(): Promise<Core> {
      const core = await phone.start()
      await core.init()
      // The profile is selected only when the first synchronisation is through, so a test begins
      // with the whole library.
      await vi.waitFor(() => expect(core.initialSyncCompleted).toBe(true))
      core.profileManager.selectProfile(profileIds.ada)
      return core
    },
  }
  return phone
}
