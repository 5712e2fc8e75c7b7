/*
 * Ties each list to the server call that fills it and, where it can be sorted, to the preferences
 * that keep its sort and to a table of orderings. The shared base classes do the loading; a
 * concrete class adds an id and a `loadBrowser` or `loadShows` that sends it. `PreferencesManager`
 * is looked up when a sorted list is made, `API` at each load, so both must be registered by then.
 */
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type {
  AlbumBrowser,
  CompositionBrowser,
  ShowBrowser,
  TrackBrowser,
} from '#src/server_answers/browser_answers.ts'
import {
  AlbumBrowserSpec,
  type AlbumOrdering,
  CompositionBrowserSpec,
  type CompositionOrdering,
  TrackBrowserSpec,
  type TrackOrdering,
} from '#src/server_answers/browser_specs.ts'
import { API } from '#src/server_api/api.ts'
import { BrowserState } from './browser_state.ts'
import { SortedBrowserState, type Sorts } from './sorted_browser_state.ts'

// What the pages of artists and compositions list. Each begins to load when it is made.

type Answer<T> = Promise<ApiResponse<T>>

/**
 * On the left is the name that gets stored, so renaming one would lose choices already saved; on
 * the right is the ordering for the server. That of the date sort may still give way to
 * `originalReleaseDate`, depending on `orderAlbumsByDate`.
 */
const albumSorts: Sorts<AlbumOrdering> = [
  ['AlbumsDetailsBrowserSort.popularity', 'popularity'],
  ['AlbumsDetailsBrowserSort.date', 'releaseDate'],
  ['AlbumsDetailsBrowserSort.title', 'title'],
]

/**
 * `releaseDate` and `date` are separate sorts here, and `date` is sent as it stands, whatever the
 * setting for albums says.
 */
const recordingSorts: Sorts<TrackOrdering> = [
  ['RecordingsDetailsBrowserSort.popularity', 'popularity'],
  ['RecordingsDetailsBrowserSort.releaseDate', 'releaseDate'],
  ['RecordingsDetailsBrowserSort.date', 'date'],
  ['RecordingsDetailsBrowserSort.albumTitle', 'albumTitle'],
  ['RecordingsDetailsBrowserSort.title', 'title'],
]

/**
 * A stored name without a row here opens the page by popularity.
 */
const compositionSorts: Sorts<CompositionOrdering> = [
  ['CompositionsDetailsBrowserSort.popularity', 'popularity'],
  ['CompositionsDetailsBrowserSort.compositionDate', 'compositionDate'],
  ['CompositionsDetailsBrowserSort.title', 'title'],
  ['CompositionsDetailsBrowserSort.catalogNumber', 'catalogNumber'],
]

/**
 * Adds nothing of its own: it lets a page take the albums of an artist or of a composition alike.
 */
export abstract class AlbumBrowserState extends SortedBrowserState<
  AlbumBrowser,
  AlbumOrdering,
  AlbumBrowserSpec
> {}

export class ArtistAlbumBrowserState extends AlbumBrowserState {
  readonly #artistId: string

  constructor(artistId: string) {
    super(new AlbumBrowserSpec(), di.get(PreferencesManager).artistAlbumsBrowserPreferences, albumSorts)
    // Set in time although `super` has begun the first load, because `loadBrowser` is called in a
    // later microtask. Called straight from `super`, it would throw on reading the private field.
    this.#artistId = artistId
  }

  protected override loadBrowser(): Answer<AlbumBrowser> {
    return di.get(API).browseAlbumsByArtist(this.#artistId, this.request)
  }
}

export class CompositionAlbumBrowserState extends AlbumBrowserState {
  readonly #compositionId: string

  constructor(compositionId: string) {
    // Kept apart from the preferences of artist pages, so each kind of page remembers its own
    // sort.
    super(new AlbumBrowserSpec(), di.get(PreferencesManager).compositionAlbumsBrowserPreferences, albumSorts)
    this.#compositionId = compositionId
  }

