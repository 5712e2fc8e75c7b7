/*
 * Shows recent activity on the home page as up to two tabs, played and added, with the offer to
 * listen on at the head of the first. HomeRecentActivity gathers the data and turns it into
 * ActivityTab objects, whose tiles are functions still waiting for a size. The phone or the tablet
 * layout then supplies that size and draws the tabs. The offer comes from the shared
 * ContinueListeningCubit, the rest from the cubit passed in.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import {
  ContinueListeningCubit,
  playedBesideContinue,
} from '#src/continue_listening/continue_listening_cubit.ts'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import type { RecentActivityCubit } from '#src/library/recents/recent_activity_cubit.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import { TabletSectionMoreButton } from '#src/ui/browsers/tablet/tablet_browser_headings.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { RecentTile, useKnownRecents } from '#src/ui/objects/recent_tile.tsx'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { Section, useRememberedTab } from '#src/ui/sections/section.tsx'
import { TabletTileOwnWidth, TabletTileRow } from '#src/ui/sections/tablet_rows.tsx'
import { TabletTabbedSectionHeader } from '#src/ui/sections/tablet_sections.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ContinueTile } from './continue_tile.tsx'

/**
 * Tiles are functions because the width is not known when the tabs are made: the phone layout
 * passes a fixed 150, the tablet row passes whatever size it works out. showAll opens the full
 * list on this same tab.
 */
interface ActivityTab {
  name: 'played' | 'added'
  label: string
  tiles: readonly ((size: number) => ReactNode)[]
  showAll: () => void
}

/**
 * Both layouts use this to remember the chosen tab and to begin the storage ids of their rows, so
 * a new value would lose touch with what was stored under the old one.
 */
const sectionId = 'HomeRecentActivity'
/** What was played and what was added of late, after the offer to listen on to something. */
export function HomeRecentActivity({ cubit }: { cubit: RecentActivityCubit }) {
  const s = useS()
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  const recents = useStateOf(cubit)
  const recentlyPlayed = useKnownRecents(recents.recentlyPlayed)
  const recentlyAdded = useKnownRecents(recents.recentlyAdded)
  // All hooks have to run before the early return for empty tabs further down, so this one cannot
  // be moved behind it.
  const continueTile = useContinueTile()
  // Takes its arguments in three steps: the tab, then the recent, then the size. The first step
  // gives a function that fits straight into map, the second gives the tile function that
  // ActivityTab holds.
  const tileOf = (tileContext: 'played' | 'added') => (recent: Recent) => (size: number) => (
    <RecentTile key={recent.recentId} recent={recent} size={size} tileContext={tileContext} />
  )
  // The scope is now the outermost element in the list, so it needs the key; the one on the tile
  // inside does not count for the list.
  const addedTileOf = (recent: Recent) => (size: number) => (
    <BadgeScope key={recent.recentId} of="library">
      {tileOf('added')(recent)(size)}
    </BadgeScope>
  )
  // The same cubit goes along to the full list, which can then work with what has already been
  // loaded.
  const showAll = (initialTab: ActivityTab['name']) => () =>
    Navigate.viewAllRecentActivity(context, { recentActivity: cubit, initialTab })
  // The recents pass through playedBesideContinue together with the state of the offer, so what is
  // listed can depend on what is offered. With one offer and four recents left over, the tab holds
  // five tiles, the offer first.
  const played = playedBesideContinue(recentlyPlayed, continueTile.state).map(tileOf('played'))
  const all: ActivityTab[] = [
    {
      name: 'played',
      label: s.played,
      tiles: [...continueTile.tiles, ...played],
      showAll: showAll('played'),
    },
    { name: 'added', label: s.added, tiles: recentlyAdded.map(addedTileOf), showAll: showAll('added') },
  ]
  // A tab without tiles is dropped. An offer alone is enough to keep the played tab, and with
  // neither tab left the whole section disappears, heading included.
  const tabs = all.filter(({ tiles }) => tiles.length > 0)
  if (tabs.length === 0) return null
  return (
    <BadgeScope of="anything">
      {isWideScreen ? <TabletRecentActivity tabs={tabs} /> : <PhoneRecentActivity tabs={tabs} />}
    </BadgeScope>
  )
}

/**
 * Returns the state next to the tiles because the caller needs it to choose the played recents.
 */
