import type * as z from 'zod'
import { type JsonObject, toJson } from '#common/json_records.ts'
import { random } from '#common/random.ts'
import { di } from '#common/service_locator.ts'
import { Bits } from '#src/bits/bits.ts'
import { CarPlayRepository } from '#src/car_library/car_play_repository.ts'
import { artistSummary } from '#src/library/display/track_texts.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { FileFormat } from '#src/records/file_format.ts'
import { packedDate, queryCriteria } from '#src/records/focus/query_criteria.ts'
import type { Genre } from '#src/records/genre_records.ts'
import {
  libraryPageJsonOf,
  libraryPageJsonsOf,
  sortedIdsOf,
} from '#src/server_answers/library_page_fragments.ts'
import { DailyPicksData } from '#src/server_answers/sections/home_sections.ts'
import { AlbumsWithExtrasData } from '#src/server_answers/sections/object_lists.ts'
import { type AlbumFilters, lossyFileFormats } from './album_filters.ts'
import type { SpeechCore } from './speech_core.ts'
import type { VoiceWaitBudget } from './voice_wait_budget.ts'

const mostAlbums = 20
const mostTracks = 100

const hiResBits = [20, 24, 32]
const hiResRates = [
  ...[48000, 88200, 96000, 176400, 192000, 352800, 384000, 705600, 768000],
  ...[2822400, 5644800, 11289600, 22579200],
]

/** For an album's tracks, in milliseconds; then what the phone has kept of it must do. */
const patience = 2500

const canPlay = ({ isAvailableForPlayback }: Track) => isAvailableForPlayback

/** Values as the criteria of a list want them. */
const values = (type: string, list: readonly unknown[]) =>
  list.map(value => ({ type, customLabel: null, count: 0, value }))

const by = (artist: Artist) => ({
  requirePerformers: values('performer', [{ id: artist.id, name: artist.state.name }]),
})

/**
 * What the user's library has for who speaks. Whatever can't be had in time is left out: each of these lists may be
 * empty, and none of them fails.
 */
export class VoiceLibrary {
  readonly #repository: CarPlayRepository
  readonly #core: SpeechCore
  readonly #budget: VoiceWaitBudget

  constructor(core: SpeechCore, budget: VoiceWaitBudget) {
    this.#core = core
    this.#budget = budget
    this.#repository = new CarPlayRepository(core)
  }

  /** Whether the server narrows its lists. */
  get hasFocus(): boolean {
    return this.#core.flags.enableFocus
  }

  // — Albums, by their ids —

  /** The newest in the library first. */
  async albumIds({ genre, years, kind, isHiRes, isFavorite }: AlbumFilters): Promise<readonly string[]> {
    const criteria = {
      ...(genre && { requireGenres: values('genre', [genre]) }),
      ...(years && { minDate: packedDate(years.first, 1, 1), maxDate: packedDate(years.last, 12, 31) }),
      ...(kind && { [kind === 'live' ? 'requireIsLive' : 'requireIsCompilation']: true }),
      ...(isFavorite && { requireFavorite: true }),
    }
    const find = (more: JsonObject) =>
      this.#sortedIds('Focus albums', 'album', 'date_added', { ...criteria, ...more })
    if (!isHiRes) return find({})
    const excludeFormats = values(
      'fileFormat',
      lossyFileFormats.map(format => toJson(FileFormat, format)),
    )
    // Either is enough.
    const found = await Promise.all([
      find({ excludeFormats, requireBitsPerSample: values('num', hiResBits) }),
      find({ excludeFormats, requireSampleRates: values('num', hiResRates) }),
    ])
    return [...new Set(found.flat())]
  }

  async mostPlayedAlbumIds(): Promise<readonly string[]> {
    return this.#mostPlayed('album')
  }

  async allAlbumIds(): Promise<readonly string[]> {
    return this.#listOf('library albums', () => this.#repository.getLibraryAlbumIds())
  }

  async dailyPicksAlbumIds(): Promise<readonly string[]> {
    if (!Bits.get('tarnmobile.supports_daily_picks.prod').getBool(true)) return []
    const picks = await this.#ofHomePage('Daily Picks', 'daily_picks', DailyPicksData)
    return [...new Set(picks?.boxes.flatMap(({ albums }) => albums.map(({ albumId }) => albumId)))]
  }

  async newReleasesAlbumIds(): Promise<readonly string[]> {
    const releases = await this.#ofHomePage('new releases', 'new_releases_for_you', AlbumsWithExtrasData)
    return releases?.albums.map(({ albumId }) => albumId) ?? []
  }

