/*
 * Puts the application together: the services, the screen that shows them and the automation that
 * drives it. All three share one `network`, so a pretended network reaches both the services and
 * the test runners.
 */
import { type PhoneScreen, startPhoneScreen } from '#src/app/phone/phone_screen.ts'
import { SupportLogs } from '#src/support/support_logs.ts'
import { TarnMobileApp } from '../tarn_mobile_app.tsx'
import type { TarnMobileAppState } from '../tarn_mobile_app_state.ts'
import { pretendedNetwork, startAutomation } from './start_automation.ts'
import { startUp } from './start_up.ts'

export interface StartedPhone {
  readonly screen: PhoneScreen
  readonly state: TarnMobileAppState
  /** Resolves when all has ended. */
  readonly end: () => Promise<void>
}

/** The application with its screen. `prepareStart` comes first. */
export async function startPhone(port: number): Promise<StartedPhone> {
  const network = pretendedNetwork()
  // Neither needs the other, so they start side by side. If one fails, `startPhone` fails.
  const [screen, state] = await Promise.all([
    startPhoneScreen({ title: 'Tarn Lumo', port }),
    startUp(network),
  ])
  screen.show(<TarnMobileApp state={state} />)
  const endAutomation = startAutomation(screen.tree, network)
  const end = async () => {
    // One part that fails to end doesn't keep the others from ending. The flush comes last, to
    // include what they log meanwhile.
    await Promise.allSettled([endAutomation(), state.dispose(), screen.close()])
    await SupportLogs.flush()
  }
  return { screen, state, end }
}
