/*
 * Reads what the car can browse and turns it into media items, from the home page, the recents,
 * the listen later list and the pages behind them. Mixes, genres and editorial playlists are noted
 * in the shared list of things as they are read, and the detail pages look them up there by id.
 * Nothing is pushed to the car from here; a change is only signalled, and the reader has to ask
 * again.
 */
import { merge, type Observable, tap } from 'rxjs'
import { di } from '#common/service_locator.ts'
import { changeSignalOf } from '#common/throttling.ts'
import { CarPlayRepository } from '#src/car_library/car_play_repository.ts'
import { readHomePage } from '#src/car_library/home_page.ts'
import { lastPlayed, openedOf } from '#src/car_library/recently_played.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import type { Core } from '#src/core/core.ts'
import { refsOf } from '#src/library/kinds/find_things.ts'
import { libraryKinds } from '#src/library/kinds/library_kinds.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { type ContinueOffer, continueOffer } from '../../continue_offer.ts'
import type { ArtistPage, BrowseSource, GenrePage, MediaItem, TrackList } from '../facades.ts'
import type { ListedThings } from './listed_things.ts'
import { findMediaItems, mediaItemOf, mediaItemsOf } from './media_items.ts'

type Items = readonly MediaItem[]

const log = Loggers.carPlayV2

const genresOfSearch = 12

/** What there is to find: at home, by genres, and on the pages of artists, genres and mixes. */
export class AppBrowseSource implements BrowseSource {
  readonly #core: Core
  readonly #repository: CarPlayRepository
  readonly #offers = di.get(ContinueListeningCubit)
  readonly #preferences = di.get(PreferencesManager).listenLaterPreferences
  readonly #listed: ListedThings
  readonly changes: Observable<unknown>

  constructor(core: Core, listed: ListedThings) {
    this.#core = core
    this.#repository = new CarPlayRepository(core)
    this.#listed = listed
    // The preference gets a signal of its own so that it can be logged as the cause. The stream
    // isn't shared, so each subscriber logs its own line.
    const { recentManager, listenLaterManager } = core
    const settings = changeSignalOf(this.#preferences).pipe(
      tap(() => log.fine('host: home-content-changed cause=listenLaterSetting')),
    )
    // The merged values differ in type and carry no meaning; only that one came counts.
    this.changes = merge(
      ...[recentManager, listenLaterManager].map(changeSignalOf),
      settings,
      listenLaterManager.itemsChanged,
      this.#offers.stream,
    )
  }

  // — At home —

  async recentlyAdded(count: number): Promise<Items> {
    return mediaItemsOf(this.#core, 'album', await this.#repository.getRecentlyAddedAlbums(count))
  }

  /**
   * The offer to continue is passed on only when it is shown beside the list. It is read before
   * the first wait, so it is the one that stood when the call was made.
   */
  async recentlyPlayed(count: number, besideContinueListening: boolean): Promise<Items> {
    const offer = besideContinueListening ? this.#offers.state : undefined
    const things = await openedOf(this.#core, await lastPlayed(this.#core), { offer, count })
    return things.map(found => mediaItemOf(this.#core, found))
  }

  /**
   * Tracks get their album's artist as the subtitle, in place of what the kind itself would say.
   * Other kinds keep theirs.
   */
  async listenLater(): Promise<Items> {
    return (await this.#repository.getListenLaterItems()).map(found => {
      const item = mediaItemOf(this.#core, found)
      return found.kind === 'track' ? { ...item, subtitle: found.thing.state.album.albumArtist } : item
    })
  }

  get showListenLaterOnHome(): boolean {
    return this.#preferences.showListenLaterOnHome
  }

  async dailyMixes(count: number): Promise<Items> {
    const { mixes } = await readHomePage(this.#core, 'carPlay')
    // All mixes are noted, not just those returned: with a count of 1 and five mixes, the other
    // four can still be found by id.
    this.#listed.note('mix', mixes)
    return mediaItemsOf(this.#core, 'mix', mixes.slice(0, count))
  }

  async newReleases(count: number): Promise<Items> {
    const { newReleaseIds } = await readHomePage(this.#core, 'carPlay')
    // The ids are cut before they are looked up, so one that isn't found leaves the list shorter
    // and isn't made up for: ten ids with one missing give nine rows.
    return findMediaItems(this.#core, refsOf('album', newReleaseIds.slice(0, count)))
  }

  async playlistsByTarn(): Promise<Items> {
    const { editorialPlaylists } = await readHomePage(this.#core, 'carPlay')
    this.#listed.note('tarnPlaylist', editorialPlaylists)
    return mediaItemsOf(this.#core, 'tarnPlaylist', editorialPlaylists)
  }

  continueListening(): ContinueOffer | undefined {
    return continueOffer('carPlay')
  }

  // — Pages —

  async searchGenres(): Promise<Items> {
    const { genres } = await this.#repository.getSearchPage(genresOfSearch)
    // Has to come before the rows are handed out, since the car then asks for pictures with
    // nothing but the genre's id.
    this.#listed.note('genre', genres)
    return mediaItemsOf(this.#core, 'genre', genres)
  }

  /**
   * The name is what the car has as the genre's id. The genre that comes back is noted, too, and
   * replaces one noted earlier under the same id.
   */
  async genrePage(name: string): Promise<GenrePage> {
    const { genre, libraryAlbums, recommendedAlbums } = await this.#repository.getGenreDetails({ name })
    this.#listed.note('genre', [genre])
    return {
      name: libraryKinds.genre.title(genre),
      libraryAlbums: mediaItemsOf(this.#core, 'album', libraryAlbums),
      recommendedAlbums: mediaItemsOf(this.#core, 'album', recommendedAlbums),
    }
  }

  /**
   * Throws for an unknown artist, so that the caller can tell this from an artist with empty
   * lists.
   */
  async artistPage(artistId: string): Promise<ArtistPage> {
    const artist = await this.#repository.getArtist(artistId)
    if (!artist) throw new Error(`artist not found: ${artistId}`)
    const page = await this.#repository.getArtistPage(artist)
    const { popularTracks, libraryAlbums, recommendedAlbums } = page
    // One available track or album in any of the three lists is enough for canPlay. With all three
    // empty it is false.
    return {
      name: artist.state.name,
      canPlay: [...popularTracks, ...libraryAlbums, ...recommendedAlbums].some(
        ({ state }) => state.isAvailableForPlayback,
      ),
      popularTracks: mediaItemsOf(this.#core, 'track', popularTracks),
      libraryAlbums: mediaItemsOf(this.#core, 'album', libraryAlbums),
      recommendedAlbums: mediaItemsOf(this.#core, 'album', recommendedAlbums),
    }
  }

  /**
   * Tracks are asked for with the mix as it was listed, or, if no list had it, with what its id
   * alone gives. The title goes through the same conversion as the rows, so page and row have the
   * same wording.
   */
  async mixDetail(mixId: string): Promise<TrackList> {
    const thing = await this.#listed.find('mix', mixId)
    const tracks = await this.#repository.getMixTracks(thing)
    const { title } = mediaItemOf(this.#core, { kind: 'mix', thing })
    return { title, tracks: mediaItemsOf(this.#core, 'track', tracks) }
  }

  async tarnPlaylistDetail(playlistId: string): Promise<TrackList> {
    const playlist = await this.#listed.find('tarnPlaylist', playlistId)
    const tracks = await this.#repository.getEditorialPlaylistTracks(playlist)
    return { title: playlist.name, tracks: mediaItemsOf(this.#core, 'track', tracks) }
  }
}
