import { FocusFilterValues } from '#src/records/focus/focus_filter_values.ts'
import { albumDateOrders } from './album_date_order.ts'
import {
  bool,
  type FieldType,
  int,
  jsonText,
  member,
  memberIndex,
  optional,
  text,
  texts,
} from './preference_field.ts'
import { named, notifying, preferences } from './preferences_namespace.ts'

// How each library browser was last sorted and filtered. A sort is the name that the browser gives it.

const sorted = (sort: string, sortIsAscending: boolean) => ({
  sort: text(sort),
  sortIsAscending: bool(sortIsAscending),
})

const filtered = {
  requireIsFavorite: bool(),
  textFilter: optional(text()),
  tagIds: named('tagsField', texts()),
}

/** While the user stays offline by choice, a browser keeps another choice of showing downloads alone. */
const downloadedOnly = {
  requireIsDownloadedField: bool(),
  requireIsDownloadedWhenOfflineField: bool(true),
}

const focusFilter = (what = ''): FieldType<FocusFilterValues | undefined> => ({
  ...optional(jsonText(FocusFilterValues)),
  discardMessage: `Failed to parse ${what}focus filter from preferences`,
})

/** One for the whole library, and one for what is downloaded, which takes focus and tooltip from the first. */
export class AlbumBrowserPreferences extends preferences('AlbumBrowserPreferences', {
  ...filtered,
  ...sorted('AlbumBrowserSort.artist', true),
  ...downloadedOnly,
  focusFilter: focusFilter(),
  showRandomSortTooltip: bool(true),
  /** The time of the last shuffling, in milliseconds since 1970. */
  randomSortSeed: int(),
}) {}

export class ArtistBrowserPreferences extends preferences('ArtistBrowserPreferences', {
  ...filtered,
  ...sorted('ArtistBrowserSort.name', true),
  focusFilter: focusFilter(),
}) {}

export class ComposerBrowserPreferences extends preferences('ComposerBrowserPreferences', {
  ...filtered,
  requireIsClassical: bool(true),
  ...sorted('ComposerBrowserSort.name', true),
  focusFilter: focusFilter('composer '),
}) {}

export class CompositionBrowserPreferences extends preferences('CompositionBrowserPreferences', {
  ...filtered,
  requireIsClassical: bool(true),
  ...sorted('CompositionBrowserSort.composerName', true),
  focusFilter: focusFilter('composition '),
}) {}

export class TrackBrowserPreferences extends preferences('TrackBrowserPreferences', {
  ...filtered,
  requireIsDownloaded: bool(),
  ...sorted('TrackBrowserSort.albumArtist', true),
  focusFilter: focusFilter(),
}) {}

const downloadBrowserTypeFilters = [
  'allDownloads',
  'manualDownloads',
  'smartDownloads',
  'queuedDownloads',
] as const
export type DownloadBrowserTypeFilter = (typeof downloadBrowserTypeFilters)[number]

export class DownloadBrowserPreferences extends preferences('DownloadBrowserPreferences', {
  ...filtered,
  ...sorted('dateDownloaded', false),
  downloadBrowserFilter: member(downloadBrowserTypeFilters, 'allDownloads'),
}) {}

export class PlaylistBrowserPreferences extends preferences('PlaylistBrowserPreferences', {
  textFilter: notifying(optional(text())),
  sort: notifying(text('PlaylistBrowserSort.dateModified')),
  sortIsAscending: notifying(bool()),
  requireIsDownloadedField: notifying(bool()),
  requireIsDownloadedWhenOfflineField: notifying(bool(true)),
}) {}

export class TagBrowserPreferences extends preferences('TagBrowserPreferences', {
  /** None for the selected profile. */
  profileId: named('profile', optional(text())),
  textFilter: optional(text()),
  ...sorted('TagBrowserSort.name', true),
  /** Also the tags that other profiles share. */
  includeShared: bool(true),
}) {}

export class FolderBrowserPreferences extends preferences('FolderBrowserPreferences', {
  trackSort: notifying(text('FolderDetailsTrackSort.name')),
  textFilter: optional(text()),
  sortIsAscending: bool(true),
}) {}

export class GenreBrowserPreferences extends preferences(
  'GenreBrowserPreferences',
  sorted('GenreBrowserSort.albumCount', false),
) {}

export class LibraryAlbumsPreferences extends preferences(
  'LibraryAlbumsPreferences',
  sorted('LibraryAlbumSort.popularity', false),
) {}

export class ArtistAlbumsBrowserPreferences extends preferences(
  'ArtistAlbumsBrowserPreferences',
  sorted('AlbumsDetailsBrowserSort.popularity', false),
) {}

export class CompositionAlbumsBrowserPreferences extends preferences(
  'CompositionAlbumsBrowserPreferences',
  sorted('AlbumsDetailsBrowserSort.popularity', false),
) {}

const recordings = {
  /** Complete recordings alone. */
  requireIsComplete: bool(),
  ...sorted('RecordingsDetailsBrowserSort.popularity', false),
}

export class ArtistRecordingsBrowserPreferences extends preferences(
  'ArtistRecordingsBrowserPreferences',
  recordings,
) {}

export class CompositionRecordingsBrowserPreferences extends preferences(
  'CompositionRecordingsBrowserPreferences',
  recordings,
) {}

export class ArtistCompositionsBrowserPreferences extends preferences(
  'ArtistCompositionsBrowserPreferences',
  sorted('CompositionsDetailsBrowserSort.popularity', false),
) {}

export class RecordingsBrowserSortPreferences extends preferences('RecordingsBrowserSortPreferences', {
  orderAlbumsByDate: memberIndex(albumDateOrders, 'originalReleaseDate'),
}) {}
