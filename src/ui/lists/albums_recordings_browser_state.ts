import { ChangeNotifier } from '#common/change_notifier.ts'
import type { FavoriteManager } from '#src/library/marks/favorite_manager.ts'
import type { AlbumsGroup, TracksGroup } from '#src/server_answers/browser_answers.ts'
import type { AlbumBrowserState, RecordingBrowserState } from './object_browser_states.ts'

interface BrowserItem {
  readonly isInLibrary: boolean
  readonly albumId?: string
  readonly trackId?: string
  readonly compositionId?: string
}

export interface FilteredGroup {
  readonly items: readonly BrowserItem[]
}

export type BrowserGroupFilter = 'inLibraryOnly' | 'favoritesOnly'

/** What all lists on the page of an artist or a composition are filtered by. */
export class BrowserGroupFilters extends ChangeNotifier {
  readonly #favoriteManager: Pick<FavoriteManager, 'isFavorite'>
  readonly #favorites
  inLibraryOnly = false
  /** Wins over `inLibraryOnly`. */
  favoritesOnly = false

  constructor({
    favoriteManager,
  }: { readonly favoriteManager: Pick<FavoriteManager, 'isFavorite' | 'changes'> }) {
    super()
    this.#favoriteManager = favoriteManager
    this.#favorites = favoriteManager.changes.subscribe(() => this.notifyListeners())
  }

  /** Answers whether it holds now. */
  toggle(filter: BrowserGroupFilter): boolean {
    this[filter] = !this[filter]
    this.notifyListeners()
    return this[filter]
  }

  apply<G extends FilteredGroup>(groups: readonly G[]): readonly G[] {
    if (this.favoritesOnly) return this.#favoritesOf(groups)
    return this.inLibraryOnly ? inLibraryOf(groups) : groups
  }

  /** Whether a filter can be turned on, since it would leave something, or off. */
  isOffered(filter: BrowserGroupFilter, groups: readonly FilteredGroup[]): boolean {
    const left = filter === 'inLibraryOnly' ? inLibraryOf(groups) : this.#favoritesOf(groups)
    return this[filter] || left.length > 0
  }

  override dispose(): void {
    this.#favorites.unsubscribe()
    super.dispose()
  }

  #favoritesOf<G extends FilteredGroup>(groups: readonly G[]): G[] {
    return withItems(groups, ({ albumId, trackId, compositionId }) =>
      this.#favoriteManager.isFavorite((albumId ?? trackId ?? compositionId)!),
    )
  }
}

/** Groups without such items go. */
const withItems = <G extends FilteredGroup>(
  groups: readonly G[],
  isWanted: (item: BrowserItem) => boolean,
): G[] =>
  groups
    .map(group => ({ ...group, items: group.items.filter(isWanted) }))
    .filter(({ items }) => items.length > 0)

const inLibraryOf = <G extends FilteredGroup>(groups: readonly G[]): G[] =>
  withItems(groups, ({ isInLibrary }) => isInLibrary)

export type SelectedBrowser = 'albums' | 'recordings'

interface Browsers {
  albums: AlbumBrowserState
  recordings: RecordingBrowserState
  /** Shared with other lists of the page. */
  filters: BrowserGroupFilters
  selectedBrowser: SelectedBrowser
}

/** The albums and the recordings of an artist or of a composition, of which a page shows one list at a time. */
export class AlbumsRecordingsBrowserPageState extends ChangeNotifier {
  readonly albums: AlbumBrowserState
  readonly recordings: RecordingBrowserState
  readonly filters: BrowserGroupFilters
  #selectedBrowser: SelectedBrowser
  readonly #tell = () => this.notifyListeners()

  constructor({ albums, recordings, filters, selectedBrowser }: Browsers) {
    super()
    this.albums = albums
    this.recordings = recordings
    this.filters = filters
    this.#selectedBrowser = selectedBrowser
    for (const part of [albums, recordings, filters]) part.addListener(this.#tell)
  }

  get selectedBrowser(): SelectedBrowser {
    return this.#selectedBrowser
  }

  selectBrowser(browser: SelectedBrowser): void {
    this.#selectedBrowser = browser
    this.notifyListeners()
  }

  /** Without any recordings there are the albums, whatever was chosen. */
  get shownBrowser(): SelectedBrowser {
    return this.filteredTrackGroups.length === 0 ? 'albums' : this.#selectedBrowser
  }

  get filteredAlbumGroups(): readonly AlbumsGroup[] {
    return this.filters.apply(this.albums.data?.groups ?? [])
  }

  get filteredTrackGroups(): readonly TracksGroup[] {
    return this.filters.apply(this.recordings.data?.groups ?? [])
  }

  /** Of something nobody knows what there is. */
  get hasFailed(): boolean {
    return [this.albums, this.recordings].some(({ error, data }) => error && !data)
  }

  override dispose(): void {
    for (const part of [this.albums, this.recordings, this.filters]) part.removeListener(this.#tell)
    this.recordings.dispose()
    this.albums.dispose()
    super.dispose()
  }
}
