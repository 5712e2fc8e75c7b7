/*
 * Draws the folder browser: without tab titles the first pane fills it, with titles a searchable
 * tab bar stands above a pager of panes. What is open, listed and chosen lives in the given state
 * and its panes; the components here follow those and hand taps back through pane.open and
 * pane.choose. When a pane changes, it renders again, and rows of another folder slide or fade in.
 * The tab controller is shared by the bar, the pager and the choosing of a playlist.
 */
import { useRef } from 'react'
import { hasNetwork } from '#src/connectivity/network/predicates.ts'
import { SecondaryIconButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { HighlightedSubstringRefStringContainer } from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { RoundLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { useTextDirection } from '#src/ui/layout/text_direction.tsx'
import { SearchableTabNavigationBar } from '#src/ui/lists/searchable_tab_navigation_bar.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import { NotificationListener } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Pager } from '#toolkit/views/pager.tsx'
import { ScrollNotification, ScrollView } from '#toolkit/views/scroll_view.tsx'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { SimplePlaylistFolderRow, SimplePlaylistRow } from '../playlists/simple_playlist_rows.tsx'
import type { FolderBrowserPane, FolderBrowserState, FolderListing } from './folder_browser_state.ts'
import { PlaylistFolderFullPathDetail } from './folder_path.tsx'
import { PlaylistFolderIcon } from './playlist_folder_icon.tsx'

interface RowsLook {
  /** Room above and below each row. */
  itemVerticalPadding?: number
  /** Below the last row, for what lies over the list. */
  bottomPadding?: number
}

export interface EmbeddableFolderBrowserProps extends RowsLook {
  /**
   * Owned by the caller, who also has to dispose of it; nothing here does.
   */
  state: FolderBrowserState
  /** One for each pane; a single pane needs none. */
  tabTitles?: readonly string[]
  /** A tap on a playlist, where one can be chosen, has chosen it. */
  onPlaylistChosen?: () => void
}

const fill = { flexGrow: 1, flexShrink: 1, flexBasis: 0, minHeight: 0 } as const

/** In it one goes through the folders for playlists, and chooses one of them, or a playlist. */
export function EmbeddableFolderBrowser({
  state,
  tabTitles = [],
  onPlaylistChosen,
  ...look
}: EmbeddableFolderBrowserProps) {
  const { panes, tabController } = state
  // Followed and not just read, so that a tap on the bar renders again and gives the pager its new
  // page.
  const tab = useValue(tabController)
  const paneOf = (index: number) => {
    // Bound to the pane's own index. The tab is set first and the caller told second, so that
    // whatever the caller reads from the state in its callback is read with this pane's tab
    // current.
    const choose = () => {
      // The pager may still be on its way there.
      tabController.value = index
      onPlaylistChosen?.()
    }
    // An index without a pane gives undefined, and nothing is drawn there.
    return panes[index] && <Pane pane={panes[index]} onPlaylistChosen={choose} {...look} />
  }
  // Titles decide this, not the number of panes: without titles just pane 0 is reachable, and
  // there is no filter.
  if (tabTitles.length === 0) return <View style={fill}>{paneOf(0)}</View>
  return (
    <HighlightedSubstringRefStringContainer>
      <View style={{ height: 53, paddingHorizontal: 16, paddingBottom: 6 }}>
        <SearchableTabNavigationBar
          automationId="folder_browser_filter"
          controller={tabController}
          titles={tabTitles.map(title => inCapitals(title))}
          onChanged={text => state.filter(text)}
        />
      </View>
      <StandardSeparator type="light" />
      <View style={fill}>
        <Pager
          count={panes.length}
          page={tab}
          render={paneOf}
          onSettled={page => {
            // Brings the controller, and with it the tab bar, in line with a page that the pager
            // reached by itself.
            tabController.value = page
          }}
          style={{ height: '100%' }}
        />
      </View>
    </HighlightedSubstringRefStringContainer>
  )
}

interface PaneProps extends RowsLook {
  pane: FolderBrowserPane
  onPlaylistChosen: (() => void) | undefined
}

function Pane({ pane, onPlaylistChosen, ...look }: PaneProps) {
  const context = useViewContext()
  // The pane is one lasting object that changes inside, so its prop stays the same. Without
  // following it, a new listing or the end of waiting would not show.
  useListenable(pane)
  const { listing, isWaiting, mode } = pane
  const { folder } = listing
  // Called before the choice between indicator and rows, as hooks must run in the same order on
  // each rendering. It also sees a change of folder while the pane is waiting.
  const transition = useFolderTransition(folder)
  const open = (target: PlaylistFolder) => {
    // A false answer means that the folder needs a connection to be opened, and the toast says so.
    // The context is tied to the outer view, which is there while waiting too.
    if (!pane.open(target)) CommonToasts.goOnlineToEditPlaylistOfTypeByFolder(context, target)
  }
  const choose = (playlist: Playlist) => {
    // A playlist that the pane turns down goes no further, so the browser stays as it is.
    if (pane.choose(playlist)) onPlaylistChosen?.()
  }
  return (
    <View ref={context.ref} style={{ height: '100%' }}>
      {isWaiting ? (
        <View style={[fill, { justifyContent: 'center' }]}>
          <RoundLoadingIndicator />
        </View>
      ) : (
        <>
          {mode.browsesFolders && folder && (
            <PathHeader folder={folder} serviceFolders={listing.serviceFolders} onOpen={open} />
          )}
          <Swapper alignment="fill" transition={transition} style={[fill, { overflow: 'hidden' }]}>
            <Rows
              key={folder?.objectId ?? ''}
              {...look}
              pane={pane}
              listing={listing}
              onOpen={open}
              onChoose={choose}
            />
          </Swapper>
        </>
      )}
    </View>
  )
}

/** What is inside a folder comes from the side where one reads on. */
function useFolderTransition(folder: PlaylistFolder | undefined) {
  const motion = useThemeMotion('generalWidgetSwap')
  // No folder counts as depth 0, the same as a folder with an empty path.
  const depth = folder?.path.length ?? 0
  const latest = useRef({ folder, depth, way: 0 })
  const { current } = latest
  // Written while rendering, since the rendering that swaps the rows already needs the new
  // direction. From depth 2 to 3 way is 1, from 3 to 1 it is -1, and between folders of one depth
  // it is 0. Renderings with the same folder object keep the last way, so a running transition
  // doesn't turn round.
  if (current.folder !== folder) latest.current = { folder, depth, way: Math.sign(depth - current.depth) }
  // For way 1 the new rows start at 100% and the old ones leave to -100%; reading from right to
  // left turns both round.
  const way = latest.current.way * (useTextDirection() === 'rtl' ? -100 : 100)
  // Without a direction both sides fade. In right-to-left text 0 times -100 is -0, which still
  // equals 0 here.
  const away = way === 0 ? { opacity: 0 } : { translateX: `${way}%` as const }
  const leaveAway = way === 0 ? away : { translateX: `${-way}%` as const }
  return { away, leaveAway, ...motion }
}

interface PathHeaderProps {
  folder: PlaylistFolder
  /**
   * Their joined ids are the key of the icon set, so a different set is swapped with an animation
   * and the same set stays in place.
   */
  serviceFolders: readonly PlaylistFolder[]
  onOpen: (folder: PlaylistFolder) => void
}

const PathHeader = ({ folder, serviceFolders, onOpen }: PathHeaderProps) => (
  <View
    style={{
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      gap: 8,
      paddingHorizontal: 16,
      paddingBottom: 6,
    }}
  >
    <View style={{ flex: 1 }}>
      <PlaylistFolderFullPathDetail folder={folder} bodyTextType="bodyText1" onOpen={onOpen} />
    </View>
    <AnimatedContentSwapper rate="normal">
      <PlaylistFolderShortcutIconSet
        key={serviceFolders.map(({ objectId }) => objectId).join()}
        folders={serviceFolders}
        onOpen={onOpen}
      />
    </AnimatedContentSwapper>
  </View>
)

interface PlaylistFolderShortcutIconSetProps {
  /**
   * Their icons carry no text, so each button gets the folder's name as its accessibility label.
   */
  folders: readonly PlaylistFolder[]
  onOpen: (folder: PlaylistFolder) => void
}

/** Small round buttons that lead into folders. */
function PlaylistFolderShortcutIconSet({ folders, onOpen }: PlaylistFolderShortcutIconSetProps) {
  const s = useS()
  return (
    <View style={{ flexDirection: 'row', gap: 4 }}>
      {folders.map(folder => (
        <SecondaryIconButton
          key={folder.objectId}
          sizeCategory="small"
          automationId="playlist_folder_shortcut"
          accessibilityLabel={folder.getName(s)}
          onTap={() => onOpen(folder)}
        >
          <PlaylistFolderIcon folder={folder} size={16} />
        </SecondaryIconButton>
      ))}
    </View>
  )
}

interface RowsProps extends RowsLook {
  pane: FolderBrowserPane
  listing: FolderListing
  onOpen: (folder: PlaylistFolder) => void
  onChoose: (playlist: Playlist) => void
}

/**
 * Keyed by folder in Pane, so another folder mounts new rows. That is what lets the scroll view
 * start from the offset kept for that folder, as an initial offset has its say at mounting.
 */
function Rows({
  pane,
  listing: { folder, folders, playlists },
  onOpen,
  onChoose,
  itemVerticalPadding = 0,
  bottomPadding = 0,
}: RowsProps) {
  // What can be chosen depends on it.
  useConnectivity(hasNetwork)
  // The lists are told this extent and the rows get it as their height, so the two must stay
  // equal. A padding of 8 makes it 56 + 16 = 72.
  const rowExtent = 56 + 2 * itemVerticalPadding
  const row = { height: rowExtent, paddingHorizontal: 16, justifyContent: 'center' } as const
  // Where the mode shows no playlists, the second list has a count of 0 even if the listing holds
  // some.
  const shownPlaylists = pane.mode.showsPlaylists ? playlists : []
  return (
    <NotificationListener
      of={ScrollNotification}
      onNotification={({ position }) => {
        // Kept in the pane because the rows are gone once another folder opens; on the way back
        // the list starts where it was left.
        pane.scrollOffsets.set(folder, position.offset)
        return false
      }}
    >
      <ScrollView
        initialOffset={pane.scrollOffsets.get(folder)}
        style={{ height: '100%' }}
        contentContainerStyle={{ paddingBottom: bottomPadding }}
      >
        {pane.mode.browsesFolders && (
          <LazyList
            count={folders.length}
            rowExtent={rowExtent}
            render={index => (
              <View key={folders[index]!.objectId} style={row}>
                <SimplePlaylistFolderRow folder={folders[index]!} onTap={() => onOpen(folders[index]!)} />
              </View>
            )}
          />
        )}
        <LazyList
          count={shownPlaylists.length}
          rowExtent={rowExtent}
          render={index => {
            // The index stays below the count given above, which is the length of this same array.
            const playlist = shownPlaylists[index]!
            return (
              <View key={playlist.objectId} style={row}>
                <SimplePlaylistRow
                  automationId="playlist_row"
                  playlist={playlist}
                  isDisabled={!pane.isSelectable(playlist)}
                  showBadges
                  imageBoxSize={16}
                  tileImageSize={23}
                  onTap={() => onChoose(playlist)}
                />
              </View>
            )
          }}
        />
      </ScrollView>
    </NotificationListener>
  )
}
