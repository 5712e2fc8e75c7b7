/*
 * Explains which side has to be updated and offers the update, going offline, or both. The
 * server's details are derived from the connectivity state at each render, and combined with a
 * flag, polled each second, that tells whether an update was requested recently. That flag keeps
 * the update button in place and hides the offline choice, even when the server's own state
 * doesn't show an update yet.
 */
import { useEffect, useState } from 'react'
import { clock } from '#common/clock.ts'
import type { ServerInfo } from '#src/connectivity/network/answers/server_info.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { CoreUpdateUtility } from '#src/core/core_update_utility.ts'
import { TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { connectivityKey } from '../../connectivity_app_providers.tsx'
import { useCore } from '../../core_scope.tsx'
import { LockoutHeading, LockoutPage, LockoutText } from './lockout_page.tsx'
import { UpdateCoreButton } from './update_core_button.tsx'

/**
 * An outdated application comes first, so its text is used even if the server could be updated as
 * well.
 */
function descriptionOf(s: S, { isAppSyncOutOfDate, canUpdateForSync }: ServerInfo): string {
  if (isAppSyncOutOfDate) return s.theLatestAndGreatestHasArrivedUpdateLumo
  return canUpdateForSync ? s.theLatestAndGreatestHasArrived : s.tarnServerCannotConnectWithThisVersion
}

/** Whether the server was asked to update itself only just now. */
function useRecentUpdateRequest(): boolean {
  const [isRecent, setIsRecent] = useState(CoreUpdateUtility.recentUpdateRequest)
  useEffect(() => {
    // The flag is read again on a timer, so the page can lag behind it by up to a second. Setting
    // an unchanged value causes no new render.
    const timer = clock.every(1000, () => setIsRecent(CoreUpdateUtility.recentUpdateRequest))
    return () => timer.cancel()
  }, [])
  return isRecent
}

const discovered = ({ connection }: Facts) => connection.discovered

/** Server and application speak different versions: one of them must be updated. */
export function SyncMismatchLockoutPage() {
  const { connectivity } = useCore()
  const s = useS()
  const source = useInherited(connectivityKey)!
  // Called for its subscription, not its result: a change of the discovered server renders the
  // page again, and the next line then reads the whole current state.
  useStateOf(source, discovered)
  const server = CoreUpdateUtility.serverInfoOf(source.state)
  const isRecent = useRecentUpdateRequest()
  // A recent request is enough by itself, so the button that shows the progress isn't removed
  // while the update it started is under way.
  const offersUpdate = isRecent || server.isAppSyncOutOfDate || CoreUpdateUtility.shouldPermitUpdate(server)
  // With `updateState` at 'upToDate' but a request just made, this is false: going offline is
  // withheld until the request is no longer recent.
  const canGoOffline = server.updateState !== 'inProgress' && !isRecent
  return (
    <LockoutPage
      message={
        <View style={{ alignItems: 'center', gap: 24 }}>
          <View>
            <LockoutHeading>{s.timeForAnUpdate}</LockoutHeading>
            <LockoutText>{descriptionOf(s, server)}</LockoutText>
          </View>
          {offersUpdate && <UpdateCoreButton />}
        </View>
      }
    >
      <AnimatedContentSwapper>
        {canGoOffline && (
          <TransparentButton
            automationId="lockout_use_offline"
            onTap={() => connectivity.setForcedOffline(true)}
            style={{ marginBottom: 16 }}
          >
            <BodyText bodyTextType="bodyText2" colorId={colorIds.primaryText}>
              {s.useLumoOffline}
            </BodyText>
          </TransparentButton>
        )}
      </AnimatedContentSwapper>
    </LockoutPage>
  )
}
