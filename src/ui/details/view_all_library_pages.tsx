/*
 * Builds the pages that show a whole list of tracks, artists, compositions, albums or playlists.
 * They share one path: the page data gives ids or records, `useObjectsOnce` turns these into
 * library objects, and `BaseViewAllPage` calls `viewAllTabs` with the search text to get the tabs.
 * The search runs inside that call, so the item count and the builders of a tab work on the same
 * filtered list, and an index means a place in that list, not in the data. Artists and albums add
 * a grid for wide screens.
 */
import { useS } from '#src/l10n/localizations.tsx'
import type { Album } from '#src/library/objects/album.ts'
import type {
  ViewAllAlbumsPageData,
  ViewAllArtistsData,
  ViewAllCompositionsData,
  ViewAllPlaylistsData,
  ViewAllTracksData,
} from '#src/ui/app_body/page_data.ts'
import { TabletTileGrid } from '#src/ui/browsers/tablet_tile_grid.tsx'
import { albumBadgeSetConfigKey } from '#src/ui/objects/album_badge_set.tsx'
import type { AlbumBadgeType } from '#src/ui/objects/album_badges.ts'
import { AlbumRow } from '#src/ui/objects/album_row.tsx'
import { AlbumTile } from '#src/ui/objects/album_tile.tsx'
import { ArtistRow } from '#src/ui/objects/artist_row.tsx'
import { ArtistTile } from '#src/ui/objects/artist_tiles.tsx'
import { CompositionRow } from '#src/ui/objects/composition_row.tsx'
import { StreamingServicePlaylistRow } from '#src/ui/objects/streaming_service_playlist_row.tsx'
import { TrackRow } from '#src/ui/objects/track_row.tsx'
import type { ViewAllSectionInfo } from '#src/ui/pages/fixed_tabbed_section.tsx'
import { useAppUiConfiguration } from '#src/ui/scaffold/app_ui_configuration.ts'
import { WideScreenLayout } from '#src/ui/scaffold/wide_screen_layout.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { BaseViewAllPage, InPageMargins, useObjectsOnce, ViewAllRow } from './view_all_page.tsx'
import { searched, searchedTexts } from './view_all_search.ts'

// Each shows what another page has the beginning of. What it was given stays, whatever becomes of the library.

interface DataProps<Data> {
  /** None: an empty page. */
  data: Data | undefined
}

export function ViewAllTracksPage({ data }: DataProps<ViewAllTracksData>) {
  // Missing data falls back to no ids, so the page still opens, with an empty list.
  const { trackIds = [], playAction = 'playFromHere', title, overline } = data ?? {}
  const tracks = useObjectsOnce(({ objects }) => trackIds.map(id => objects.readObject('track', id)))
  return (
    <BaseViewAllPage
      pageLabel="View All - Tracks"
      title={title}
      overline={overline}
      viewAllTabs={searchText => {
        // Count and rows have to come from this one list. Taking the count from `tracks` would let
        // the builder reach past the end of `shown` during a search.
        const shown = searched(tracks, searchText, searchedTexts.track)
        return [
          {
            id: 'view_all_tracks_tab',
            title: '',
            itemCount: shown.length,
            // The row gets itself and what follows as it is shown: with a, b and c found, the row
            // of b gets b and c. Tracks that the search has left out are not among them.
            itemBuilder: index => (
              <ViewAllRow>
                <TrackRow
                  trackId={shown[index]!.id}
                  tracksFromHere={shown.slice(index)}
                  playAction={playAction}
                  automationId="track_row"
                />
              </ViewAllRow>
            ),
          },
        ]
      }}
    />
  )
}

export function ViewAllArtistsPage({ data }: DataProps<ViewAllArtistsData>) {
  const { artistIds = [], title, overline } = data ?? {}
  const artists = useObjectsOnce(({ objects }) => artistIds.map(id => objects.readObject('artist', id)))
  // The padding is also the gap between tiles. Of n tiles, n - 1 have a gap after them, so one gap
  // is added to the width before dividing by tile plus gap. Rounding up keeps tiles at 152 or
  // less: a width of 1000 with gaps of 24 gives 1024 / 176, about 5.8, so 6 columns of some 147
  // each.
  const { isWideScreen, pagePadding } = useAppUiConfiguration()
  return (
    <BaseViewAllPage
      pageLabel="View All - Artists"
      title={title}
      overline={overline}
      viewAllTabs={searchText => {
        const shown = searched(artists, searchText, searchedTexts.artist)
        return [
          {
            id: 'view_all_artists_tab',
            title: '',
            itemCount: shown.length,
            // Rows are given on wide screens as well; the grid comes in addition to them.
            itemBuilder: index => (
              <ViewAllRow>
                <ArtistRow artist={shown[index]!} automationId="artist_row" />
              </ViewAllRow>
            ),
            grid: isWideScreen ? (
              <InPageMargins>
                <TabletTileGrid
                  itemCount={shown.length}
                  columns={width => Math.ceil((width + pagePadding) / (pagePadding + 152))}
                  spacing={pagePadding}
                  rowPadding={24}
                  topPadding={16}
                  renderTile={(index, size) => <ArtistTile artistId={shown[index]!.id} size={size} />}
                />
              </InPageMargins>
            ) : undefined,
          },
        ]
      }}
    />
  )
}

