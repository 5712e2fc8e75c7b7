import { MainAppContainer } from '#src/app/main_app_container.tsx'
import type { OnboardingStateManager } from '#src/onboarding/onboarding_state_manager.ts'
import { ReadyState } from '#src/onboarding/profile_steps.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { Text, View } from '#toolkit/views/basic.ts'

/** Shows the step that the user is at, and in the end the main application. */
export function OnboardingFlow({ manager }: { manager: OnboardingStateManager }) {
  const state = useValue(manager.stateNotifier)
  if (state instanceof ReadyState) return <MainAppContainer activeCore={manager.coreHolder.activeCore} />
  return (
    <View style={{ flex: 1, alignItems: 'center', justifyContent: 'center' }}>
      <Text testID="onboarding_state">{state.name}</Text>
    </View>
  )
}
