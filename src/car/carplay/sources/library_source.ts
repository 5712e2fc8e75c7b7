/*
 * Reads the library for the car: sorted lists of albums, artists and playlists, the downloaded
 * ones among them, and the contents of one album or playlist. A list comes either as items or,
 * when it is long, as sections that are opened one at a time by a later call. Lists other than
 * playlists are remembered by kind, sort key and profile, so that opening a section works on the
 * list that the car was shown. Changes are signalled by kind only, without saying what changed.
 */
import { audit, map, merge, type Observable, share, tap } from 'rxjs'
import { delay } from '#common/clock.ts'
import { changeSignalOf } from '#common/throttling.ts'
import { discsOf } from '#src/car_library/album_discs.ts'
import { type CarPlayAlbumPage, CarPlayRepository } from '#src/car_library/car_play_repository.ts'
import { runsOf } from '#src/car_library/name_buckets.ts'
import { playlistTracks } from '#src/car_library/playlist_tracks.ts'
import type { Core } from '#src/core/core.ts'
import { refsOf } from '#src/library/kinds/find_things.ts'
import { libraryKinds } from '#src/library/kinds/library_kinds.ts'
import type { Track } from '#src/library/objects/track.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PhoneDownloads } from '../../phone_downloads.ts'
import { contentOfPart, type SortedKind, type SortedList, sortedListOf } from '../../sorted_lists.ts'
import type {
  AlbumDetail,
  LibraryChange,
  LibraryListing,
  LibrarySectionPage,
  LibrarySource,
  MediaItem,
  PlaylistDetail,
} from '../facades.ts'
import { findMediaItems, mediaItemOf, mediaItemsOf } from './media_items.ts'

type Items = readonly MediaItem[]

const log = Loggers.carPlayV2

/** The lists of the library, and what is in its albums and playlists. */
export class AppLibrarySource implements LibrarySource {
  readonly #core: Core
  readonly #repository: CarPlayRepository
  readonly changes: Observable<LibraryChange>
  /** As the car was last shown them, so that their parts can be opened without asking for all again. */
  readonly #shown = new Map<string, SortedList>()

  constructor(core: Core) {
    this.#core = core
    this.#repository = new CarPlayRepository(core)
    // A synchronisation tells of each thing in the same turn.
    const once = (changes: Observable<unknown>, change: LibraryChange) =>
      changes.pipe(
        audit(() => delay(0)),
        map(() => change),
      )
    // Each of the two goes through its own delay, so a turn that touches both gives one signal of
    // each. Sharing keeps one delay and one log line for all subscribers together.
    this.changes = merge(
      once(core.libraryManager.changes, 'library'),
      once(changeSignalOf(core.playlistManager), 'playlists'),
    ).pipe(
      tap(change => log.fine(`host: library-changed change=${change}`)),
      share(),
    )
  }

  // — Lists —

  async hasLibraryAlbums(): Promise<boolean> {
    // The repository is asked for ids only when the manager has nothing, which spares the wait in
    // the usual case.
    return (
      this.#core.libraryManager.hasLibraryItems || (await this.#repository.getLibraryAlbumIds()).length > 0
    )
  }

  async hasLibraryArtists(): Promise<boolean> {
    return this.hasLibraryAlbums()
  }

  /**
   * One playlist settles the question, so no more than one is asked for.
   */
  async hasPlaylists(): Promise<boolean> {
    return this.#repository.getPlaylists({}, { count: 1 }).length > 0
  }

  /**
   * The result has either ids or chunks, and the limit applies to ids alone: of 520 ids with a
   * limit of 500, the first 500 are looked up. Sections are passed on whole, with the sort key
   * that the car must send back to open one.
   */
  async listing(kind: SortedKind, limit: number): Promise<LibraryListing> {
    const { result, sortKey } = await this.#list(kind)
    const size = 'ids' in result ? `${result.ids.length} ids` : `${result.chunks.length} sections`
    log.info(`car library ${kind}s by ${sortKey}: ${result.totalCount} items as ${size}`)
    return 'ids' in result ? this.#items(kind, result.ids, limit) : { sortKey, sections: result.chunks }
  }

  /**
   * Opens one section in the order that its page names, not the one the user prefers by now;
   * otherwise its offsets would point into a differently sorted list. A section can itself consist
   * of further sections.
   */
  async section(kind: SortedKind, page: LibrarySectionPage, limit: number): Promise<LibraryListing> {
    // Playlists are never remembered, so for them the list is sorted anew with the page's key.
    const list = this.#shown.get(this.#keyOf(kind, page.sortKey)) ?? (await this.#list(kind, page.sortKey))
    const content = await contentOfPart(list, 'carPlay', page)
    if ('chunks' in content) return { sortKey: list.sortKey, sections: content.chunks }
    log.info(`car library section ${page.label}: ${content.ids.length} ids`)
    return this.#items(kind, content.ids, limit)
  }

