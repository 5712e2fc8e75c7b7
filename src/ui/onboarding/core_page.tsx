/*
 * Shows the part of onboarding that deals with servers, from the search to the loading of the
 * library. The page is given the current step and picks a view by its class, so the steps drive
 * the display and the views hold no progress of their own. Choices go back the other way, as calls
 * on the step or on its manager. While searching and selecting, a revoked session takes precedence
 * and puts a request to log in again in place of the content.
 */
import { type ReactNode, useReducer } from 'react'
import { sessionRevokedAt } from '#src/connectivity/network/answers/screen_answer.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { DelayedWidget } from '#src/design_system/controls/timed_displays.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { CoreConnectingState, CoreUpdatingState } from '#src/onboarding/connecting_steps.ts'
import { CoreInitializingState, CoreSyncingState } from '#src/onboarding/core_steps.ts'
import { OnboardingCore } from '#src/onboarding/onboarding_core.ts'
import type { CoreSelectionStep } from '#src/onboarding/onboarding_state.ts'
import { CoreSearchState, CoreSelectionState } from '#src/onboarding/server_list_steps.ts'
import { LogInAgainButton } from '#src/ui/connection/log_in_again_button.tsx'
import { WebAuthUi } from '#src/ui/connection/web_auth_ui.tsx'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { useAppStart, useConnectivity } from '../connectivity_app_providers.tsx'
import { OnboardingWaiting, WaitingStatusIcon } from './onboarding_chrome.tsx'
import { TarnCoreRow, TarnCoreRowBackgroundTileWrapper, TarnCoreUnreadableRow } from './tarn_core_row.tsx'

/**
 * How long the search goes on before a second line says that it is taking longer than usual.
 */
const searchPatience = 5000

/** The search for a server, and all that happens until the chosen one has brought its library. */
export function CorePage({ state }: { state: CoreSelectionStep }) {
  // The count itself is of no use; raising it makes the page render again. That is needed because
  // going back changes a flag inside the same step object, which React can't notice by comparing
  // props.
  const [, rebuild] = useReducer((count: number) => count + 1, 0)
  // The step says by its own flag whether it is on its way back.
  useBusEventHandler('onboarding.go_back', rebuild)
  return (
    <View style={{ paddingTop: 16 }}>
      {state.isGoingBack ? <OnboardingWaiting /> : <CoreWidgetForState state={state} />}
    </View>
  )
}

/**
 * Search and selection are wrapped in the check for a revoked session, but the later steps are
 * not. What matches none of the classes named falls through to the end, where the row is built
 * from the bound entry.
 */
function CoreWidgetForState({ state }: { state: CoreSelectionStep }) {
  if (state instanceof CoreSearchState)
    return (
      <LogInAgainOr state={state}>
        <CoreSearchWidget />
      </LogInAgainOr>
    )
  if (state instanceof CoreSelectionState)
    return (
      <LogInAgainOr state={state}>
        <CoreSelectionWidget state={state} />
      </LogInAgainOr>
    )
  // These steps carry the chosen server themselves, so its row can be drawn without a bound entry.
  if (state instanceof CoreConnectingState || state instanceof CoreUpdatingState)
    return <TarnCoreRow state={state} server={state.core} />
  if (state instanceof CoreInitializingState) return <CoreInitializingWidget />
  const { boundEntry } = state
  // Only the syncing step has a core to offer. In other steps the row is drawn without one.
  const core = state instanceof CoreSyncingState ? state.core : undefined
  // With no bound entry there is no server to name, and nothing is drawn.
  return boundEntry && <TarnCoreRow state={state} server={new OnboardingCore(boundEntry)} core={core} />
}

/** Black, where the chosen server's row was. It is there for a moment. */
const CoreInitializingWidget = () => <View style={{ minHeight: 72, backgroundColor: '#000000' }} />

/**
 * Says at once that the search is running. The hint about its length comes later, from the delayed
 * part, and joins the first line without replacing it.
 */
function CoreSearchWidget() {
  const s = useS()
  return (
    <View style={{ alignItems: 'center', paddingTop: 24, gap: 24 }}>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 40 }}>
        <WaitingStatusIcon />
        <BodyText bodyTextType="bodyText2" highlightValue>
          {s.searchingForTarnServer}
        </BodyText>
      </View>
      <DelayedWidget delay={searchPatience}>
        <BodyText bodyTextType="bodyText2" alignment="center">
          {s.tarnServerSearchTakingLongerThanNormal}
        </BodyText>
      </DelayedWidget>
    </View>
  )
}

function CoreSelectionWidget({ state }: { state: CoreSelectionState }) {
  const { servers } = state
  // The step keeps the same list object while servers come and go, so the list has to be listened
  // to. It stands before the early return, so that an empty list is followed too and the first
  // server found replaces the message.
  useListenable(servers)
  if (servers.isEmpty) return <NoCoresFoundRow />
  // Servers that can be chosen come first, and a tap on one tells the step. Those that couldn't be
  // read follow by name alone and are given nothing to select.
  return (
    <View>
      {servers.cores.map(server => (
        <TarnCoreRow
          key={server.server.coreId}
          state={state}
          server={server}
          onSelect={chosen => state.selectCore(chosen)}
        />
      ))}
      {servers.unreadable.map(({ coreId, name }) => (
        <TarnCoreUnreadableRow key={coreId} name={name} />
      ))}
    </View>
  )
}

const NoCoresFoundRow = () => (
  <TarnCoreRowBackgroundTileWrapper>
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
      <Icon name="alert" size={32} style={{ color: useThemeColor(colorIds.sectionTitle) }} />
      <BodyText bodyTextType="bodyText1" highlightValue>
        {useS().noTarnServersFound}
      </BodyText>
    </View>
  </TarnCoreRowBackgroundTileWrapper>
)

/** Somebody whose sign-in was ended elsewhere finds no server until it is renewed. */
function LogInAgainOr({ state, children }: { state: CoreSelectionStep; children: ReactNode }) {
  const { revocationBit } = useAppStart()
  // Listened to separately from the connection, because either of the two can change while the
  // other stays the same.
  useListenable(revocationBit)
  const isRevoked = useConnectivity(sessionRevokedAt)
  // Both signs have to agree before the content is replaced. The bit must be exactly true, so a
  // value that isn't set yet leaves the children in place.
  return isRevoked && revocationBit.value === true ? <LogInAgain state={state} /> : children
}

/**
 * The manager runs the sign-in but knows nothing of views. It is therefore given a function that
 * opens the web page for an address, bound to the context of the button that was pressed.
 */
function LogInAgain({ state }: { state: CoreSelectionStep }) {
  return (
    <View style={{ alignItems: 'center', paddingTop: 24, gap: 16 }}>
      <BodyText bodyTextType="bodyText2" highlightValue alignment="center">
        {useS().logInAgainToContinue}
      </BodyText>
      <LogInAgainButton
        appearance="lockout"
        action={context => state.manager.logInAgain(address => WebAuthUi.show(context, address))}
      />
    </View>
  )
}
