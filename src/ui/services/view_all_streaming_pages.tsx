/*
 * Shows all entries of a streaming service's section on a page with a search, for albums, artists,
 * tracks, playlists and mixes. What differs between these is held in a `ListKind`, which
 * `ViewAllStreamingPage` joins with the page's data and passes to `LoadedListPage`. Entries come
 * from the data's loader, become objects through `read` and are drawn by `row`, while `textsOf`
 * serves the search. The page of editorial playlists goes another way: it is given its records, so
 * it loads nothing and does its own filtering.
 */
import type { ReactNode } from 'react'
import type { Core } from '#src/core/core.ts'
import type { PlaylistData } from '#src/database/playlist_data.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { mixTitle } from '#src/library/display/mix_texts.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { AlbumId, ArtistId, TrackId } from '#src/records/object_id.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import type { ViewAllStreamingData, ViewAllStreamingPlaylistsData } from '#src/ui/navigation/page_data.ts'
import { BaseViewAllPage, ViewAllRow } from '#src/ui/object_pages/view_all_page.tsx'
import { searched } from '#src/ui/object_pages/view_all_search.ts'
import { AlbumRow } from '#src/ui/objects/albums/album_row.tsx'
import { ArtistRow } from '#src/ui/objects/artists/artist_row.tsx'
import { CollageMixRow } from '#src/ui/objects/discoveries/mix_views.tsx'
import { objectKinds } from '#src/ui/objects/object_kinds.tsx'
import { TarnEditorialPlaylistRow } from '#src/ui/objects/playlists/editorial_playlists.tsx'
import { StreamingServicePlaylistRow } from '#src/ui/objects/playlists/streaming_service_playlist_row.tsx'
import { TrackRow } from '#src/ui/objects/tracks/track_row.tsx'
import { readAll } from '#src/ui/page_states/read_all.ts'
import { LoadedListPage } from './loaded_list_page.tsx'

/**
 * `Entry` is what the loader yields and `T` what a row shows. `Data` matters to a kind whose rows
 * need more than the common data, as those of playlists do; the others keep the default.
 */
interface ListKind<Entry, T, Data extends ViewAllStreamingData<Entry> = ViewAllStreamingData<Entry>> {
  readonly pageLabel: string
  readonly tabId: string
  /** For the log. */
  readonly failureText?: string
  /**
   * May answer at once or through a promise, and the promise may bring undefined. An entry whose
   * reading throws is left out of the list, and the others keep their order.
   */
  readonly read: (core: Core, entry: Entry) => T | Promise<T | undefined>
  /** By which a search finds it. */
  readonly textsOf: (item: T) => readonly string[]
  /** `fromHere`: it and those below it, as they are shown. */
  readonly row: (item: T, fromHere: readonly T[], data: Data) => ReactNode
}

const albums: ListKind<AlbumId, Album> = {
  pageLabel: 'View All - Streaming Albums',
  tabId: 'view_all_streaming_albums_tab',
  // The loader yields mere ids for albums, artists and tracks, so these three kinds read the
  // object itself from the core.
  read: ({ objects }, { albumId }) => objects.readObject('album', albumId, { fetchOnDemand: true }),
  textsOf: objectKinds.album.searchedTexts,
  row: album => <AlbumRow album={album} showDownloadIcon={false} automationId="album_row" />,
}

const artists: ListKind<ArtistId, Artist> = {
  pageLabel: 'View All - Streaming Artists',
  tabId: 'view_all_streaming_artists_tab',
  read: ({ objects }, { artistId }) => objects.readObject('artist', artistId, { fetchOnDemand: true }),
  textsOf: objectKinds.artist.searchedTexts,
  row: artist => <ArtistRow artist={artist} automationId="artist_row" />,
}

const tracks: ListKind<TrackId, Track> = {
  pageLabel: 'View All - Streaming Tracks',
  tabId: 'view_all_streaming_tracks_tab',
  read: ({ objects }, { trackId }) => objects.readObject('track', trackId, { fetchOnDemand: true }),
  // A search looks through the title and the album's artist, so a track can be found by a word
  // that isn't in its title.
  textsOf: ({ state }) => [state.title, state.album.albumArtist],
  // Playback follows the list as it is shown, search included. With Green River and Red River
  // left, a tap on Green River hands over both, a tap on Red River just that one.
  row: (track, tracksFromHere) => (
    <TrackRow
      trackId={track.id}
      tracksFromHere={tracksFromHere}
      playAction="playFromHere"
      automationId="track_row"
    />
  ),
}