  /** Each once, those in the library first. */
  async albumsOfArtist(artist: Artist, count: number, isLibraryOnly: boolean): Promise<readonly Album[]> {
    const counts = {
      popularTracksCount: 0,
      albumsInMyLibraryCount: count,
      recommendedAlbumsCount: isLibraryOnly ? 0 : count,
    }
    return this.#listOf(`${artist.localizedName}'s page`, async () => {
      const { libraryAlbums, recommendedAlbums } = await this.#repository.getArtistPage(artist, counts)
      return [...new Set([...libraryAlbums, ...recommendedAlbums])]
    })
  }

  async recentlyAddedAlbums(count: number): Promise<readonly Album[]> {
    return this.#listOf('recently added albums', () => this.#repository.getRecentlyAddedAlbums(count))
  }

  // — Tracks that can be played now —

  async tracksOfAlbum(albumId: string): Promise<readonly Track[]> {
    return (await this.allTracksOfAlbum(albumId)).filter(canPlay)
  }

  /** Also those that can't be played here. */
  async allTracksOfAlbum(albumId: string): Promise<readonly Track[]> {
    return this.#listOf(`album ${albumId}`, async () => {
      const album = await this.#repository.getAlbum(albumId)
      return album ? album.getTracks({ timeout: this.#budget.cap(patience) }) : []
    })
  }

  async tracksOfAlbums(albumIds: readonly string[]): Promise<readonly Track[]> {
    return (await Promise.all(albumIds.map(id => this.tracksOfAlbum(id)))).flat()
  }

  /** Of some of the albums, one after the other. */
  tracksOfSomeAlbums(albumIds: readonly string[]): Promise<readonly Track[]> {
    return this.tracksOfAlbums(random.shuffled(albumIds).slice(0, mostAlbums))
  }

  async favoriteTracks(artist?: Artist): Promise<readonly Track[]> {
    const criteria = { requireFavorite: true, ...(artist && by(artist)) }
    return this.#someTracks(
      await this.#sortedIds('favourite tracks', 'track', 'most_played', criteria),
      artist,
    )
  }

  async mostPlayedTracks(artist?: Artist): Promise<readonly Track[]> {
    return this.#someTracks(await this.#mostPlayed('track', artist && by(artist)), artist)
  }

  async popularTracks(artist: Artist, count: number): Promise<readonly Track[]> {
    const tracks = await this.#listOf(`${artist.localizedName}'s page`, () =>
      this.#repository.getArtistPopularTracks(artist, { count }),
    )
    return tracks.filter(canPlay)
  }

  async #someTracks(ids: readonly string[], artist: Artist | undefined): Promise<readonly Track[]> {
    const isBy = ({ state }: Track) =>
      !artist || artistSummary(state).some(({ artistId }) => artistId === artist.id)
    const tracks = await this.#tracks(random.shuffled(ids).slice(0, mostTracks))
    return tracks.filter(track => canPlay(track) && isBy(track))
  }

  /** Those that can be had in time. */
  async #tracks(ids: readonly string[]): Promise<readonly Track[]> {
    const read = (id: string) => this.#budget.resultOf(`track ${id}`, () => this.#repository.getTrack(id))
    return (await Promise.all(ids.map(read))).filter(track => track !== undefined)
  }

  // — Genres —

  async genres(): Promise<readonly Genre[]> {
    return this.#listOf('genres', async () => (await this.#repository.getSearchPage()).genres)
  }

  // — How they are read —

  async #listOf<T>(what: string, read: () => Promise<readonly T[]>): Promise<readonly T[]> {
    return (await this.#budget.resultOf(what, read)) ?? []
  }

  async #ofHomePage<T>(what: string, section: string, schema: z.ZodType<T>): Promise<T | undefined> {
    return this.#budget.resultOf(what, async () => {
      const { browseSettings } = di.get(PreferencesManager)
      const json = await libraryPageJsonOf(this.#core.api.getHomePage(browseSettings), `page.home.${section}`)
      return json && schema.parse(json)
    })
  }

  /** The newest or the most played first. */
  #sortedIds(what: string, kind: ListedKind, sort: string, criteria: JsonObject): Promise<readonly string[]> {
    return this.#listOf(what, async () =>
      sortedIdsOf(await this.#sortedJson(kind, sort, criteria), { isDescending: true }),
    )
  }

  /** The quarter of the list that is played most, as far as it has been played at all. */
  #mostPlayed(kind: ListedKind, criteria?: JsonObject): Promise<readonly string[]> {
    return this.#listOf(`most played ${kind}s`, async () => {
      const json = await this.#sortedJson(kind, 'most_played', criteria)
      const played = sortedIdsOf({ ...json, fallbackSort: [] }, { isDescending: true })
      return played.slice(0, Math.ceil(sortedIdsOf(json).length / 4))
    })
  }

  async #sortedJson(kind: ListedKind, sort: string, criteria?: JsonObject): Promise<JsonObject> {
    const { api } = this.#core
    const { browseSettings } = di.get(PreferencesManager)
    const all = {
      album: () => api.getAlbumBrowserPage(browseSettings),
      track: () => api.getTrackBrowserPage(browseSettings),
    }
    const some = {
      album: (focus: JsonObject) => api.getFocusedAlbumBrowserPage(browseSettings, focus),
      track: (focus: JsonObject) => api.getFocusedTrackBrowserPage(browseSettings, focus),
    }
    const page = criteria ? some[kind]({ ...queryCriteria(kind), ...criteria }) : all[kind]()
    const part = `page.${kind}browser.items.sorted.${sort}`
    const parts = await libraryPageJsonsOf(page, part, 1000)
    if (!parts) throw new Error(`the server lists no ${kind}s by ${sort}`)
    // A list with nothing in it comes without a body.
    return parts.get(part) ?? { primarySort: [] }
  }
}

type ListedKind = 'album' | 'track'
