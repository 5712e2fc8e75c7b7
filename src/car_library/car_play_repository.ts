/*
 * Turns pages of the server and what the phone itself holds into albums, artists, tracks,
 * playlists and plain ids for a car. The page methods call the API with the current browse
 * settings, let pagePartsOf wait for the parts they name, and mostly pass the ids found there to
 * #read, which gives library objects. An artist page can be loaded once and handed to the three
 * methods that cut it up. When a part is missing from the result, library album ids, album pages,
 * mixes and editorial playlists throw, while genres and artists treat it as empty.
 */
import { lastValueFrom } from 'rxjs'
import { clock } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import type { DownloadedItem } from '#src/downloads/download_queries.ts'
import { type FoundThing, findThings, refsOf } from '#src/library/kinds/find_things.ts'
import type { LibraryThings } from '#src/library/kinds/library_kinds.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistBrowseSpec } from '#src/library/playlists/playlist_lookup.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { AlbumDiscs } from '#src/records/album_discs.ts'
import { type Genre, GenreFull } from '#src/records/genre_records.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { TrackListingRow } from '#src/records/track_records.ts'
import { GenreBrowserItemsData, sortedGenres } from '#src/server_answers/browser_answers.ts'
import { type PageJsons, sortedIdsOf } from '#src/server_answers/library_page_fragments.ts'
import {
  LibraryAlbumsData,
  RecommendedAlbumsForArtistData,
} from '#src/server_answers/sections/artist_sections.ts'
import { TarnEditorialPlaylistItems } from '#src/server_answers/sections/home_sections.ts'
import {
  AlbumsData,
  MixItemsData,
  TrackListingRowData,
  TracksData,
} from '#src/server_answers/sections/object_lists.ts'
import { CarPictures } from './car_pictures.ts'
import { pagePartsOf, partOf } from './page_parts.ts'

const log = Loggers.carPlay

export interface CarPlayAlbumPage {
  readonly tracks: readonly Track[]
  /**
   * The rows as the page lists them. They can outnumber the tracks, because ids that nobody knows
   * are dropped there, so pair the two by trackId and not by position.
   */
  readonly trackRows: readonly TrackListingRow[]
  /** None when they weren't asked for, or the server doesn't tell. */
  readonly discs?: AlbumDiscs | undefined
}

export interface CarPlayArtistPage {
  readonly popularTracks: readonly Track[]
  readonly libraryAlbums: readonly Album[]
  readonly recommendedAlbums: readonly Album[]
}

export interface GenreDetails {
  /** As it was asked for, where the server tells no more. */
  readonly genre: Genre | GenreFull
  readonly libraryAlbums: readonly Album[]
  /**
   * Empty when only the library's albums were asked for and the page brought no others.
   */
  readonly recommendedAlbums: readonly Album[]
}

export interface LibraryAlbumsOptions {
  /**
   * Counted after the filter for downloads; without it the whole list is returned.
   */
  readonly count?: number
  /** Whether `pinnedSort` holds, and not how the phone's own album browser is sorted. */
  readonly overrideSortPreference?: boolean
  /** Upwards for "AlbumBrowserSort.dateAdded", downwards for all others. */
  readonly pinnedSort?: string
  readonly requireIsDownloaded?: boolean
}

/** What albums are sorted by on the phone, as the server calls it; it has no other. */
const albumLists: Readonly<Record<string, string>> = {
  'AlbumBrowserSort.artist': 'album_artist',
  'AlbumBrowserSort.dateAdded': 'date_added',
  'AlbumBrowserSort.date': 'date',
  'AlbumBrowserSort.albumTitle': 'album_title',
}

/**
 * The same names serve to ask for the parts and to look them up afterwards, so both sides must
 * take them from here; a name that differs on one side would look like an empty part.
 */
const artistParts = {
  popular: 'page.artist.popular_tracks',
  own: 'page.artist.library_albums',
  recommended: 'page.artist.recommended_albums',
} as const

/**
 * How long an album's tracks wait for the names of its discs, once they are there: six seconds have passed since it was
 * asked for and two since then, but eight in all are enough.
 */
function patienceForDiscs(): () => number {
  // Read when the page is asked for, not when the tracks arrive. Inside the returned function it
  // would make the time passed zero, and the wait six seconds however late the tracks came.
  const start = clock.elapsed()
  return () => {
    const passed = clock.elapsed() - start
    // Tracks after 3 s wait min(5000, max(3000, 2000)) = 3000 ms, until 6 s in all. After 4.5 s
    // they wait the full 2000, until 6.5 s, and after 6.5 s only 1500, until 8 s. Beyond 8 s the
    // first term is negative, and the outer max turns it into no wait.
    return Math.max(0, Math.min(8000 - passed, Math.max(6000 - passed, 2000)))
  }
}

