/*
 * Covers the end of the onboarding: the choice of a profile, and the time in which the main
 * application runs. Both steps work on the `Core` held by the manager's `coreHolder`, and both
 * dispose of it before they lead back to an earlier step. While the application runs, a lost
 * profile leads back to the choice with the same `Core`, and a reset leads to whichever step the
 * user now needs.
 */
import { unawaited } from '#common/failures.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import type { Core } from '#src/core/core.ts'
import type { Profile } from '#src/database/profile.ts'
import { bus } from '#src/events/event_bus.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { OnboardingState } from './onboarding_state.ts'
import type { OnboardingStateManager } from './onboarding_state_manager.ts'
import { CoreSearchState } from './server_list_steps.ts'
import { areTermsAccepted, LoginState, TermsState } from './start_steps.ts'

export class ProfileSelectionState extends OnboardingState {
  readonly core: Core
  /**
   * Never set back, because the step is left in any case. Without it a second tap would dispose of
   * the `Core` again while the first is still waiting.
   */
  #isGoingBack = false

  constructor(manager: OnboardingStateManager, core: Core) {
    super(manager)
    this.core = core
  }

  /** The `Core` has been told already. When it didn't take the profile, there is nothing to go on to. */
  profileSelected({ profileId, name }: Profile): void {
    if (this.core.profile?.profileId !== profileId) return
    this.goTo(new ReadyState(this.manager), `Profile selected: "${name}"`)
  }

  async goBack(): Promise<void> {
    if (this.#isGoingBack) return
    this.#isGoingBack = true
    try {
      await this.manager.coreHolder.disposeCore()
    } finally {
      // Runs even if disposing failed, so the user isn't stuck here; the error still goes to the
      // caller.
      this.goTo(new CoreSearchState(this.manager), 'User clicked back button')
    }
  }
}

/** The main application runs until somebody emits "onboarding.reset_app": the user logs out or leaves the server. */
export class ReadyState extends OnboardingState {
  /**
   * Kept for the whole visit, so that `dispose` takes the listener off the same `Core` that got
   * it, even if the holder has none by then. The initializer can use `manager` because the base
   * constructor has run before it.
   */
  readonly #core = this.manager.coreHolder.activeCore.value

  override activate(): void {
    bus.addEventHandler('onboarding.reset_app', this.#reset)
    this.#core?.profileManager.addListener(this.#onProfile)
    AppStartupProfiler.instance.reportEvent('Entered ReadyState')
    unawaited(this.#recordLibrarySize(), 'counting the tracks of the library')
  }

  override dispose(): void {
    bus.removeEventHandler('onboarding.reset_app', this.#reset)
    this.#core?.profileManager.removeListener(this.#onProfile)
  }

  /** Nothing can be marked or changed by somebody whom the server doesn't know any more. */
  readonly #onProfile = (): void => {
    const core = this.#core
    // Called for other changes of the profiles too; only a missing profile matters here.
    if (!core || core.profile) return
    // Nothing on the screen could stop the music.
    core.transport.setPause('Pause', { reason: 'profile removed' })
    this.goTo(new ProfileSelectionState(this.manager, core), 'The profile was taken off the server')
  }

  async #recordLibrarySize(): Promise<void> {
    const count = await this.#core?.libraryManager.libraryTracksCount()
    // Undefined when there is no `Core`; a count of 0 is still recorded.
    if (count === undefined) return
    Loggers.onboarding.info(`Setting library tracks count for analytics: ${count}`)
    Analytics.setSuperProperty('library_tracks', count)
  }

  /**
   * A field rather than a method, so that adding and removing the handler name the very same
   * function, already bound to this step.
   */
  readonly #reset = async (): Promise<void> => {
    try {
      await this.manager.coreHolder.disposeCore()
    } finally {
      this.#startAgain()
    }
  }

  /**
   * The order matters: missing terms come first, even for somebody who is still signed in, and
   * only then does the account decide between search and login.
   */
  #startAgain(): void {
    const { manager } = this
    if (!areTermsAccepted()) this.goTo(new TermsState(manager), 'reset app: terms not accepted')
    else if (manager.appStart.port.account)
      this.goTo(new CoreSearchState(manager), 'reset app: account still valid')
    else this.goTo(new LoginState(manager), 'reset app: logged out')
  }
}
