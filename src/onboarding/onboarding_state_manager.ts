import { type ValueListenable, ValueNotifier } from '#common/change_notifier.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import {
  accountForUserOf,
  type ConnectivityAppStart,
  logOutOf,
} from '#src/connectivity/launch/connectivity_app_start.ts'
import { CoreAndConnectionManager } from '#src/core/core_and_connection_manager.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { type ConnectivityLogin, ssoLoginOver } from './connectivity_login.ts'
import { isFirstFrameAllowed } from './first_frame.ts'
import type { OnboardingState } from './onboarding_state.ts'
import { ServerChoice } from './server_choice.ts'
import { logInAgainOver, type WebSignIn } from './sign_in.ts'
import { InitializingState } from './start_steps.ts'

class OnboardingStateTransitionAnalyticsEvent extends AnalyticsEvent {
  constructor(from: OnboardingState, to: OnboardingState) {
    super('tarnmobile.onboarding_state_transition', {
      properties: { from_state: from.name, to_state: to.name },
    })
  }
}

/**
 * Takes the user from the start of the application to its main screens, and back when the server or the account has gone.
 * There is one as long as the application runs.
 */
export class OnboardingStateManager {
  readonly appStart: ConnectivityAppStart
  /** Has the `Core` from the step that makes it onwards. */
  readonly coreHolder: CoreAndConnectionManager
  readonly #state: ValueNotifier<OnboardingState>

  constructor(appStart: ConnectivityAppStart) {
    this.appStart = appStart
    this.coreHolder = new CoreAndConnectionManager(appStart)
    const first = new InitializingState(this)
    this.#state = new ValueNotifier<OnboardingState>(first)
    first.activate()
    Loggers.onboarding.info(`OnboardingStateManager: Initialized with state ${this.currentState.name}`)
  }

  /** The current step, for whoever shows it. */
  get stateNotifier(): ValueListenable<OnboardingState> {
    return this.#state
  }

  get currentState(): OnboardingState {
    return this.#state.value
  }

  /** Changes the step in a microtask of its own, unless `from` has been left by then. */
  transition(from: OnboardingState, to: OnboardingState, reason: string): void {
    queueMicrotask(() => this.#change(from, to, reason))
  }

  /** None when the connectivity doesn't start. */
  async login(): Promise<ConnectivityLogin | undefined> {
    const root = await accountForUserOf(this.appStart)
    return root && ssoLoginOver(this.appStart, root)
  }

  /** Renews the sign-in of the same user. */
  logInAgain(signInAt: WebSignIn): Promise<void> {
    return logInAgainOver(this.appStart, signInAt)
  }

  logOut(): Promise<void> {
    return logOutOf(this.appStart)
  }

  /** A new one at each call; whoever takes it closes it. */
  serverChoice(): ServerChoice {
    return new ServerChoice(this.appStart)
  }

  allowFirstFrame(): void {
    isFirstFrameAllowed.value = true
  }

  #change(from: OnboardingState, to: OnboardingState, reason: string): void {
    const current = this.currentState
    const logger = Loggers.onboarding
    const refuse = (why: string) => {
      logger.finer(`transition from ${from.name} to ${to.name} called, but ${why}`)
      to.dispose()
    }
    if (from !== current) return refuse(`"from" is different from current internal state (${current.name}). `)
    if (to.constructor === current.constructor)
      return refuse('`to` state is same class as current internal state')
    from.dispose()
    to.activate()
    logger.info(`transitioning from "${from.name}" state to "${to.name}" state, reason: "${reason}"`)
    Analytics.report(new OnboardingStateTransitionAnalyticsEvent(from, to))
    this.#state.value = to
  }
}
