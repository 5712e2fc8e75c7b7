/*
 * Decides when the server is asked to choose smart downloads, and when those still pending must
 * go. Signals from downloads, preferences, network, battery and lifecycle lead to two checks: one
 * derives the state from the stored downloads, the other compares the required conditions with
 * those met. Either may start an update, which SmartDownloadSelection carries out and whose result
 * sets the timer for the next. Updates start only between init and dispose, and as much here is
 * asynchronous, the initialised flag is read again after waits. Preferences hold what must outlast
 * the application, such as the time of the last update.
 */
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import type { BatteryState } from '#platform/battery/battery.ts'
import { phone } from '#platform/phone.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { DownloadCore } from '../download_core.ts'
import type { DownloadManager } from '../download_manager.ts'
import {
  noSmartDownloadActivity,
  readBatteryCharge,
  readSmartDownloadActivity,
  type SmartDownloadActivity,
  type SmartDownloadRequirements,
  smartDownloadRequirements,
} from './smart_download_rules.ts'
import { SmartDownloadSelection, type SmartDownloadUpdateRequestResult } from './smart_download_selection.ts'
import { leastSmartDownloadSpace, SmartDownloadSpace } from './smart_download_space.ts'

/**
 * The states idle and active follow the downloads, and paused follows the user's preference. The
 * state forciblyPaused isn't stored with them: effectiveState puts it in front of the others while
 * something else holds the downloads up.
 */
export type SmartDownloadState = 'idle' | 'active' | 'paused' | 'forciblyPaused'

/**
 * In milliseconds, so 15 minutes, counted from the last update that wasn't refused.
 */
const updateInterval = 900_000
/** After a refusal, when an update is due already. */
const shortInterval = 300_000
const budgetStorePause = 1500

/** With these, nothing that the server has chosen is used. */
const refusals: ReadonlySet<SmartDownloadUpdateRequestResult | undefined> = new Set([
  'notEnabled',
  'intervalNotExpired',
  'profileNotSelectedFailure',
  'prohibitedByEnvironmentRules',
])

const logger = Loggers.smartDownloads

/**
 * Keeps music on the phone that the server chooses, within the room that the user gave it. Its listeners hear of its
 * state, of the budget and of the free space.
 */
export class SmartDownloadController extends ChangeNotifier {
  readonly #core: DownloadCore
  readonly #downloads: DownloadManager
  readonly #manager = di.get(PreferencesManager)
  readonly #preferences = this.#manager.smartDownloadPreferences
  readonly space: SmartDownloadSpace
  readonly #selection: SmartDownloadSelection
  #state: SmartDownloadState = 'idle'
  #isForciblyPaused = false
  #wasEnabled = this.#preferences.enabled
  /**
   * Undefined until init or the first setting; from then on it goes before the stored value, which
   * may lag behind by budgetStorePause.
   */
  #budget: number | undefined
  #updateTimer: Timer | undefined
  #budgetTimer: Timer | undefined
  #isInitialized = false
  #isRequesting = false
  /** None was there the last time that the server was asked, nor was any to be had. */
  #lastUpdateWasVain = false
  /** Perhaps only because the server still took them to be there. */
  #lastUpdateWasEarly = false
  /**
   * Set while a pass over the downloads runs, so that a second isn't started beside it;
   * #isOutdated asks the running one for another round.
   */
  #following: Promise<void> | undefined
  #isOutdated = false
  #lastEnvironment = ''
  /** The note of it outlasts the application, which may have ended before they were removed. */
  #hasAborted = false

