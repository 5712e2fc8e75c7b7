/*
 * Draws the login step: a heading, and one button that carries the whole sign-in. A tap fetches a
 * login from the step, hands it to signIn together with a way to show the web page, and ends
 * either in the step's onLoginSuccess or in an analytics event and an error toast. The busy flag
 * spans the whole attempt, and taps that find it set start nothing.
 */
import { useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { ActionWaitButton } from '#src/design_system/controls/buttons/composed_buttons.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { ConnectivityLogin } from '#src/onboarding/connectivity_login.ts'
import { type SignInError, signIn } from '#src/onboarding/sign_in.ts'
import type { LoginState } from '#src/onboarding/start_steps.ts'
import { WebAuthUi } from '#src/ui/connection/web_auth_ui.tsx'
import { ToastBar, toastManagerKey } from '#src/ui/toasts/toasts.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { OnboardingHeading } from './onboarding_chrome.tsx'

/**
 * Used both to show and to close the toast, so that a new attempt takes away the message of the
 * one before.
 */
const failureToast = 'OnboardingLoginFailedToastBar'

class LoginFailedAnalyticsEvent extends AnalyticsEvent {
  constructor(error: SignInError) {
    super('tarnmobile.login_failed', { properties: { error } })
  }
}

export function OnboardingLoginPage({ state }: { state: LoginState }) {
  return (
    <View style={{ alignItems: 'center' }}>
      <OnboardingHeading>{useS().loginToYourTarnAccount}</OnboardingHeading>
      <SSOLoginActionButton login={() => state.login()} onSuccess={() => state.onLoginSuccess()} />
    </View>
  )
}

/** Has the user sign in on the maker's page, and says when that came to nothing. */
function SSOLoginActionButton({
  login,
  onSuccess,
}: {
  /**
   * May come to undefined, which logIn passes on unchecked: signIn has to deal with it.
   */
  login: () => Promise<ConnectivityLogin | undefined>
  onSuccess: () => void
}) {
  const context = useViewContext()
  const s = useS()
  const [isBusy, setIsBusy] = useState(false)
  const logIn = async () => {
    setIsBusy(true)
    context.read(toastManagerKey)?.closeToastWithId(failureToast)
    try {
      const found = await login()
      // The wait may outlast the page. Without this check the web page could open after the user
      // has left the step.
      if (!context.mounted) return
      const error = await signIn(found, address => WebAuthUi.show(context, address))
      if (!context.mounted) return
      // A missing error means success. Like the other early returns, this one still passes through
      // the finally block.
      if (!error) return onSuccess()
      Analytics.report(new LoginFailedAnalyticsEvent(error))
      ToastBar.showErrorToast(context, s.somethingWentWrong, {
        subTitle: s.pleaseTryAgain,
        toastBarId: failureToast,
      })
    } finally {
      // Reached after success, failure, an early return or a throw, since the button would
      // otherwise go on waiting.
      setIsBusy(false)
    }
  }
  return (
    <View ref={context.ref}>
      <ActionWaitButton
        automationId="onboarding_login"
        waiting={isBusy}
        squareContent={false}
        onTap={() => isBusy || unawaited(logIn(), 'signing in')}
      >
        {s.login}
      </ActionWaitButton>
    </View>
  )
}
