/*
 * Shows the library's live radio stations, as rows on a narrow screen and as a grid of tiles on a
 * wide one. The page component says how the state is created, and the inner component fetches that
 * state by its class, so it has to be rendered beneath the page. Both layouts draw the same
 * `stations`, which the state has already filtered and sorted, and both are given the same
 * placeholder.
 */
import { SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { StationRow, StationTile } from '#src/ui/objects/discoveries/station_views.tsx'
import { usePageState } from '#src/ui/pages/base_page.tsx'
import { missingServerError } from '#src/ui/pages/page_messages.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import {
  BaseBrowserPage,
  BrowserBody,
  BrowserRows,
  useBrowserFrame,
  useBrowserPlaceholder,
} from './browser_page.tsx'
import { LibraryStationBrowserPageState } from './library_station_browser_page_state.ts'
import { TabletBrowserHeading } from './tablet/tablet_browser_headings.tsx'
import { TabletBrowserScrollView } from './tablet/tablet_browser_views.tsx'
import { TabletTileGrid } from './tablet/tablet_tile_grid.tsx'

/** The live radio stations of the library. */
export const LibraryStationBrowserPage = () => (
  <BaseBrowserPage
    pageLabel="Library station browser"
    automationIdPrefix="stationbrowser"
    createPageState={core => new LibraryStationBrowserPageState(core)}
  >
    <LibraryStationBrowser />
  </BaseBrowserPage>
)

function LibraryStationBrowser() {
  const s = useS()
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  // The assertion holds because this component is rendered inside `BaseBrowserPage`, whose
  // `createPageState` makes exactly this class.
  const state = usePageState(LibraryStationBrowserPageState)!
  const { stations, hasFilterMatches, isNotEmpty } = state
  // Counted after filtering: when 3 of 12 stations match, both layouts get 3 items and the wide
  // heading's subtitle says 3 as well.
  const itemCount = stations.length
  const nothingFound = useBrowserPlaceholder({
    isNotEmpty,
    hasFilterMatches,
    noContent: {
      icon: 'radio',
      description: s.youDontHaveAnyLiveRadioStationsInYourLibrary,
      actionLabel: s.browseLiveRadioStations,
      action: () => Navigate.stationBrowser(context),
    },
  })
  // What the browser has to say about an empty or filtered-out list goes first; the missing server
  // is mentioned only when there is no such placeholder.
  const placeholder = nothingFound || missingServerError(state)
  // The hooks all stand above this branch, because their order must stay the same when the width
  // changes between renders.
  if (!isWideScreen) {
    return (
      <BrowserBody title={s.myLiveRadio} placeholder={placeholder}>
        <BrowserRows
          itemCount={itemCount}
          rowHeight={80}
          renderRow={index =>
            stations[index] && <StationRow station={stations[index]} useFixedWidth={false} />
          }
        />
      </BrowserBody>
    )
  }
  return (
    <TabletBrowserScrollView
      placeholder={placeholder}
      heading={
        <TabletBrowserHeading
          title={s.myLiveRadio}
          subtitle={s.xStations(itemCount)}
          accessories={<BrowseStations />}
          showsSeparator
        />
      }
    >
      <TabletTileGrid
        itemCount={itemCount}
        columns={{ minTileWidth: 160 }}
        rowPadding={28}
        topPadding={28}
        renderTile={(index, size) => <StationTile station={stations[index]!} size={size} />}
      />
    </TabletBrowserScrollView>
  )
}

/**
 * Leads to the same place as the action offered for an empty library, so the wide layout has that
 * way in its heading too.
 */
function BrowseStations() {
  const context = useViewContext()
  const { id } = useBrowserFrame()
  const { browseRadioStations } = useS()
  return (
    <SecondaryButton automationId={id('browsestations')} onTap={() => Navigate.stationBrowser(context)}>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
        <Icon name="radio" size={20} />
        <Text>{browseRadioStations}</Text>
      </View>
    </SecondaryButton>
  )
}
