/*
 * Holds the full-list pages for tracks, artists, compositions, albums and playlists. Each takes
 * ids or records from its page data, turns them into library objects through `useObjectsOnce`, and
 * has `BaseViewAllPage` ask for its tabs with the current search text. Pages with one kind and one
 * tab share `ListPage`, which lets them replace the row or add a grid. The albums page builds its
 * tabs itself, because it can split singles from the rest.
 */
import type { ReactNode } from 'react'
import { useS } from '#src/l10n/localizations.tsx'
import type { AlbumBadgeType } from '#src/library/display/album_badges.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { ListedObjectType } from '#src/records/model_object_type.ts'
import { TabletTileGrid } from '#src/ui/browsers/tablet/tablet_tile_grid.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import type {
  ViewAllAlbumsPageData,
  ViewAllArtistsData,
  ViewAllCompositionsData,
  ViewAllPlaylistsData,
  ViewAllTracksData,
} from '#src/ui/navigation/page_data.ts'
import {
  BaseViewAllPage,
  type BaseViewAllPageProps,
  InPageMargins,
  useObjectsOnce,
  ViewAllRow,
  type ViewAllRowProps,
} from '#src/ui/object_pages/view_all_page.tsx'
import { searched } from '#src/ui/object_pages/view_all_search.ts'
import { albumBadgeSetConfigKey } from '#src/ui/objects/album_badge_set.tsx'
import { AlbumRow } from '#src/ui/objects/albums/album_row.tsx'
import { AlbumTile } from '#src/ui/objects/albums/album_tile.tsx'
import { ArtistTile } from '#src/ui/objects/artists/artist_tiles.tsx'
import { type ListedThings, objectKinds, rowOf, searchedTextsOf } from '#src/ui/objects/object_kinds.tsx'
import { StreamingServicePlaylistRow } from '#src/ui/objects/playlists/streaming_service_playlist_row.tsx'
import { TrackRow } from '#src/ui/objects/tracks/track_row.tsx'
import type { ViewAllSectionInfo } from '#src/ui/pages/fixed_tabbed_section.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'

// Each shows what another page has the beginning of. What it was given stays, whatever becomes of the library.

interface DataProps<Data> {
  /** None: an empty page. */
  data: Data | undefined
}

/**
 * `Type` ties the objects, the row builder and the grid to the same kind, so a page can't pass
 * tracks along with artist rows. `viewAllTabs` is left out because `ListPage` supplies it; the
 * other props go through untouched.
 */
interface ListPageProps<Type extends ListedObjectType> extends Omit<BaseViewAllPageProps, 'viewAllTabs'> {
  objectType: Type
  objects: readonly ListedThings[Type][]
  /** In place of the usual row. `shown` is what a search has left. */
  buildRow?: (thing: ListedThings[Type], index: number, shown: readonly ListedThings[Type][]) => ReactNode
  /** In place of the rows. */
  gridOf?: ((shown: readonly ListedThings[Type][]) => ReactNode) | undefined
}

/** Where they aren't the page's. */
const rowMargins: Partial<Record<ListedObjectType, Omit<ViewAllRowProps, 'children'>>> = {
  track: { margin: 15 },
  composition: { margin: 15, hasEndMargin: true },
}

/** Of things that are all of one kind. */
const ListPage = <Type extends ListedObjectType>({
  objectType,
  objects,
  buildRow = thing => rowOf(objectType, thing, {}),
  gridOf,
  ...page
}: ListPageProps<Type>) => (
  <BaseViewAllPage
    {...page}
    viewAllTabs={searchText => {
      // The one filtered list feeds the count, the rows and the grid, so an index below
      // `itemCount` is valid in each of them.
      const shown = searched(objects, searchText, thing => searchedTextsOf(objectType, thing))
      return [
        {
          id: `view_all_${objectType}s_tab`,
          title: '',
          itemCount: shown.length,
          // The row builder gets the filtered list as well, for rows that depend on what comes
          // after them, such as tracks.
          itemBuilder: index => (
            <ViewAllRow {...rowMargins[objectType]}>{buildRow(shown[index]!, index, shown)}</ViewAllRow>
          ),
          grid: gridOf?.(shown),
        },
      ]
    }}
  />
)

export function ViewAllTracksPage({ data }: DataProps<ViewAllTracksData>) {
  // Without data the page has no tracks and no title, but it still renders.
  const { trackIds = [], playAction = 'playFromHere', title, overline } = data ?? {}
  const tracks = useObjectsOnce(({ objects }) => trackIds.map(id => objects.readObject('track', id)))
  // Each row carries itself and what follows in the filtered list. With A, B, C and D shown, the
  // row of C gets C and D; a search that hides D leaves it just C.
  return (
    <ListPage
      pageLabel="View All - Tracks"
      headerHeight={45}
      objectType="track"
      title={title}
      overline={overline}
      objects={tracks}
      buildRow={({ id }, index, shown) => (
        <TrackRow
          trackId={id}
          tracksFromHere={shown.slice(index)}
          playAction={playAction}
          automationId="track_row"
        />
      )}
    />
  )
}

