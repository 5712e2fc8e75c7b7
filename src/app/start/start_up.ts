import { setFailureSink, unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { setHttpOverrides } from '#platform/http/http_client.ts'
import { phone } from '#platform/phone.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import { backgroundTaskDispatcher } from '#src/app/background/background_task.ts'
import { CarPlayGridPreference } from '#src/bits/feature_flags.ts'
import { TarnMobileHttpOverrides } from '#src/connectivity/http/http_clients.ts'
import { ConnectivityLaunch } from '#src/connectivity/launch/connectivity_launch.ts'
import { TarnMobileEnvConfig } from '#src/environment/env_config.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { registerReviewReadiness } from '#src/reviews/review_readiness.ts'
import { TarnMobileAppState } from '../tarn_mobile_app_state.ts'
import { registerSharedServices, startServices } from './start_services.ts'

/** Starts everything that runs behind the screen, after `prepareStart`. Gives what the root view shows. */
export async function startUp(): Promise<TarnMobileAppState> {
  const profiler = AppStartupProfiler.instance
  profiler.reportEvent('Modules loaded')
  setHttpOverrides(TarnMobileHttpOverrides)
  await phone.crashReports.initialize()

  const preferences = new Preferences()
  di.registerSingleton(Preferences, preferences)
  di.registerSingleton(CarPlayGridPreference, new CarPlayGridPreference(preferences))
  registerReviewReadiness(preferences)
  const areSharedServicesThere = registerSharedServices(preferences)
  unawaited(phone.scheduler.initialize(backgroundTaskDispatcher), 'preparing tasks in the background')
  const appStart = await startServices(preferences, new ConnectivityLaunch())
  setFailureSink(reportUnhandled)
  profiler.reportEvent('_earlyInit complete')

  await areSharedServicesThere
  profiler.reportEvent('Shared services registered')
  return new TarnMobileAppState(appStart)
}

/** For failures that nobody handles, in whatever part of the application. */
function reportUnhandled(error: unknown, what: string): void {
  Logger.root.severe(`Unhandled exception: ${what} failed`, error, stackOf(error))
  const { enableLocalErrorReporting, enableLocalLogging, enableRemoteErrorReporting } = TarnMobileEnvConfig
  if (enableLocalErrorReporting && !enableLocalLogging) console.error(`${what} failed:`, error)
  if (enableRemoteErrorReporting) phone.crashReports.recordError(error).catch(() => {})
}
