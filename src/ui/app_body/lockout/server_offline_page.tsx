import { useEffect, useState } from 'react'
import { clock } from '#common/clock.ts'
import { ActionWaitButton } from '#src/design_system/controls/buttons/composed_buttons.tsx'
import { PrimaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { View } from '#toolkit/views/basic.ts'
import { useCore } from '../../core_scope.tsx'
import { LockoutHeading, LockoutPage, LockoutText } from './lockout_page.tsx'

/** The server has no connection to the internet. */
export function ServerOfflineLockoutPage({ isPc }: { isPc: boolean }) {
  const { connectivity } = useCore()
  const s = useS()
  return (
    <LockoutPage message={<Message isPc={isPc} />}>
      <PrimaryTextLink
        text={s.lockoutPageUseOffline}
        automationId="lockout_use_offline"
        onTap={() => connectivity.setForcedOffline(true)}
      />
    </LockoutPage>
  )
}

function Message({ isPc }: { isPc: boolean }) {
  const { isWideScreen } = useAppUiConfiguration()
  const s = useS()
  // Two of them stand side by side on a phone that is held sideways, where there is no room for one below the other.
  const half = { alignItems: 'center', gap: 16, flexGrow: 1, flexBasis: isWideScreen ? '100%' : 280 } as const
  return (
    <View style={{ width: '100%', flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16 }}>
      <View style={half}>
        <LockoutHeading>{s.lockoutPageOffline}</LockoutHeading>
        <LockoutText isStrong={isWideScreen}>
          {isWideScreen ? s.lockoutPageServerDisconnected : s.lockoutPageDisconnected}
        </LockoutText>
        <LockoutText isStrong={isWideScreen}>
          {isPc ? s.lockoutPageEnsureAwake : s.lockoutPageEnsureOnline}
        </LockoutText>
        <TarnImage
          image={isPc ? 'tarnServerOfflinePc' : 'tarnServerOfflineOs'}
          style={{ width: '100%', maxWidth: 326, height: 80, marginVertical: isWideScreen ? 64 : 16 }}
        />
      </View>
      <View style={half}>
        <LockoutHeading>{s.lockoutPageFixed}</LockoutHeading>
        <LockoutText>{isPc ? s.lockoutPageTryAgainAwake : s.lockoutPageTryAgain}</LockoutText>
        <RetryButton />
      </View>
    </View>
  )
}

/** About as long as a server takes to answer, if it does. Then this page goes by itself. */
const longestAnswer = 5000

function RetryButton() {
  const { connectivity } = useCore()
  const s = useS()
  const [isTrying, setIsTrying] = useState(false)
  useEffect(() => {
    if (!isTrying) return
    const timer = clock.after(longestAnswer, () => setIsTrying(false))
    return () => timer.cancel()
  }, [isTrying])
  const retry = () => {
    setIsTrying(true)
    connectivity.probeForUser()
  }
  return (
    <ActionWaitButton
      sizeCategory="large"
      automationId="lockout_retry"
      waiting={isTrying}
      squareContent={false}
      onTap={retry}
      style={{ marginTop: 8 }}
    >
      {s.lockoutPageRetry}
    </ActionWaitButton>
  )
}
