/*
 * Fetches lists from the server: the tracks of albums, playlists, mixes and folders, what an
 * artist or a composition has to browse, shows, and the full lists of the streaming services.
 * Calls that promise Track objects go through one helper, which turns the received metadata into
 * library objects. The service lists go through another, which adds the profile and the browse
 * settings to the body. The remaining calls post or get directly, with a schema for the answer. A
 * failure comes back inside the answer, so callers have to check for it.
 */
import * as z from 'zod'
import { jsonObject } from '#common/json_records.ts'
import { type ApiResponse, isFailure } from '#src/connectivity/services/api_response.ts'
import { inPath, listUnder } from '#src/connectivity/services/content_calls.ts'
import type { ClassOf } from '#src/library/objects/model_object.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import type { FolderContentLocation } from '#src/records/folder_content_location.ts'
import { TrackMetadata } from '#src/records/metadata.ts'
import { Mix } from '#src/records/mix_records.ts'
import { AlbumId, ArtistId, TrackId } from '#src/records/object_id.ts'
import {
  AlbumBrowser,
  CompositionBrowser,
  ShowBrowser,
  TrackBrowser,
} from '#src/server_answers/browser_answers.ts'
import type {
  AlbumBrowserSpec,
  CompositionBrowserSpec,
  TrackBrowserSpec,
} from '#src/server_answers/browser_specs.ts'
import { PlaylistJson } from '#src/server_answers/playlist_json.ts'
import { NugsArtist } from '#src/server_answers/sections/show_sections.ts'
import type { ApiBase } from './api_base.ts'
import {
  type KKBoxPlaylistsCategory,
  type QobuzAlbumsCategory,
  type QobuzPlaylistsCategory,
  type TidalAlbumsCategory,
  type TidalMixesCategory,
  type TidalPlaylistsCategory,
  type TidalTracksCategory,
  tidalAlbumsCategories,
  tidalPlaylistsCategories,
  tidalTracksCategories,
} from './service_categories.ts'

/**
 * Settings do nothing here but become part of a JSON body, and toJSON is all that JSON.stringify
 * needs for that.
 */
type Settings = Pick<BrowseSettings, 'toJSON'>
type Answer<T> = Promise<ApiResponse<T>>

/**
 * These words go into the request unchanged, so renaming one changes what the server receives.
 */
export type TargetStreamingService = 'tidal' | 'qobuz' | 'kkbox'

// What of a spec is sent.
export type AlbumRequest = Pick<AlbumBrowserSpec, 'ordering' | 'ascending'>
export type TrackRequest = Pick<TrackBrowserSpec, 'ordering' | 'ascending' | 'requireIsComplete'>
export type CompositionRequest = Pick<
  CompositionBrowserSpec,
  'ordering' | 'ascending' | 'catalogNumberingSystem'
>

/**
 * What is left out still reaches the server: shuffle as false, the sort key and order as null.
 */
interface FolderTracksOptions {
  readonly shuffle?: boolean
  readonly sortKey?: string
  readonly sortOrder?: string
}

/**
 * For the calls that get more time than the rest: tracks by id, the shows of an artist and the
 * artists with shows in a year. The others name no timeout and leave it to the base class.
 */
const longTimeout = 30_000
/**
 * Sent as the limit of a folder request. Nothing here asks for a second portion, so of a folder
 * with 1200 tracks 500 are requested.
 */
const mostFolderTracks = 500

/**
 * These schemas are built once and shared by the methods below. Each yields the bare array, which
 * is why the methods can promise AlbumId[] and the like without unwrapping anything.
 */
const albums = listUnder('albums', AlbumId)
const tracks = listUnder('tracks', TrackId)
const artists = listUnder('artists', ArtistId)
const playlists = listUnder('playlists', PlaylistJson)
/**
 * Shows are read as album ids, so what the show calls return can be used wherever an album id is
 * expected.
 */
const shows = listUnder('shows', AlbumId)

