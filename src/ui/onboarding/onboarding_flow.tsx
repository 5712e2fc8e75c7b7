/*
 * Chooses what is on the screen from the manager's current step. A ReadyState brings the main
 * application, and any other step brings the onboarding frame with the page for it. Two swappers
 * animate this at different levels, and their keys decide what is replaced: the outer one changes
 * once onboarding gives way to the application, the inner one when the kind of page changes.
 * Failures arrive separately over the event bus and become toasts beside the pages.
 */
import type { ReactNode } from 'react'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { Logger } from '#src/logging/logger.ts'
import { CoreSelectionStep, type OnboardingState } from '#src/onboarding/onboarding_state.ts'
import type { OnboardingStateManager } from '#src/onboarding/onboarding_state_manager.ts'
import { ProfileSelectionState, ReadyState } from '#src/onboarding/profile_steps.ts'
import { LoginState, TermsState } from '#src/onboarding/start_steps.ts'
import { MainAppContainer } from '#src/ui/app_body/main_app_container.tsx'
import { AnimatedTiledCascadeSwapper } from '#src/ui/layout/animated_visibility.tsx'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { AppStoreUriContainer } from '#src/ui/navigation/app_store_uri.tsx'
import { ModelessDialogToastManagerProvider, ToastBar } from '#src/ui/toasts/toasts.tsx'
import { useValue } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { CorePage } from './core_page.tsx'
import { OnboardingLoginPage } from './login_page.tsx'
import { isReversible, LoginControl } from './onboarding_chrome.tsx'
import { OnboardingFrame, pageInset } from './onboarding_frame.tsx'
import { OnboardingProfileSelectionPage } from './profile_selection_page.tsx'
import { OnboardingTermsPage } from './terms_page.tsx'

/** Shows the step that the user is at, and in the end the main application. */
export function OnboardingFlow({ manager }: { manager: OnboardingStateManager }) {
  // Follows the notifier, so a new step redraws the flow. The steps are told apart by their class,
  // not by a stored page number.
  const state = useValue(manager.stateNotifier)
  return (
    <AppStoreUriContainer>
      <AnimatedTiledCascadeSwapper rate="slow">
        {state instanceof ReadyState ? (
          <MainAppContainer key="Ready" activeCore={manager.coreHolder.activeCore} />
        ) : (
          <Onboarding key="Onboarding" state={state} />
        )}
      </AnimatedTiledCascadeSwapper>
    </AppStoreUriContainer>
  )
}

/**
 * The toast provider goes round the whole frame, because both FailureToasts and the pages show
 * toasts through it. FailureToasts stands outside the swapper, so a change of page doesn't unmount
 * it. Its listener is therefore still there when a failure and a step back come together.
 */
function Onboarding({ state }: { state: OnboardingState }) {
  return (
    <ModelessDialogToastManagerProvider>
      <OnboardingFrame state={state}>
        <FailureToasts />
        <AnimatedContentSwapper alignment="fill">
          <Page key={pageKindOf(state)} state={state} />
        </AnimatedContentSwapper>
      </OnboardingFrame>
    </ModelessDialogToastManagerProvider>
  )
}

/** All steps that have to do with a server share a page. */
const pageKindOf = (state: OnboardingState) => (state instanceof CoreSelectionStep ? 'server' : state.name)

/**
 * Runs at each render, so the log may name the same step several times in a row. Server steps
 * share a key, so going from one to the next updates this component with a new state instead of
 * mounting another.
 */
function Page({ state }: { state: OnboardingState }) {
  Logger.named('OnboardingWidgetFromState').info(`Building page for onboarding state: ${state.name}`)
  // An inset of 0 also makes the vertical padding 0, as `inset && 16` then yields 0. With 24 or 40
  // it yields 16.
  const inset = pageInset(state)
  return (
    <View>
      {isReversible(state) && <LoginControl state={state} />}
      <View style={{ paddingHorizontal: inset, paddingVertical: inset && 16 }}>{pageOf(state)}</View>
    </View>
  )
}

/**
 * A step of none of these kinds gets an empty page inside the frame. A new kind of step therefore
 * needs a line here, besides its inset in pageInset if 40 doesn't suit it.
 */
function pageOf(state: OnboardingState): ReactNode {
  if (state instanceof TermsState) return <OnboardingTermsPage state={state} />
  if (state instanceof LoginState) return <OnboardingLoginPage state={state} />
  if (state instanceof CoreSelectionStep) return <CorePage state={state} />
  if (state instanceof ProfileSelectionState) return <OnboardingProfileSelectionPage state={state} />
  return undefined
}

/**
 * Keyed by the full type of the event, each beginning with the prefix that FailureToasts listens
 * for. The texts are functions of S, so that they are looked up in the language in use when the
 * toast is shown.
 */
const failures = new Map<string, (s: S) => { title: string; subTitle?: string }>([
  ['onboarding.core_connection_failed', s => ({ title: s.cantConnectToYourTarnServer })],
  ['onboarding.core_creation_failed', s => ({ title: s.somethingWentWrong, subTitle: s.pleaseTryAgain })],
  ['onboarding.core_update_request_failed', s => ({ title: s.couldntUpdateYourTarnServer })],
  [
    'onboarding.core_syncing_failed',
    s => ({ title: s.initialSyncFailed, subTitle: s.somethingWentWrongWhileSyncingToYourTarnServer }),
  ],
])

/** Says why a step went back. It stands beside the pages, since the step that failed may have none by then. */
function FailureToasts() {
  // The component draws nothing of its own. Its empty view carries the ref of the context from
  // which the toasts are shown.
  const context = useViewContext()
  const s = useS()
  // A type without an entry in the map gives no message and is passed over silently. Spreading the
  // message hands on its subTitle where there is one; a failed connection, for example, has only a
  // title.
  useBusEventHandler('onboarding.core_', ({ type }) => {
    const message = failures.get(type)?.(s)
    if (message)
      ToastBar.showErrorToast(context, message.title, {
        ...message,
        isWrappingSubtitle: true,
        displayDurationMs: 5000,
      })
  })
  return <View ref={context.ref} />
}
