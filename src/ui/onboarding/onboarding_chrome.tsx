/*
 * Holds the pieces that several onboarding pages share: the way back with the account's name, the
 * background, the heading and the waiting signs. The test for a reversible step and goBackFrom
 * belong together, since the first narrows a step to the kinds that the second accepts. The arrow
 * here and the phone's back guard in the frame both go through goBackFrom, so that they act alike.
 */
import { type ReactNode, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { RoundProgressIndicator } from '#src/design_system/controls/indicators/round_progress_indicator.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { CoreSelectionStep, type OnboardingState } from '#src/onboarding/onboarding_state.ts'
import { ProfileSelectionState } from '#src/onboarding/profile_steps.ts'
import { BackgroundAccent } from '#src/ui/backgrounds/background_accent.tsx'
import { HomeBackgroundAccentContentGenerator } from '#src/ui/backgrounds/home_background_accent.tsx'
import { View } from '#toolkit/views/basic.ts'
import { TouchTarget } from '#toolkit/views/touch_area.ts'
import { useAppStart } from '../connectivity_app_providers.tsx'

/**
 * The kinds of step on which goBack is called. Another reversible kind has to be added both here
 * and in isReversible, or the arrow and the phone's back won't serve it.
 */
export type ReversibleState = CoreSelectionStep | ProfileSelectionState

/** Whether there is a way back from this step. */
export const isReversible = (state: OnboardingState): state is ReversibleState =>
  state instanceof CoreSelectionStep || state instanceof ProfileSelectionState

/**
 * Returns at once and leaves the promise to unawaited, so that tap handlers and the back guard,
 * which must answer synchronously, can call it.
 */
export const goBackFrom = (state: ReversibleState): void => unawaited(state.goBack(), 'going back a step')

/** The way back, and whose account this is. */
export function LoginControl({ state }: { state: ReversibleState }) {
  // The account may be missing. The names then come to a single space and the address to an empty
  // text, so the arrow still stands and works.
  const { port } = useAppStart()
  const account = port.read(({ session }) => session.account)
  // Long names and addresses stay on one line and fade out, so they don't make the control higher.
  const line = { wrapText: false, overflowType: 'fade' } as const
  return (
    <View
      style={{
        flexDirection: 'row',
        alignItems: 'center',
        // The arrow stands at 40, in the middle of the room that takes its touches.
        paddingStart: 29,
        paddingTop: 16,
        paddingEnd: 16,
      }}
    >
      <TouchTarget>
        <InteractiveIcon
          icon="back"
          size={22}
          defaultColorId={colorIds.sectionTitle}
          automationId="onboarding_back"
          accessibilityLabel={useS().back}
          onTap={() => goBackFrom(state)}
        />
      </TouchTarget>
      {/* 8 after the arrow. */}
      <View style={{ flex: 1, marginStart: -3 }}>
        <BodyText {...line} bodyTextType="bodyText1">
          {`${account?.firstName ?? ''} ${account?.lastName ?? ''}`}
        </BodyText>
        <BodyText {...line} bodyTextType="bodyText2" colorId={colorIds.onboardingEmail}>
          {account?.email ?? ''}
        </BodyText>
      </View>
    </View>
  )
}

export function OnboardingBackground({ children }: { children?: ReactNode }) {
  // Passing a function to useState makes one generator for as long as the component is mounted.
  // Made directly in the body, there would be a new one for BackgroundAccent at every render.
  const [generator] = useState(() => new HomeBackgroundAccentContentGenerator({ mayScaleToWindow: false }))
  return (
    <View style={{ flex: 1, backgroundColor: useThemeColor(colorIds.background) }}>
      <BackgroundAccent generator={generator} />
      {children}
    </View>
  )
}

/** What a page asks for, above the button that does it. */
export const OnboardingHeading = ({ children }: { children: string }) => (
  <HeadingText
    headingType="heading5"
    colorId={colorIds.title}
    alignment="center"
    style={{ marginBottom: 40 }}
  >
    {children}
  </HeadingText>
)

/**
 * Also stands in for a delayed failure sign, which is why it is about as small as those circles.
 */
export const WaitingStatusIcon = () => (
  <RoundProgressIndicator color="#ffffff" strokeWidth={2} style={{ width: 13, height: 13 }} />
)

/**
 * The end has 40 more padding than the start, so in a column the ring stands 20 before the centre:
 * the box is 8 + 13 + 48 = 69 wide, its middle is at 34.5, and that of the ring at 14.5.
 */
export const OnboardingWaiting = () => (
  <View testID="onboarding_waiting" style={{ alignSelf: 'center', padding: 8, paddingEnd: 48 }}>
    <WaitingStatusIcon />
  </View>
)
