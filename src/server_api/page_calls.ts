/*
 * Builds the path and body for each page of the server and leaves fetching and storing to the base
 * class, which returns the page as a stream of fragments. Most pages go through private helpers
 * that differ in where they put the keys, and the library browsers through two more that deal with
 * focus criteria. The key for instant search is kept in the module, so all instances share it for
 * as long as the program runs.
 */
import type { Observable } from 'rxjs'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { random } from '#common/random.ts'
import { di } from '#common/service_locator.ts'
import type { ClassOf } from '#src/library/objects/model_object.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { FolderContentLocation } from '#src/records/folder_content_location.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { type ApiPages, apiLogger } from './api_pages.ts'
import { localTimeWithOffset } from './local_time.ts'

type Page = Observable<ResponseFragment>
type Settings = Pick<BrowseSettings, 'toJSON'>

/** What narrows a browser, as its criteria write themselves in JSON. */
export type QueryCriteria = object

/**
 * Any of these may be missing; the request then carries null in its place.
 */
export interface LiveRadioRequestParams {
  readonly categoryId?: string | undefined
  readonly maxDistance?: number | undefined
  readonly requireLanguages?: readonly string[] | undefined
}

/**
 * Sent by library browsers when focus is enabled, with or without criteria, and by the focused
 * pages for voices.
 */
const focusedVersion = 3
const plainVersion = 2

/** Tells the server which searches are of one phone, so that a new one ends the last. */
let cancelKey: string | undefined

