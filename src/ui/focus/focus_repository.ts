import { di } from '#common/service_locator.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { type Filterable, filterables } from '#src/records/focus/filterable.ts'
import type { FocusCategory, FocusFilterValues } from '#src/records/focus/focus_filter_values.ts'
import type { FocusQueryInfo } from '#src/records/focus/focus_query_info.ts'
import type { FocusedBrowserKind } from '#src/records/focus/query_criteria.ts'
import { API } from '#src/server_api/api.ts'
import type { QueryCriteria } from '#src/server_api/page_calls.ts'
import { focusOffers, type Offers } from './focus_offers.ts'

/** What a focus needs of the browser that it narrows. */
export interface FocusedBrowser {
  readonly kind: FocusedBrowserKind
  readonly isOffline: boolean
  readonly requireIsFavorite: boolean
  readonly requireIsDownloaded: boolean
  readonly tagFilter: readonly unknown[]
  /** Stored for the next time. */
  storedFocus: FocusFilterValues | undefined
  /** With all that the browser requires besides. */
  criteriaOf(focus: FocusFilterValues): Promise<QueryCriteria>
}

type Search = (api: API, criteria: QueryCriteria, text: string) => ReturnType<API[SearchCall]>
type SearchCall = keyof API & `get${string}BrowserFocus${'Labels' | 'Artists' | 'Countries' | 'Composers'}`

const searchArtists = (call: 'getAlbumBrowserFocusArtists' | 'getTrackBrowserFocusArtists') =>
  Object.fromEntries(
    (['performers', 'composers', 'production'] as const).map(category => [
      category,
      (api, criteria, text) => api[call](category, criteria, text),
    ]),
  ) as Partial<Record<FocusCategory, Search>>

/** The server's calls for each browser: what a focus leaves, and which values of a category a text finds. */
const calls: Record<
  FocusedBrowserKind,
  {
    query: (api: API, criteria: QueryCriteria) => Promise<ApiResponse<FocusQueryInfo>>
    search: Partial<Record<FocusCategory, Search>>
  }
> = {
  album: {
    query: (api, criteria) => api.getAlbumBrowserFocusData(criteria),
    search: {
      ...searchArtists('getAlbumBrowserFocusArtists'),
      labels: (api, ...asked) => api.getAlbumBrowserFocusLabels(...asked),
    },
  },
  artist: {
    query: (api, criteria) => api.getArtistBrowserFocusData(criteria),
    search: { countries: (api, ...asked) => api.getArtistBrowserFocusCountries(...asked) },
  },
  composer: {
    query: (api, criteria) => api.getComposerBrowserFocusData(criteria),
    search: {
      countries: (api, ...asked) => api.getComposerBrowserFocusCountries(...asked),
      birthPlaces: (api, ...asked) => api.getComposerBrowserFocusBirthPlaces(...asked),
      deathPlaces: (api, ...asked) => api.getComposerBrowserFocusDeathPlaces(...asked),
    },
  },
  composition: {
    query: (api, criteria) => api.getCompositionBrowserFocusData(criteria),
    search: {
      instrumentations: (api, ...asked) => api.getCompositionBrowserFocusInstrumentations(...asked),
      forms: (api, ...asked) => api.getCompositionBrowserFocusForms(...asked),
      composers: (api, ...asked) => api.getCompositionBrowserFocusComposers(...asked),
    },
  },
  track: {
    query: (api, criteria) => api.getTrackBrowserFocusData(criteria),
    search: searchArtists('getTrackBrowserFocusArtists'),
  },
}

/** Where the focus of a browser gets what it offers, and where it is kept. */
export class FocusRepository {
  readonly #browser: FocusedBrowser
  readonly #offers: Offers<FocusQueryInfo>
  readonly supportedCategories: readonly FocusCategory[]

  constructor(browser: FocusedBrowser) {
    this.#browser = browser
    // Each browser gets the answers that are its own.
    this.#offers = focusOffers[browser.kind] as Offers<FocusQueryInfo>
    this.supportedCategories = Object.keys(this.#offers) as FocusCategory[]
  }

  get isOffline(): boolean {
    return this.#browser.isOffline
  }

  /** For analytics. */
  get browserType(): `${FocusedBrowserKind}s` {
    return `${this.#browser.kind}s`
  }

  get analyticsContext(): { favorites: boolean; tags: boolean; downloads: boolean } {
    const { requireIsFavorite, requireIsDownloaded, tagFilter } = this.#browser
    return { favorites: requireIsFavorite, tags: tagFilter.length > 0, downloads: requireIsDownloaded }
  }

  buildCategoryItems(category: FocusCategory, info: FocusQueryInfo): readonly Filterable[] {
    return this.#offers[category]?.(info) ?? []
  }

  async fetchQueryInfo(focus: FocusFilterValues): Promise<ApiResponse<FocusQueryInfo>> {
    return calls[this.#browser.kind].query(di.get(API), await this.#browser.criteriaOf(focus))
  }

  /** Nothing in categories whose values are all known. */
  async searchCategoryItems(
    category: FocusCategory,
    focus: FocusFilterValues,
    text: string,
  ): Promise<ApiResponse<Filterable[]>> {
    const search = calls[this.#browser.kind].search[category]
    if (!search) return { data: [] }
    const answer = await search(di.get(API), await this.#browser.criteriaOf(focus), text)
    return 'error' in answer ? answer : { data: filterables(answer.data) }
  }

  saveFocusFilter(focus: FocusFilterValues): void {
    try {
      this.#browser.storedFocus = focus
      Loggers.general.info(`Saved focus filter: ${focus.filters.length} filters`)
    } catch (error) {
      Loggers.general.warning('Failed to save focus filter', error)
    }
  }
}
