/*
 * Draws one server as a tile with its name, a button, and below them either the progress of a sync
 * or a notice on how it can be reached. Two inputs decide this together: the step tells what
 * onboarding is doing, and the server's status picks the texts from serverStatusLooks. The row
 * follows the server and asks it to work out its status once it is listening. A press goes to
 * onSelect, except where the app itself needs an update and the store is opened.
 */
import { type ReactNode, useEffect, useRef } from 'react'
import type { Core } from '#src/core/core.ts'
import { ActionWaitButton } from '#src/design_system/controls/buttons/composed_buttons.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { SurfaceContainer } from '#src/design_system/controls/surfaces.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { webLinks } from '#src/environment/web_links.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { formatTimeAgoDetailed } from '#src/l10n/time_ago.ts'
import { CoreConnectingState, CoreUpdatingState } from '#src/onboarding/connecting_steps.ts'
import { CoreSyncingState } from '#src/onboarding/core_steps.ts'
import type { OnboardingCore } from '#src/onboarding/onboarding_core.ts'
import type { CoreSelectionStep } from '#src/onboarding/onboarding_state.ts'
import { SyncResponseStatus } from '#src/records/sync_response_status.ts'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { appStoreUriKey } from '#src/ui/navigation/app_store_uri.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { TarnCoreOperationStatusIcon } from './operation_status_icon.tsx'
import { type ServerStatusLook, serverStatusLooks } from './server_status.ts'
import { TarnCoreSyncStatus } from './tarn_core_sync_status.tsx'

/**
 * Shared by the rows of this file, so that icons, texts and buttons are centred on one line.
 */
const line = { flexDirection: 'row', alignItems: 'center' } as const
/** Below the server's name, all texts begin where that does. */
const indent = 28

/** What the page's rows and notices stand on. */
export const TarnCoreRowBackgroundTileWrapper = ({ children }: { children?: ReactNode }) => (
  <View testID="onboarding_server" style={{ marginVertical: 8 }}>
    <SurfaceContainer surfaceStyle="standard" style={{ padding: 16 }}>
      {children}
    </SurfaceContainer>
  </View>
)

export interface TarnCoreRowProps {
  /** The step that the user is at. */
  state: CoreSelectionStep
  /**
   * The row listens to this object and reads its status and state afresh at each render.
   */
  server: OnboardingCore
  /** Only while it synchronises. */
  core?: Core
  /**
   * Left out where the row isn't a choice. The status is then not worked out from here, and a
   * press on a connect or update button does nothing.
   */
  onSelect?: (server: OnboardingCore) => void
}

/** One of the account's servers, and what the user can do about it. */
export function TarnCoreRow({ state, server, core, onSelect }: TarnCoreRowProps) {
  useListenable(server)
  // Kept in a ref, so an answer doesn't redraw the row by itself. The next render hands the latest
  // one to TarnCoreSyncStatus.
  const lastSyncStatus = useRef<SyncResponseStatus>(undefined)
  useBusEventHandler('sync.responseStatus', ({ payload }) => {
    // A payload that doesn't parse has no data, so it replaces the former answer with undefined.
    lastSyncStatus.current = SyncResponseStatus.safeParse(payload).data
  })
  // The effect below depends on this flag and not on the function. A parent that makes a new
  // onSelect at each render would otherwise have the status worked out again every time.
  const isChoice = onSelect !== undefined
  // By now the row listens, without which a new server doesn't find out how it stands.
  useEffect(() => {
    // Runs again for another server, or when the row becomes a choice.
    if (isChoice) server.recalculateTarnCoreStatus()
  }, [server, isChoice])
  // While the server is being connected to and its library fetched, there is nothing to say about reaching it.
  const isBusy = server.state === 'selecting' || core !== undefined
  // While an update runs, the step outranks the status: a row with WarnUpdateRequired changes from
  // its alert and call for an update to the bare text of `updating`. ConnectButton looks the
  // status up for itself, so its label stays that of the status.
  const look = state instanceof CoreUpdatingState ? updating : serverStatusLooks[server.status]
  // With a core, the sync takes the place of the notice. While the server is 'selecting' and there
  // is no core yet, neither is shown, and the tile has just the name and the button.
  return (
    <TarnCoreRowBackgroundTileWrapper>
      <View testID="onboarding_core_row" style={line}>
        <ServerName>{server.server.name}</ServerName>
        <View style={{ marginStart: 16, marginEnd: 9 }}>
          <ConnectButton state={state} server={server} onSelect={onSelect} />
        </View>
      </View>
      {core && (
        <View style={{ marginTop: 16 }}>
          <TarnCoreSyncStatus core={core} status={lastSyncStatus.current} />
        </View>
      )}
      {!isBusy && <ServerStatus look={look} server={server} />}
    </TarnCoreRowBackgroundTileWrapper>
  )
}

/** In place of the call for an update that is under way. */
const updating: ServerStatusLook = { title: s => s.updatingDots, button: s => s.updateNow }

/** A server of which this version can't read more than its name. */
export const TarnCoreUnreadableRow = ({ name }: { name: string }) => (
  <TarnCoreRowBackgroundTileWrapper>
    <View style={line}>
      <ServerName>{name}</ServerName>
    </View>
  </TarnCoreRowBackgroundTileWrapper>
)

