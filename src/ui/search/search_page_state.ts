import * as z from 'zod'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { Bits } from '#src/bits/bits.ts'
import type { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import { subjectOf } from '#src/library/recents/recent_facts.ts'
import type { RecentManager } from '#src/library/recents/recent_manager.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ListedObjectType } from '#src/records/model_object_type.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import {
  AlbumsSearchResults,
  ArtistsSearchResults,
  CompositionsSearchResults,
  type InstantSearchResult,
  InstantSearchResults,
  type LiveShowSearchResultsData,
  LiveShowSongs,
  LiveShowVenues,
  TopResult,
  TracksSearchResults,
} from '#src/server_answers/search_records.ts'
import { GenresForYouData } from '#src/server_answers/sections/home_sections.ts'
import { GenresData, PlaylistsData, TagsData } from '#src/server_answers/sections/object_lists.ts'
import { StationsData } from '#src/server_answers/sections/radio_sections.ts'
import type { API } from '#src/server_api/api.ts'
import { MultipartLoader } from '#src/ui/page_states/multipart_loader.ts'
import { MultipartPageState, type PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import {
  OnFragment,
  OnFragments,
  onRecord,
  PageFragment,
  type PageFragmentBuilder,
} from '#src/ui/page_states/page_fragments.ts'

type Recents = Pick<RecentManager, 'getRecentSearches'> & ChangeNotifier

/** What searching needs of the `Core`. */
export interface SearchPageCore extends PageCore {
  readonly recentManager: Recents
  readonly flags: Pick<LumoFeatureFlags, 'enableNugs'>
  readonly api: Pick<API, 'getSearchPage' | 'getInstantSearchPage' | 'search'>
}

const services = ['nugs', 'kkbox', 'tidal', 'qobuz'] as const
/** Services whose own pages can be opened from here. */
export type StreamingServiceLandingPage = (typeof services)[number]

const isKnown = (name: string): name is StreamingServiceLandingPage =>
  (services as readonly string[]).includes(name)

/** Services that this version doesn't know have no page here. */
export const LandingPagesData = z
  .object({ services: z.array(z.string()) })
  .transform(({ services: offered }) => new Set(offered.filter(isKnown)))
export type LandingPagesData = ReadonlySet<StreamingServiceLandingPage>

/** What was searched for of late, the newest first. Loads at once, and again whenever that has changed. */
export class RecentSearchesData extends ChangeNotifier {
  readonly #source: Recents
  readonly #reload = () => this.reload()
  #recents: readonly Recent[] = []
  #reading: { unsubscribe(): void } | undefined

  constructor({ recentManager }: { readonly recentManager: Recents }) {
    super()
    this.#source = recentManager
    recentManager.addListener(this.#reload)
    this.reload()
  }

  get recents(): readonly Recent[] {
    return this.#recents
  }

  reload(): void {
    this.#reading?.unsubscribe()
    let latest = this.#recents
    const take = () => {
      this.#recents = latest
      this.notifyListeners()
    }
    this.#reading = this.#source.getRecentSearches().subscribe({
      next: recents => {
        latest = recents
        // The beginning of a list is better than none, but not better than the list that is there.
        if (this.#recents.length === 0) take()
      },
      complete: take,
      error: () => {},
    })
  }

  override dispose(): void {
    this.#source.removeListener(this.#reload)
    this.#reading?.unsubscribe()
    super.dispose()
  }
}

const hasRadio = () => Bits.get('tarnmobile.live_radio.enabled').getBool(false)
const settings = () => di.get(PreferencesManager).browseSettings

/** What the sections of the page show before anybody searches, by their keys. */
export interface SearchLandingSections {
  recent_searches: RecentSearchesData
  popular_stations: StationsData
  landing_pages: LandingPagesData
  genres_for_you: GenresForYouData
}

/** The search page: what it shows before anybody searches, and its two kinds of searches. */
export class SearchPageState extends MultipartPageState<SearchPageCore> {
  readonly instantSearchState: InstantSearchState
  readonly searchResultsState: SearchResultsState
  readonly recentData: RecentSearchesData

  constructor(core: SearchPageCore) {
    super(core, 'SearchPage')
    this.instantSearchState = new InstantSearchState(core)
    this.searchResultsState = new SearchResultsState(core)
    this.recentData = new RecentSearchesData(core)
    for (const search of [this.instantSearchState, this.searchResultsState])
      search.addListener(() => this.notifyListeners())
    const part = (name: string) => `page.searchlanding.${name}`
    const loader = new MultipartLoader(
      [
        new PageFragment('recent_searches', this.recentData),
        ...(hasRadio() ? [onRecord(part('popular_stations'), 'popular_stations', StationsData)] : []),
        onRecord(part('services'), 'landing_pages', LandingPagesData),
        onRecord(part('genres_for_you'), 'genres_for_you', GenresForYouData),
      ],
      this,
    )
    this.fragments = loader.fragments
    loader.addListener(() => {
      this.fragments = loader.fragments
      this.notifyListeners()
    })
    this.load(() => core.api.getSearchPage(settings()))
  }

  /** Whoever searches misses nothing of what stands here before, and hears of trouble from the search. */
  override get hasNothingToShow(): boolean {
    const isSearching = this.instantSearchState.searchText || this.searchResultsState.searchString
    return super.hasNothingToShow && !isSearching
  }

  override dispose(): void {
    this.recentData.dispose()
    this.instantSearchState.dispose()
    this.searchResultsState.dispose()
    super.dispose()
  }
}

// — While somebody types —

/** So long nothing may be typed until the server is asked. */
const typingPause = 150

export interface InstantSearchObject {
  readonly type: ListedObjectType
  readonly id: string
}

/** The object of a result, if it is of a kind that is listed. */
function objectOf(result: InstantSearchResult): InstantSearchObject | undefined {
  const { objectType: type, objectId: id } = subjectOf(result) ?? {}
  const isListed = type && type !== 'text' && type !== 'genre' && type !== 'tag'
  return isListed && id !== undefined ? { type, id } : undefined
}

/** What is found while somebody types. */
export class InstantSearchState extends MultipartPageState<SearchPageCore> {
  /** What the server was asked for last. */
  searchText = ''
  /** What it will be asked for, unless more is typed. */
  #wantedText = ''
  #pause: Timer | undefined
  #objects: readonly InstantSearchObject[] = []
  /** What they were found for. */
  #foundText = ''

  constructor(core: SearchPageCore) {
    super(core, 'InstantSearchState')
    const take = ({ isEmpty, jsonData }: ResponseFragment) => {
      const items = isEmpty ? [] : InstantSearchResults.parse(jsonData).items
      this.#objects = items.flatMap(item => objectOf(item) ?? [])
      this.#foundText = this.searchText
      return undefined
    }
    const loader = new MultipartLoader(
      [new OnFragment('page.instantsearch.results', take, { buildWhenEmpty: true })],
      this,
    )
    loader.addListener(() => this.notifyListeners())
    this.load(() => core.api.getInstantSearchPage(this.searchText, settings()))
  }

  get objects(): readonly InstantSearchObject[] {
    return this.#objects
  }

  /** From the first letter on, before the server is asked. */
  get isSearching(): boolean {
    return this.isLoading || this.#wantedText !== this.searchText
  }

  /** Searches as soon as the typing pauses. */
  setSearchText(text: string): void {
    const wanted = text.trim()
    if (wanted === this.#wantedText) return
    this.#wantedText = wanted
    this.#pause?.cancel()
    // Whoever takes back the last letter in time has what was found for the others already.
    if (wanted === this.searchText) return this.notifyListeners()
    this.#pause = clock.after(typingPause, () => {
      this.searchText = wanted
      if (!wanted) this.#objects = []
      this.reload()
    })
  }

  protected override onFragment({ type }: ResponseFragment): void {
    this.logger.fine(`received fragment: ${type}`)
  }

  protected override onFinishedLoading(): void {
    // The answer had nothing that could be read.
    if (this.#foundText !== this.searchText) this.#objects = []
    super.onFinishedLoading()
  }

  override dispose(): void {
    this.#pause?.cancel()
    super.dispose()
  }
}

// — All that a search finds —

/** What the sections with results show, by their keys. */
export interface SearchResultSections {
  top_result: TopResult
  artists: ArtistsSearchResults
  albums: AlbumsSearchResults
  tracks: TracksSearchResults
  playlists: PlaylistsData
  tags: TagsData
  composers: ArtistsSearchResults
  compositions: CompositionsSearchResults
  live_shows: LiveShowSearchResultsData
  genres: GenresData
  stations: StationsData
}

/** Whether a section has found anything, in the library or elsewhere. */
const hasResults: {
  readonly [Key in keyof SearchResultSections]: (payload: SearchResultSections[Key]) => boolean
} = {
  top_result: ({ album, artist, composer, track, composition }) =>
    [album, artist, composer, track, composition].some(object => object !== undefined),
  artists: ({ artists }) => artists.length > 0,
  albums: ({ albums }) => albums.length > 0,
  tracks: ({ tracks }) => tracks.length > 0,
  playlists: ({ playlists }) => playlists.length > 0,
  tags: ({ tags }) => tags.length > 0,
  composers: ({ artists }) => artists.length > 0,
  compositions: ({ compositions }) => compositions.length > 0,
  live_shows: ({ showSongs, showVenues }) => showSongs.length + showVenues.length > 0,
  genres: ({ genres }) => genres.length > 0,
  stations: ({ stations }) => stations.length > 0,
}

/** All that the server finds for a text. */
export class SearchResultsState extends MultipartPageState<SearchPageCore> {
  /** What was searched for last; none before that, and when it was put away. */
  searchString: string | undefined
  /** Whether only what is in the library is shown. */
  inLibraryOnly = false
  readonly #hasRadio = hasRadio()
  readonly #hasShows: boolean
  #loader: MultipartLoader | undefined

  constructor(core: SearchPageCore) {
    super(core, 'Search Results')
    this.#hasShows = core.flags.enableNugs
  }

  get hasResults(): boolean {
    return this.fragments.some(({ key, payload }) =>
      hasResults[key as keyof SearchResultSections](payload as never),
    )
  }

  executeSearch(searchString: string): void {
    this.clear()
    this.searchString = searchString
    // Another one for each search: what the last one has found must not stand among what this one finds.
    const loader = new MultipartLoader(this.#builders(), this)
    this.#loader = loader
    loader.addListener(() => {
      this.fragments = loader.fragments
      this.notifyListeners()
    })
    this.load(() => this.core.api.search(searchString, settings()))
  }

  toggleInLibraryOnly(): boolean {
    this.inLibraryOnly = !this.inLibraryOnly
    this.notifyListeners()
    return this.inLibraryOnly
  }

  /** Puts the search away, with what is still to come of it. */
  clear(): void {
    this.#loader?.dispose()
    this.#loader = undefined
    this.searchString = undefined
    this.fragments = []
    this.notifyListeners()
  }

  #builders(): PageFragmentBuilder[] {
    const part = (name: string) => `page.search.${name}`
    const section = (key: keyof SearchResultSections, record: z.ZodType) => onRecord(part(key), key, record)
    return [
      section('top_result', TopResult),
      section('artists', ArtistsSearchResults),
      section('albums', AlbumsSearchResults),
      section('tracks', TracksSearchResults),
      section('playlists', PlaylistsData),
      section('tags', TagsData),
      section('composers', ArtistsSearchResults),
      section('compositions', CompositionsSearchResults),
      ...(this.#hasShows
        ? [
            new OnFragments(
              [part('show_songs'), part('show_venues')],
              ([songs, venues]) =>
                new PageFragment('live_shows', {
                  ...LiveShowSongs.parse(songs?.jsonData ?? { showSongs: [] }),
                  ...LiveShowVenues.parse(venues?.jsonData ?? { showVenues: [] }),
                }),
            ),
          ]
        : []),
      section('genres', GenresData),
      ...(this.#hasRadio ? [section('stations', StationsData)] : []),
    ]
  }
}