/** Reads the library for cars and voices: pages, objects, lists and pictures. Keeps nothing itself. */
export class CarPlayRepository extends CarPictures {
  // — Pages of the server —

  async getLibraryAlbumIds({
    count,
    overrideSortPreference = false,
    pinnedSort = 'AlbumBrowserSort.mostPlayed',
    requireIsDownloaded = false,
  }: LibraryAlbumsOptions = {}): Promise<readonly string[]> {
    const { sort, sortIsAscending } = overrideSortPreference
      ? { sort: pinnedSort, sortIsAscending: pinnedSort === 'AlbumBrowserSort.dateAdded' }
      : di.get(PreferencesManager).albumBrowserPreferences
    // A sort that the table doesn't have, such as the default "AlbumBrowserSort.mostPlayed", ends
    // up at most_played; "AlbumBrowserSort.artist" gives
    // page.albumbrowser.items.sorted.album_artist.
    const type = `page.albumbrowser.items.sorted.${albumLists[sort] ?? 'most_played'}`
    const page = this.core.api.getAlbumBrowserPage(this.#browseSettings)
    const json = (await pagePartsOf(this.core, page, [type])).get(type)
    // A list that is missing must not pass for a library without albums, for which the ids would
    // simply be empty.
    if (!json) throw new Error('[CarPlay] unable to load library albums')
    const ids = sortedIdsOf(json, { isDescending: !sortIsAscending })
    const { downloadManager } = this.core
    // Filtered before it is cut: of a, b and c with only a and c on the phone, a count of 2 gives
    // a and c, where cutting first would leave a alone.
    const wanted = requireIsDownloaded ? ids.filter(id => downloadManager.isDownloaded(id)) : ids
    return wanted.slice(0, count)
  }

  /** Those with the most albums first. */
  async getSearchPage(count?: number): Promise<{ readonly genres: readonly Genre[] }> {
    const type = 'page.genrebrowser.items'
    const parts = await pagePartsOf(this.core, this.core.api.getGenreBrowserPage(this.#browseSettings), [
      type,
    ])
    // Without the part there are no genres, and no error from here.
    const { items } = partOf(GenreBrowserItemsData, parts, type) ?? { items: [] }
    const sorted = sortedGenres(items, 'albumCount', false)
    return { genres: sorted.slice(0, count).map(({ genre }) => genre) }
  }

  /** Who only wants the library's albums doesn't wait for more. */
  async getGenreDetails(genre: Genre, { isLibraryOnly = false } = {}): Promise<GenreDetails> {
    log.fine(`genre details> request for ${genre.name}`)
    // The order of this list decides which variable gets which name; the cast only tells the type
    // checker that there are three.
    const [info, own, recommended] = ['info', 'your_albums', 'recommended_albums'].map(
      part => `page.genre.${part}`,
    ) as [string, string, string]
    const page = this.core.api.getGenrePage(genre.name, this.#browseSettings)
    // With isLibraryOnly neither the info nor the recommended albums are waited for. Where they
    // are absent, the genre is returned as it was passed in and the recommended list is empty.
    const parts = await pagePartsOf(this.core, page, isLibraryOnly ? [own] : [info, own, recommended])
    const albumsOf = (type: string) => {
      const { albums } = partOf(AlbumsData, parts, type) ?? { albums: [] }
      return this.#read(
        'album',
        albums.map(({ albumId }) => albumId),
      )
    }
    // Both lists are looked up side by side; if either lookup fails, so does the whole request.
    const [libraryAlbums, recommendedAlbums] = await Promise.all([albumsOf(own), albumsOf(recommended)])
    return { genre: partOf(GenreFull, parts, info) ?? genre, libraryAlbums, recommendedAlbums }
  }

  async getArtistPage(
    artist: Artist,
    { popularTracksCount = 12, albumsInMyLibraryCount = 5, recommendedAlbumsCount = 5 } = {},
  ): Promise<CarPlayArtistPage> {
    // Loaded once for the three calls below, each of which would otherwise ask for the page
    // itself. With a recommendedAlbumsCount of 0 that part isn't waited for, and the list is cut
    // to nothing anyway.
    const page = await this.loadArtistPage(artist, recommendedAlbumsCount > 0)
    const [popularTracks, libraryAlbums, recommendedAlbums] = await Promise.all([
      this.getArtistPopularTracks(artist, { count: popularTracksCount, artistPage: page }),
      this.getLibraryAlbumsByArtist(artist, page, albumsInMyLibraryCount),
      this.getArtistRecommendedAlbums(artist, page, recommendedAlbumsCount),
    ])
    return { popularTracks, libraryAlbums, recommendedAlbums }
  }

  /** For the next three, which load it themselves where they aren't given one. */
  loadArtistPage(artist: Artist, hasRecommendedAlbums = true): Promise<PageJsons> {
    log.fine('loading artist page')
    const { popular, own, recommended } = artistParts
    const page = this.core.api.getArtistPage(artist.id, this.#browseSettings)
    const wanted = [popular, own, ...(hasRecommendedAlbums ? [recommended] : [])]
    // An artist page may come without popular tracks; getArtistPopularTracks then returns an empty
    // list instead of the whole page failing.
    return pagePartsOf(this.core, page, wanted, { mayLack: [popular] })
  }

  async getArtistPopularTracks(
    artist: Artist,
    { count = 12, artistPage }: { count?: number; artistPage?: PageJsons } = {},
  ): Promise<readonly Track[]> {
    const page = artistPage ?? (await this.loadArtistPage(artist, false))
    const { tracks } = partOf(TracksData, page, artistParts.popular) ?? { tracks: [] }
    // Cut before the lookup, so at most count tracks are read. Those nobody knows aren't replaced
    // by later ones: 12 ids with 2 unknown give 10 tracks.
    return this.#read(
      'track',
      tracks.slice(0, count).map(({ trackId }) => trackId),
    )
  }

  async getLibraryAlbumsByArtist(
    artist: Artist,
    artistPage: PageJsons | undefined,
    count: number,
  ): Promise<readonly Album[]> {
    const page = artistPage ?? (await this.loadArtistPage(artist, false))
    const { groups } = partOf(LibraryAlbumsData, page, artistParts.own) ?? { groups: [] }
    // The count holds across the groups and not for each: with groups of 3 and 4 albums and a
    // count of 5, the first is taken whole and the second gives two.
    const ids = groups.flatMap(({ items }) => items.map(({ albumId }) => albumId))
    return this.#read('album', ids.slice(0, count))
  }

  async getArtistRecommendedAlbums(
    artist: Artist,
    artistPage: PageJsons | undefined,
    count: number,
  ): Promise<readonly Album[]> {
    // Here the page is loaded with the recommended part. A page passed in must have been loaded
    // with it too, or the list may come out empty.
    const page = artistPage ?? (await this.loadArtistPage(artist))
    const data = partOf(RecommendedAlbumsForArtistData, page, artistParts.recommended)
    return this.#read('album', (data?.recommendedAlbumIds ?? []).slice(0, count))
  }

  getAlbumPage(album: Album): Promise<CarPlayAlbumPage> {
    return this.#albumPage(album)
  }

  /** With the names of its discs, for which its tracks wait as many milliseconds. */
  getAlbumPageWithDiscs(
    album: Album,
    settle: number | (() => number) = patienceForDiscs(),
  ): Promise<CarPlayAlbumPage> {
    // Without box sets this is the same as getAlbumPage. The default for settle is made anew at
    // each call, so its time starts with this request. A settle of 0 still asks for the discs, as
    // only undefined leaves them out.
    return this.#albumPage(album, this.core.flags.enableBoxSets ? settle : undefined)
  }

  async getMixTracks(mix: Pick<Mix, 'mixId'>): Promise<readonly Track[]> {
    return this.#read('track', await this.getMixTrackIds(mix))
  }

  /** Also of tracks that nobody knows, like the next. */
  async getMixTrackIds({ mixId }: Pick<Mix, 'mixId'>): Promise<readonly string[]> {
    const type = 'page.mix.items'
    const parts = await pagePartsOf(this.core, this.core.api.getMixPage(mixId, this.#browseSettings), [type])
    const data = partOf(MixItemsData, parts, type)
    // Thrown so that a page that failed isn't taken for a mix without tracks.
    if (!data) throw new Error('[CarPlay] unable to load mix tracks')
    // The tracks of the items are strung together in page order, with no removal of repeated ids.
    return data.items.flatMap(({ tracks }) => tracks.map(({ trackId }) => trackId))
  }

  async getEditorialPlaylistTracks(playlist: Pick<Playlist, 'objectId'>): Promise<readonly Track[]> {
    return this.#read('track', await this.getEditorialPlaylistTrackIds(playlist))
  }

  async getEditorialPlaylistTrackIds({ objectId }: Pick<Playlist, 'objectId'>): Promise<readonly string[]> {
    const type = 'page.playlist.items'
    const page = this.core.api.getTarnEditorialPlaylistPage(objectId, this.#browseSettings)
    const data = partOf(TarnEditorialPlaylistItems, await pagePartsOf(this.core, page, [type]), type)
    if (!data) throw new Error('[CarPlay] unable to load editorial playlist tracks')
    return data.items.map(({ trackId }) => trackId)
  }

  // — Objects and lists —

  async getAlbum(id: string): Promise<Album | undefined> {
    return this.core.objects.readObject('album', id, { fetchOnDemand: true })
  }

  async getArtist(id: string): Promise<Artist | undefined> {
    return this.core.objects.readObject('artist', id, { fetchOnDemand: true })
  }

  async getTrack(id: string): Promise<Track | undefined> {
    return this.core.objects.readObject('track', id, { fetchOnDemand: true })
  }

  getPlaylists(
    spec: PlaylistBrowseSpec,
    { count, requireIsDownloaded = false }: { count?: number; requireIsDownloaded?: boolean } = {},
  ): readonly Playlist[] {
    const { downloadManager, playlistManager } = this.core
    const playlists = playlistManager.browsePlaylists(spec)
    // The filter comes before the cut, so count is a number of downloaded playlists when only
    // those are wanted.
    const wanted = requireIsDownloaded
      ? playlists.filter(({ objectId }) => downloadManager.isDownloaded(objectId))
      : playlists
    return wanted.slice(0, count)
  }

  /** Those that are still to be heard. */
  async getListenLaterItems(count = 12): Promise<readonly FoundThing<'album' | 'artist' | 'track'>[]> {
    const { listenLaterManager, profileManager } = this.core
    // The list belongs to a profile, so without a selected one there is nothing to ask for.
    if (!profileManager.selectedProfile) return []
    const objects = await listenLaterManager.listenLaterObjects(profileManager.selectedProfile.profileId)
    // Played things are dropped before the cut, so they don't use up places among the twelve.
    return objects
      .filter(object => object.getStatus() !== 'played')
      .slice(0, count)
      .map(thing => ({ kind: thing.objectType, thing }) as FoundThing<'album' | 'artist' | 'track'>)
  }

  async getRecentlyAddedAlbums(count: number): Promise<readonly Album[]> {
    // Takes the last list emitted and therefore waits for the stream to complete. A stream that
    // ends without a list gives an empty one; without the default, lastValueFrom would reject.
    const recents = await lastValueFrom(this.core.recentManager.getRecentlyAdded(), { defaultValue: [] })
    // An entry without an album adds nothing, since flatMap unfolds the empty array.
    const ids = recents.flatMap(({ album }) => album?.albumId ?? [])
    return this.#read('album', ids.slice(0, count))
  }

  /** What is on the phone as a whole, in the order of the list of downloads, or the last completed first. */
  async getDownloads(count?: number, { newestFirst = false } = {}): Promise<readonly DownloadedItem[]> {
    const { downloadManager } = this.core
    const completed = await downloadManager.completedDownloads()
    if (newestFirst) return completed.slice(0, count)
    // The list of downloads gives the order, the completed ones decide what stays. With c and then
    // a completed and a, b, c listed, the result is a, c; with newestFirst it is c, a.
    const ids = new Set(completed.map(({ objectId }) => objectId))
    const listed = await downloadManager.browseDownloads()
    return listed.filter(({ objectId }) => ids.has(objectId)).slice(0, count)
  }

  /** Also when it is still to come. */
  hasDownloaded(objectType: DownloadedItem['objectType']): boolean {
    return this.core.store.box(DownloadableEntity).query({ objectType }).count() > 0
  }

  // — How they are read —

  get #browseSettings() {
    // Looked up at each request and not stored, so changed preferences apply from the next page
    // on.
    return di.get(PreferencesManager).browseSettings
  }

  /** Without the names of the discs, unless it is said how long to wait for them. */
  async #albumPage(album: Album, settle?: number | (() => number)): Promise<CarPlayAlbumPage> {
    log.fine('loading album page')
    const type = 'page.album.tracks'
    const discs = 'page.album.discs'
    const { api, connectivity } = this.core
    // Without a server, a page that the phone has kept for somebody else will do.
    const profileId = connectivity.status === 'available' ? undefined : album.profileWithStoredPage
    const page = api.getAlbumPage(album.id, this.#browseSettings, profileId)
    // Only the tracks are required. The discs are named alongside, so they can hold the page up
    // for as long as settle allows but their absence doesn't make it fail.
    const parts = await pagePartsOf(this.core, page, [type], {
      alongside: settle === undefined ? [] : [discs],
      settle,
    })
    const rows = partOf(TrackListingRowData, parts, type)
    if (!rows) throw new Error('[CarPlay] unable to load album page')
    log.fine('loading album tracks...')
    // Looked up after the wait for the page is over, so the time this takes comes on top of
    // settle.
    const tracks = await this.#read(
      'track',
      rows.tracks.map(({ trackId }) => trackId),
    )
    log.fine('album page loaded')
    return { tracks, trackRows: rows.tracks, discs: partOf(AlbumDiscs, parts, discs) }
  }

  /** In their order, without those that nobody knows. */
  async #read<Kind extends 'album' | 'track'>(
    kind: Kind,
    ids: readonly string[],
  ): Promise<readonly LibraryThings[Kind][]> {
    return (await findThings(this.core, refsOf(kind, ids))).map(({ thing }) => thing)
  }
}
