import { readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { reportFailure, setFailureSink, unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { directories } from '#platform/files/files.ts'
import { setHttpOverrides } from '#platform/http/http_client.ts'
import type { NetworkState } from '#platform/network_state/network_state.ts'
import { phone } from '#platform/phone.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import { backgroundTaskDispatcher } from '#src/app/background/background_task.ts'
import { Bits } from '#src/bits/bits.ts'
import { CarPlayGridPreference } from '#src/bits/feature_flags.ts'
import { TarnMobileHttpOverrides } from '#src/connectivity/http/http_clients.ts'
import { HttpEnv } from '#src/connectivity/http/http_env.ts'
import { ConnectivityLaunch } from '#src/connectivity/launch/connectivity_launch.ts'
import { TarnMobileEnvConfig } from '#src/environment/env_config.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { Logging } from '#src/logging/logging.ts'
import { registerReviewReadiness } from '#src/reviews/review_readiness.ts'
import { SupportLogs } from '#src/support/support_logs.ts'
import { TarnMobileAppState } from '../tarn_mobile_app_state.ts'
import { PhaseReport, registerSharedServices, startServices } from './start_services.ts'

/** In megabytes. */
const leastSpace = 4

/** Starts everything that runs behind the screen, after `prepareStart`. Gives what the root view shows. */
export async function startUp(network = phone.networkState): Promise<TarnMobileAppState> {
  AppStartupProfiler.instance.reportEvent('Modules loaded')
  const phase = new PhaseReport()
  Logging.init()
  setFailureSink(reportUnhandled)
  phase.ended('Init Logging')
  // It has come with the modules; whoever compares starts looks for its line all the same.
  phase.ended('Sodium instantiated')
  try {
    return await start(phase, network)
  } catch (error) {
    reportFailure(error, 'the start of the application')
    await keepLog()
    throw error
  }
}

async function start(phase: PhaseReport, network: NetworkState): Promise<TarnMobileAppState> {
  setHttpOverrides(TarnMobileHttpOverrides)
  HttpEnv.defaultHttpClient.configure({ connectionsPerHost: 20 })
  await phone.crashReports.initialize()

  await makeRoom()
  phase.begin()
  const preferences = new Preferences()
  phase.ended('SharedPreferences instantiated')
  di.registerSingleton(Preferences, preferences)
  di.registerSingleton(CarPlayGridPreference, new CarPlayGridPreference(preferences))
  registerReviewReadiness(preferences)
  const areSharedServicesThere = registerSharedServices(preferences)
  unawaited(phone.scheduler.initialize(backgroundTaskDispatcher), 'preparing tasks in the background')
  const appStart = await startServices(preferences, new ConnectivityLaunch(network), phase)
  AppStartupProfiler.instance.reportEvent('_earlyInit complete')

  await areSharedServicesThere
  AppStartupProfiler.instance.reportEvent('Shared services registered')
  return new TarnMobileAppState(appStart)
}

/** Writes the log files, if there are to be any, though the start didn't come to that. */
async function keepLog(): Promise<void> {
  try {
    if (!di.isRegistered(Preferences)) di.registerSingleton(Preferences, new Preferences())
    await Bits.readBitsFromStorage()
    SupportLogs.init()
    await SupportLogs.flush()
  } catch (error) {
    console.error('The log is not kept:', error)
  }
}

/** On a full disk not even the library opens, from which the user could delete downloads. */
async function makeRoom(): Promise<void> {
  const free = await phone.disk.freeSpace()
  if (free === undefined || free >= leastSpace) return
  // The directories stay: there might be no room to make them again.
  for (const directory of [directories.temporary, directories.cache])
    for (const name of await readdir(directory))
      await rm(join(directory, name), { recursive: true, force: true })
}

/** For failures that nobody handles, in whatever part of the application. */
function reportUnhandled(error: unknown, what: string): void {
  Logger.root.severe(`Unhandled exception: ${what} failed`, error, stackOf(error))
  const { enableLocalErrorReporting, enableLocalLogging, enableRemoteErrorReporting } = TarnMobileEnvConfig
  if (enableLocalErrorReporting && !enableLocalLogging) console.error(`${what} failed:`, error)
  if (enableRemoteErrorReporting) phone.crashReports.recordError(error).catch(() => {})
}