  constructor(core: DownloadCore, downloads: DownloadManager) {
    super()
    this.#core = core
    this.#downloads = downloads
    this.space = new SmartDownloadSpace(downloads)
    this.#selection = new SmartDownloadSelection(core, downloads, {
      isStopped: () => !this.#isInitialized,
      isPermitted: () => this.isSmartDownloadBehaviorPermitted(),
      budget: () => this.maxTotalContentSize,
    })
  }

  /** When the manager begins. */
  init(): void {
    if (this.#isInitialized) return
    // Set before anything else, as the handlers below and the first request do nothing without it.
    this.#isInitialized = true
    const { connectivity, disposer } = this.#core
    const preferences = this.#preferences
    if (preferences.maxTotalContentSize < leastSmartDownloadSpace)
      preferences.maxTotalContentSize = leastSmartDownloadSpace
    this.#budget = preferences.maxTotalContentSize
    if (preferences.userPaused) this.#state = 'paused'
    const followEnvironment = () => unawaited(this.#onEnvironmentChanged(), 'following the conditions')
    disposer.listen(preferences, () => this.#onPreferencesChanged())
    disposer.listen(this.#downloads, this.#followDownloads)
    disposer.listen(this.#downloads.downloadQueueNotifier, this.#followDownloads)
    disposer.listen(this.#downloads.freeDiskSpaceNotifier, () => this.notifyListeners())
    disposer.listen(phone.lifecycle.state, followEnvironment)
    disposer.busHandler('download.queue.change', this.#followDownloads)
    // Only an update that was vain while removals were still untold is worth repeating. Once a
    // sync has succeeded, clearing the vain mark lets the next pass ask at once instead of waiting
    // for the interval.
    disposer.busHandler('sync.success', () => {
      if (!this.#lastUpdateWasEarly) return
      this.#lastUpdateWasEarly = false
      this.#lastUpdateWasVain = false
      this.#followDownloads()
    })
    disposer.busHandler('SmartDownloadsPreferencesChangeEventName.smartDownloadsMaxContentSize', () => {
      if (this.#budget === preferences.maxTotalContentSize) return
      this.#budget = preferences.maxTotalContentSize
      this.notifyListeners()
    })
    disposer.busHandler('core.profile.changed', () => {
      if (!this.#isInitialized || this.#profileId === undefined) return
      this.#scheduleIfNecessary()
      this.#request()
    })
    disposer.subscription(connectivity.networkChanges.subscribe(followEnvironment))
    disposer.subscription(connectivity.statusChanges.subscribe(followEnvironment))
    disposer.subscription(
      phone.battery.stateChanges.subscribe(state => {
        unawaited(logCharging(state), 'logging the battery')
        followEnvironment()
      }),
    )
    this.#followDownloads()
    this.#scheduleIfNecessary()
    // An abort noted in an earlier run is made up for without regard to the interval, provided
    // that the conditions are met.
    this.#request({ forceUpdate: preferences.downloadsAbortedDueToEnvStateChange })
  }

  /** What runs ends at its next step. A budget that has just been set is stored all the same. */
  override dispose(): void {
    this.#isInitialized = false
    this.#updateTimer?.cancel()
    super.dispose()
  }

  // — What views show —

  /** Never `forciblyPaused`. */
  get state(): SmartDownloadState {
    return this.#state
  }

  /** Also says when something else than the user holds them up. */
  get effectiveState(): SmartDownloadState {
    return this.#isForciblyPaused ? 'forciblyPaused' : this.#state
  }

  /**
   * Writes the preference only; #onPreferencesChanged then moves the state, tells the listeners
   * and checks the conditions.
   */
  setPauseState(isPaused: boolean): void {
    this.#preferences.userPaused = isPaused
  }

  /** In bytes. */
  get maxTotalContentSize(): number {
    return this.#budget ?? this.#preferences.maxTotalContentSize
  }

  /** Holds at once, and is stored when it stays so for a moment. */
  setMaxTotalContentSize(bytes: number): void {
    this.#budget = bytes
    this.notifyListeners()
    // Restarting the timer means that only the last of several quick changes is stored: with
    // settings at 0, 1000 and 2000 ms, the third is written at 3500 ms.
    this.#budgetTimer?.cancel()
    this.#budgetTimer = clock.after(budgetStorePause, () => {
      this.#preferences.maxTotalContentSize = bytes
    })
  }

  // — Whether they may run now —

  async isSmartDownloadBehaviorPermitted(): Promise<boolean> {
    return this.#isPermitted(await this.#readActivity())
  }

  async #isPermitted(activity: SmartDownloadActivity): Promise<boolean> {
    return this.#preferences.enabled && isMet(await this.#requirements(activity))
  }

  #requirements({ isOtherDownloadActive }: SmartDownloadActivity): Promise<SmartDownloadRequirements> {
    // Read at the time of the call, so a forcible pause set just before already fails
    // unpausedState.
    const { effectiveState } = this
    return smartDownloadRequirements({
      isOnWifi: this.#core.connectivity.networkType === 'wifi',
      isUnpaused: effectiveState !== 'paused' && effectiveState !== 'forciblyPaused',
      isInBackground: 'isBackgroundTask' in this.#core || phone.lifecycle.state.value === 'paused',
      isOtherDownloadActive,
    })
  }

  async #readActivity(): Promise<SmartDownloadActivity> {
    const { disposer, store } = this.#core
    // Once the core is torn down the store isn't touched; no activity is reported instead, as when
    // the operation gives no result.
    if (disposer.disposed) return noSmartDownloadActivity
    const activity = await StoreBackgroundOpQueueManager.executeOperation(
      store,
      readSmartDownloadActivity,
      'downloadableQueryOp',
    )
    return activity ?? noSmartDownloadActivity
  }

  // — What changes around them —

  readonly #followDownloads = (): void => {
    if (!this.#isInitialized) return
    this.#isOutdated = true
    if (this.#following) return
    this.#following = this.#followUntilCurrent()
      .catch(error => {
        // At its end, nobody answers any more.
        if (this.#isInitialized) throw error
      })
      .finally(() => {
        this.#following = undefined
      })
    unawaited(this.#following, 'following the downloads')
  }

  async #followUntilCurrent(): Promise<void> {
    while (this.#isOutdated && this.#isInitialized) {
      // Cleared before the read, not after: a change that comes while the store is being read sets
      // it again and causes another round.
      this.#isOutdated = false
      await this.#onDownloadsChanged()
    }
  }

  /**
   * Derives the state from the stored downloads, then acts on it. With no smart downloads left and
   * the conditions met, it forces an update; while forcibly paused, it hands the same activity to
   * #onEnvironmentChanged. Say a user's download waits beside 4 pending smart ones:
   * isOtherDownloadWaiting makes the effective state forciblyPaused, unpausedState fails, and the
   * removal of pending downloads is started so that the user's can go first.
   */
  async #onDownloadsChanged(): Promise<void> {
    const activity = await this.#readActivity()
    if (!this.#isInitialized) return
    const { isPaused, pauseReason } = this.#downloads
    const isHeldUp = isPaused && pauseReason !== 'appBackgrounded' && activity.hasPendingSmartDownloads
    const before = this.effectiveState
    this.#isForciblyPaused = isHeldUp || activity.isOtherDownloadWaiting
    // A user's pause outranks what the downloads do; only #onPreferencesChanged ends it.
    if (this.#state !== 'paused') this.#state = activity.isSmartDownloadActive ? 'active' : 'idle'
    if (this.effectiveState !== before) this.notifyListeners()
    if (!activity.hasSmartDownloads && (await this.#isPermitted(activity))) {
      // The manager tells of something every few seconds, and an empty selection stays empty.
      if (this.#lastUpdateWasVain && !this.hasUpdateIntervalExpired) return
      logger.info(
        'Download manager state has changed - no Smart Downloads are present, so an update will be performed immediately',
      )
      this.#request({ forceUpdate: true })
    } else if (this.#isForciblyPaused) await this.#onEnvironmentChanged(activity)
  }

  /**
   * Met conditions may start an update, and unmet ones abort what is pending. A caller that has
   * just read the activity passes it as known, which spares a second read.
   */
  async #onEnvironmentChanged(known?: SmartDownloadActivity): Promise<void> {
    if (!this.#isInitialized) return
    const activity = known ?? (await this.#readActivity())
    const requirements = await this.#requirements(activity)
    if (!this.#isInitialized) return
    const preferences = this.#preferences
    this.#logEnvironment(requirements)
    if (preferences.enabled && isMet(requirements)) {
      const changed = 'Smart Downloads behavior permissibility changed (allowed) -'
      // The mark stays until SmartDownloadSelection has an answer to apply, so after a failed
      // request the aborted downloads are asked for again at the next change, whatever the
      // interval.
      if (preferences.downloadsAbortedDueToEnvStateChange) {
        logger.info(
          `${changed} prior downloads were aborted; requesting Smart Downloads information from the Core`,
        )
        this.#request({ forceUpdate: true })
      } else if (this.hasUpdateIntervalExpired || !activity.hasSmartDownloads) {
        logger.info(
          `${changed} update interval has expired or no Smart Downloads are present, so an update will be performed immediately`,
        )
        this.#request({ forceUpdate: true })
      }
    } else if (
      activity.hasPendingSmartDownloads &&
      !(this.#hasAborted && preferences.downloadsAbortedDueToEnvStateChange)
    ) {
      // Both marks are set before the removal is awaited, so that another change in the meantime
      // doesn't start it a second time. #hasAborted covers this run alone: after a restart with
      // the preference still set, pending downloads are removed once more.
      this.#hasAborted = true
      preferences.downloadsAbortedDueToEnvStateChange = true
      logger.info(
        'Smart Downloads behavior permissibility changed (not allowed) while Smart Downloads are active - aborting all active downloads',
      )
      await this.#downloads.removePendingDownloadsOfType('content_rotation')
    }
    this.notifyListeners()
  }

  #logEnvironment({ battery, required, satisfied }: SmartDownloadRequirements): void {
    const listed = (requirements: ReadonlySet<string>) => [...requirements].join(', ')
    const lines = [
      `Environment state change - connectivity - ${this.#core.connectivity.networkType}, charging - ${battery.hasPower ? 'yes' : 'no'}, battery %: ${battery.level}, Smart Downloads enabled - ${this.#preferences.enabled}`,
      `Current Smart Downloads requirements: ${listed(required)} / Satisfied Smart Downloads Requirements: ${listed(satisfied)}`,
    ]
    const environment = lines.join()
    if (environment === this.#lastEnvironment) return
    this.#lastEnvironment = environment
    for (const line of lines) logger.info(line)
  }

  #onPreferencesChanged(): void {
    if (!this.#isInitialized) return
    const { enabled, userPaused } = this.#preferences
    if (userPaused !== (this.#state === 'paused')) {
      // After a pause, active is provisional: the pass started below puts idle in its place when
      // no smart download is under way.
      this.#state = userPaused ? 'paused' : 'active'
      this.notifyListeners()
      unawaited(this.#onEnvironmentChanged(), 'following a pause')
      if (!userPaused) {
        // There may be nothing to go on with.
        this.#followDownloads()
        this.#request()
      }
    }
    if (enabled === this.#wasEnabled) return
    this.#wasEnabled = enabled
    this.notifyListeners()
    if (!enabled) return
    unawaited(this.#downloads.resumeDownloads(), 'resuming downloads')
    this.#scheduleIfNecessary()
    this.#request()
  }

  // — Asking the server —

  get #hasAny(): boolean {
    return this.#downloads.hasDownloadsWithTypeSync('smart')
  }

  get #profileId(): string | undefined {
    return this.#manager.profilePreferences.selectedProfileId
  }

  /** In milliseconds; none before the first update. */
  get timeToUpdate(): number | undefined {
    const { lastUpdateTime } = this.#preferences
    return lastUpdateTime && Math.max(0, this.#remaining(lastUpdateTime))
  }

  /**
   * True both when there was no earlier update (undefined) and when the interval is used up (0).
   */
  get hasUpdateIntervalExpired(): boolean {
    return !this.timeToUpdate
  }

  /** Of the interval; the phone's clock may have been set back since. */
  #remaining(lastUpdateTime: Date): number {
    // Ten minutes after an update, 600000 ms have elapsed and 300000 remain; after twenty the
    // result is -300000, which timeToUpdate raises to 0. A negative elapsed time gives 0, so a
    // clock that was set back makes the update due instead of putting it off beyond the interval.
    const elapsed = clock.now() - lastUpdateTime.getTime()
    return elapsed < 0 ? 0 : updateInterval - elapsed
  }

  #request(options?: { forceUpdate: boolean }): void {
    unawaited(this.requestUpdate(options), 'an update of smart downloads')
  }

  /** Unless it is forced, it waits for its time once the server had nothing to change. */
  async requestUpdate({ forceUpdate = false } = {}): Promise<SmartDownloadUpdateRequestResult> {
    if (!this.#downloads.storage.isAvailable) return 'prohibitedByEnvironmentRules'
    const hadAny = this.#isInitialized && this.#hasAny
    const result = this.#isInitialized ? await this.#update(forceUpdate) : 'notInitialized'
    if (this.#isInitialized) this.#conclude(result, hadAny)
    // They went while the server chose.
    if (hadAny && this.#isInitialized && !this.#hasAny) this.#followDownloads()
    logger.info(`Smart Downloads: update request result: ${result}`)
    return result
  }

  async #update(isForced: boolean): Promise<SmartDownloadUpdateRequestResult> {
    logger.info('Initiating Smart Downloads information update from the Core')
    const { enabled, lastUpdateWasTerminal } = this.#preferences
    // Only after noUpdatesExist does an unforced request wait out the interval; an update that
    // ended in another way leaves the next one due at once.
    const isDue = isForced || this.hasUpdateIntervalExpired || !lastUpdateWasTerminal
    const isPermitted = await this.isSmartDownloadBehaviorPermitted()
    if (!this.#isInitialized) return 'notInitialized'
    // The first reason that applies becomes the result. A request made while another runs gets
    // intervalNotExpired, even a forced one. Nothing is awaited between this check and the setting
    // of #isRequesting, so two updates can't run side by side.
    const refusal = !enabled
      ? 'notEnabled'
      : !isDue || this.#isRequesting
        ? 'intervalNotExpired'
        : this.#profileId === undefined
          ? 'profileNotSelectedFailure'
          : isPermitted
            ? undefined
            : 'prohibitedByEnvironmentRules'
    if (refusal) {
      logger.info(`Smart Downloads request aborted: ${this.#reasons(isDue, isPermitted).join(', ')}`)
      return refusal
    }
    this.#isRequesting = true
    try {
      return await this.#selection.update()
    } catch (error) {
      logger.warning('Smart Downloads information update failed', error, stackOf(error))
      return 'generalFailure'
    } finally {
      this.#isRequesting = false
    }
  }

  /**
   * For the log alone: it lists all reasons that apply, where the refusal names one. An active
   * state is listed too, though it doesn't refuse a request by itself.
   */
  #reasons(isDue: boolean, isPermitted: boolean): string[] {
    const { effectiveState } = this
    const reasons: readonly (readonly [boolean, string])[] = [
      [!isDue, 'interval has not expired (update not forced)'],
      [this.#isRequesting || effectiveState === 'active', 'request already in progress/being processed'],
      [effectiveState === 'paused', "currently in 'paused' state"],
      [effectiveState === 'forciblyPaused', 'currently forcibly paused'],
      [this.#profileId === undefined, 'no available profile'],
      [!this.#preferences.enabled, 'Smart Downloads disabled'],
      [!isPermitted, 'not permitted in current device state (e.g., no WiFi, device not charging)'],
    ]
    return reasons.filter(([holds]) => holds).map(([, reason]) => reason)
  }

  // — When to ask next —

  #conclude(result: SmartDownloadUpdateRequestResult, hadAny: boolean): void {
    const preferences = this.#preferences
    // A refusal leaves lastUpdateTime as it is, since no answer was used. When the interval since
    // an earlier update has run out, the next try comes after 5 minutes; while it still runs, the
    // timer isn't touched.
    if (refusals.has(result)) {
      if (this.hasUpdateIntervalExpired) this.#schedule(shortInterval)
    } else {
      // Failures count here too, so after generalFailure the timer waits the whole interval.
      preferences.lastUpdateTime = new Date(clock.now())
      const untold = this.#core.store.box(PendingMutation).query({ dbMutationType: 'downloadRemoved' })
      this.#lastUpdateWasVain = result !== 'updatesReceived' && !hadAny
      this.#lastUpdateWasEarly = this.#lastUpdateWasVain && untold.count() > 0
      this.#schedule(updateInterval)
    }
    // The result intervalNotExpired says nothing new and keeps the old value; the others, except
    // noUpdatesExist, make it false and so the next request due.
    preferences.lastUpdateWasTerminal =
      result === 'noUpdatesExist' || (result === 'intervalNotExpired' && preferences.lastUpdateWasTerminal)
  }

  /** After the rest of the interval, or else after so many milliseconds. */
  #schedule(otherwise: number): void {
    this.#updateTimer?.cancel()
    const { lastUpdateTime } = this.#preferences
    // With no update so far, a whole interval is waited, whatever the argument says. Four minutes
    // after an update, 900000 - 240000 = 660000 ms remain and are waited; at 0 or below, the
    // argument takes over.
    const remaining = lastUpdateTime ? this.#remaining(lastUpdateTime) : updateInterval
    const wait = remaining > 0 ? remaining : otherwise
    const at = new Date(clock.now() + wait).toLocaleString()
    logger.info(`Smart Downloads - scheduling next automatic update check for ${at}`)
    this.#updateTimer = clock.after(wait, () => this.#request())
  }

  #scheduleIfNecessary(): void {
    logger.info('Smart Downloads - checking if an automatic update requires scheduling')
    // A timer that is there already is kept, so that repeated calls don't put off its update.
    if (this.#preferences.enabled && !this.#updateTimer) this.#schedule(updateInterval)
  }
}

/**
 * Conditions that are satisfied without being required make no difference.
 */
const isMet = ({ required, satisfied }: SmartDownloadRequirements) => required.isSubsetOf(satisfied)

async function logCharging(state: BatteryState): Promise<void> {
  const { level, hasPower } = await readBatteryCharge()
  logger.info(
    `Device charging state changed to ${state} - (connected to external power: ${hasPower}). Charge: ${level}%`,
  )
}