  async #list(kind: SortedKind, sortKey?: string): Promise<SortedList> {
    // Taken before the wait: if the profile is switched meanwhile, the list is still kept under
    // the profile that was there when it was asked for.
    const { profileId } = this.#core.api
    const list = await sortedListOf(this.#core, 'carPlay', kind, sortKey)
    // The phone has its playlists at hand.
    if (kind !== 'playlist') this.#shown.set(this.#keyOf(kind, list.sortKey, profileId), list)
    return list
  }

  #keyOf(kind: SortedKind, sortKey: string, profileId = this.#core.api.profileId): string {
    return [kind, sortKey, profileId].join(' ')
  }

  /**
   * Cuts first and looks up afterwards, so ids that aren't found make the result shorter than the
   * limit.
   */
  async #items(kind: SortedKind, ids: readonly string[], limit: number): Promise<{ readonly items: Items }> {
    return { items: await findMediaItems(this.#core, refsOf(kind, ids.slice(0, limit))) }
  }

  async downloaded(kind: 'album' | 'playlist', limit: number): Promise<Items> {
    const downloads = new PhoneDownloads(this.#core)
    // The completed downloads mix kinds, so they are filtered before the cut. Cutting first could
    // fill the limit with tracks and leave albums out.
    if (kind === 'album') {
      const albums = (await downloads.completed()).filter(found => found.kind === kind)
      return albums.slice(0, limit).map(found => mediaItemOf(this.#core, found))
    }
    // All playlist ids are read in their sorted order and then filtered, which keeps that order;
    // the limit counts only those that are fully on the phone.
    const { section, result } = await sortedListOf(this.#core, 'carPlay', kind)
    const ids = await section(0, result.totalCount)
    const onPhone = await downloads.fullyOfflineAmong(ids)
    return (
      await this.#items(
        kind,
        ids.filter(id => onPhone.has(id)),
        limit,
      )
    ).items
  }

  // — What is in things —

  async albumDetail(albumId: string): Promise<AlbumDetail> {
    const album = await libraryKinds.album.find(this.#core, albumId)
    if (!album) throw new Error(`album not found: ${albumId}`)
    const page = await this.#repository.getAlbumPageWithDiscs(album)
    const discs = discsOf(page)
    // Discs win where the album has any; otherwise its tracks are grouped by heading. The kind
    // below rests on the same condition and must change together with it.
    const parts = discs.length > 0 ? discs : worksOf(page, album.title)
    const kind = discs.length > 0 ? 'disc' : 'work'
    const performances = parts.map(
      ({ title, tracks }) => ({ kind, title, tracks: this.#tracks(tracks) }) as const,
    )
    return { title: album.title, performances }
  }

  async playlistDetail(playlistId: string, limit: number): Promise<PlaylistDetail> {
    const playlist = this.#core.playlistManager.getPlaylist(playlistId)
    if (!playlist) throw new Error(`playlist not found: ${playlistId}`)
    // Without a number it reads all tracks. The place is the position in the playlist and tells
    // two entries of the same track apart: for the entries gone, gone, X, gone, X the places are 2
    // and 4.
    const tracks = async (most?: number) =>
      (await playlistTracks(this.#core, playlist, most)).map(({ track: thing, place }) => ({
        ...mediaItemOf(this.#core, { kind: 'track', thing }),
        place,
      }))
    // Counts entries, not tracks that can be shown. With the five entries above and a limit of 2
    // there is a function for all tracks, though it gives the same two. The full list is read only
    // when that function is called.
    const hasMore = playlist.items.length > limit
    return {
      title: playlist.name,
      tracks: await tracks(limit),
      allTracks: hasMore ? () => tracks() : undefined,
    }
  }

  #tracks(tracks: readonly Track[]): Items {
    return mediaItemsOf(this.#core, 'track', tracks)
  }
}

/** Neighbours that the album's page has under one heading. Without headings the album is one work. */
function worksOf({ tracks, trackRows }: CarPlayAlbumPage, albumTitle: string): ReturnType<typeof discsOf> {
  // A track without a row or without a section name falls back to the album's title.
  const headings = new Map(trackRows.map(({ trackId, sectionName }) => [trackId, sectionName]))
  const headingAt = (place: number) => headings.get(tracks[place]!.id) ?? albumTitle
  // The end of a run is exclusive, as slice wants it. Eight tracks headed A, A, B, B and then
  // nothing give the runs 0 to 2, 2 to 4 and 4 to 8, the last one titled as the album.
  return Array.from(runsOf(0, tracks.length, headingAt), ({ value: title, start, end }) => ({
    title,
    tracks: tracks.slice(start, end),
  }))
}
