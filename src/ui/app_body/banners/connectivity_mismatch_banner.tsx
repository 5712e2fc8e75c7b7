/*
 * Invites the user to update the server while the lockout is lifted, and otherwise lets the
 * children through. The gate from the inherited scope decides which, and the component follows it,
 * so the banner comes and goes with it. The invitation reads the update state from the
 * connectivity facts: after an error it offers help, otherwise it shows the request and, where an
 * update is possible, a button. Tapping that leaves an action with the gate and then ends offline
 * mode.
 */
import type { ReactNode } from 'react'
import { CoreUpdateUtility } from '#src/core/core_update_utility.ts'
import { ActionWaitButton } from '#src/design_system/controls/buttons/composed_buttons.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { useConnectivity } from '../../connectivity_app_providers.tsx'
import { useCore } from '../../core_scope.tsx'
import { lockoutGateKey } from '../lockout/lockout_scope.ts'
import { UpdateHelpLink } from '../lockout/update_failed.tsx'
import { BottomBanner } from './bottom_banner.tsx'

/**
 * Server and application can't exchange the library, but the user goes on without the server: invites them to update it.
 * In all other cases `children` have the place.
 */
export function ConnectivityMismatchBanner({ children }: { children?: ReactNode }) {
  // Outside a lockout scope there is no gate, and the children are shown.
  const gate = useInherited(lockoutGateKey)
  useListenable(gate)
  return gate?.isLifted ? (
    <BottomBanner>
      <Invitation startAtReturn={action => gate.startAtReturn(action)} />
    </BottomBanner>
  ) : (
    children
  )
}

function Invitation({ startAtReturn }: { startAtReturn: (action: () => unknown) => void }) {
  const s = useS()
  const { connectivity } = useCore()
  const updateState = useConnectivity(facts => CoreUpdateUtility.serverInfoOf(facts).updateState)
  const canUpdate = useConnectivity(facts => CoreUpdateUtility.serverInfoOf(facts).canUpdateForSync)
  // Feeds the button's waiting state: it can be tapped while offline mode is on, and waits once
  // the tap has turned that off.
  const isOffline = useConnectivity(({ connection }) => connection.offlineMode)
  /** The lockout comes back with the connection, and then the server is asked. */
  const update = () => {
    // Left with the gate before offline mode ends. The other way round, the lockout could return
    // before there was an action for it to start.
    startAtReturn(() => CoreUpdateUtility.triggerCoreUpdate(connectivity.requests))
    connectivity.setForcedOffline(false)
  }
  // Goes before the check for a possible update, so after a failure the user gets the link to help
  // and no button, even if canUpdate is true.
  if (updateState === 'error') return <CouldNotUpdate />
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 }}>
      <View style={{ flexShrink: 1 }}>
        <BodyText bodyTextType="bodyText2" highlightValue colorId={colorIds.surface}>
          {s.timeForAnUpdate}
        </BodyText>
        <BodyText bodyTextType="bodyText2" colorId={colorIds.surface}>
          {s.updateTarnServerToReconnect}
        </BodyText>
      </View>
      {canUpdate && !CoreUpdateUtility.recentUpdateRequest && (
        <ActionWaitButton
          automationId="mismatch_banner_update_now"
          sizeCategory="small"
          waiting={!isOffline}
          squareContent={false}
          onTap={update}
        >
          {inCapitals(s.updateNow)}
        </ActionWaitButton>
      )}
    </View>
  )
}

/**
 * Stacks text and link from the start edge, in a smaller type than the invitation.
 */
function CouldNotUpdate() {
  const s = useS()
  return (
    <View style={{ alignItems: 'flex-start' }}>
      <BodyText bodyTextType="bodyText3" colorId={colorIds.surface}>
        {s.couldntUpdateYourTarnServer}
      </BodyText>
      <UpdateHelpLink
        bodyTextType="bodyText3"
        colorId={colorIds.surface}
        automationId="mismatch_banner_more_info"
      />
    </View>
  )
}
