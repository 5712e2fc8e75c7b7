/*
 * Picks the first onboarding step from what is already stored, and holds the steps for the terms
 * and the login. A new user passes from the terms to the login and on to the search for servers;
 * each step hands over by building the next one with the same manager.
 */
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import type { ConnectivityLogin } from './connectivity_login.ts'
import { CoreInitializingState } from './core_steps.ts'
import { OnboardingState } from './onboarding_state.ts'
import { CoreSearchState } from './server_list_steps.ts'

const termsKey = 'AppConsent_TermsAndConditions'

export const areTermsAccepted = (): boolean => di.get(Preferences).getBool(termsKey) ?? false

/** Decides where the user left off. */
export class InitializingState extends OnboardingState {
  /**
   * With an account and a server the early return skips `allowFirstFrame`, leaving the first frame
   * to later steps. The other three ways allow it here, after the step has been chosen.
   */
  override activate(): void {
    AppStartupProfiler.instance.reportEvent('Entered InitializingState')
    const { account, server } = this.manager.appStart.port
    // The first frame waits for the `Core` where there is a server, so that nothing flashes up before the main screens.
    if (account && server)
      return this.goTo(new CoreInitializingState(this.manager), 'Account and core loaded')
    if (account) this.goTo(new CoreSearchState(this.manager), 'Account loaded, no core')
    else if (areTermsAccepted()) this.goTo(new LoginState(this.manager), 'Terms accepted, no account')
    else this.goTo(new TermsState(this.manager), 'Terms not accepted')
    this.manager.allowFirstFrame()
  }
}

export class TermsState extends OnboardingState {
  acceptTerms(): void {
    // The step moves on without waiting for the write.
    unawaited(di.get(Preferences).setBool(termsKey, true), 'storing that the terms are accepted')
    this.goTo(new LoginState(this.manager), 'Terms accepted')
  }
}

export class LoginState extends OnboardingState {
  /** None when the connectivity doesn't start. */
  login(): Promise<ConnectivityLogin | undefined> {
    return this.manager.login()
  }

  /**
   * `CoreSearchState` checks whether it was entered from a `LoginState`; if so, it doesn't take an
   * early tap on back for a double tap.
   */
  onLoginSuccess(): void {
    this.goTo(new CoreSearchState(this.manager), 'Logged in successfully')
  }
}
