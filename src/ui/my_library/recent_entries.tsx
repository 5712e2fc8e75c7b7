import type { ReactNode } from 'react'
import { SortKey } from '#common/sort_key.ts'
import type { Core } from '#src/core/core.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import { knownTags } from '#src/ui/browsers/known_tags.ts'
import { searched, searchedTexts } from '#src/ui/object_pages/view_all_search.ts'
import { AlbumRow } from '#src/ui/objects/albums/album_row.tsx'
import { ArtistRow } from '#src/ui/objects/artists/artist_row.tsx'
import { CompositionRow } from '#src/ui/objects/compositions/composition_row.tsx'
import { GenreRow } from '#src/ui/objects/discoveries/genre_views.tsx'
import { StationRow } from '#src/ui/objects/discoveries/station_views.tsx'
import { PlaylistRow } from '#src/ui/objects/playlists/playlist_row.tsx'
import { LiveShowRow } from '#src/ui/objects/shows/live_shows.tsx'
import { TagRow } from '#src/ui/objects/tag_views.tsx'
import { TrackRow } from '#src/ui/objects/tracks/track_row.tsx'

/** Something that was played or added of late, with what the library knows of it. */
export interface RecentEntry {
  readonly recent: Recent
  readonly texts: () => readonly string[]
  readonly row: (showDateAdded: boolean) => ReactNode
}

type Found<T> = T | undefined | Promise<T | undefined>
type Read = (core: Core, recent: Recent) => Promise<RecentEntry | undefined> | undefined

/** One kind of thing that a recent may be about. */
const kind =
  <T,>(
    find: (recent: Recent, core: Core) => Found<T>,
    textsOf: (object: T) => readonly string[],
    rowOf: (object: T, showDateAdded: boolean) => ReactNode,
  ): Read =>
  (core, recent) => {
    const found = find(recent, core)
    if (found === undefined) return undefined
    return Promise.resolve(found).then(
      object =>
        object && {
          recent,
          texts: () => textsOf(object),
          row: showDateAdded => rowOf(object, showDateAdded),
        },
    )
  }

/** The first that a recent has counts: a track comes with its album. */
const kinds: readonly Read[] = [
  kind(
    ({ track }, { objects }) => track && objects.readObject('track', track.trackId),
    searchedTexts.track,
    ({ id }) => <TrackRow trackId={id} showType automationId="track_row" />,
  ),
  kind(
    ({ album }, { objects }) => album && objects.readObject('album', album.albumId),
    searchedTexts.album,
    (album, showDateAdded) =>
      album.isLiveShow ? (
        <LiveShowRow show={album} showDateAdded={showDateAdded} />
      ) : (
        <AlbumRow
          album={album}
          showType
          showDateAdded={showDateAdded}
          showDownloadIcon={false}
          automationId="album_row"
        />
      ),
  ),
  kind(
    ({ artist }, { objects }) => artist && objects.readObject('artist', artist.artistId),
    searchedTexts.artist,
    artist => <ArtistRow artist={artist} showType automationId="artist_row" />,
  ),
  kind(
    ({ tag }, { tagManager }) => tag && knownTags(tagManager, [tag.tagId])[0],
    searchedTexts.tag,
    tag => <TagRow tag={tag} showType />,
  ),
  kind(
    ({ playlist }, { playlistManager }) => playlist && playlistManager.getPlaylist(playlist.playlistId),
    searchedTexts.playlist,
    playlist => (
      <PlaylistRow playlist={playlist} showType showDownloadIcon={false} automationId="playlist_row" />
    ),
  ),
  kind(
    ({ genre }) => genre,
    searchedTexts.genre,
    genre => <GenreRow genre={genre} showType />,
  ),
  kind(
    ({ station }) => station,
    searchedTexts.station,
    station => <StationRow station={station} showType useFixedWidth={false} />,
  ),
  kind(
    ({ composition }, { objects }) =>
      composition && objects.readObject('composition', composition.compositionId),
    searchedTexts.composition,
    ({ id }) => <CompositionRow compositionId={id} additionalDetailType="composer" />,
  ),
]

/** What can't be found any more isn't there. */
export async function inflateRecents(core: Core, recents: readonly Recent[]): Promise<RecentEntry[]> {
  const entries = recents.map(recent => {
    for (const read of kinds) {
      const entry = read(core, recent)
      if (entry) return entry
    }
    return undefined
  })
  return (await Promise.all(entries)).filter(entry => entry !== undefined)
}

/** By the words of their names, wherever an article stands. */
export const filteredRecents = (entries: readonly RecentEntry[], text: string): readonly RecentEntry[] =>
  searched(entries, text, ({ texts }) => texts().map(name => SortKey.get(name)))
