/*
 * Draws the page of a playlist that the playlist manager knows, or may come to know once the page
 * has been reloaded. Content looks the playlist up, listens to it and to the manager, and packs
 * what is known into one ShownPlaylist, which the narrow and the wide body pass on to the cover,
 * detail row and play buttons. The track lists read the playlist itself. The page state serves
 * here only to ask for a reload: when it is made without a playlist, and when the bus tells of a
 * change that differs from the last one.
 */
import { type ReactNode, useRef } from 'react'
import { isEqual } from '#common/equality.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { contentSourceOf } from '#src/records/content_source.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { PlaylistMenu } from '#src/ui/menus/object_menus.ts'
import { SyncedPageState } from '#src/ui/object_pages/synced_page_state.ts'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { ContentSourceIcon } from '#src/ui/objects/content_source_icon.tsx'
import {
  PlaylistParentFolderTypeIndicator,
  usePlaylistFolder,
} from '#src/ui/objects/folders/playlist_folder_icon.tsx'
import { PlaylistTileImage, SmartPlaylistIcon } from '#src/ui/objects/playlists/playlist_image.tsx'
import { PlaylistItems } from '#src/ui/objects/playlists/playlist_items.tsx'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { useClosingPage } from '#src/ui/pages/closing_page.ts'
import { CentredPageTitle } from '#src/ui/pages/headers/centred_page_title.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { PlaybackPerformanceTesting } from '#src/ui/performance/playback_performance_testing.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import {
  hasSummary,
  PlaylistDownloadScope,
  PlaylistHeaderSliver,
  PlaylistLengthSummary,
  PlaylistPlayStateControls,
  PlaylistTabletControls,
  PlaylistTabletHero,
  type ShownPlaylist,
} from './playlist_page_pieces.tsx'
import { PlaylistTabletTrackList } from './playlist_tablet_track_list.tsx'

export interface PlaylistDetailPageProps {
  playlistId: string
  /** Where whoever opens the page has it. */
  playlist?: Playlist | undefined
}

/** A playlist of the library. */
export const PlaylistDetailPage = ({ playlistId, playlist }: PlaylistDetailPageProps) => (
  <BasePage
    pageLabel="Playlist Detail"
    createPageState={core => {
      const state = new SyncedPageState(core)
      // Without a playlist from the opener there may be nothing to draw yet, so a reload is asked
      // for at once. With one in hand the page draws from that and waits for change events.
      if (!playlist) state.reload()
      return state
    }}
  >
    {state => <Content playlistId={playlistId} given={playlist} state={state} />}
  </BasePage>
)

/**
 * Everything below has to cope with a playlist that is still undefined: the hooks run on each
 * render all the same, and the views get empty names, zero counts and a placeholder cover.
 */
function Content({
  playlistId,
  given,
  state,
}: {
  playlistId: string
  given: Playlist | undefined
  state: SyncedPageState
}) {
  const { playlistManager } = useCore()
  // Each notice from the manager renders this again, which gives the lookup below another try
  // while the playlist hasn't been found.
  useListenable(playlistManager)
  // Holds on to the first playlist found. The lookup runs only while this is empty, so later
  // renders keep the same object without asking the manager again. A different playlist passed in
  // later isn't picked up, because a ref takes its initial value once.
  const found = useRef(given)
  found.current ??= playlistManager.getPlaylist(playlistId)
  const { current: playlist } = found
  useListenable(playlist)
  const { isWideScreen } = useAppUiConfiguration()
  const context = useViewContext()
  // A playlist that hasn't been found counts as not deleted, so a page that is still waiting for
  // it stays open.
  useClosingPage(context, playlist?.isDeleted ?? false)
  // A server that sends the same playlist each time must not be asked for ever.
  const lastChange = useRef<PlaylistData>(undefined)
  useBusEventHandler(`playlist.changed.${playlistId}`, ({ payload }) => {
    // Both sides are spread into plain objects and compared by their fields. Before the first
    // event the right side is {}, so a payload with fields passes. Only the latest payload is
    // remembered: of the events A, A, B, A the second is dropped and the other three reload.
    if (!(payload instanceof PlaylistData) || isEqual({ ...payload }, { ...lastChange.current })) return
    // Set before the reload, so that an event which follows from that reload is already compared
    // with this payload.
    lastChange.current = payload
    state.reload()
  })
  const items = playlist?.items ?? []
  // The count prefers the items at hand: 3 items less one removed gives 2, even while the stored
  // itemCount still says 3. With no items and an itemCount of 12 it is 12. With no playlist both
  // numbers are 0, which hides the summary and disables the play buttons.
  const shown: ShownPlaylist = {
    playlist,
    items,
    // What is edited on the phone counts at once. Of some playlists the phone has no items.
    trackCount: items.length || (playlist?.data.itemCount ?? 0),
    durationSeconds: playlist?.data.lengthSeconds ?? 0,
  }
  // Undefined until there is a playlist, which disables the wide layout's menu button. The header
  // gets it on narrow screens only, since TabletBody has a button of its own.
  const showMenu = playlist && (() => PlaylistMenu.show(context, playlist))
  return (
    <View ref={context.ref} style={{ flex: 1 }}>
      <PlaybackPerformanceTesting trackIds={items.map(({ trackId }) => trackId)}>
        <PlaylistDownloadScope playlist={playlist}>
          <StandardScrollViewPageBody
            header={<PlaylistHeaderSliver playlist={playlist} onMore={isWideScreen ? undefined : showMenu} />}
          >
            {isWideScreen ? <TabletBody shown={shown} showMenu={showMenu} /> : <PhoneBody shown={shown} />}
          </StandardScrollViewPageBody>
        </PlaylistDownloadScope>
      </PlaybackPerformanceTesting>
    </View>
  )
}