/**
 * The icon's 20 and the gap of 28 - 20 = 8 add up to `indent`, so the name starts where the texts
 * below it do. The 20 stands in both places and has to change in both. Names longer than two lines
 * end in an ellipsis.
 */
const ServerName = ({ children }: { children: string }) => (
  <View style={[line, { flex: 1, gap: indent - 20 }]}>
    <Icon name="server" size={20} style={{ color: useThemeColor(colorIds.sectionTitle) }} />
    <BodyText
      bodyTextType="bodyText1"
      highlightValue
      maxTextLines={2}
      overflowType="ellipsis"
      style={{ flex: 1 }}
    >
      {children}
    </BodyText>
  </View>
)

/**
 * The hooks stand before the early return, since React needs them called in the same order at each
 * render.
 */
function ConnectButton({ state, server, onSelect }: Pick<TarnCoreRowProps, 'state' | 'server' | 'onSelect'>) {
  const s = useS()
  const storeUri = useInherited(appStoreUriKey)
  const { button } = serverStatusLooks[server.status]
  // Two statuses have no button: an update is required but none is available, or an update has
  // failed.
  if (!button) return null
  // Both flags come from the step, not from the server, so rows that are given the same step show
  // the same sign. The button waits while connecting or updating, and carries a check mark instead
  // of its label once the sync has begun.
  const isWaiting = state instanceof CoreConnectingState || state instanceof CoreUpdatingState
  const isDone = state instanceof CoreSyncingState
  const press = () => {
    // Where the app is what needs the update, selecting the server wouldn't help, so the press
    // opens the store. Without a store address it does nothing.
    if (server.status !== 'WarnClientUpdateRequired') onSelect?.(server)
    else if (storeUri) openWebPage(storeUri)
  }
  return (
    <ActionWaitButton
      automationId="onboarding_core_connect"
      // There may be several of them.
      accessibilityLabel={`${button(s)}, ${server.server.name}`}
      waiting={isWaiting}
      squareContent={isDone}
      onTap={press}
    >
      {isDone ? <Icon name="check" size={20} /> : button(s)}
    </ActionWaitButton>
  )
}

/**
 * Shows two independent parts, each only if the look has it: the line with the availability sign,
 * and the title with its subtitle. A subtitle without a title isn't shown. `Success` gives just
 * the first part, `WarnUpdateRequired` just the second, and `Warn` both.
 */
function ServerStatus({ look, server }: { look: ServerStatusLook; server: OnboardingCore }) {
  const s = useS()
  const { availability, icon, title, subtitle } = look
  // May be missing. It is then passed on without being formatted, and the text for
  // ErrorCannotConnect becomes empty beside its sign.
  const { lastSeen } = server.server
  const text = { bodyTextType: 'bodyText2', colorId: colorIds.white } as const
  // The status as key mounts a new sign when it changes, for example from 'success' to
  // 'failureDelayed'. Both errors of reach have 'failureDelayed', so going from one to the other
  // keeps the sign and doesn't start its minute again. The column before the title is `indent`
  // wide even without an icon, which keeps the title below the name. After a failed update the
  // subtitle is a link to the help page, so it is highlighted in place of the title.
  return (
    <>
      {availability && (
        <View style={[line, { marginTop: 5, paddingStart: indent, gap: 6 }]}>
          <TarnCoreOperationStatusIcon key={availability.status} status={availability.status} />
          <BodyText bodyTextType="bodyText3" colorId={colorIds.white} style={{ flex: 1 }}>
            {availability.text(s, lastSeen && formatTimeAgoDetailed(s, lastSeen))}
          </BodyText>
        </View>
      )}
      {title && (
        <View style={[line, { marginTop: 16 }]}>
          <View style={{ width: indent, alignItems: 'flex-start' }}>
            {icon && <StatusIcon icon={icon} />}
          </View>
          <View style={{ flex: 1 }}>
            <BodyText {...text} highlightValue={icon !== 'failure'}>
              {title(s)}
            </BodyText>
            {subtitle &&
              (icon === 'failure' ? (
                <InteractionScaler
                  onTap={() => openWebPage(webLinks.updateHelp())}
                  style={{ alignSelf: 'flex-start' }}
                >
                  <BodyText {...text} highlightValue>
                    {subtitle(s)}
                  </BodyText>
                </InteractionScaler>
              ) : (
                <BodyText {...text}>{subtitle(s)}</BodyText>
              ))}
          </View>
        </View>
      )}
    </>
  )
}

/**
 * The colour is read before the branch, so that the hook runs for both icons. The failure here is
 * shown at once, without the grace period, because an update that failed isn't expected to turn
 * out well by waiting.
 */
const StatusIcon = ({ icon }: { icon: 'alert' | 'failure' }) => {
  const color = useThemeColor(colorIds.objectIcon)
  if (icon === 'alert') return <Icon name="alert" style={{ color }} />
  return (
    <View style={{ paddingStart: 2 }}>
      <TarnCoreOperationStatusIcon status="failure" />
    </View>
  )
}
