import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { Bits } from '#src/bits/bits.ts'
import type { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import type { RecentManager } from '#src/library/recents/recent_manager.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ListedObjectType } from '#src/records/model_object_type.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import { type InstantSearchResult, InstantSearchResults } from '#src/server_answers/search_records.ts'
import type { API } from '#src/server_api/api.ts'
import { MultipartLoader } from '#src/ui/page_states/multipart_loader.ts'
import { MultipartPageState, type PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { OnFragment, type PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { type LandingFacts, landingSections } from './landing_sections.tsx'
import { type ResultsFacts, resultSections } from './search_results.tsx'

type Recents = Pick<RecentManager, 'getRecentSearches'> & ChangeNotifier

/** What searching needs of the `Core`. */
export interface SearchPageCore extends PageCore {
  readonly recentManager: Recents
  readonly flags: Pick<LumoFeatureFlags, 'enableNugs'>
  readonly api: Pick<API, 'getSearchPage' | 'getInstantSearchPage' | 'search'>
}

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

/** The search page: what it shows before anybody searches, and its two kinds of searches. */
export class SearchPageState extends MultipartPageState<SearchPageCore, LandingFacts> {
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
    const loader = new MultipartLoader(landingSections(this.recentData, hasRadio()), this)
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

/** The object of a result, if it is of a kind that is listed. The first that it names counts. */
function objectOf(result: InstantSearchResult): InstantSearchObject | undefined {
  const { album, artist, track, composition, playlist } = result
  if (album) return { type: 'album', id: album.albumId }
  if (artist) return { type: 'artist', id: artist.artistId }
  if (track) return { type: 'track', id: track.trackId }
  if (composition) return { type: 'composition', id: composition.compositionId }
  return playlist && { type: 'playlist', id: playlist.playlistId }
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

/** Whether a section has found anything. */
const hasFound = ({ payload }: PageFragment<never>) =>
  Object.values(payload as object).some(found =>
    Array.isArray(found) ? found.length > 0 : found !== undefined,
  )

/** All that the server finds for a text. */
export class SearchResultsState extends MultipartPageState<SearchPageCore, ResultsFacts> {
  /** What was searched for last; none before that, and when it was put away. */
  searchString: string | undefined
  /** Whether only what is in the library is shown. */
  inLibraryOnly = false
  readonly #offered: { readonly hasRadio: boolean; readonly hasShows: boolean }
  #loader: MultipartLoader<ResultsFacts> | undefined

  constructor(core: SearchPageCore) {
    super(core, 'Search Results')
    this.#offered = { hasRadio: hasRadio(), hasShows: core.flags.enableNugs }
  }

  get hasResults(): boolean {
    return this.fragments.some(hasFound)
  }

  executeSearch(searchString: string): void {
    this.clear()
    this.searchString = searchString
    // Another one for each search: what the last one has found must not stand among what this one finds.
    const loader = new MultipartLoader(resultSections(this.#offered), this)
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
}