const playlists: ListKind<PlaylistData, Playlist, ViewAllStreamingPlaylistsData> = {
  pageLabel: 'View All - Streaming Playlists',
  tabId: 'view_all_streaming_playlists_tab',
  // The entry is a whole record instead of an id, so the playlist manager can give the object
  // without a promise.
  read: ({ playlistManager }, playlist) => playlistManager.getOrCreatePlaylist(playlist),
  textsOf: objectKinds.playlist.searchedTexts,
  // The row needs the content source, which is why this kind names a data type of its own.
  row: (playlist, _, { contentSource }) => (
    <StreamingServicePlaylistRow playlist={playlist} contentSource={contentSource} />
  ),
}

const mixes: ListKind<Mix, Mix> = {
  pageLabel: 'View All - Mixes',
  tabId: 'view_all_mixes_tab',
  failureText: 'ViewAllMixesPage: failed to load mixes',
  // A mix comes complete from the loader and is shown as it is.
  read: (_, mix) => mix,
  // A mix without a title counts as an empty text, since a search takes strings and not undefined.
  textsOf: mix => [mixTitle(mix) ?? ''],
  row: mix => <CollageMixRow mix={mix} />,
}

interface PageProps<Data> {
  data: Data
}

/** All of what a section of a streaming service's page shows the first of. It is loaded once, when the page opens. */
function ViewAllStreamingPage<Entry, T, Data extends ViewAllStreamingData<Entry>>({
  kind,
  data,
}: PageProps<Data> & { kind: ListKind<Entry, T, Data> }) {
  // The core is taken here because `load` runs outside rendering, where a hook can't be called.
  // `load` waits for the loader before it reads the entries: if the loader fails, the whole load
  // fails, whereas an unreadable entry costs only its own row.
  const core = useCore()
  return (
    <LoadedListPage
      pageLabel={kind.pageLabel}
      tabId={kind.tabId}
      title={data.title}
      overline={data.serviceName}
      failureText={kind.failureText}
      load={async () => readAll(await data.loader(), entry => kind.read(core, entry))}
      textsOf={kind.textsOf}
      row={(item, fromHere) => kind.row(item, fromHere, data)}
    />
  )
}

/**
 * Each of these pages fixes its kind, and the type of its entries with it, so a loader of artist
 * ids won't compile on the page of albums.
 */
export const ViewAllStreamingAlbumsPage = ({ data }: PageProps<ViewAllStreamingData<AlbumId>>) => (
  <ViewAllStreamingPage kind={albums} data={data} />
)
export const ViewAllStreamingArtistsPage = ({ data }: PageProps<ViewAllStreamingData<ArtistId>>) => (
  <ViewAllStreamingPage kind={artists} data={data} />
)
export const ViewAllStreamingTracksPage = ({ data }: PageProps<ViewAllStreamingData<TrackId>>) => (
  <ViewAllStreamingPage kind={tracks} data={data} />
)
export const ViewAllStreamingPlaylistsPage = ({ data }: PageProps<ViewAllStreamingPlaylistsData>) => (
  <ViewAllStreamingPage kind={playlists} data={data} />
)
export const ViewAllMixesPage = ({ data }: PageProps<ViewAllStreamingData<Mix>>) => (
  <ViewAllStreamingPage kind={mixes} data={data} />
)

/** The playlists by the maker's editors, as the home page has them. */
export const ViewAllEditorialPlaylistsPage = ({ playlists }: { playlists: readonly PlaylistData[] }) => (
  <BaseViewAllPage
    pageLabel="View All - Editorial Playlists"
    title={useS().playlistsByTarn}
    viewAllTabs={searchText => {
      // A playlist without a curator is searched by its name and an empty text. The count and the
      // rows must both come from `shown`: when two of five playlists match, `itemCount` is 2 and
      // the indexes 0 and 1 both exist, which the `!` below relies on.
      const shown = searched(playlists, searchText, ({ name, curatedBy }) => [name, curatedBy ?? ''])
      return [
        {
          id: 'view_all_editorial_playlists_tab',
          title: '',
          itemCount: shown.length,
          itemBuilder: index => (
            <ViewAllRow>
              <TarnEditorialPlaylistRow playlist={shown[index]!} />
            </ViewAllRow>
          ),
        },
      ]
    }}
  />
)