/** One operation for each page of the server. Each gives the page anew to whoever subscribes. */
export function PageCalls<Base extends ClassOf<ApiPages>>(base: Base) {
  abstract class WithPageCalls extends base {
    getHomePage(browseSettings: Settings): Page {
      // The time is taken when the method is called, not when someone subscribes. It carries the
      // offset: five and a half hours ahead, getTimezoneOffset gives -330, which is negated to 330
      // and written as "+05:30".
      const localTime = localTimeWithOffset(new Date(clock.now()))
      const { profileId } = this
      const body = { profileId, localTime, browseSettings, whatYouveBeenListeningToPeriod: 'week' }
      return this.getPage('/pages/home', body, { stampSendTime: true })
    }

    /**
     * The request always asks for the current profile, while `storedFor` goes just into the
     * `stored` option. The two are the same unless the caller names another profile.
     */
    getAlbumPage(albumId: string, browseSettings: Settings, storedFor = this.profileId): Page {
      return this.getPage(
        '/pages/album',
        { albumId, profileId: this.profileId, browseSettings },
        { stored: { albumId, profileId: storedFor } },
      )
    }

    getArtistPage(artistId: string, browseSettings: Settings): Page {
      return this.#ownPage('artist', { artistId }, browseSettings)
    }

    getCompositionPage(compositionId: string, browseSettings: Settings): Page {
      return this.#ownPage('composition', { compositionId }, browseSettings)
    }

    getGenrePage(genre: string, browseSettings: Settings): Page {
      return this.#ownPage('genre', { genre }, browseSettings)
    }

    getShowPage(albumId: string, browseSettings: Settings): Page {
      return this.#ownPage('show', { albumId }, browseSettings)
    }

    getFolderDetailsPage(
      browseSettings: Settings,
      contentLocation: FolderContentLocation,
      textFilter: string | undefined,
    ): Page {
      return this.#ownPage(
        'folderdetails',
        { contentLocation, textFilter: textFilter ?? null },
        browseSettings,
      )
    }

    search(q: string, browseSettings: Settings): Page {
      return this.#ownPage('search', { q }, browseSettings)
    }

    getTarnEditorialPlaylistPage(playlistId: string, browseSettings: Settings): Page {
      // Written out because the profile comes before the playlist id here. #ownPage would put the
      // id first, and pages already stored under the present order would no longer be found. The
      // mix page below does the same.
      return this.getPage('/pages/playlist', { profileId: this.profileId, playlistId, browseSettings })
    }

    getMixPage(mixId: string, browseSettings: Settings): Page {
      return this.getPage('/pages/mix', { profileId: this.profileId, mixId, browseSettings })
    }

    getInstantSearchPage(q: string, browseSettings: Settings): Page {
      // Runs on the first instant search of the program. Later searches, from whichever instance,
      // find the key set and send it again with their new text.
      if (cancelKey === undefined) {
        cancelKey = random.uuid()
        // What was found in earlier runs is kept under their keys: nobody can ask for it any more.
        unawaited(this.core.pageCache.forget('/pages/instantsearch'), 'removing what earlier runs have found')
      }
      const body = { profileId: this.profileId, q, cancelKey, browseSettings }
      // The search doesn't wait for the removal started above, so the first result isn't held up
      // by it.
      return this.getPage('/pages/instantsearch', body)
    }

    getStationPage(stationId: string): Page {
      // A station is asked for without browse settings, unlike most other pages.
      return this.getPage('/pages/station', { profileId: this.profileId, stationId })
    }

    getLiveRadioPage({ categoryId, maxDistance, requireLanguages }: LiveRadioRequestParams): Page {
      return this.getPage('/pages/liveradio', {
        profileId: this.profileId,
        categoryId: categoryId ?? null,
        maxDistance: maxDistance ?? null,
        requireLanguages: requireLanguages ?? null,
      })
    }

    getGenreBrowserPage(browseSettings: Settings): Page {
      return this.#commonPage('genrebrowser', browseSettings)
    }

    getStationBrowserPage(browseSettings: Settings): Page {
      return this.#commonPage('stationbrowser', browseSettings)
    }

    getFolderBrowserPage(browseSettings: Settings): Page {
      return this.#commonPage('folderbrowser', browseSettings)
    }

    getSearchPage(browseSettings: Settings): Page {
      return this.#commonPage('searchlanding', browseSettings)
    }

    /**
     * Without criteria this gives the whole browser. Criteria have an effect only while focus is
     * enabled.
     */
    getAlbumBrowserPage(browseSettings: Settings, criteria?: QueryCriteria): Page {
      return this.#browserPage('album', browseSettings, criteria)
    }

    getArtistBrowserPage(browseSettings: Settings, criteria?: QueryCriteria): Page {
      return this.#browserPage('artist', browseSettings, criteria)
    }

    getTrackBrowserPage(browseSettings: Settings, criteria?: QueryCriteria): Page {
      return this.#browserPage('track', browseSettings, criteria)
    }

    getComposerBrowserPage(browseSettings: Settings, criteria?: QueryCriteria): Page {
      return this.#browserPage('composer', browseSettings, criteria)
    }

    getCompositionBrowserPage(browseSettings: Settings, criteria?: QueryCriteria): Page {
      return this.#browserPage('composition', browseSettings, criteria)
    }

    /** For voices: an empty page while the browser can't be narrowed. */
    getFocusedAlbumBrowserPage(browseSettings: Settings, focusCriteria: QueryCriteria): Page {
      return this.#focusedPage('album', browseSettings, focusCriteria)
    }

    /**
     * Has no fallback to the whole library, so a voice request never gets tracks that its criteria
     * would have ruled out.
     */
    getFocusedTrackBrowserPage(browseSettings: Settings, focusCriteria: QueryCriteria): Page {
      return this.#focusedPage('track', browseSettings, focusCriteria)
    }

    getTidalLandingPage(browseSettings: Settings): Page {
      return this.#commonPage('landing-page/tidal', browseSettings)
    }

    getTidalLandingGenrePage(
      browseSettings: Settings,
      genreName: string | undefined,
      genrePath: string,
    ): Page {
      // An unknown name adds no key at all, instead of a null. The path, which identifies the
      // genre, is always sent.
      const name = genreName === undefined ? {} : { genreName }
      return this.#commonPage('landing-page/tidal/genre', browseSettings, { genrePath, ...name })
    }

    getTidalLandingMoodPage(browseSettings: Settings, moodName: string | undefined, moodPath: string): Page {
      const name = moodName === undefined ? {} : { moodName }
      return this.#commonPage('landing-page/tidal/mood', browseSettings, { moodPath, ...name })
    }

    getQobuzLandingPage(browseSettings: Settings): Page {
      // The filter comes from the preferences on each call, so callers don't pass it and a changed
      // filter takes effect with the next call.
      const { filterGenreIds } = di.get(PreferencesManager).qobuzLandingPagePreferences
      const { profileId } = this
      const ids = filterGenreIds.join(',')
      // Given as a function, which leaves it to the logger whether the body is turned into text at
      // all.
      apiLogger.fine(
        () =>
          `QobuzLanding: getQobuzLandingPage outgoing filterGenreIds=[${ids}] payload=${JSON.stringify({ profileId, browseSettings, filterGenreIds })}`,
      )
      apiLogger.info(
        `QobuzLanding: outgoing getQobuzLandingPage profileId=${profileId} filterGenreIds_count=${filterGenreIds.length} ids=[${ids}]`,
      )
      return this.#commonPage('landing-page/qobuz', browseSettings, { filterGenreIds })
    }

    getKKBoxLandingPage(browseSettings: Settings): Page {
      return this.#commonPage('landing-page/kkbox', browseSettings)
    }

    getNugsLandingPage(browseSettings: Settings): Page {
      return this.#commonPage('landing-page/nugs', browseSettings)
    }

    // The order of the keys counts: pages are stored under it.

    #ownPage(page: string, subject: object, browseSettings: Settings): Page {
      // Puts the subject first: for the genre 'Jazz' the keys are genre, profileId,
      // browseSettings. Moving the spread would change the order for every page that comes through
      // here.
      return this.getPage(`/pages/${page}`, { ...subject, profileId: this.profileId, browseSettings })
    }

    /**
     * Puts the profile first and any extra keys last, the reverse of #ownPage. A page moved from
     * one helper to the other would be stored under a different body.
     */
    #commonPage(page: string, browseSettings: Settings, more: object = {}): Page {
      return this.getPage(`/pages/${page}`, { profileId: this.profileId, browseSettings, ...more })
    }

    /** What a focus leaves is neither kept nor taken from the store, where it would pass for the whole library. */
    #browserPage(kind: string, browseSettings: Settings, criteria: QueryCriteria | undefined): Page {
      // The flag is read on each call and not kept, so a change applies to the next page asked
      // for.
      const { enableFocus } = this.core.flags
      const version = enableFocus ? focusedVersion : plainVersion
      const body = { profileId: this.profileId, browseSettings, version }
      const path = `/pages/${kind}browser`
      // With focus disabled, criteria are dropped without notice and the whole library is
      // requested with version 2. With focus enabled but no criteria, the request is the same
      // except for version 3, and the page may be stored.
      if (!enableFocus || !criteria) return this.getPage(path, body)
      return this.getPage(path, { ...body, focusCriteria: criteria }, { cachePage: false })
    }

    /**
     * Doesn't look at the flag and always sends version 3 with the criteria. It goes through
     * getFocusedPage because #browserPage would answer with the whole library when focus is
     * disabled, which is wrong for someone who asked for a part of it.
     */
    #focusedPage(kind: string, browseSettings: Settings, focusCriteria: QueryCriteria): Page {
      const { profileId } = this
      const body = { profileId, browseSettings, version: focusedVersion, focusCriteria }
      return this.getFocusedPage(`/pages/${kind}browser`, body)
    }
  }
  return WithPageCalls
}