/**
 * The grey square has the size of the real cover, so nothing below it moves when the playlist
 * arrives.
 */
const Cover = ({ playlist, size }: { playlist: Playlist | undefined; size: number }) =>
  playlist ? (
    <PlaylistTileImage
      playlist={playlist}
      size={size}
      showDropShadow
      placeholderCacheUse="forceLowResPlaceholder"
    />
  ) : (
    <View style={{ width: size, height: size, backgroundColor: '#9e9e9e' }} />
  )

/**
 * The head is drawn from the start, with an empty title if need be. The track list waits, because
 * it can't do without a playlist.
 */
function PhoneBody({ shown }: { shown: ShownPlaylist }) {
  const { isLowScreen } = useAppUiConfiguration()
  return (
    <>
      <View style={{ alignItems: 'center', paddingHorizontal: 16 }}>
        <Cover playlist={shown.playlist} size={isLowScreen ? 120 : 216} />
        <CentredPageTitle style={{ marginTop: 16 }}>{shown.playlist?.name ?? ''}</CentredPageTitle>
        <DetailRow {...shown} />
        <View style={{ marginTop: 24, marginBottom: 23 }}>
          <PlaylistPlayStateControls {...shown} />
        </View>
      </View>
      {shown.playlist && (
        <BadgeScope of="playlist">
          <PlaylistItems playlist={shown.playlist} />
        </BadgeScope>
      )}
    </>
  )
}

/**
 * The cover is 200 wide because PlaylistTabletHero lays out its image at that size; change the two
 * together.
 */
function TabletBody({ shown, showMenu }: { shown: ShownPlaylist; showMenu: (() => void) | undefined }) {
  const { pageMargin } = useAppUiConfiguration()
  const { playlist } = shown
  return (
    <View style={{ paddingHorizontal: pageMargin, paddingTop: 2, gap: 32 }}>
      <UiLogPoint sectionName="Playlist Header">
        <PlaylistTabletHero
          cover={<Cover playlist={playlist} size={200} />}
          name={playlist?.name ?? ''}
          details={<DetailRow {...shown} />}
          controls={
            <PlaylistTabletControls onMore={showMenu}>
              <PlaylistPlayStateControls {...shown} />
            </PlaylistTabletControls>
          }
        />
      </UiLogPoint>
      {playlist && <PlaylistTabletTrackList playlist={playlist} />}
    </View>
  )
}

const Separator = ({ room }: { room: number }) => (
  <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText} style={{ marginHorizontal: room }}>
    {' · '}
  </BodyText>
)

/** What kind of playlist it is, how long, and of which service's folder. */
function DetailRow(shown: ShownPlaylist) {
  const core = useCore()
  const { playlist } = shown
  const parentId = playlist?.parentId
  const folder = usePlaylistFolder(parentId, { orRoot: true })
  // Returns only after the hooks above, which React needs to run in the same order on each render.
  if (!hasSummary(shown)) return null
  // The root folder doesn't count as being in a folder, so a playlist directly under it gets no
  // folder part.
  const isInFolder = folder && PlaylistFolder.hasRootFolder(core) && !folder.isRootFolder
  // Unlike isInFolder, this passes true for the root folder as well: here it matters only that
  // some folder was found.
  const icon = playlist && typeIconOf(playlist, folder !== undefined)
  // The names serve as React keys and choose the separator's margin. Empty parts are filtered out
  // before the index is counted, so a separator stands only between two visible parts: without an
  // icon the summary gets index 0 and no dot, and the folder after it index 1 and a dot with a
  // margin of 3.
  const parts: [name: string, part: ReactNode][] = [
    ['icon', icon],
    ['summary', <PlaylistLengthSummary key="summary" {...shown} />],
    [
      'folder',
      playlist && isInFolder && folder.service && <PlaylistParentFolderTypeIndicator playlist={playlist} />,
    ],
  ]
  // The key is made of the folder and the parent id, so a move to another folder mounts a new row
  // for the swapper. A new track count leaves this row in place; the summary has a swapper of its
  // own for that.
  return (
    <AnimatedContentSwapper>
      <View
        key={`${folder?.objectId} ${parentId}`}
        style={{ flexDirection: 'row', alignItems: 'center', maxWidth: '100%' }}
      >
        {parts
          .filter(([, part]) => part)
          .map(([name, part], index) => (
            <View key={name} style={{ flexDirection: 'row', alignItems: 'center', flexShrink: 1 }}>
              {index > 0 && <Separator room={name === 'folder' ? 3 : 4} />}
              {part}
            </View>
          ))}
      </View>
    </AnimatedContentSwapper>
  )
}

/** A folder says where a playlist comes from, but not that it fills itself. */
function typeIconOf(playlist: Playlist, isInKnownFolder: boolean): ReactNode {
  // A smart playlist gets its icon when its folder is found or when it has no parent at all. With
  // a parentId whose folder isn't known it falls through, and the parentId test below then returns
  // undefined.
  if (playlist.type === 'smart' && (isInKnownFolder || playlist.parentId === undefined))
    return <SmartPlaylistIcon colorId={colorIds.accent} />
  const source = contentSourceOf(playlist)
  // The source icon is left for a playlist without a folder and without a parentId whose source is
  // known.
  if (isInKnownFolder || playlist.parentId !== undefined || source === 'unknown') return undefined
  return <ContentSourceIcon source={source} size={12} colorId={colorIds.primaryText} />
}
