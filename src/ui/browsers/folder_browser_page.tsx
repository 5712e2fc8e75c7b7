/*
 * Draws the folder browser: favourites first, then the folder locations, in one layout for phones
 * and another for wide screens. The base page creates the page state, and both layouts take it
 * from there through `usePageState`, so they hold no data of their own. `FolderBrowser` picks the
 * layout and works out the placeholder for either of them. Taps on the tablet rows and cards lead
 * to the folder's details through `Navigate`.
 */
import type { ReactNode } from 'react'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { FolderItem, FolderLocation } from '#src/records/folder_records.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { FolderItemFolderIcon } from '#src/ui/objects/folders/folder_icon.tsx'
import { FolderLocationPathIndicator } from '#src/ui/objects/folders/folder_path.tsx'
import {
  FolderFavoritesRowCard,
  FolderItemTile,
  FolderLocationRow,
} from '#src/ui/objects/folders/folder_rows.tsx'
import { usePageState } from '#src/ui/pages/base_page.tsx'
import { missingServerError } from '#src/ui/pages/page_messages.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { BaseBrowserPage, BrowserBody, BrowserRows, useBrowserPlaceholder } from './browser_page.tsx'
import { FolderBrowserPageState } from './folder_browser_page_state.ts'
import { FolderGrid } from './folder_grid.tsx'
import { TabletBrowserHeading } from './tablet/tablet_browser_headings.tsx'
import { TabletBrowserScrollView } from './tablet/tablet_browser_views.tsx'
import { useTabletCardStyle } from './tablet/tablet_card_style.ts'
import { TabletTileGrid } from './tablet/tablet_tile_grid.tsx'

/** The way into the folders of the server's storage. */
export const FolderBrowserPage = () => (
  <BaseBrowserPage
    pageLabel="Folder browser"
    automationIdPrefix="folderbrowser"
    createPageState={core => new FolderBrowserPageState(core)}
    refreshesOnReturn
    loadingIndicatorDelay={0}
  >
    <FolderBrowser />
  </BaseBrowserPage>
)

/**
 * All hooks run before the branch on `isWideScreen`. React needs them in the same order at every
 * render, also when the window changes between the two layouts.
 */
function FolderBrowser() {
  const s = useS()
  const { isOffline } = useCore().connectivity
  const { isWideScreen } = useAppUiConfiguration()
  // The `!` holds because this is drawn inside `FolderBrowserPage`, which creates a state of this
  // class.
  const state = usePageState(FolderBrowserPageState)!
  const { favorites, locations, hasLoaded, isLoading, isEmpty, hasNothingToShow } = state
  const margins = usePagePadding()
  // Offline, `hasNothingToShow` is enough to bring the placeholder, with the text about going
  // online. Online, it takes `isEmpty`; until then the page keeps its headings even if there is
  // little below them.
  const nothing = useBrowserPlaceholder({
    isNotEmpty: !isEmpty && !(hasNothingToShow && isOffline),
    noContent: {
      icon: 'folder',
      description: isOffline ? s.goOnlineToBrowseYourFolders : s.youDontHaveAnyWatchedFoldersInYourLibrary,
    },
  })
  // The placeholder for missing content goes first, and the server error is used when there is
  // none.
  const placeholder = nothing || missingServerError(state)
  if (isWideScreen) return <TabletFolderBrowserView placeholder={placeholder} />
  // The favourites wait for `hasLoaded`, since an empty list before that would show the card for
  // having no favourites. The folders' heading needs less: it appears with the first location, or
  // once loading is over, even if no location was found.
  return (
    <BrowserBody title={s.folders} hasFilterField={false} expandedHeight={80} placeholder={placeholder}>
      {hasLoaded && (
        <View style={margins}>
          <Heading>{s.favorites}</Heading>
          {favorites.length === 0 && <FolderFavoritesRowCard />}
        </View>
      )}
      {hasLoaded && favorites.length > 0 && (
        <FolderGrid
          count={favorites.length}
          ratio={0.85}
          render={index => (
            <FolderItemTile key={favorites[index]!.contentLocation.relativePath} entry={favorites[index]!} />
          )}
        />
      )}
      {(locations.length > 0 || !isLoading) && (
        <View style={[margins, { paddingTop: 24 }]}>
          <Heading>{s.folders}</Heading>
        </View>
      )}
      <BrowserRows
        itemCount={locations.length}
        spacing={16}
        renderRow={index => (
          <FolderLocationRow key={locations[index]!.locationId} location={locations[index]!} />
        )}
      />
    </BrowserBody>
  )
}

/**
 * Takes a plain string as its child, because the text goes through `inCapitals` before it is
 * drawn.
 */
const Heading = ({ children }: { children: string }) => (
  <BodyText bodyTextType="bodyText2" highlightValue style={{ paddingBottom: 8 }}>
    {inCapitals(children)}
  </BodyText>
)

