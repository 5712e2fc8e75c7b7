import type { Profile } from '#src/database/profile.ts'
import type { OnboardingStateManager } from '../onboarding_state_manager.ts'
import { ProfileSelectionState } from '../profile_steps.ts'
import { CoreSelectionState } from '../server_list_steps.ts'
import { signIn, type WebSignIn } from '../sign_in.ts'
import { LoginState, TermsState } from '../start_steps.ts'

/** Signs in on the cloud's own page, as a person in a browser does. */
export const signInAs =
  (email: string): WebSignIn =>
  async address => {
    const { origin, pathname, searchParams } = new URL(address)
    const challenge = searchParams.get('challenge') ?? ''
    const answer = await fetch(origin + pathname, {
      method: 'POST',
      redirect: 'manual',
      body: new URLSearchParams({ email, password: 'lumo', challenge }),
    })
    return answer.headers.get('location') ?? ''
  }

/** Taps a profile as its tile does. */
export function chooseProfile(step: ProfileSelectionState, profile: Profile): void {
  step.core.profileManager.selectProfile(profile.profileId)
  step.profileSelected(profile)
}

/** Goes through all steps as they come, up to the one of this name. Gives the names of those seen from now on. */
export async function walkTo(manager: OnboardingStateManager, name: string): Promise<string[]> {
  const seen: string[] = []
  await new Promise<void>((resolve, reject) => {
    const onStep = () => {
      seen.push(manager.currentState.name)
      if (manager.currentState.name !== name) return doWhatItAsks(manager).catch(reject)
      manager.stateNotifier.removeListener(onStep)
      resolve()
    }
    manager.stateNotifier.addListener(onStep)
    void onStep()
  })
  return seen
}

async function doWhatItAsks({ currentState: step }: OnboardingStateManager): Promise<void> {
  if (step instanceof TermsState) step.acceptTerms()
  if (step instanceof LoginState) {
    const error = await signIn(await step.login(), signInAs('ada@tarn.test'))
    if (error) throw new Error(`The sign-in ended with ${error}`)
    step.onLoginSuccess()
  }
  if (step instanceof CoreSelectionState) step.selectCore(step.servers.cores[0]!)
  if (step instanceof ProfileSelectionState) chooseProfile(step, step.core.profileManager.profiles[0]!)
}