function useContinueTile() {
  const context = useViewContext()
  const cubit = di.get(ContinueListeningCubit)
  const state = useStateOf(cubit)
  const { session } = state
  const play = async () => {
    // Stops when playing has worked, and also when the view went away during the wait, since the
    // toast needs a mounted context. What remains is a failure in front of a listener who is still
    // there.
    if ((await cubit.play('lumo')) || !context.mounted) return
    // Texts come from S.of here because a hook cannot be called from a callback.
    new ToastBar('error', { title: S.of(context).thereWasAnErrorStartingPlayback }).show(context)
  }
  // The session is asserted to exist, which holds because the tile is handed out below only when
  // there is one.
  const tile = (width: number) => (
    <TabletTileOwnWidth key="continue">
      <ContinueTile
        session={session!}
        isStarting={state.type === 'starting'}
        width={width}
        onTap={() => unawaited(play(), 'listening on')}
        onDismissed={dismissed => unawaited(cubit.dismiss(dismissed), 'dismissing an offer to listen on')}
        onShown={shown => cubit.reportShown(shown, 'lumo')}
      />
    </TabletTileOwnWidth>
  )
  // A list of none or one, so the caller can spread it without a check.
  return { state, tiles: session ? [tile] : [] }
}

/**
 * Serves as the carousel's item width and as the size given to each tile, which keeps the two
 * equal.
 */
const tileSize = 150

/**
 * The carousel is keyed by tab name, so changing tabs mounts a new one instead of reusing the old
 * one's state. Its storage id differs as well, for example HomeRecentActivityPlayed.
 */
function PhoneRecentActivity({ tabs }: { tabs: readonly ActivityTab[] }) {
  const s = useS()
  return (
    <Section
      superTitle={s.recentActivity}
      superTitleAutomationId="home_recent_activity_heading"
      diagnosticName={s.recentActivity}
      sectionId={sectionId}
      tabsAutomationId="home_recent_activity_tabs"
      padding={{ paddingBottom: 40 }}
      tabs={tabs.map(({ name, label, tiles, showAll }) => ({
        label,
        automationId: `home_recent_activity_${name}`,
        headerItemInfo: {
          automationId: `home_recent_activity_${name}_more`,
          onPressed: showAll,
        },
        child: (
          <Carousel
            key={name}
            height={248}
            itemWidth={tileSize}
            storageId={`${sectionId}${name === 'played' ? 'Played' : 'Added'}`}
            automationId="home_recent_activity_row"
            items={tiles.map(tile => tile(tileSize))}
          />
        ),
      }))}
    />
  )
}

function TabletRecentActivity({ tabs }: { tabs: readonly ActivityTab[] }) {
  const s = useS()
  const { pageMargin } = useAppUiConfiguration()
  // The tabs can change while the page is open, as one drops out when it has no tiles. The choice
  // is therefore looked up among the present tabs, and the case of no tab is handled next.
  const { tab, controller, choose } = useRememberedTab(sectionId, tabs)
  if (!tab) return null
  const { name, tiles, showAll } = tab
  // These names belong to the chosen tab, while the map over tabs below shadows name with that of
  // each tab in turn. The storage id of the row is built differently from the phone's, so the two
  // layouts do not share a scroll position.
  return (
    <UiLogPoint sectionName={s.recentActivity}>
      <View style={{ paddingBottom: 44 }}>
        <View style={{ paddingHorizontal: pageMargin, paddingBottom: 18 }}>
          <TabletTabbedSectionHeader
            title={s.recentActivity}
            titleAutomationId="home_recent_activity_heading"
            tabs={tabs.map(({ name, label }) => ({ label, automationId: `home_recent_activity_${name}` }))}
            tabsAutomationId="home_recent_activity_tabs"
            controller={controller}
            onTabSelected={choose}
          >
            <TabletSectionMoreButton
              automationId={`home_recent_activity_${name}_more`}
              logName={`More button (${name})`}
              onTap={showAll}
            />
          </TabletTabbedSectionHeader>
        </View>
        <TabletTileRow
          itemCount={tiles.length}
          itemBuilder={(index, size) => tiles[index]!(size)}
          captionHeight={98}
          storageId={`${sectionId}home_recent_activity_${name}`}
          automationId="home_recent_activity_row"
        />
      </View>
    </UiLogPoint>
  )
}
