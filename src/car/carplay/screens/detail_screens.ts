/*
 * Builds the screens behind single things: albums, artists, genres, mixes and playlists. Each
 * builder fetches its page by id and turns it into rows whose play targets name both the thing
 * and, for a track, where to start. Albums and playlists also take the connection into account and
 * disable what can't be played without a server. Lists of albums on artist and genre pages play on
 * tap instead of opening another screen.
 */
import type { PlayBehavior, RowData, SectionData } from '#platform/car/carplay_api.ts'
import { S } from '#src/l10n/s.ts'
import { type CarConnection, isOffline } from '../../connection.ts'
import type { MediaItem } from '../facades.ts'
import { itemRow, playedRow, playing, playRow, shuffleRow } from './rows.ts'
import { type DetailBuilder, listScreen } from './screen.ts'

const topTracks = 2
/**
 * For each of the two lists on a genre's page. At most that makes 1 radio row and twice 12 albums
 * with a header, 27 items in all, before the budget cuts from the end.
 */
const albumsOfGenre = 12

/** Without a server, only what is on the phone can be played, though there may be a network. */
const playableNow = (tracks: readonly MediaItem[], connection: CarConnection): readonly MediaItem[] =>
  isOffline(connection)
    ? tracks.map(track => ({ ...track, isPlayable: track.isPlayable && track.isDownloaded }))
    : tracks

export const albumDetail: DetailBuilder = async ({ sources, connection, id: objectId }) => {
  const { title, performances } = await sources.library.albumDetail(objectId)
  // Empty parts go before the parts are counted, so an album with one filled part out of two is
  // shown as a plain list without headers. Tracks that can't be played stay in place, disabled.
  const parts = performances
    .filter(({ tracks }) => tracks.length > 0)
    .map(part => ({ ...part, tracks: playableNow(part.tracks, connection) }))
  if (parts.length === 0) return listScreen(title, [])
  // Names the album as well as the track, so that the play target carries the context and not just
  // the one song.
  const playFrom = ({ id: fromTrackId }: MediaItem, behavior: PlayBehavior = 'album') =>
    playing({ behavior, objectId, fromTrackId })
  if (parts.length === 1)
    return listScreen(
      title,
      parts[0]!.tracks.map(track => itemRow(track, playFrom(track))),
    )

  const sections = parts.map(({ kind, title: header, tracks }): SectionData => {
    // Only a disc gets an action on its header, and it starts at the first track that can be
    // played. If tracks 1 and 2 are disabled, it starts at 3; if none is playable, the header has
    // no action.
    const first = kind === 'disc' ? tracks.find(({ isPlayable }) => isPlayable) : undefined
    // Sets the movements of a work off from its header. A work of a single track isn't indented.
    const indent = kind === 'work' && tracks.length > 1 ? '    ' : ''
    return {
      header,
      seeMoreAction: first && playFrom(first, 'albumDisc'),
      rows: tracks.map(track => itemRow(track, playFrom(track), { title: indent + track.title })),
    }
  })
  return { title, sections }
}

/**
 * An empty list yields no section at all, so that its header doesn't stand alone and use up an
 * item.
 */
const albumSection = (header: string, albums: readonly MediaItem[]): readonly SectionData[] =>
  albums.length > 0 ? [{ header, rows: albums.map(playedRow) }] : []

export const artistDetail: DetailBuilder = async ({ sources, id: objectId }) => {
  const s = S.current
  const { name, canPlay, popularTracks, libraryAlbums, recommendedAlbums } =
    await sources.browse.artistPage(objectId)
  // Filtering comes before cutting: if the first of four tracks can't be played, the second and
  // third are shown, not the second alone.
  const top = popularTracks.filter(({ isPlayable }) => isPlayable).slice(0, topTracks)
  const playTop = (track: MediaItem) =>
    itemRow(track, playing({ behavior: 'artistPopular', objectId, fromTrackId: track.id }))
  return {
    title: name,
    sections: [
      {
        header: s.playNow,
        rows: [
          playRow('play-now', s.playNow, 'play', { behavior: 'artistPopular', objectId }, canPlay),
          playRow('start-radio', s.startRadio, 'radio', { behavior: 'artistRadio', objectId }, canPlay),
        ],
      },
      ...(top.length > 0 ? [{ header: s.topTracks, rows: top.map(playTop) }] : []),
      ...albumSection(s.albumsInMyLibrary, libraryAlbums),
      ...albumSection(s.recommendedAlbums, recommendedAlbums),
    ],
  }
}

export const genreDetail: DetailBuilder = async ({ sources, id: objectId }) => {
  const s = S.current
  const { name, libraryAlbums, recommendedAlbums } = await sources.browse.genrePage(objectId)
  return {
    title: name,
    sections: [
      {
        rows: [
          playRow('genre-radio', s.genreStartRadio(name), 'radio', { behavior: 'genreRadio', objectId }),
        ],
      },
      ...albumSection(s.albumsInMyLibrary, libraryAlbums.slice(0, albumsOfGenre)),
      ...albumSection(s.newReleasesForFansOfName(name), recommendedAlbums.slice(0, albumsOfGenre)),
    ],
  }
}

/** Each track plays the list from there on. */
const trackRows = (
  tracks: readonly MediaItem[],
  behavior: PlayBehavior,
  objectId: string,
): readonly RowData[] =>
  tracks.map((track, index) =>
    itemRow(track, playing({ behavior, objectId, fromTrackId: track.id, fromIndex: track.place ?? index })),
  )

export const mixDetail: DetailBuilder = async ({ sources, id }) => {
  const { title, tracks } = await sources.browse.mixDetail(id)
  // A row's start index is the track's own place if it has one, else its position in this list.
  // Without places, a track that stands twice still gives two different targets.
  return listScreen(title, trackRows(tracks, 'mix', id))
}

export const tarnPlaylistDetail: DetailBuilder = async ({ sources, id }) => {
  const { title, tracks } = await sources.browse.tarnPlaylistDetail(id)
  return listScreen(title, trackRows(tracks, 'tarnPlaylist', id))
}

export const playlistDetail: DetailBuilder = async ({ sources, limits, connection, id }) => {
  // One row is for shuffling.
  const { title, tracks, allTracks } = await sources.library.playlistDetail(id, Math.max(limits.items - 1, 0))
  // An empty playlist gets the usual message instead of a lone shuffle row.
  if (tracks.length === 0) return listScreen(title, [])
  const shown = playableNow(tracks, connection)
  const canPlay = (list: readonly MediaItem[]) => list.some(({ isPlayable }) => isPlayable)
  // Those that aren't shown are played, too.
  const isAnyPlayable = canPlay(shown) || canPlay(playableNow((await allTracks?.()) ?? [], connection))
  const shuffle = shuffleRow('playlist-shuffle', { behavior: 'playlist', objectId: id }, isAnyPlayable)
  // Neither section has a header, so with a limit of 24 items the shuffle row and 23 tracks fill
  // the screen exactly.
  return { title, sections: [{ rows: [shuffle] }, { rows: trackRows(shown, 'playlist', id) }] }
}
