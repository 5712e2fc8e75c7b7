/*
 * Holds what the root view shows and follows, and runs the second part of the start. The
 * constructor sets up the language, onboarding, review moments and the car integration on top of
 * the given `appStart`, leaving the slower work to run after it returns. Later changes come in
 * through two callbacks: `#onLocale` from the event bus and `#onCar` from the car integration.
 * `dispose` undoes this and also closes `appStart`, which this object therefore owns from the
 * moment it is built.
 */
import { ValueNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { CarIntegration, type CarPlayConnectionStatus } from '#src/car/car_integration.ts'
import { type ConnectivityAppStart, currentFactsOf } from '#src/connectivity/launch/connectivity_app_start.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { LocaleManager } from '#src/l10n/locale_manager.ts'
import { nearestSupportedLocale } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { translationClient } from '#src/l10n/translation_client.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { OnboardingStateManager } from '#src/onboarding/onboarding_state_manager.ts'
import { ReadyState } from '#src/onboarding/profile_steps.ts'
import { ReviewPrompter } from '#src/reviews/review_prompter.ts'
import { registeredReviewReadiness } from '#src/reviews/review_readiness.ts'
import { reviewMomentAt } from '#src/reviews/review_rules.ts'
import { ThemeCubit } from './theme_cubit.ts'

class ConnectedToCarAnalyticsEvent extends AnalyticsEvent {
  constructor(status: CarPlayConnectionStatus, timestamp: Date) {
    super('tarnmobile.connected_to_car', { timestamp, properties: { car_connection_status: status } })
  }
}

/**
 * Every status but `disconnected` counts as being in a car.
 */
const isInCar = (status: CarPlayConnectionStatus) => status !== 'disconnected'
const english = new Locale('en')

/** What lives as long as the root view, and begins with it: the second part of the start-up. */
export class TarnMobileAppState {
  readonly appStart: ConnectivityAppStart
  readonly onboarding: OnboardingStateManager
  readonly theme = new ThemeCubit()
  readonly locale: ValueNotifier<Locale>
  readonly #carIntegration: CarIntegration
  readonly #logger = Logger.named('App Initialization')

  constructor(appStart: ConnectivityAppStart) {
    this.appStart = appStart
    // Must come before `LocaleManager.locale` is read. English stands in if there is still none.
    LocaleManager.initializeLocale()
    this.locale = new ValueNotifier(LocaleManager.locale ?? english)
    // Cars show texts too, and don't wait for the first view.
    S.load(nearestSupportedLocale(this.locale.value))
    // Added only now because the handler writes to `this.locale`, which must exist by then.
    bus.addEventHandler('app.locale.changed', this.#onLocale)
    this.onboarding = new OnboardingStateManager(appStart)
    this.#startReviewMoments()
    this.#carIntegration = new CarIntegration(appStart)
    clock.after(2000, () => this.#installTranslations())
    // A constructor can't wait, so the object is usable before the car integration is ready.
    unawaited(this.#startCar(), 'starting the car integration')
    Analytics.setSuperProperty('locale', this.locale.value.toLanguageTag())
  }

  /**
   * `appStart` is closed last, because the other parts were built on it.
   */
  async dispose(): Promise<void> {
    this.#carIntegration.dispose()
    bus.removeEventHandler('app.locale.changed', this.#onLocale)
    // The prompter exists only if review readiness was registered, hence the check.
    if (di.isRegistered(ReviewPrompter)) await di.unregister(ReviewPrompter)
    this.theme.close()
    await this.appStart.close()
  }

  /**
   * An arrow function in a field keeps `this` and stays the same object, so `dispose` can remove
   * exactly the handler that the constructor added.
   */
  readonly #onLocale = ({ payload }: Event<Locale>) => {
    // The texts are asked for before the new value tells its followers to redraw. They use the
    // nearest supported language, while `locale` keeps the one that was sent.
    S.load(nearestSupportedLocale(payload))
    this.locale.value = payload
  }

  #startReviewMoments(): void {
    const readiness = registeredReviewReadiness()
    if (!readiness) return
    // Evaluated at each call, so the prompter judges by the connection, car session and onboarding
    // step of that moment, not by those at the start.
    const currentMoment = () =>
      reviewMomentAt(
        currentFactsOf(this.appStart),
        Analytics.carSession !== undefined,
        this.onboarding.currentState instanceof ReadyState,
      )
    di.registerSingleton(ReviewPrompter, new ReviewPrompter(readiness, currentMoment))
  }

  async #startCar(): Promise<void> {
    const startedAt = clock.elapsed()
    // The callback can run at any later change too, while the time logged below covers only
    // `init`.
    await this.#carIntegration.init((before, status) => this.#onCar(before, status))
    const time = Math.trunc(clock.elapsed() - startedAt)
    this.#logger.info(`App Startup, Phase 2 - Initialization Time (milliseconds):\n\tCarPlay: ${time}\n\n`)
  }

  #onCar(before: CarPlayConnectionStatus, status: CarPlayConnectionStatus): void {
    // Taken first, so that the event carries the time of the change and not that of the work
    // below.
    const time = new Date(clock.now())
    Loggers.connection.info(`Car connection status changed from ${before} to ${status}`)
    // Compares being in a car, not the statuses themselves. From `disconnected` to any other
    // status, `false` becomes `true`: the event is sent and a session begins. Between two
    // connected statuses both sides are `true`, so the session goes on and only the report below
    // is made.
    if (isInCar(before) !== isInCar(status)) {
      bus.emit(new Event('MusicAppSharedEvent.carConnectionChanged', isInCar(status)))
      if (isInCar(status)) Analytics.initCarSession()
      else Analytics.endCarSession()
    }
    // Reported after the session has begun or ended, and for each change, even one that leaves the
    // session alone.
    Analytics.report(new ConnectedToCarAnalyticsEvent(status, time))
  }

  /** From now on texts could be replaced without a new version of the application. */
  #installTranslations(): void {
    // A failure is only logged, and the application goes on with the texts it has.
    try {
      translationClient.install()
      this.#logger.info('Updated translations successfully')
    } catch (error) {
      this.#logger.warning('Error updating translations', error, stackOf(error))
    }
  }
}
