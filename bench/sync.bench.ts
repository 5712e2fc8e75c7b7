/*
 * Lets a new phone synchronise with a large library and measures the time for each object, how
 * long the thread is held up, and what a synchronisation without changes costs. The library's
 * server runs in a process of its own, so its work doesn't count as the phone's. One pass through
 * measure yields all numbers for a library size, and the benchmarks share it, since the large
 * library is needed by each of them. Within a pass the order matters: the later measurements need
 * the library that the first one fetched.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { di } from '#common/service_locator.ts'
import { trustAuthority } from '#platform/http/certificates.ts'
import { setHttpOverrides } from '#platform/http/http_client.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import { TarnMobileHttpOverrides } from '#src/connectivity/http/http_clients.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { accountForUserOf } from '#src/connectivity/launch/connectivity_app_start.ts'
import { ConnectivityLaunch } from '#src/connectivity/launch/connectivity_launch.ts'
import { waitForState } from '#src/connectivity/timing/wait_for_state.ts'
import { Core } from '#src/core/core.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { openStore } from '#src/database/open_store.ts'
import { Token } from '#src/database/tokens.ts'
import { setEnvironment } from '#src/environment/env_config.ts'
import { GooglePlayServicesAvailability } from '#src/environment/google_play_services_availability.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { TarnMobileService } from '#src/server_api/tarn_mobile_service.ts'
import { TaskSuccess } from '#src/tasks/task_result.ts'
import { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import type { Benchmark } from './benchmark.ts'
import type { LargeLibrary } from './large_library.ts'

const small = 10_000
const large = 100_000

interface Measured {
  /** Milliseconds for each object, from nothing to all metadata. */
  readonly timePerObject: number
  /** Milliseconds. */
  readonly longestHold: number
  /** The same while somebody says who it is, whose marks are then read. */
  readonly selectionHold: number
  readonly unchangedSync: number
  readonly bareRequest: number
}

/**
 * Holds promises instead of results, so that a second caller joins a pass that is still running.
 */
const measured = new Map<number, Promise<Measured>>()

/** A new phone takes over a library with so many tracks. */
function firstSync(tracks: number): Promise<Measured> {
  // A failed pass stays in the map too: each later benchmark of the same size then fails with the
  // same error instead of trying again.
  return measured.getOrInsertComputed(tracks, () => measure(tracks))
}

async function measure(tracks: number): Promise<Measured> {
  const home = mkdtempSync(join(tmpdir(), 'lumo-bench-'))
  // Set for the whole process and before the preferences are opened. A later pass replaces it with
  // its own directory.
  process.env['LUMO_HOME'] = home
  const server = fork(new URL('large_library.ts', import.meta.url), [`${tracks}`])
  // The first message of the server tells where it is and whom to sign in, so everything below
  // waits for it.
  const [{ environment, account, entry }] = (await once(server, 'message')) as [LargeLibrary]
  setEnvironment(environment)
  trustAuthority(environment.TRUSTED_AUTHORITY)
  setHttpOverrides(TarnMobileHttpOverrides)
  await GooglePlayServicesAvailability.instance.initialize()
  di.pushNewScope('benchmark')
  const preferences = new Preferences()
  // The last argument closes the preferences when the scope is popped at the end, so there is no
  // call for it below.
  di.registerSingleton(Preferences, preferences, store => store.close())
  di.registerSingleton(PreferencesManager, new PreferencesManager(preferences))
  const pubSub = new IsolatePubSub()
  await pubSub.start()
  di.registerSingleton(IsolatePubSub, pubSub, broker => broker.terminate())

  const appStart = await new ConnectivityLaunch().start(preferences)
  await (await accountForUserOf(appStart))?.signIn(account)
  appStart.port.selectServer({
    coreId: entry.coreId,
    name: entry.name,
    connectivityEndpoints: entry.localEndpoints,
    profileId: undefined,
    record: JSON.stringify(entry),
  })
  const { controller } = appStart.starts.current.value
  // Turns false into undefined, so the wait goes on until the verdict is 'reachable'.
  await waitForState(controller, ({ connection }) => connection.verdict === 'reachable' || undefined)
  const store = await openStore(join(home, 'objectstore'))
  const core = new Core({
    createApi: made => new TarnMobileService(made),
    flags: LumoFeatureFlags.over(appStart.port),
    mediaDirectory: join(home, 'media'),
    connectivityAppStart: appStart,
    store,
  })
  await core.servicesStarted
  // Gives what the start has set off time to finish, so that it doesn't show up as a hold of the
  // synchronisation.
  await wait(1000)

  const longestHold = watchHolds()
  const start = performance.now()
  if (!((await core.sync()) instanceof TaskSuccess)) throw new Error('The synchronisation failed')
  // The synchronisation returns while metadata may still be on its way; it has all come when
  // neither task is left.
  const isFetching = async () => {
    const { taskRunner } = core
    return (
      (await taskRunner.containsTask('fetch_metadata')) || (await taskRunner.containsTask('fetch_objects'))
    )
  }
  // Looking every 50 ms can lengthen the measured time by about that much, which is little when
  // spread over many thousand objects.
  while (await isFetching()) await wait(50)
  const time = performance.now() - start
  // Read before the queries below, so that their work on this thread doesn't count as a hold.
  const hold = longestHold()
  const states = store.box(CoreObjectState)
  const count = states.count()
  // Without this check a synchronisation that stopped early would look like a fast one.
  if (states.query({ dbMetadata: undefined }).count() > 0) throw new Error('Not all metadata has come')

  // A new watch, since the one before has stopped its timer. It starts before the profile is
  // chosen, so that the choice itself is covered.
  const longestSelectionHold = watchHolds()
  core.profileManager.selectProfile(core.profileManager.profiles[0]!.profileId)
  while (!core.libraryManager.hasLibraryItems) await wait(50)
  // Catches the work that goes on after the first library items are there.
  await wait(1000)
  const selectionHold = longestSelectionHold()

  // Everything has been fetched by now, so these rounds find nothing new.
  const unchangedSync = await fastest(() => core.sync())
  // Carries the token from the store and no mutations: the request alone, without what the app
  // does around it.
  const request = HttpContent.fromJson({
    syncApiVersion: 5,
    token: store.box(Token).getAll()[0]?.token,
    mutations: [],
  })
  const bareRequest = await fastest(() => core.connectivity.requests.post('/sync', request))
  // The core lets go of the server while the store and the connection are still open; only then
  // are those closed, and the files are deleted last.
  await core.unpair()
  store.close()
  await appStart.close()
  await di.popScopesTill('benchmark')
  server.kill()
  rmSync(home, { recursive: true, force: true })
  // With 20,000 ms for 200,000 objects the first number is 0.1. It divides by the objects stored,
  // not by the number of tracks asked for.
  return { timePerObject: time / count, longestHold: hold, selectionHold, unchangedSync, bareRequest }
}