  protected override loadBrowser(): Answer<AlbumBrowser> {
    return di.get(API).browseAlbumsByComposition(this.#compositionId, this.request)
  }
}

export abstract class RecordingBrowserState extends SortedBrowserState<
  TrackBrowser,
  TrackOrdering,
  TrackBrowserSpec
> {
  readonly #preferences: PreferencesManager['artistRecordingsBrowserPreferences']

  constructor(stored: PreferencesManager['artistRecordingsBrowserPreferences']) {
    super(new TrackBrowserSpec(), stored, recordingSorts)
    this.#preferences = stored
    // Still reaches the first request, which is put together only after the constructors have run.
    // Notifying here would begin a second load.
    this.browserSpec.requireIsComplete = stored.requireIsComplete
  }

  /** Whether recordings of which only a part was played are left out. */
  get requireIsComplete(): boolean {
    return this.browserSpec.requireIsComplete
  }
  set requireIsComplete(isRequired: boolean) {
    // Stored for pages opened later; the spec below is what this page's own requests go by.
    this.#preferences.requireIsComplete = isRequired
    this.browserSpec.requireIsComplete = isRequired
    // Loads the list anew, even if the value is the same as before.
    this.browserSpec.notifyListeners()
  }
}

export class ArtistRecordingBrowserState extends RecordingBrowserState {
  readonly #artistId: string

  constructor(artistId: string) {
    super(di.get(PreferencesManager).artistRecordingsBrowserPreferences)
    this.#artistId = artistId
  }

  protected override loadBrowser(): Answer<TrackBrowser> {
    return di.get(API).browseRecordingsByArtist(this.#artistId, this.request)
  }
}

export class CompositionRecordingBrowserState extends RecordingBrowserState {
  readonly #compositionId: string

  constructor(compositionId: string) {
    super(di.get(PreferencesManager).compositionRecordingsBrowserPreferences)
    this.#compositionId = compositionId
  }

  protected override loadBrowser(): Answer<TrackBrowser> {
    return di.get(API).browseRecordingsByComposition(this.#compositionId, this.request)
  }
}

export class ArtistCompositionBrowserState extends SortedBrowserState<
  CompositionBrowser,
  CompositionOrdering,
  CompositionBrowserSpec
> {
  readonly #artistId: string

  constructor(artistId: string) {
    const { artistCompositionsBrowserPreferences } = di.get(PreferencesManager)
    super(new CompositionBrowserSpec(), artistCompositionsBrowserPreferences, compositionSorts)
    this.#artistId = artistId
  }

  /** For this page alone. */
  override invertSortOrder(): boolean {
    // Leaves the stored preferences alone, unlike choosing the same sort again with `sortBy`, so
    // the next page opens in the stored direction.
    this.browserSpec.ascending = !this.browserSpec.ascending
    this.browserSpec.notifyListeners()
    return this.browserSpec.ascending
  }

  protected override loadBrowser(): Answer<CompositionBrowser> {
    return di.get(API).browseCompositionsByArtist(this.#artistId, this.request)
  }
}

/** Concerts, which come in one order. */
export abstract class ShowBrowserState extends BrowserState<ShowBrowser, ChangeNotifier> {
  /**
   * When the latest load was asked for; a reload replaces it.
   */
  loadStartTime: Date | undefined
  /** A first load has ended, well or not. */
  hasLoaded = false

  constructor() {
    // There is nothing to choose, but notifying this spec still loads the shows again.
    super(new ChangeNotifier())
    // The base constructor loads nothing, so the load begins here, when the fields above have
    // their first values and can no longer reset what it sets.
    unawaited(this.loadBrowserWrapper(), 'loading shows')
  }

  protected abstract loadShows(): Answer<ShowBrowser>

  protected override async loadBrowser(): Answer<ShowBrowser> {
    try {
      // Without `await` the `finally` would run as soon as the promise was handed over, and
      // `hasLoaded` would be true while the answer was still due.
      return await this.loadShows()
    } finally {
      // Comes before `loadBrowserWrapper` tells of the end, so listeners see `loading` turn false
      // and this turn true together.
      this.hasLoaded = true
    }
  }

  override loadBrowserWrapper(): Promise<void> {
    this.loadStartTime = new Date(clock.now())
    return super.loadBrowserWrapper()
  }
}

export class ArtistShowBrowserState extends ShowBrowserState {
  readonly #artistId: string

  constructor(artistId: string) {
    super()
    this.#artistId = artistId
  }

  protected override loadShows(): Answer<ShowBrowser> {
    return di.get(API).browseShowsByArtist(this.#artistId)
  }
}
