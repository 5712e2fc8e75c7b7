/*
 * Tells the user that the server is offline and offers two ways on: probe again, or use the
 * application offline. `isPc` selects the advice and the picture, while `isWideScreen` selects
 * sizes, spacing and the spread layout. Both controls only call connectivity and change nothing
 * here; the page goes away when the resulting facts no longer lock the application.
 */
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { PrimaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { View } from '#toolkit/views/basic.ts'
import { useCore } from '../../core_scope.tsx'
import { LockoutHeading, LockoutPage, LockoutText } from './lockout_page.tsx'

/** The server has no connection to the internet. */
export function ServerOfflineLockoutPage({ isPc }: { isPc: boolean }) {
  const { connectivity } = useCore()
  // `Message` reads the same configuration, so the frame's spread layout and the message's larger
  // sizes switch together.
  const { isWideScreen } = useAppUiConfiguration()
  const s = useS()
  // The retry button belongs to the message, beside its explanation, so only the offline link is
  // passed as a control for the bottom of the page.
  return (
    <LockoutPage message={<Message isPc={isPc} />} isSpread={isWideScreen}>
      <PrimaryTextLink automationId="lockout_use_offline" onTap={() => connectivity.setForcedOffline(true)}>
        <BodyText
          {...(isWideScreen
            ? { bodyTextType: 'bodyText1', highlightValue: true }
            : { bodyTextType: 'bodyText2', decoration: 'underline' })}
          colorId={colorIds.link}
        >
          {s.lockoutPageUseOffline}
        </BodyText>
      </PrimaryTextLink>
    </LockoutPage>
  )
}

/**
 * The first half says what is wrong and what to check, the second what to do once that is fixed.
 * Both take their wording from `isPc`, so a new kind of server needs a text in each half as well
 * as a picture.
 */
function Message({ isPc }: { isPc: boolean }) {
  const { connectivity } = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  const s = useS()
  // Two of them stand side by side on a phone that is held sideways, where there is no room for one below the other.
  const half = { alignItems: 'center', flexGrow: 1, flexBasis: isWideScreen ? '100%' : 280 } as const
  // Two halves with a basis of 280 and the gap of 16 need 576 in width. A row of 600 holds both
  // and they grow to share the remaining 24; a row of 400 wraps the second below the first. On
  // wide screens the basis of 100% makes each half fill a row of its own, whatever the width.
  return (
    <View style={{ width: '100%', flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16 }}>
      <View style={half}>
        <LockoutHeading>{s.lockoutPageOffline}</LockoutHeading>
        <View style={{ width: '100%', alignItems: 'center', marginTop: isWideScreen ? 16 : 8, gap: 16 }}>
          <LockoutText bodyTextType="bodyText1" isStrong={isWideScreen}>
            {isWideScreen ? s.lockoutPageServerDisconnected : s.lockoutPageDisconnected}
          </LockoutText>
          <LockoutText bodyTextType="bodyText1" isStrong={isWideScreen}>
            {isPc ? s.lockoutPageEnsureAwake : s.lockoutPageEnsureOnline}
          </LockoutText>
          <TarnImage
            image={isPc ? 'tarnServerOfflinePc' : 'tarnServerOfflineOs'}
            style={
              isWideScreen
                ? { width: '100%', maxWidth: 326, height: 80, marginVertical: 64 }
                : { alignSelf: 'stretch', width: 'auto', marginHorizontal: 64, marginVertical: 16 }
            }
          />
        </View>
      </View>
      <View style={half}>
        <LockoutHeading>{s.lockoutPageFixed}</LockoutHeading>
        <View style={{ marginTop: isWideScreen ? 10 : 16 }}>
          <LockoutText bodyTextType={isWideScreen ? 'bodyText2' : 'bodyText1'}>
            {isPc ? s.lockoutPageTryAgainAwake : s.lockoutPageTryAgain}
          </LockoutText>
        </View>
        <PrimaryButton
          sizeCategory="large"
          automationId="lockout_retry"
          onTap={() => connectivity.probeForUser()}
          style={{ marginTop: isWideScreen ? 34 : 24 }}
        >
          {s.lockoutPageRetry}
        </PrimaryButton>
      </View>
    </View>
  )
}
