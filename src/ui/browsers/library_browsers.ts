import type { TagTargetType } from '#src/library/tags/tag_filter_expander.ts'
import type { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { FocusFilterValues } from '#src/records/focus/focus_filter_values.ts'
import {
  AlbumQueryInfo,
  ArtistQueryInfo,
  ComposerQueryInfo,
  CompositionQueryInfo,
  type FocusQueryInfo,
  TrackQueryInfo,
} from '#src/records/focus/focus_query_info.ts'
import type { API } from '#src/server_api/api.ts'

/** What a browser has stored of how it was last sorted and filtered. */
export interface StoredChoices {
  requireIsFavorite: boolean
  textFilter: string | undefined
  sort: string
  sortIsAscending: boolean
  tagIds: readonly string[]
  focusFilter: FocusFilterValues | undefined
  // Only some browsers have these.
  requireIsClassical?: boolean
  requireIsDownloaded?: boolean
  requireIsDownloadedField?: boolean
  requireIsDownloadedWhenOfflineField?: boolean
  randomSortSeed?: number
}

export interface LibrarySort {
  /** In preferences and menus it is called "AlbumBrowserSort.artist" or the like. */
  readonly name: string
  /** The message that names it. */
  readonly title: SortTitle
  /** The server's list in this order. */
  readonly list: string
  /** Usually. */
  readonly isAscending: boolean
  /** What the server's marks in this list are, beside the scroll bar. */
  readonly marks?: 'text' | 'date'
  readonly isRandom?: boolean
}

type SortTitle =
  | 'albumCount'
  | 'albumTitle'
  | 'artist'
  | 'artistName'
  | 'composerName'
  | 'compositionCount'
  | 'compositionTitle'
  | 'date'
  | 'dateAdded'
  | 'mostPlayed'
  | 'random'
  | 'trackTitle'

export type DownloadedOnlyField =
  'requireIsDownloaded' | 'requireIsDownloadedField' | 'requireIsDownloadedWhenOfflineField'

export interface LibraryBrowser {
  /** In logs, and in the names of its sorts. */
  readonly name: string
  readonly tagTarget: TagTargetType
  readonly sorts: readonly LibrarySort[]
  readonly preferencesOf: (all: PreferencesManager) => StoredChoices
  readonly getPage: keyof API & `get${'Album' | 'Artist' | 'Composer' | 'Composition' | 'Track'}BrowserPage`
  readonly queryInfo: { parse(json: unknown): FocusQueryInfo }
  /** What the server calls the ids of those that are classical, and the wish for them alone. */
  readonly classical?: { readonly ids: string; readonly criterion: string }
  /** Where it is stored that only what is on the phone shall be listed. */
  readonly downloadedOnlyField?: (isOfflineByChoice: boolean) => DownloadedOnlyField
}

/** Usually ascending. */
const sortBy = (
  name: string,
  title: SortTitle,
  list: string,
  more: Partial<LibrarySort> = {},
): LibrarySort => ({ name, title, list, isAscending: true, ...more })

/** The browsers whose lists come sorted from the server, which also says what narrows them down. */
export const libraryBrowsers = {
  album: {
    name: 'AlbumBrowser',
    tagTarget: 'album',
    sorts: [
      sortBy('artist', 'artist', 'album_artist', { marks: 'text' }),
      sortBy('mostPlayed', 'mostPlayed', 'most_played', { isAscending: false }),
      sortBy('dateAdded', 'dateAdded', 'date_added', { isAscending: false, marks: 'date' }),
      sortBy('date', 'date', 'date', { marks: 'date' }),
      sortBy('albumTitle', 'albumTitle', 'album_title', { marks: 'text' }),
      sortBy('random', 'random', 'album_artist', { isRandom: true }),
    ],
    preferencesOf: all => all.albumBrowserPreferences,
    getPage: 'getAlbumBrowserPage',
    queryInfo: AlbumQueryInfo,
    downloadedOnlyField: isOfflineByChoice =>
      isOfflineByChoice ? 'requireIsDownloadedWhenOfflineField' : 'requireIsDownloadedField',
  },
  artist: {
    name: 'ArtistBrowser',
    tagTarget: 'artist',
    sorts: [
      sortBy('name', 'artistName', 'name', { marks: 'text' }),
      sortBy('mostPlayed', 'mostPlayed', 'most_played', { isAscending: false }),
      sortBy('albumCount', 'albumCount', 'album_count', { isAscending: false }),
    ],
    preferencesOf: all => all.artistBrowserPreferences,
    getPage: 'getArtistBrowserPage',
    queryInfo: ArtistQueryInfo,
  },
  composer: {
    name: 'ComposerBrowser',
    tagTarget: 'composer',
    sorts: [
      sortBy('name', 'composerName', 'name', { marks: 'text' }),
      sortBy('mostPlayed', 'mostPlayed', 'most_played', { isAscending: false }),
      sortBy('compositionCount', 'compositionCount', 'composition_count', { isAscending: false }),
    ],
    preferencesOf: all => all.composerBrowserPreferences,
    getPage: 'getComposerBrowserPage',
    queryInfo: ComposerQueryInfo,
    classical: { ids: 'artistIds', criterion: 'requireIsClassicalComposer' },
  },
  composition: {
    name: 'CompositionBrowser',
    tagTarget: 'composition',
    sorts: [
      sortBy('composerName', 'composerName', 'composer_name', { marks: 'text' }),
      sortBy('date', 'date', 'date', { marks: 'date' }),
      sortBy('compositionTitle', 'compositionTitle', 'composition_title', { marks: 'text' }),
    ],
    preferencesOf: all => all.compositionBrowserPreferences,
    getPage: 'getCompositionBrowserPage',
    queryInfo: CompositionQueryInfo,
    classical: { ids: 'compositionIds', criterion: 'requireHasClassicalComposer' },
  },
  track: {
    name: 'TrackBrowser',
    tagTarget: 'track',
    sorts: [
      sortBy('albumArtist', 'artist', 'album_artist', { marks: 'text' }),
      sortBy('albumTitle', 'albumTitle', 'album_title', { marks: 'text' }),
      sortBy('trackTitle', 'trackTitle', 'track_title', { marks: 'text' }),
      sortBy('mostPlayed', 'mostPlayed', 'most_played', { isAscending: false }),
    ],
    preferencesOf: all => all.trackBrowserPreferences,
    getPage: 'getTrackBrowserPage',
    queryInfo: TrackQueryInfo,
    downloadedOnlyField: () => 'requireIsDownloaded',
  },
} satisfies Record<string, LibraryBrowser>

export type LibraryBrowserKind = keyof typeof libraryBrowsers