export function ViewAllArtistsPage({ data }: DataProps<ViewAllArtistsData>) {
  const { artistIds = [], title, overline } = data ?? {}
  // Reads one object for each id in the order given, which is also the order shown.
  const artists = useObjectsOnce(({ objects }) => artistIds.map(id => objects.readObject('artist', id)))
  const { isWideScreen, pagePadding } = useAppUiConfiguration()
  // The column count is the smallest at which tiles sharing the width evenly are at most 152 wide;
  // the padding is added to the width because there is one gap fewer than there are columns. With
  // a width of 1000 and a padding of 24, 1024 / 176 = 5.8 gives 6 columns of about 147, where 5
  // would be about 181 wide. On narrow screens there is no grid, and the usual rows appear.
  return (
    <ListPage
      pageLabel="View All - Artists"
      objectType="artist"
      title={title}
      overline={overline}
      objects={artists}
      gridOf={
        isWideScreen
          ? shown => (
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
            )
          : undefined
      }
    />
  )
}

export function ViewAllCompositionsPage({ data }: DataProps<ViewAllCompositionsData>) {
  // Despite the local name these are records, from which the ids are taken below.
  const { compositions: ids = [], title } = data ?? {}
  const compositions = useObjectsOnce(({ objects }) =>
    ids.map(({ compositionId }) => objects.readObject('composition', compositionId)),
  )
  return (
    <ListPage
      pageLabel="View All - Compositions"
      objectType="composition"
      title={title}
      objects={compositions}
    />
  )
}

/**
 * Anything that isn't exactly this type counts as an album, so each album falls on one side of the
 * split and none is lost.
 */
const isSingle = ({ state }: Album) => state.albumType === 'single'

export function ViewAllAlbumsPage({ data }: DataProps<ViewAllAlbumsPageData>) {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const { albumsData, initialTab } = data ?? {}
  // Defaults at both levels let the page render empty when either the data or its `albumsData` is
  // missing.
  const { albums: ids = [], isSingleList = false, showsDate = false, allowedBadges } = albumsData ?? {}
  const albums = useObjectsOnce(({ objects }) =>
    ids.map(({ albumId }) => objects.readObject('album', albumId)),
  )
  // Without allowed badges the key is left out altogether. An empty set is different: it is passed
  // on as it is.
  const badges = allowedBadges ? { includedBadgeTypes: allowedBadges as ReadonlySet<AlbumBadgeType> } : {}
  const tab = (
    name: string,
    title: string,
    all: readonly Album[],
    searchText: string,
  ): ViewAllSectionInfo => {
    // Filters within the tab's own albums, so the tabs are counted apart from each other.
    const shown = searched(all, searchText, objectKinds.album.searchedTexts)
    return {
      id: `view_all_albums_tab_${name}`,
      title,
      itemCount: shown.length,
      // The badge settings are provided here and once more around the grid, since the two are
      // separate trees and neither would inherit from the other.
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
  return (
    <BaseViewAllPage
      pageLabel="View All - Albums"
      title={albumsData?.title}
      overline={albumsData?.overline}
      initialTabIndex={initialTab === 'singles' && !isSingleList ? 1 : 0}
      viewAllTabs={searchText => {
        // Singles and other albums stay together here, in their given order and under the albums
        // title.
        if (isSingleList) return [tab('albums', s.albums, albums, searchText)]
        // The split is made on all albums, before the search. With five albums and two singles, a
        // search that matches one album leaves tabs of one and zero items.
        const singles = albums.filter(isSingle)
        const others = albums.filter(album => !isSingle(album))
        // Searching takes no tab away.
        const tabs = [
          others.length > 0 && tab('albums', s.albums, others, searchText),
          singles.length > 0 && tab('singles', s.singles, singles, searchText),
        ].filter(one => one !== false)
        // If there are no albums at all, one empty tab is still handed over.
        return tabs.length > 0 ? tabs : [tab('albums', s.albums, [], searchText)]
      }}
    />
  )
}

/** The playlists of a streaming service. */
export function ViewAllPlaylistsPage({ data }: { data: ViewAllPlaylistsData }) {
  // Unlike on the other pages, the data is required here, so nothing needs a default.
  const { title, overline, contentSource } = data
  // Whole records are handed over rather than ids, because the manager may have to create a
  // playlist it doesn't hold yet.
  const playlists = useObjectsOnce(({ playlistManager }) =>
    data.playlists.map(playlist => playlistManager.getOrCreatePlaylist(playlist)),
  )
  return (
    <ListPage
      pageLabel="View All - Playlists"
      objectType="playlist"
      title={title}
      overline={overline}
      objects={playlists}
      buildRow={playlist => <StreamingServicePlaylistRow playlist={playlist} contentSource={contentSource} />}
    />
  )
}
