/*
 * Asks the server what a library browser can still be narrowed to, and what a set of criteria
 * amounts to. The mixin adds typed methods to an API base class, and they all end in one of two
 * private helpers: one posts to a path for a single facet and expects an array, the other posts to
 * the path of the browser itself and expects one record. Both take the profile from the base class
 * and read the browse settings from the preferences on every call, so callers pass neither.
 */
import * as z from 'zod'
import { di } from '#common/service_locator.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import type { ClassOf } from '#src/library/objects/model_object.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { FocusCategory } from '#src/records/focus/focus_filter_values.ts'
import {
  AlbumQueryInfo,
  ArtistQueryInfo,
  ComposerQueryInfo,
  CompositionQueryInfo,
  TrackQueryInfo,
} from '#src/records/focus/focus_query_info.ts'
import { HistogramPerformer, HistogramString } from '#src/records/focus/histogram_items.ts'
import type { ApiBase } from './api_base.ts'
import type { QueryCriteria } from './page_calls.ts'

/**
 * A failure can arrive as a value in here, so test with isFailure before reading the data.
 */
type Answer<T> = Promise<ApiResponse<T>>
type Facets<T> = Answer<T[]>

/** What the focus of a library browser can be narrowed to, and what is left by it. */
export function FocusCalls<Base extends ClassOf<ApiBase>>(base: Base) {
  abstract class WithFocusCalls extends base {
    getAlbumBrowserFocusLabels(criteria: QueryCriteria, textFilter?: string): Facets<HistogramString> {
      return this.#facets('album', 'labels', HistogramString, criteria, textFilter)
    }

    /**
     * The category travels in the body, not in the path: all categories share
     * /focus/albumbrowser/artists.
     */
    getAlbumBrowserFocusArtists(
      category: FocusCategory,
      criteria: QueryCriteria,
      textFilter?: string,
    ): Facets<HistogramPerformer> {
      return this.#facets('album', 'artists', HistogramPerformer, criteria, textFilter, { category })
    }

    getArtistBrowserFocusCountries(criteria: QueryCriteria, textFilter?: string): Facets<HistogramString> {
      return this.#facets('artist', 'countries', HistogramString, criteria, textFilter)
    }

    getComposerBrowserFocusCountries(criteria: QueryCriteria, textFilter?: string): Facets<HistogramString> {
      return this.#facets('composer', 'countries', HistogramString, criteria, textFilter)
    }

    getComposerBrowserFocusBirthPlaces(
      criteria: QueryCriteria,
      textFilter?: string,
    ): Facets<HistogramString> {
      return this.#facets('composer', 'birthplaces', HistogramString, criteria, textFilter)
    }

    getComposerBrowserFocusDeathPlaces(
      criteria: QueryCriteria,
      textFilter?: string,
    ): Facets<HistogramString> {
      return this.#facets('composer', 'deathplaces', HistogramString, criteria, textFilter)
    }

    getCompositionBrowserFocusComposers(
      criteria: QueryCriteria,
      textFilter?: string,
    ): Facets<HistogramPerformer> {
      return this.#facets('composition', 'composers', HistogramPerformer, criteria, textFilter)
    }

    getCompositionBrowserFocusForms(criteria: QueryCriteria, textFilter?: string): Facets<HistogramString> {
      return this.#facets('composition', 'forms', HistogramString, criteria, textFilter)
    }

    getCompositionBrowserFocusInstrumentations(
      criteria: QueryCriteria,
      textFilter?: string,
    ): Facets<HistogramString> {
      return this.#facets('composition', 'instrumentations', HistogramString, criteria, textFilter)
    }

    getTrackBrowserFocusArtists(
      category: FocusCategory,
      criteria: QueryCriteria,
      textFilter?: string,
    ): Facets<HistogramPerformer> {
      return this.#facets('track', 'artists', HistogramPerformer, criteria, textFilter, { category })
    }

    /**
     * AlbumQueryInfo serves twice here, as the type promised to the caller and as the schema that
     * checks the answer.
     */
    getAlbumBrowserFocusData(criteria: QueryCriteria): Answer<AlbumQueryInfo> {
      return this.#info('album', AlbumQueryInfo, criteria)
    }

    getArtistBrowserFocusData(criteria: QueryCriteria): Answer<ArtistQueryInfo> {
      return this.#info('artist', ArtistQueryInfo, criteria)
    }

    getComposerBrowserFocusData(criteria: QueryCriteria): Answer<ComposerQueryInfo> {
      return this.#info('composer', ComposerQueryInfo, criteria)
    }

    getCompositionBrowserFocusData(criteria: QueryCriteria): Answer<CompositionQueryInfo> {
      return this.#info('composition', CompositionQueryInfo, criteria)
    }

    getTrackBrowserFocusData(criteria: QueryCriteria): Answer<TrackQueryInfo> {
      return this.#info('track', TrackQueryInfo, criteria)
    }

    /**
     * Browser and facet are joined into the path: 'track' and 'artists' give
     * /focus/trackbrowser/artists. Both are fixed words from the methods above and are not
     * escaped, so don't pass in text from outside.
     */
    #facets<T>(
      browser: string,
      facet: string,
      item: z.ZodType<T>,
      focusCriteria: QueryCriteria,
      textFilter: string | undefined,
      more: object = {},
    ): Facets<T> {
      // A missing text filter is sent as null, because JSON would drop an undefined key. The extra
      // keys are spread last, so one with the same name as a key above would replace it.
      const body = {
        focusCriteria,
        textFilter: textFilter ?? null,
        profileId: this.profileId,
        browseSettings: di.get(PreferencesManager).browseSettings,
        ...more,
      }
      // The schema describes one item and is wrapped here. An empty array fits, but a single item
      // that doesn't match makes the whole array fail to parse.
      return this.post(`/focus/${browser}browser/${facet}`, body, z.array(item))
    }

    /**
     * Takes no text filter and adds no facet to the path: 'album' gives /focus/albumbrowser.
     */
    #info<T>(browser: string, info: z.ZodType<T>, focusCriteria: QueryCriteria): Answer<T> {
      const { browseSettings } = di.get(PreferencesManager)
      const body = { focusCriteria, profileId: this.profileId, browseSettings }
      return this.post(`/focus/${browser}browser`, body, info)
    }
  }
  return WithFocusCalls
}
