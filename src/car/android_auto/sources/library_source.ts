/*
 * Answers what the car asks about the library: the sorted lists, whole or in chunks, and the
 * contents of an album, artist, genre or playlist. Lists are ordered and divided elsewhere; here
 * the resulting ids are turned into summaries. Contents follow one path: find the thing, load its
 * page, turn the parts into sections. The waits for the server go through `inTime`, so a silent
 * server ends as an `offline` failure and not as an endless wait.
 */
import { discsOf } from '#src/car_library/album_discs.ts'
import { carSurfaces } from '#src/car_library/car_lists.ts'
import { CarPlayRepository } from '#src/car_library/car_play_repository.ts'
import { playlistTracks } from '#src/car_library/playlist_tracks.ts'
import type { Core } from '#src/core/core.ts'
import { S } from '#src/l10n/s.ts'
import { refsOf, type ThingRef } from '#src/library/kinds/find_things.ts'
import { libraryKinds } from '#src/library/kinds/library_kinds.ts'
import type { Track } from '#src/library/objects/track.ts'
import { contentOfPart, type SortedKind, type SortedList, sortedListOf } from '../../sorted_lists.ts'
import type {
  AlbumSection,
  ArtistSections,
  LibraryChunk,
  LibraryItems,
  LibraryListing,
  LibrarySource,
} from '../browse/facades.ts'
import { type MediaSummary, SourceFailure } from '../domain.ts'
import { inTime } from './server_answers.ts'
import { findSummaries, summaryOf } from './summaries.ts'

type Summaries = readonly MediaSummary[]

const { cap } = carSurfaces.androidAuto
const all = Number.POSITIVE_INFINITY
/** Milliseconds that an album's tracks wait for the names of its discs. */
const patienceForDiscs = 2000

const summariesOf = (tracks: readonly Track[]): Summaries =>
  tracks.map(thing => summaryOf({ kind: 'track', thing }))

/** The lists of the library, and what is in its albums, playlists … */
export class AndroidAutoLibrarySource implements LibrarySource {
  readonly #core: Core
  readonly #repository: CarPlayRepository

  constructor(core: Core) {
    this.#core = core
    this.#repository = new CarPlayRepository(core)
  }

  // — Lists —

  async genres(): Promise<Summaries> {
    const { genres } = await inTime('genres', this.#repository.getSearchPage())
    return genres.map(thing => summaryOf({ kind: 'genre', thing }))
  }

  async sortedList(kind: SortedKind): Promise<LibraryListing> {
    const list = await this.#list(kind)
    // A list short enough for one piece has ids, a longer one has only chunks. The car opens a
    // chunk by passing its range to `chunk`.
    return 'ids' in list.result ? this.#items(kind, list, list.result.ids) : { chunks: list.result.chunks }
  }

  async chunk(kind: SortedKind, range: Omit<LibraryChunk, 'label'>): Promise<LibraryListing> {
    // The list is made anew for each chunk, so it may have changed since the car got the range.
    const list = await this.#list(kind)
    const content = await inTime(`a part of the ${kind} list`, contentOfPart(list, 'androidAuto', range))
    // A range that is itself too long for one piece is divided again, so the caller has to expect
    // chunks from a chunk.
    if ('chunks' in content) return { chunks: content.chunks }
    // If the list now fits in one piece, the range no longer means anything to the driver, and the
    // items keep the name of their sorting.
    const items = await this.#items(kind, list, content.ids)
    // The row that was opened has told what they are.
    return 'ids' in list.result ? items : { ...items, sortName: ' ' }
  }

  async sortedPlaylists(filter: (playlists: Summaries) => Promise<Summaries>): Promise<LibraryItems> {
    const list = await this.#list('playlist')
    // Asks for the full range and so passes by the division into chunks. The filter must see every
    // playlist before the cut to `cap`, or matches far down the list would be lost.
    const all = await this.#items('playlist', list, await list.section(0, list.result.totalCount))
    return { ...all, items: (await filter(all.items)).slice(0, cap) }
  }

  #list(kind: SortedKind): Promise<SortedList> {
    return inTime(`the ${kind} list`, sortedListOf(this.#core, 'androidAuto', kind))
  }

  async #items(
    kind: SortedKind,
    { sortName, isAlphabetical }: SortedList,
    ids: readonly string[],
  ): Promise<LibraryItems> {
    const items = await inTime(`${kind}s`, findSummaries(this.#core, refsOf(kind, ids)))
    return { items, sortName: S.current[sortName], isAlphabetical }
  }

  // — What is in things —

  async albumSections(albumId: string): Promise<readonly AlbumSection[]> {
    const album = await this.#find({ kind: 'album', id: albumId })
    const page = await inTime(
      `album ${albumId}`,
      this.#repository.getAlbumPageWithDiscs(album, patienceForDiscs),
    )
    // An album without named discs becomes one section without a title. The repository waits at
    // most `patienceForDiscs` for the names, well below the patience for the page itself.
    const discs = discsOf(page)
    if (discs.length === 0) return [{ tracks: summariesOf(page.tracks) }]
    return discs.map(({ title, tracks }) => ({ title, tracks: summariesOf(tracks) }))
  }

  async artistSections(artistId: string): Promise<ArtistSections> {
    const artist = await this.#find({ kind: 'artist', id: artistId })
    // Recommended albums aren't shown in the car, so none are asked for and the page needn't wait
    // for them.
    const counts = { popularTracksCount: all, albumsInMyLibraryCount: all, recommendedAlbumsCount: 0 }
    const page = await inTime(`artist ${artistId}`, this.#repository.getArtistPage(artist, counts))
    return {
      albums: page.libraryAlbums.map(thing => summaryOf({ kind: 'album', thing })),
      topTracks: summariesOf(page.popularTracks),
    }
  }

  async albumsOfGenre(name: string): Promise<Summaries> {
    const page = this.#repository.getGenreDetails({ name }, { isLibraryOnly: true })
    const details = await inTime(`genre ${name}`, page)
    return details.libraryAlbums.map(thing => summaryOf({ kind: 'album', thing }))
  }

  async playlistTracks(kind: 'playlist' | 'tarnPlaylist', id: string): Promise<Summaries> {
    const playlist = await this.#find({ kind, id })
    const tracks = await inTime(`playlist ${id}`, playlistTracks(this.#core, playlist))
    // An empty playlist is a proper answer, and one with a few unresolved lines shows the rest.
    // Only when it has lines and none resolves is it a failure, since an empty screen would
    // mislead.
    if (tracks.length === 0 && playlist.items.length > 0)
      throw new SourceFailure(
        'browseFailed',
        `none of playlist ${id}'s ${playlist.items.length} lines resolved`,
      )
    // A track may stand in a playlist twice with the same id; the line's id keeps the rows apart.
    return tracks.map(({ track: thing, lineId: rowId }) => ({
      ...summaryOf({ kind: 'track', thing }),
      rowId,
    }))
  }

  async #find<Kind extends 'album' | 'artist' | 'playlist' | 'tarnPlaylist'>({ kind, id }: ThingRef<Kind>) {
    const thing = await inTime(`${kind} ${id}`, libraryKinds[kind].find(this.#core, id))
    if (thing) return thing
    // Offline, a thing that isn't found may still exist on the server, so `notFound` is said only
    // while online.
    throw new SourceFailure(this.#core.connectivity.isOnline ? 'notFound' : 'offline', `no ${kind} ${id}`)
  }
}
