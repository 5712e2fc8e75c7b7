/*
 * Shows a playlist whose tracks and description arrive from the server in separate parts. One
 * Playlist object is shared by the page state and the views: the state writes the received tracks
 * into it, and the user's edits change it too. Content therefore asks the state what has arrived
 * and the playlist which tracks to show. The result goes to a head for narrow or wide screens and
 * to the tabs for tracks and info.
 */
import { useState } from 'react'
import type { PlaylistData } from '#src/database/playlist_data.ts'
import { PrimaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { TarnEditorialPlaylistInfo } from '#src/server_answers/sections/home_sections.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { PlaylistMenu, TarnEditorialPlaylistMenu } from '#src/ui/menus/object_menus.ts'
import { missingObjectError } from '#src/ui/object_pages/object_page.tsx'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { TarnEditorialPlaylistImageTile } from '#src/ui/objects/playlists/editorial_playlists.tsx'
import { PlaylistTileImage } from '#src/ui/objects/playlists/playlist_image.tsx'
import { PlaylistItems } from '#src/ui/objects/playlists/playlist_items.tsx'
import { TagSection } from '#src/ui/objects/tag_views.tsx'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { type FixedTab, FixedTabbedSection } from '#src/ui/pages/fixed_tabbed_section.tsx'
import { CentredPageTitle } from '#src/ui/pages/headers/centred_page_title.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import {
  PlaylistDownloadScope,
  PlaylistHeaderSliver,
  PlaylistLengthSummary,
  PlaylistPlayStateControls,
  PlaylistTabletControls,
  PlaylistTabletHero,
  type ShownPlaylist,
} from './playlist_page_pieces.tsx'
import { EditorialPlaylistPageState } from './playlist_page_state.ts'
import { PlaylistTabletTrackList } from './playlist_tablet_track_list.tsx'

/** A playlist by the maker's editors or of a streaming service, which the server has, not the library. */
export function EditorialPlaylistPage({ data }: { data: PlaylistData }) {
  const { playlistManager } = useCore()
  // The initializer runs once for each mount, so the page state and Content work on the same
  // object through all renders. Data passed in later isn't looked at.
  const [playlist] = useState(() => playlistManager.getOrCreatePlaylist(data))
  return (
    <BasePage
      pageLabel="Streamed Playlist"
      createPageState={core => new EditorialPlaylistPageState(core, playlist)}
    >
      {state => <Content playlist={playlist} state={state} />}
    </BasePage>
  )
}

/**
 * Decides between the two kinds of playlist this page can show, for both the cover and the menu.
 */
const isEditorial = ({ type }: Playlist) => type === 'tarnEditorial'

function Content({ playlist, state }: { playlist: Playlist; state: EditorialPlaylistPageState }) {
  const s = useS()
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  // Both are needed: the state tells of parts that arrive or fail, the playlist of edits that
  // leave the state's own list as it was.
  useListenable(state)
  useListenable(playlist)
  const { info } = state
  // With what the user has changed.
  const items = state.items.length > 0 ? playlist.items : []
  // The state's items only tell whether the server's tracks have come. If it sent a, b, c and the
  // user removed b, the state still has 3, but the playlist and so trackCount have 2. The length
  // comes with the info part, so the summary can show a count before it has a duration, or the
  // other way round. Until tracks arrive the count is 0 and the play buttons are disabled.
  const shown = {
    playlist,
    items,
    trackCount: items.length,
    durationSeconds: info?.playlist.lengthSeconds ?? 0,
  }
  const menu = isEditorial(playlist) ? TarnEditorialPlaylistMenu : PlaylistMenu
  // Takes the context to open from: the wide layout passes that of its menu button, the narrow one
  // that of the page.
  const showMenu = (from: ViewContext) => menu.show(from, playlist)
  // A tab can be listed before it has content: the value is false or undefined until its part has
  // arrived. Narrow screens have both tabs from the start. Wide ones add the info tab only once
  // there is a description that isn't blank or a link, so genres alone don't bring it up.
  const tabs: FixedTab[] = [
    {
      title: inCapitals(s.tracks),
      storageId: 'playlist_tab_tracks',
      content: items.length > 0 && <Tracks playlist={playlist} />,
    },
  ]
  // Wide screens have room for the tracks alone.
  if (!isWideScreen || state.hasInfo)
    tabs.push({
      title: inCapitals(s.info),
      storageId: 'playlist_tab_info',
      topInset: 16,
      content: info && <Info info={info} />,
    })
  // The tab bar needs at least two tabs to choose from, and is left out when the playlist turns
  // out to be missing.
  return (
    <View ref={context.ref} style={{ flex: 1 }}>
      <PlaylistDownloadScope playlist={playlist}>
        <FixedTabbedSection
          header={
            <PlaylistHeaderSliver
              playlist={playlist}
              onMore={isWideScreen ? undefined : () => showMenu(context)}
            />
          }
          tabs={tabs}
          showTabSelectionArea={tabs.length > 1 && !state.isMissing}
          loadingError={() => missingObjectError('playlist', state)}
        >
          {isWideScreen ? <TabletHead shown={shown} onMore={showMenu} /> : <PhoneHead shown={shown} />}
        </FixedTabbedSection>
      </PlaylistDownloadScope>
    </View>
  )
}