/**
 * Gives the longest time, in milliseconds, that this thread has worked in one go until then. Times in which another process
 * had the processor don't count.
 */
function watchHolds(): () => number {
  let longest = 0
  let last = 0
  // The timer can't fire while the thread is busy, so the processor time between two looks shows
  // how long the work in between was. Readings of 120 and then 185 ms make a hold of 65 ms.
  const look = () => {
    const { user, system } = process.threadCpuUsage()
    const worked = (user + system) / 1000
    // The first look has nothing to compare with; without this condition all work since the thread
    // began would count as one hold.
    if (last > 0) longest = Math.max(longest, worked - last)
    last = worked
  }
  const timer = setInterval(look, 1)
  // Stops the timer as well, so call it once, when the watched work is over.
  return () => {
    clearInterval(timer)
    return longest
  }
}

/**
 * Runs the action ten times in a row and keeps the shortest time, waiting for each promise to
 * settle. An action that fails ends the whole measurement.
 */
async function fastest(action: () => Promise<unknown>): Promise<number> {
  let best = Number.POSITIVE_INFINITY
  for (let round = 0; round < 10; round++) {
    const start = performance.now()
    await action()
    best = Math.min(best, performance.now() - start)
  }
  return best
}

export const benchmarks: Benchmark[] = [
  {
    name: 'first synchronisation: time for each object of 100,000 tracks, against 10,000',
    limit: 1.5,
    // Here the small library goes first, as the fields are evaluated in order. If an object takes
    // 0.15 ms there and 0.2 ms in the large one, the ratio is 1.33 and within the limit.
    run: async () => ({
      yardstick: (await firstSync(small)).timePerObject,
      ours: (await firstSync(large)).timePerObject,
    }),
  },
  {
    name: 'first synchronisation of 100,000 tracks: how long the main thread is held up, against 50 ms',
    limit: 1,
    run: async () => ({ ours: (await firstSync(large)).longestHold, yardstick: 50 }),
  },
  {
    name: 'choosing a profile with 100,000 marks: how long the main thread is held up, against 50 ms',
    limit: 1,
    run: async () => ({ ours: (await firstSync(large)).selectionHold, yardstick: 50 }),
  },
  {
    name: 'a synchronisation of 100,000 tracks without changes, against its bare request',
    limit: 3,
    // Both numbers come from the same pass, so they concern the same server and the same stored
    // library.
    run: async () => {
      const { unchangedSync, bareRequest } = await firstSync(large)
      return { ours: unchangedSync, yardstick: bareRequest }
    },
  },
]