/** What the server answers with one list. */
export function ListCalls<Base extends ClassOf<ApiBase>>(base: Base) {
  abstract class WithListCalls extends base {
    /**
     * The signal is passed on as a request option, so the caller can give up on the tracks of an
     * album; the other track lists here offer no such way.
     */
    getAlbumTracks(albumId: string, browseSettings: Settings, signal?: AbortSignal): Answer<Track[]> {
      return this.#tracks(`/albums/${inPath(albumId)}/tracks`, { browseSettings }, { signal })
    }

    getPlaylistTracks(playlistId: string, browseSettings: Settings): Answer<Track[]> {
      return this.#tracks(`/playlists/${inPath(playlistId)}/tracks`, { browseSettings })
    }

    getMixTracks(mixId: string, browseSettings: Settings): Answer<Track[]> {
      return this.#tracks(`/mixes/${inPath(mixId)}/tracks`, { browseSettings })
    }

    /**
     * The last parameter defaults to an empty object, so a caller without wishes about order can
     * leave it out. Shuffle and sort order are sent side by side, and nothing here makes one
     * exclude the other.
     */
    getFolderTracks(
      browseSettings: Settings,
      contentLocation: FolderContentLocation,
      textFilter: string | undefined,
      { shuffle = false, sortKey, sortOrder }: FolderTracksOptions = {},
    ): Answer<Track[]> {
      return this.#tracks('/folder/tracks', {
        contentLocation,
        limit: mostFolderTracks,
        shuffle,
        profileId: this.profileId,
        browseSettings,
        textFilter: textFilter ?? null,
        sortBy: sortKey ?? null,
        order: sortOrder ?? null,
      })
    }

    /**
     * The ids go in the body of a post, where a long list doesn't lengthen the path.
     */
    getTracks(trackIds: readonly string[], browseSettings: Settings): Answer<Track[]> {
      return this.#tracks('/tracks', { trackIds, browseSettings }, { timeout: longTimeout })
    }

    /** The service's track for each id; null where it has none. */
    async matchTracks(
      targetStreamingService: TargetStreamingService,
      trackIds: readonly string[],
    ): Answer<Record<string, unknown>> {
      // Unwraps the answer: { matchingResult: { a: null } } becomes { a: null }. The values stay
      // unknown, so a caller has to check each one before using it.
      const answer = z
        .object({ matchingResult: jsonObject })
        .transform(({ matchingResult }) => matchingResult)
      return this.post('/tracks/match', { trackIds, targetStreamingService }, answer)
    }

    /**
     * Ordering and direction are picked out by name, because a whole AlbumBrowserSpec also fits
     * the parameter type and its other fields must not slip into the body. This is the one browse
     * call that sends a discographyVersion; the albums of a composition go without it.
     */
    browseAlbumsByArtist(artistId: string, { ordering, ascending }: AlbumRequest): Answer<AlbumBrowser> {
      const { profileId } = this
      const body = { ordering, ascending, artistId, profileId, discographyVersion: 2 }
      return this.post('/browse/artist/albums', body, AlbumBrowser)
    }

    browseAlbumsByComposition(
      compositionId: string,
      { ordering, ascending }: AlbumRequest,
    ): Answer<AlbumBrowser> {
      const body = { ordering, ascending, compositionId, profileId: this.profileId }
      return this.post('/browse/composition/albums', body, AlbumBrowser)
    }

    /**
     * Differs from the recordings of a composition just in the path and in the id that is sent. A
     * new field of TrackRequest has to be added to both bodies by hand, or it is silently left
     * out.
     */
    browseRecordingsByArtist(artistId: string, request: TrackRequest): Answer<TrackBrowser> {
      const { ordering, ascending, requireIsComplete } = request
      const body = { ordering, ascending, requireIsComplete, artistId, profileId: this.profileId }
      return this.post('/browse/artist/recordings', body, TrackBrowser)
    }

    browseRecordingsByComposition(compositionId: string, request: TrackRequest): Answer<TrackBrowser> {
      const { ordering, ascending, requireIsComplete } = request
      const body = { ordering, ascending, requireIsComplete, compositionId, profileId: this.profileId }
      return this.post('/browse/composition/recordings', body, TrackBrowser)
    }

    browseCompositionsByArtist(artistId: string, request: CompositionRequest): Answer<CompositionBrowser> {
      const { ordering, ascending } = request
      // Without a chosen numbering system the key is still sent, as null.
      const catalogNumberingSystem = request.catalogNumberingSystem ?? null
      const body = { ordering, ascending, catalogNumberingSystem, artistId, profileId: this.profileId }
      return this.post('/browse/artist/compositions', body, CompositionBrowser)
    }

    browseShowsByArtist(artistId: string): Answer<ShowBrowser> {
      const body = { artistId, profileId: this.profileId }
      return this.post('/browse/artist/shows', body, ShowBrowser, { timeout: longTimeout })
    }

    getShowsByVenueId(venueId: number): Answer<AlbumId[]> {
      return this.get(`/shows/venue/${venueId}`, shows)
    }

    /**
     * A song name is free text. Escaping keeps it in one path segment: "One/Two" becomes
     * "One%2FTwo", where a bare slash would lead to another path.
     */
    getShowsBySongName(songName: string): Answer<AlbumId[]> {
      return this.get(`/shows/song/${encodeURIComponent(songName)}`, shows)
    }

    getShowsByArtistInYear(artistId: string, year: number): Answer<AlbumId[]> {
      return this.get(`/shows/by_artist/${inPath(artistId)}/in_year/${year}`, shows)
    }

    getArtistsWithShowsInYear(year: number): Answer<NugsArtist[]> {
      // The shared artists schema can't be used here: it reads ids under the same key, while this
      // answer holds NugsArtist records.
      const answer = listUnder('artists', NugsArtist)
      return this.get(`/shows/artists/by_year/${year}`, answer, { timeout: longTimeout })
    }

    /**
     * The category is a key of a table that holds the path segment, so renaming a key leaves the
     * request as it is. The mixes below put the category itself into the path.
     */
    getTidalAlbumsViewAll(browseSettings: Settings, category: TidalAlbumsCategory): Answer<AlbumId[]> {
      return this.#viewAll(`/tidal/albums/${tidalAlbumsCategories[category]}`, browseSettings, albums)
    }

    getTidalTracksViewAll(browseSettings: Settings, category: TidalTracksCategory): Answer<TrackId[]> {
      return this.#viewAll(`/tidal/tracks/${tidalTracksCategories[category]}`, browseSettings, tracks)
    }

    getTidalPlaylists(browseSettings: Settings, category: TidalPlaylistsCategory) {
      return this.#viewAll(
        `/tidal/playlists/${tidalPlaylistsCategories[category]}`,
        browseSettings,
        playlists,
      )
    }

    getTidalMixes(browseSettings: Settings, category: TidalMixesCategory): Answer<Mix[]> {
      return this.#viewAll(`/tidal/mixes/${category}`, browseSettings, listUnder('mixes', Mix))
    }

    /**
     * The genre path may contain slashes and must still arrive as one segment: "a/b" is sent as
     * "a%2Fb".
     */
    getTidalGenreAlbums(browseSettings: Settings, genrePath: string): Answer<AlbumId[]> {
      return this.#viewAll(`/tidal/genre/albums/${encodeURIComponent(genrePath)}`, browseSettings, albums)
    }

    getTidalGenreTracks(browseSettings: Settings, genrePath: string): Answer<TrackId[]> {
      return this.#viewAll(`/tidal/genre/tracks/${encodeURIComponent(genrePath)}`, browseSettings, tracks)
    }

    getTidalGenrePlaylists(browseSettings: Settings, genrePath: string) {
      return this.#viewAll(
        `/tidal/genre/playlists/${encodeURIComponent(genrePath)}`,
        browseSettings,
        playlists,
      )
    }

    /**
     * The genre filter is added to the usual body. An empty list is sent as [] and not left out.
     */
    getQobuzAlbumsViewAll(
      browseSettings: Settings,
      category: QobuzAlbumsCategory,
      filterGenreIds: readonly string[],
    ): Answer<AlbumId[]> {
      return this.#viewAll(`/qobuz/albums/${category}`, browseSettings, albums, { filterGenreIds })
    }

    getQobuzPlaylistsViewAll(
      browseSettings: Settings,
      category: QobuzPlaylistsCategory,
      filterGenreIds: readonly string[],
    ) {
      return this.#viewAll(`/qobuz/playlists/${category}`, browseSettings, playlists, { filterGenreIds })
    }

    getQobuzArtistsViewAll(browseSettings: Settings): Answer<ArtistId[]> {
      return this.#viewAll('/qobuz/artists/favoriteArtists', browseSettings, artists)
    }

    getQobuzTracksViewAll(browseSettings: Settings): Answer<TrackId[]> {
      return this.#viewAll('/qobuz/tracks/favoriteTracks', browseSettings, tracks)
    }

    getKKBoxAlbumsViewAll(browseSettings: Settings): Answer<AlbumId[]> {
      return this.#viewAll('/kkbox/albums/favoriteAlbums', browseSettings, albums)
    }

    getKKBoxPlaylistsViewAll(browseSettings: Settings, category: KKBoxPlaylistsCategory) {
      return this.#viewAll(`/kkbox/playlists/${category}`, browseSettings, playlists)
    }

    getKKBoxTracksViewAll(browseSettings: Settings): Answer<TrackId[]> {
      return this.#viewAll('/kkbox/tracks/favoriteTracks', browseSettings, tracks)
    }

    /** They are stored too: a queue of them must be there after a start without the server. */
    async #tracks(path: string, body: object, options?: Parameters<typeof this.post>[3]): Answer<Track[]> {
      // Reads full metadata, unlike the shared tracks schema, which reads ids under the same key.
      const answer = await this.post(path, body, listUnder('tracks', TrackMetadata), options)
      // A failure carries no tracks, so it can be handed on unchanged under the type of this
      // method.
      if (isFailure(answer)) return answer
      const { objects } = this.core
      // One object for each metadata record, in the order of the answer; an empty list stays an
      // empty list.
      return { data: answer.data.map(metadata => objects.takeObject('track', metadata)) }
    }

    /**
     * The type of the result follows from the schema, which is why some callers above declare no
     * return type. Keys in `more` come last and would replace the profile or the settings if they
     * had the same name.
     */
    #viewAll<T>(path: string, browseSettings: Settings, answer: z.ZodType<T>, more: object = {}): Answer<T> {
      return this.post(path, { profileId: this.profileId, browseSettings, ...more }, answer)
    }
  }
  return WithListCalls
}