export function ViewAllCompositionsPage({ data }: DataProps<ViewAllCompositionsData>) {
  const { compositions: ids = [], title } = data ?? {}
  // The data holds records here, of which only the id is used; the row gets an id again and adds
  // the composer as its detail.
  const compositions = useObjectsOnce(({ objects }) =>
    ids.map(({ compositionId }) => objects.readObject('composition', compositionId)),
  )
  return (
    <BaseViewAllPage
      pageLabel="View All - Compositions"
      title={title}
      viewAllTabs={searchText => {
        const shown = searched(compositions, searchText, searchedTexts.composition)
        return [
          {
            id: 'view_all_compositions_tab',
            title: '',
            itemCount: shown.length,
            itemBuilder: index => (
              <ViewAllRow>
                <CompositionRow
                  compositionId={shown[index]!.id}
                  additionalDetailType="composer"
                  automationId="composition_row"
                />
              </ViewAllRow>
            ),
          },
        ]
      }}
    />
  )
}

/**
 * Any other album type counts as an album, also a missing one.
 */
const isSingle = ({ state }: Album) => state.albumType === 'single'

export function ViewAllAlbumsPage({ data }: DataProps<ViewAllAlbumsPageData>) {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const { albumsData, initialTab } = data ?? {}
  // `albumsData` may be missing even when `data` is there, so it has defaults of its own. They
  // stand for a list split into albums and singles, without dates.
  const { albums: ids = [], isSingleList = false, showsDate = false, allowedBadges } = albumsData ?? {}
  const albums = useObjectsOnce(({ objects }) =>
    ids.map(({ albumId }) => objects.readObject('album', albumId)),
  )
  // Without `allowedBadges` the configuration stays empty and names no restriction. An empty set
  // is something else: it is truthy, so it is passed on as a set that includes no types.
  const badges = allowedBadges ? { includedBadgeTypes: allowedBadges as ReadonlySet<AlbumBadgeType> } : {}
  // Makes one tab from the part of the albums it is given. `all` has to be the part before the
  // search, because the search is done in here; `name` only goes into the id, which has to differ
  // between the tabs of a page.
  const tab = (
    name: string,
    title: string,
    all: readonly Album[],
    searchText: string,
  ): ViewAllSectionInfo => {
    const shown = searched(all, searchText, searchedTexts.album)
    return {
      id: `view_all_albums_tab_${name}`,
      title,
      itemCount: shown.length,
      // The badge configuration is put around each row, and once more around the grid, because the
      // two are handed over separately and have no common parent here.
      itemBuilder: index => (
        <Inherited of={albumBadgeSetConfigKey} value={badges}>
          <ViewAllRow>
            <AlbumRow
              album={shown[index]!}
              showDate={showsDate}
              showDownloadIcon={false}
              automationId="album_row"
            />
          </ViewAllRow>
        </Inherited>
      ),
      grid: isWideScreen ? (
        <Inherited of={albumBadgeSetConfigKey} value={badges}>
          <InPageMargins>
            <TabletTileGrid
              itemCount={shown.length}
              columns={width => WideScreenLayout.fittingAlbumColumnCount(width, { minimum: 2, spacing: 24 })}
              rowPadding={28}
              topPadding={28}
              renderTile={(index, size) => (
                <AlbumTile
                  albumId={shown[index]!.id}
                  size={size}
                  tileFormat={showsDate ? 'albumDateNameAndAttribution' : 'albumNameAndAttribution'}
                />
              )}
            />
          </InPageMargins>
        </Inherited>
      ) : undefined,
    }
  }
  // Albums are listed before singles, so 1 means the singles where both tabs are there. A single
  // list has one tab, hence 0 whatever `initialTab` says.
  return (
    <BaseViewAllPage
      pageLabel="View All - Albums"
      title={albumsData?.title}
      overline={albumsData?.overline}
      initialTabIndex={initialTab === 'singles' && !isSingleList ? 1 : 0}
      viewAllTabs={searchText => {
        // Keeps the given order and mixes singles with the rest, all in one tab.
        if (isSingleList) return [tab('albums', s.albums, albums, searchText)]
        // The split is made on the full list, before the search. With seven albums and three
        // singles, a text that fits one single leaves an albums tab with no items beside a singles
        // tab with one.
        const singles = albums.filter(isSingle)
        const others = albums.filter(album => !isSingle(album))
        // Searching takes no tab away.
        const tabs = [
          others.length > 0 && tab('albums', s.albums, others, searchText),
          singles.length > 0 && tab('singles', s.singles, singles, searchText),
        ].filter(one => one !== false)
        // With no albums at all there is still one empty tab, so the page gets at least one in
        // each case.
        return tabs.length > 0 ? tabs : [tab('albums', s.albums, [], searchText)]
      }}
    />
  )
}

/** The playlists of a streaming service. */
export function ViewAllPlaylistsPage({ data }: { data: ViewAllPlaylistsData }) {
  // The playlist manager gives the object for each record, and creates it where there is none yet.
  // Unlike the other pages, this one needs its data: there is no fallback for a missing one.
  const playlists = useObjectsOnce(({ playlistManager }) =>
    data.playlists.map(playlist => playlistManager.getOrCreatePlaylist(playlist)),
  )
  return (
    <BaseViewAllPage
      pageLabel="View All - Playlists"
      title={data.title}
      overline={data.overline}
      viewAllTabs={searchText => {
        const shown = searched(playlists, searchText, searchedTexts.playlist)
        return [
          {
            id: 'view_all_playlists_tab',
            title: '',
            itemCount: shown.length,
            // The content source belongs to the page as a whole, so each row gets the same one.
            itemBuilder: index => (
              <ViewAllRow>
                <StreamingServicePlaylistRow playlist={shown[index]!} contentSource={data.contentSource} />
              </ViewAllRow>
            ),
          },
        ]
      }}
    />
  )
}
