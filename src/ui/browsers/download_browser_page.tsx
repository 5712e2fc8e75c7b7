/*
 * Shows the downloads as a browser, with ways to filter, sort, play, keep and remove them. The
 * page creates a DownloadBrowserPageState, and DownloadBrowser follows it and derives the rows,
 * the placeholder and the menus from its filtered list. These go into the tablet view on wide
 * screens and into BrowserBody on others, so both layouts show the same data. The filter controls
 * write straight into the state, while the rows' swipes go to the core's download manager. The
 * filter text and its focus come from the frame that BaseBrowserPage puts around everything.
 */
import { type ReactNode, useEffect } from 'react'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { SelectableToggleRow } from '#src/design_system/controls/inputs/toggle_chips.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { Album } from '#src/library/objects/album.ts'
import { PlayShuffleAllHelper } from '#src/library/play_requests/play_shuffle_all_helper.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { HorizontalSwipeableOptionContainer } from '#src/ui/controls/swipeable_option.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { DownloadActionCard, type DownloadActionCardSize } from '#src/ui/downloads/download_action_card.tsx'
import { DownloadManagerStatus } from '#src/ui/downloads/download_manager_status.tsx'
import { AnimatedVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { keyValueStoreKey } from '#src/ui/layout/key_value_store.ts'
import { usePageMargins, usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { DownloadBrowserMenu } from '#src/ui/object_menus/download_browser_menu.tsx'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { AlbumRow } from '#src/ui/objects/albums/album_row.tsx'
import { PlaylistRow } from '#src/ui/objects/playlists/playlist_row.tsx'
import { usePageState } from '#src/ui/pages/base_page.tsx'
import { TabletPageBackgroundAccent } from '#src/ui/sections/tablet_pieces.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { BrowserFilterButtons, BrowserHeadingMenuSection, sortMenuOf } from './browser_menu_section.tsx'
import {
  BaseBrowserPage,
  BrowserBody,
  type BrowserContents,
  BrowserRows,
  useBrowserFrame,
  useBrowserPlaceholder,
} from './browser_page.tsx'
import { type DownloadBrowserItem, DownloadBrowserPageState } from './download_browser_page_state.ts'
import { type DownloadTypeFilter, TabletDownloadBrowserView } from './tablet/tablet_download_browser_view.tsx'

/** Their menus needn't lead to where one is. */
const menuOptions = { contextMenuEnableViewAll: false }

/** What is on the phone. It may open with another sort than it had the last time. */
export const DownloadBrowserPage = ({ initialSort }: { initialSort?: string | undefined }) => (
  <BaseBrowserPage
    pageLabel="Download browser"
    automationIdPrefix="downloadbrowser"
    createPageState={core => new DownloadBrowserPageState(core, initialSort)}
    enteredFilters={{
      // Only the sort is carried over here; the frame revives the filter text by itself. A page
      // that is built anew gets a state with initialSort again, and restore then puts the sort
      // that was entered over it.
      read: state => state.enteredSort,
      restore: (state, sort) => {
        state.enteredSort = sort
      },
    }}
    isSupportingInteractiveRefresh={false}
    loadingIndicatorDelay={750}
  >
    <Inherited of={keyValueStoreKey} value={menuOptions}>
      <BadgeScope of="downloads">
        <DownloadBrowser />
      </BadgeScope>
    </Inherited>
  </BaseBrowserPage>
)

/** Downloads that end later than this are news. */
function useNotedVisit() {
  // The visit is noted on opening and again on leaving, through the effect's cleanup. Without the
  // second note, downloads that ended while the page was open would count as news afterwards.
  useEffect(() => {
    const { downloadsPreferences } = di.get(PreferencesManager)
    const note = () => {
      downloadsPreferences.lastVisitedDownloadsPageDate = new Date(clock.now())
    }
    note()
    return note
  }, [])
}

function DownloadBrowser() {
  const s = useS()
  const context = useViewContext()
  const state = usePageState(DownloadBrowserPageState)!
  const { isWideScreen } = useAppUiConfiguration()
  const padding = usePagePadding()
  const play = usePlayAll(state)
  useNotedVisit()
  const { filteredDownloads: items } = state
  // Worked out when a menu is opened, from the rows listed then. The menus get only completed
  // downloads, whereas play goes by the whole filtered list, whatever the status.
  const completedIds = () =>
    items.filter(({ downloadStatus }) => downloadStatus === 'completed').map(({ objectId }) => objectId)
  const showMenu = () => DownloadBrowserMenu.show(context, completedIds(), play)
  const showPlayOptions = () => DownloadBrowserMenu.showPlayOptions(context, completedIds(), play)
  const placeholder = useBrowserPlaceholder(useContents(state))
  const menuSection = <MenuSection state={state} />
  const renderRow = (index: number) => {
    const item = items[index]
    // An index past the end gives undefined, which BrowserRows takes as no row. The key ties a row
    // to its download, so that after sorting or removing, another item at this index isn't taken
    // for the one before it.
    return item && <DownloadRow key={item.objectId} item={item} sort={state.sort} />
  }
  const rows = { itemCount: items.length, renderRow }
  // The hooks stand above this branch, because they must run in the same order on every render,
  // also when the width of the window changes the layout.
  if (isWideScreen)
    return (
      <TabletPageBackgroundAccent>
        <TabletDownloadBrowserView
          {...rows}
          title={s.downloads}
          info={<DownloadManagerStatus />}
          cards={<Cards size="large" />}
          typeFilters={typeFiltersOf(s)}
          typeFilter={state.downloadsFilter}
          onTypeFilterChosen={filter => {
            state.downloadsFilter = filter
          }}
          menuSection={menuSection}
          play={{ play: () => play(false), shuffle: () => play(true), more: showPlayOptions }}
          onContextMenuPressed={showMenu}
          placeholder={placeholder}
        />
      </TabletPageBackgroundAccent>
    )
  // The menu section is the leading piece, so it stays above a placeholder and a filter that left
  // nothing can still be switched off. The rows make one column here, as wide screens have
  // returned already; with the default spacing of 24, a height of 80 takes up 104 per row at the
  // usual text size.
  return (
    <BrowserBody
      title={s.downloads}
      expandedHeight={50}
      onContextMenuPressed={showMenu}
      isContextMenuDisabled={items.length === 0}
      beforeHeader={
        <View style={padding}>
          <DownloadManagerStatus />
        </View>
      }
      afterHeader={
        <>
          <Cards size="standard" />
          <TypeFilterButtons state={state} />
        </>
      }
      leading={<InMargins>{menuSection}</InMargins>}
      placeholder={placeholder}
    >
      <BrowserRows {...rows} rowHeight={80} />
    </BrowserBody>
  )
}

function InMargins({ children }: { children: ReactNode }) {
  const padding = usePagePadding()
  return <View style={{ ...padding, paddingBottom: 16 }}>{children}</View>
}

/** Whole albums and playlists, in the order of the list. */
function usePlayAll({ filteredDownloads }: DownloadBrowserPageState) {
  const core = useCore()
  return (shuffle: boolean) => {
    // The instanceof binds tighter than the comparison, so this keeps the items whose being an
    // album equals isAlbum. Whatever is not an album counts as a playlist.
    const idsOf = (isAlbum: boolean) =>
      filteredDownloads.filter(item => item instanceof Album === isAlbum).map(({ objectId }) => objectId)
    const [albumIds, playlistIds] = [idsOf(true), idsOf(false)]
    // The item type tells what the list is made of: two albums and a playlist give 'download' with
    // a count of 3, playlists alone give 'playlist'. An empty list gives 'album', because the
    // missing playlists are tested first.
    const request = {
      shuffle,
      albumIds,
      playlistIds,
      ignoreAlbumBans: true,
      itemType: playlistIds.length === 0 ? 'album' : albumIds.length > 0 ? 'download' : 'playlist',
      itemCount: filteredDownloads.length,
      playAllBrowser: 'downloads',
    }
    unawaited(PlayShuffleAllHelper.playAll(core, request), 'playing the downloads')
  }
}

/**
 * Answers the placeholder's questions, which are asked in order: is there anything, does the text
 * match, do the other filters leave something. With isEmpty true but 5 downloads present, the
 * library counts as not empty. If the text matches, the state's hasCategoryFilterMatches then
 * picks the message: when false, one whose button clears the category filters, otherwise the one
 * for the chosen type.
 */
function useContents(state: DownloadBrowserPageState): BrowserContents {
  const { isEmpty, downloads, hasFilterMatches, hasCategoryFilterMatches } = state
  const s = useS()
  // Called even when its result goes unused, since a hook may not depend on a condition.
  const noneOfType = useNoneOfType(state)
  return {
    isNotEmpty:
      !isEmpty ||
      downloads.length > 0 ||
      di.get(PreferencesManager).downloadsPreferences.hasDownloadableAlbums,
    hasFilterMatches,
    hasCategoryFilterMatches: !isEmpty,
    noContent: { icon: 'download', description: s.youHaventDownloadedAnyMusicYet },
    noCategoryFilterMatches: hasCategoryFilterMatches
      ? noneOfType
      : { description: s.noItemsToDisplay, action: () => state.clearCategoryFilters() },
  }
}

function useNoneOfType({ downloads, downloadsFilter }: DownloadBrowserPageState) {
  const s = useS()
  const context = useViewContext()
  // The only type with an icon and an action of its own; the icon replaces the one that
  // useBrowserPlaceholder takes over from noContent. The button's label depends on whether smart
  // downloads are enabled already.
  if (downloadsFilter === 'smartDownloads')
    return {
      icon: 'smartDownload',
      description: s.youDontHaveAnySmartDownloads,
      actionLabel: di.get(PreferencesManager).smartDownloadPreferences.enabled ? '' : s.setupNow,
      action: () => Navigate.smartDownloadSettings(context),
    } as const
  // Looks at all downloads and not at the filtered ones. Any status other than completed counts as
  // awaited.
  const isAnyAwaited = downloads.some(({ downloadStatus }) => downloadStatus !== 'completed')
  const description =
    downloadsFilter === 'queuedDownloads'
      ? s.nothingInYourDownloadQueue
      : isAnyAwaited
        ? s.yourDownloadsWillGoHere
        : s.youHaventDownloadedAnythingYet
  // The label has to be given here too. useBrowserPlaceholder sets its reset label first and
  // spreads this object over it, so leaving it out would keep that label.
  return { description, actionLabel: '' }
}

/** A row that is swiped away takes its download with it; one that smart downloads chose can be kept instead. */
function DownloadRow({ item, sort }: { item: DownloadBrowserItem; sort: string }) {
  const { downloadManager } = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  const { objectId } = item
  const white = useThemeColor(colorIds.white)
  const entry = downloadManager.downloadDataCache.getKeyCachedData(objectId)
  // Read from the manager's cache and not from the item. A download without an entry there, or one
  // that hasn't completed, gets no option to keep it.
  const isSmart = entry?.requestContextType === 'smart' && entry.downloadStatus === 'completed'
  // Sorting by file size puts the size first in the row, so that what the order follows is easy to
  // read; any other sort starts with the format.
  const look = {
    showFormatInformation: !isWideScreen,
    attributeOrdering: sort === 'fileSize' ? 'sizeFirst' : 'formatFirst',
  } as const
  return (
    <HorizontalSwipeableOptionContainer
      {...(isSmart && {
        leadingOption: {
          colorId: colorIds.action,
          icon: <Icon name="download" size={30} style={{ color: white }} />,
          onConfirm: async () => {
            // Awaited before answering, so false is given only once the manager is done, and a
            // failure rejects instead. The whole work happens here, which is why onSelect does
            // nothing.
            await downloadManager.setRequestContextType(objectId)
            return false
          },
          onSelect: () => {},
        },
      })}
      trailingOption={{
        colorId: colorIds.alert,
        icon: <Icon name="remove" size={35} style={{ color: white }} />,
        // The removal starts at once and isn't waited for; the text names it should it fail.
        onSelect: () => unawaited(downloadManager.removeDownloadedItem(objectId), 'removing a download'),
      }}
    >
      {item instanceof Album ? (
        <AlbumRow {...look} album={item} automationId="album_row" />
      ) : (
        <PlaylistRow {...look} playlist={item} automationId="playlist_row" />
      )}
    </HorizontalSwipeableOptionContainer>
  )
}

// — Above the rows —

/** Ways to more downloads. They give way to whoever is searching. */
function Cards({ size }: { size: DownloadActionCardSize }) {
  // The cards depend on the focus of the field and not on its text: they come back when the focus
  // leaves, even if a filter is still typed in.
  const { filter } = useBrowserFrame()
  const padding = usePagePadding()
  useListenable(filter.focus)
  const isLarge = size === 'large'
  // Only the standard size adds the page's padding; the large cards are handed to the tablet view
  // without it.
  const style = isLarge ? { gap: 24, paddingBottom: 24 } : { gap: 16, ...padding, paddingVertical: 16 }
  return (
    <AnimatedVisibility visible={!filter.focus.hasFocus}>
      <View style={[{ flexDirection: 'row', flexWrap: 'wrap' }, style]}>
        <DownloadActionCard action="findMusic" fixedWidth size={size} automationId="find_music_card" />
        <DownloadActionCard
          action="setUpSmartDownloads"
          fixedWidth
          size={size}
          automationId="smart_downloads_setup_card"
        />
      </View>
    </AnimatedVisibility>
  )
}

/** Without any of them all downloads are shown. */
const typeFiltersOf = (s: S): readonly DownloadTypeFilter[] => [
  { value: 'manualDownloads', label: s.yourDownloadsTitleCase },
  { value: 'smartDownloads', label: s.smartDownloadsTitleCase },
  { value: 'queuedDownloads', label: s.queuedDownloadsTitleCase },
]

function TypeFilterButtons({ state }: { state: DownloadBrowserPageState }) {
  const { id } = useBrowserFrame()
  const { start } = usePageMargins()
  return (
    <SelectableToggleRow
      automationIdPrefix={id('filter')!}
      horizontalPadding={start}
      items={typeFiltersOf(useS()).map(filter => ({
        ...filter,
        isSelected: filter.value === state.downloadsFilter,
      }))}
      onSelect={({ value }) => {
        state.downloadsFilter = value
      }}
      onClear={() => {
        // No button has this value, so none is selected after clearing.
        state.downloadsFilter = 'allDownloads'
      }}
    />
  )
}

function MenuSection({ state }: { state: DownloadBrowserPageState }) {
  const s = useS()
  const { favoriteManager } = useCore()
  // DownloadRow compares the state's sort with 'fileSize' as well, so that identifier has to stay
  // the same in both places.
  const sort = sortMenuOf(state, [
    { identifier: 'dateDownloaded', title: s.dateDownloaded },
    { identifier: 'fileSize', title: s.fileSize },
    { identifier: 'downloadFormat', title: s.downloadFormat },
  ])
  // One favourite album in the filtered list is enough to enable the button. Playlists are passed
  // over, so a list of playlists alone leaves it disabled.
  const hasFavorites = state.filteredDownloads.some(
    item => item instanceof Album && favoriteManager.isFavorite(item.objectId),
  )
  return (
    <BrowserHeadingMenuSection
      isLeadingExpanded
      // What waits comes in the order in which it will be downloaded.
      sort={state.downloadsFilter === 'queuedDownloads' ? undefined : sort}
      leading={
        <BrowserFilterButtons
          favorites={{
            isActive: state.requireIsFavorite,
            isEnabled: hasFavorites,
            onChanged: isActive => {
              state.requireIsFavorite = isActive
            },
          }}
          tags={{
            selected: state.tagFilter,
            onChanged: tags => {
              state.tagFilter = tags
            },
          }}
        />
      }
    />
  )
}