// — On tablets —

function TabletFolderBrowserView({ placeholder }: { placeholder: ReactNode }) {
  const s = useS()
  // Reads the state again instead of receiving the lists as props; the placeholder alone is handed
  // over, as its hook has already run in `FolderBrowser`.
  const { favorites, locations, hasLoaded } = usePageState(FolderBrowserPageState)!
  // Follows the phone layout with one difference: the folders' heading depends on there being
  // locations, so it isn't shown above an empty list. The favourites still wait for `hasLoaded`,
  // and then either the grid or the card for having none is drawn.
  return (
    <TabletBrowserScrollView
      placeholder={placeholder}
      heading={<TabletBrowserHeading title={s.folders} hasFilterField={false} showsSeparator />}
    >
      {hasLoaded && <TabletHeading>{s.favorites}</TabletHeading>}
      {hasLoaded &&
        (favorites.length > 0 ? (
          <TabletTileGrid
            itemCount={favorites.length}
            columns={{ minTileWidth: 160 }}
            spacing={16}
            rowPadding={16}
            topPadding={16}
            renderTile={index => <TabletFolderFavoriteCard entry={favorites[index]!} />}
          />
        ) : (
          <FolderFavoritesRowCard />
        ))}
      {locations.length > 0 && <TabletHeading>{s.folders}</TabletHeading>}
      <LazyList
        count={locations.length}
        render={index => (
          <TabletFolderLocationRow key={locations[index]!.locationId} location={locations[index]!} />
        )}
      />
    </TabletBrowserScrollView>
  )
}

/**
 * Smaller and in the secondary colour, unlike the phone's `Heading`, and with its own space above,
 * so the sections need no wrapping view for it.
 */
const TabletHeading = ({ children }: { children: string }) => (
  <BodyText
    bodyTextType="bodyText3"
    highlightValue
    colorId={colorIds.secondaryText}
    style={{ paddingTop: 28, paddingBottom: 12 }}
  >
    {inCapitals(children)}
  </BodyText>
)

/**
 * One location on a tablet, closed by a separator that lies outside the tappable area and doesn't
 * scale with it. The path is left out for the default music folder, which shows its name alone.
 */
function TabletFolderLocationRow({ location }: { location: FolderLocation }) {
  const context = useViewContext()
  // Just the background is taken from the card style, for the square behind the icon. That square
  // measures 48, and its padding of 10 on both sides leaves 28, the size of the image.
  const { backgroundColor } = useTabletCardStyle()
  // Theme colours come from hooks, so they are resolved here at the top and not inside the JSX
  // below.
  const [color, arrow] = [useThemeColor(colorIds.dimmedIcon), useThemeColor(colorIds.secondaryText)]
  return (
    <>
      <InteractionScaler
        automationId="tablet_folder_location_row"
        onTap={() => Navigate.folderDetails(context, location)}
        style={{ height: 72, flexDirection: 'row', alignItems: 'center', gap: 16 }}
      >
        <View style={{ width: 48, height: 48, padding: 10, borderRadius: 12, backgroundColor }}>
          <TarnImage image="folderIcon" style={{ width: 28, height: 28, color }} />
        </View>
        <View style={{ flex: 1 }}>
          <Name>{location.name}</Name>
          {location.locationType !== 'defaultMusicFolder' && (
            <FolderLocationPathIndicator location={location} />
          )}
        </View>
        <Icon name="forward" size={20} style={{ color: arrow }} />
      </InteractionScaler>
      <StandardSeparator type="light" />
    </>
  )
}

/**
 * A favourite folder as a tile. It opens `contentLocation`, the location inside the entry, whereas
 * a row passes its location directly. The card style comes first in the list, so the height and
 * padding set here win over its own.
 */
function TabletFolderFavoriteCard({ entry }: { entry: FolderItem }) {
  const context = useViewContext()
  const card = useTabletCardStyle()
  return (
    <InteractionScaler
      automationId="tablet_folder_favorite_card"
      onTap={() => Navigate.folderDetails(context, entry.contentLocation)}
      style={[card, { height: 128, padding: 18, justifyContent: 'space-between', alignItems: 'flex-start' }]}
    >
      <FolderItemFolderIcon entry={entry} size={40} isFavorite />
      <Name>{entry.pathName ?? ''}</Name>
    </InteractionScaler>
  )
}

/**
 * Stays on one line and ends in an ellipsis. The maximum width matters in the favourite card,
 * where `alignItems: 'flex-start'` lets a child grow as wide as its text; without the limit a long
 * name could run past the card's edge.
 */
const Name = ({ children }: { children: string }) => (
  <BodyText
    bodyTextType="bodyText2"
    highlightValue
    colorId={colorIds.title}
    wrapText={false}
    overflowType="ellipsis"
    style={{ maxWidth: '100%' }}
  >
    {children}
  </BodyText>
)