/**
 * Here the playlist is there from the first render, so the heads need no placeholder or empty
 * name.
 */
type Shown = ShownPlaylist & { playlist: Playlist }

const Cover = ({ playlist, size }: { playlist: Playlist; size: number }) =>
  isEditorial(playlist) ? (
    <TarnEditorialPlaylistImageTile playlist={playlist.data} size={size} />
  ) : (
    <PlaylistTileImage
      playlist={playlist}
      size={size}
      useCollage={false}
      showDropShadow
      placeholderCacheUse="forceLowResPlaceholder"
    />
  )

/**
 * Has no menu button, because on narrow screens the page header carries it.
 */
const PhoneHead = ({ shown }: { shown: Shown }) => (
  <View style={{ alignItems: 'center', paddingHorizontal: 16, paddingBottom: 24 }}>
    <Cover playlist={shown.playlist} size={250} />
    <CentredPageTitle style={{ marginTop: 16 }}>{shown.playlist.name}</CentredPageTitle>
    <DetailLines {...shown} alignItems="center" />
    <View style={{ marginTop: 24 }}>
      <PlaylistPlayStateControls {...shown} />
    </View>
  </View>
)

/**
 * The cover's 200 has to match the image size in PlaylistTabletHero. onMore is handed through as
 * it is, so that the menu button can supply its own context.
 */
function TabletHead({ shown, onMore }: { shown: Shown; onMore: (context: ViewContext) => void }) {
  const { pageMargin } = useAppUiConfiguration()
  return (
    <UiLogPoint sectionName="Playlist Header">
      <View style={{ paddingHorizontal: pageMargin, paddingTop: 2, paddingBottom: 32 }}>
        <PlaylistTabletHero
          cover={<Cover playlist={shown.playlist} size={200} />}
          name={shown.playlist.name}
          details={<DetailLines {...shown} alignItems="flex-start" />}
          controls={
            <PlaylistTabletControls onMore={onMore}>
              <PlaylistPlayStateControls {...shown} />
            </PlaylistTabletControls>
          }
        />
      </View>
    </UiLogPoint>
  )
}

/**
 * Takes alignItems out first, so that what is spread into the summary is only the playlist's own
 * fields. The curator's line is left out when there is none, and the summary draws nothing while
 * count and length are both 0, so this may be empty at first.
 */
function DetailLines({ alignItems, ...shown }: Shown & { alignItems: 'center' | 'flex-start' }) {
  const s = useS()
  const { curatedBy } = shown.playlist.data
  return (
    <View style={{ alignItems, gap: 4, maxWidth: '100%' }}>
      {curatedBy !== undefined && (
        <BodyText
          bodyTextType="bodyText2"
          highlightValue
          alignment={alignItems === 'center' ? 'center' : 'start'}
        >
          {s.playlistBy(curatedBy)}
        </BodyText>
      )}
      <PlaylistLengthSummary {...shown} />
    </View>
  )
}

/**
 * Reads the playlist and not the state's items, so tracks that the user removes disappear at once.
 * The caller makes this only when there are tracks.
 */
function Tracks({ playlist }: { playlist: Playlist }) {
  const { isWideScreen, pageMargin } = useAppUiConfiguration()
  return isWideScreen ? (
    <View style={{ paddingHorizontal: pageMargin }}>
      <PlaylistTabletTrackList playlist={playlist} />
    </View>
  ) : (
    <BadgeScope of="playlist">
      <PlaylistItems playlist={playlist} />
    </BadgeScope>
  )
}

/**
 * Gets its info only after that part has arrived. The link is tested against undefined, just as
 * hasInfo does, so the tab and its content agree on when there is a link.
 */
function Info({ info: { genres, description, externalLink } }: { info: TarnEditorialPlaylistInfo }) {
  const padding = usePagePadding()
  return (
    <View style={{ ...padding, gap: 16, alignItems: 'flex-start' }}>
      <TagSection genres={genres.map(name => ({ name }))} />
      {description !== undefined && <BodyText bodyTextType="bodyText1">{description}</BodyText>}
      {externalLink !== undefined && (
        <PrimaryTextLink
          text="More Info"
          automationId="playlist_info_link"
          onTap={() => openWebPage(externalLink)}
        />
      )}
    </View>
  )
}
