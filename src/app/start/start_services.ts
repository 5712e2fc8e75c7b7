/*
 * Brings up the services behind the application in a fixed order and measures each step.
 * `startServices` launches connectivity, whose result supplies the remote values and analytics,
 * then describes the phone to analytics and only then connects the event handlers and reports the
 * launch. `startRemoteValues` and `registerSharedServices` stand apart so that they can be called
 * on their own. `PhaseReport` is created by the caller, which has already added its own steps.
 */
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { phone } from '#platform/phone.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent, type AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import { batteryInfoStream } from '#src/app/phone/battery_info_stream.ts'
import { Bits } from '#src/bits/bits.ts'
import type { BitsServiceProxy } from '#src/bits/bits_service.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import type { ConnectivityLaunch } from '#src/connectivity/launch/connectivity_launch.ts'
import { nativeHttpStackOf } from '#src/connectivity/workers/app_connectivity_isolate.ts'
import { ClientInfo } from '#src/environment/client_info.ts'
import { GooglePlayServicesAvailability } from '#src/environment/google_play_services_availability.ts'
import { Logger } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { SupportLogs } from '#src/support/support_logs.ts'
import { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import { handleAppEvents } from './app_event_handlers.ts'
import { followConnectionLabLock } from './connection_lab_lock.ts'
import { followLogLevels } from './log_levels.ts'

class AppLaunchedAnalyticsEvent extends AnalyticsEvent {
  constructor() {
    super('tarnmobile.launched')
  }
}

/** Logs how long each step of the first phase took. */
export class PhaseReport {
  readonly #lines = ['App Startup, Phase 1 - Initialization Time (milliseconds):']
  #stepStartedAt = clock.elapsed()

  /** The next step begins only now: what came before belongs to none. */
  begin(): void {
    this.#stepStartedAt = clock.elapsed()
  }

  /** `step` has ended; the next one begins. */
  ended(step: string): void {
    // One reading ends this step and begins the next, so no time is lost between them. A step from
    // 120.4 to 155.9 is listed as 35, since fractions are cut off.
    const now = clock.elapsed()
    this.#lines.push(`\t${step}: ${Math.trunc(now - this.#stepStartedAt)}`)
    this.#stepStartedAt = now
    AppStartupProfiler.instance.reportEvent(step)
  }

  /**
   * The lines are collected and logged as a single entry, once the phase is over.
   */
  log(): void {
    Logger.named('App Initialization').info(this.#lines.join('\n'))
  }
}

/** Phase 1 of the start, after logging: connectivity, remote values and analytics, in this order. */
export async function startServices(
  preferences: Preferences,
  launch: ConnectivityLaunch,
  phase: PhaseReport,
): Promise<ConnectivityAppStart> {
  const playServices = GooglePlayServicesAvailability.instance
  // `isAvailable` is read only after this has finished.
  await playServices.initialize()
  Loggers.connection.info(`Google Play Services ${playServices.isAvailable ? 'Available' : 'Unavailable'}`)
  const stack = nativeHttpStackOf(preferences) ? 'native' : 'portable'
  Logger.named('TarnMobileApp').warning(`Connection Lab: capability absent, HTTP stack ${stack}`)
  const appStart = await launch.start(preferences)
  AppStartupProfiler.instance.reportEvent('Connectivity launched')
  // The launch of connectivity goes to the profiler alone. Starting the clock anew keeps its time
  // out of the 'Bits initialized' step.
  phase.begin()

  // The lock and the log files come after the remote values because they depend on them. `keepLog`
  // in start_up.ts keeps the same order when a start fails.
  await startRemoteValues(appStart.cloudServices.bits)
  await followConnectionLabLock(preferences)
  SupportLogs.init()
  phase.ended('Bits initialized')

  // Comes before the first property is set or event reported.
  Analytics.init({ service: appStart.cloudServices.analytics, connectivity: appStart.port })
  setSuperProperties({
    app: ClientInfo.appName,
    platform: 'android',
    version: String(ClientInfo.machineVersion),
    branch: ClientInfo.branch,
    is_dev: false,
  })
  // Each reading replaces the one before under the same three keys, so events carry the latest
  // known battery state. Nothing here ends the subscription.
  batteryInfoStream.subscribe(({ level, state, isInSaverMode }) =>
    setSuperProperties({
      battery_level: level,
      battery_state: state,
      is_in_battery_save_mode: isInSaverMode,
    }),
  )
  phase.ended('Analytics initialized')

  // Awaited, so that the launch event below is reported with the phone's properties and
  // installation id already set.
  await tellAboutPhone()
  phase.ended('ClientInfo initialized')

  // The handlers must hear of the user that the root finds signed in.
  handleAppEvents()
  appStart.followRoot()
  phase.ended('EventBus initialized')
  Analytics.report(new AppLaunchedAnalyticsEvent())
  phase.log()
  return appStart
}

/** The values that the maker sets from afar, and the log levels by them. */
export async function startRemoteValues(bitsService: BitsServiceProxy): Promise<void> {
  // The stored values are read before the log levels are followed, because `followLogLevels`
  // applies the levels at once and not only on the next update.
  await Bits.init({ bitsService })
  Bits.addPrefix()
  await Bits.readBitsFromStorage()
  followLogLevels()
}

/** What every thread that runs parts of the application finds in its service locator. */
export async function registerSharedServices(preferences: Preferences): Promise<void> {
  // Registered before the first `await`, so it is there as soon as the call returns, even if the
  // caller doesn't wait. `IsolatePubSub` is registered only once it has started: whoever needs it
  // must await this function, and nobody finds one that isn't running.
  di.registerSingleton(PreferencesManager, new PreferencesManager(preferences))
  const pubSub = new IsolatePubSub()
  await pubSub.start()
  di.registerSingleton(IsolatePubSub, pubSub)
}

/**
 * Properties are set one by one, so keys that aren't named keep their values.
 */
function setSuperProperties(properties: AnalyticsProperties): void {
  for (const [key, value] of Object.entries(properties)) Analytics.setSuperProperty(key, value)
}

async function tellAboutPhone(): Promise<void> {
  // The four questions are independent and are asked together. If one fails, the start fails with
  // it.
  const [model, brand, installId, osVersion] = await Promise.all([
    ClientInfo.hardwareModel(),
    ClientInfo.hardwareBrand(),
    ClientInfo.appInstallId(),
    ClientInfo.osVersion(),
  ])
  setSuperProperties({ hardware_model: model, hardware_brand: brand, os_version: osVersion })
  // Without an installation id the phone's properties are still set, but neither analytics nor the
  // crash reports get an id for it.
  if (installId === undefined) return
  // This prefix differs from the `tarn:` of a signed-in user, so clearing the account data leaves
  // the phone's id in place.
  Analytics.addUserId(`tarnmobile:${installId}`)
  unawaited(phone.crashReports.setCustomKey('device_id', installId), 'telling the crash reports the phone')
}
