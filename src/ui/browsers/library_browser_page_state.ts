import { type Observable, Subscription } from 'rxjs'
import type { Listenable } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { reportFailure } from '#common/failures.ts'
import type { JsonObject } from '#common/json_records.ts'
import { di } from '#common/service_locator.ts'
import { filterTextOf, TextFilter } from '#common/text_filter.ts'
import { Debouncing } from '#common/throttling.ts'
import { bus } from '#src/events/event_bus.ts'
import { filterTags } from '#src/library/tags/filter_tags.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import { TagFilterExpander } from '#src/library/tags/tag_filter_expander.ts'
import { Logger } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { FocusFilterValues } from '#src/records/focus/focus_filter_values.ts'
import type { FocusQueryInfo } from '#src/records/focus/focus_query_info.ts'
import { queryCriteria } from '#src/records/focus/query_criteria.ts'
import { FocusCubit } from '#src/ui/focus/focus_cubit.ts'
import { type FocusedBrowser, FocusRepository } from '#src/ui/focus/focus_repository.ts'
import type { LoadInitiation, PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'
import { TagFilterListener } from '#src/ui/page_states/tag_filter_listener.ts'
import { CommonScrollLabels, type ScrollLabelInfo } from '#src/ui/scrolling/scroll_label.ts'
import type {
  DownloadedOnlyField,
  LibraryBrowserKind,
  LibrarySort,
  StoredChoices,
} from './library_browsers.ts'
import { type LibraryListsCore, LibraryListsState } from './library_lists_state.ts'
import { shuffledBySeed } from './shuffled_by_seed.ts'
import type { SortedList } from './sorted_list.ts'

/** What these browsers need of the `Core`. */
export interface LibraryBrowserCore extends LibraryListsCore {
  readonly connectivity: LibraryListsCore['connectivity'] & {
    readonly forcedOffline: boolean
    readonly forcedOfflineChanges: Observable<boolean>
  }
  readonly flags: { readonly enableFocus: boolean }
  readonly tagManager: { findTag(tagId: string): Tag | undefined }
  readonly favoriteManager: {
    readonly hasFavorites: boolean
    isFavorite(objectId: string): boolean
    readonly changes: Observable<void>
  }
  readonly libraryManager: { readonly changes: Observable<void>; hasLeftLibrary(objectId: string): boolean }
  readonly downloadManager: Listenable & {
    readonly hasDownloads: boolean
    isDownloaded(itemId: string): boolean
    getRequiredDownloadedAlbumIds(): Promise<string[]>
  }
}

export interface LibraryBrowserOptions {
  /** It opens with what has this tag. Of the other filters only the focus stays. */
  initialTagId?: string | undefined
  /** Only albums that the server lets the phone keep; sorted and filtered apart from the others. */
  downloadablesOnly?: boolean | undefined
}

/** What narrows the library, besides the text and the focus. */
export interface LibraryFilters {
  readonly tagIds: readonly string[]
  readonly requireIsFavorite: boolean
  readonly requireIsDownloaded: boolean
  readonly requireIsClassical: boolean | undefined
}

const downloadsChange = 'downloadable.items.change'

/** The items of a library browser, as they are sorted and filtered. */
export class LibraryBrowserPageState extends LibraryListsState<LibraryBrowserCore> implements FocusedBrowser {
  readonly #preferences: StoredChoices
  /** A focus is shared with what can be downloaded, all other choices aren't. */
  readonly #focusPreferences: StoredChoices
  readonly #downloadablesOnly: boolean
  /** The page above may be searched for something else. */
  #textFilter: string | undefined
  readonly #filterTags = new TagFilterListener(() => {
    this.onFocusFilterChanged()
    this.#rebuild()
  })
  readonly #following = new Subscription()
  /** Marks come one by one: many when somebody has tidied up elsewhere. */
  readonly #markNews = new Debouncing({ duration: 100 })
  /** The server is asked what the library has now once nothing more is added or removed. */
  readonly #libraryNews = new Debouncing({ duration: 1000 })
  declare focusCubit: FocusCubit | undefined
  /** What is listed is taken from it. */
  #sorted: SortedList | undefined
  /** Before any filter. */
  #totalCount: number | undefined
  /** False while it isn't known what is to be listed. */
  #isListed = false
  /** Of what is listed, in its order. */
  ids: readonly string[] = []
  /** False when the text filter has left nothing. */
  hasFilterMatches = true
  hasFavoriteItems = false
  hasDownloadedItems = false
  #downloadedTrackCount = 0
  #listedBy: LibraryFilters | undefined

  /** It begins to load. */
  constructor(
    core: LibraryBrowserCore,
    kind: LibraryBrowserKind,
    { initialTagId, downloadablesOnly = false }: LibraryBrowserOptions = {},
  ) {
    super(core, kind)
    this.#downloadablesOnly = downloadablesOnly
    const all = di.get(PreferencesManager)
    const ofLibrary = this.browser.preferencesOf(all)
    this.#preferences = downloadablesOnly ? all.downloadableAlbumBrowserPreferences : ofLibrary
    this.#focusPreferences = ofLibrary
    if (initialTagId !== undefined) {
      this.#preferences.textFilter = undefined
      this.#storeFilters({
        tagIds: [initialTagId],
        requireIsFavorite: false,
        requireIsDownloaded: false,
        requireIsClassical: false,
      })
    }
    this.#textFilter = this.#preferences.textFilter
    bus.addEventHandler(downloadsChange, this.#followDownloads)
    // The server may have kept what the user took out: then it names no change.
    if (kind === 'album') bus.addEventHandler('sync.success', this.#followMarks)
    if (kind === 'track') core.downloadManager.addListener(this.#followDownloadedTracks)
    const { favoriteManager, libraryManager } = core
    this.#following.add(favoriteManager.changes.subscribe(this.#followMarks))
    this.#following.add(
      libraryManager.changes.subscribe(() => {
        // What the user has taken out goes at once, also without the server.
        if (kind === 'album') this.#followMarks()
        this.#libraryNews.debounce(() => this.reload())
      }),
    )
    // There is another wish for downloads alone then.
    this.#following.add(
      core.connectivity.forcedOfflineChanges.subscribe(() => {
        if (!this.isOffline) this.onFocusFilterChanged()
        this.#rebuild()
      }),
    )
    this.loadLists()
    this.#filterTags.follow(this.tagFilter)
  }

  /** A list that couldn't be loaded anew is better than none. */
  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return this.loadFailed && this.#isListed ? 'primarySet' : 'none'
  }

  /** Albums among those listed that the server lets the phone keep. */
  get downloadableIds(): readonly string[] {
    const allowed = this.lists?.downloadable
    return this.ids.filter(id => allowed?.has(id))
  }

  /** False when the library turned out to have nothing for this browser. */
  get isNotEmpty(): boolean {
    const isSettled = !this.isLoading && !this.loadFailed && !this.#isFiltered && !this.requireIsClassical
    const count = this.#downloadablesOnly ? this.lists?.downloadable.size : this.#totalCount
    return !isSettled || count !== 0
  }

  // — Sorting —

  get sorts(): readonly LibrarySort[] {
    return this.browser.sorts
  }

  /** None when a sort is stored that there is no more. */
  get sort(): LibrarySort | undefined {
    const { sort } = this.#preferences
    return this.sorts.find(each => this.identifierOf(each) === sort)
  }

  identifierOf({ name }: LibrarySort): string {
    return `${this.browser.name}Sort.${name}`
  }

  /** Another one comes in its usual direction. Random is another order each time. */
  sortBy(identifier: string): void {
    const sort = this.sorts.find(each => this.identifierOf(each) === identifier)
    if (!sort) throw new Error(`invalid ${this.browser.name}Sort: ${identifier}`)
    if (sort !== this.sort) {
      this.#preferences.sort = identifier
      this.#preferences.sortIsAscending = sort.isAscending
    } else if (!sort.isRandom) return
    if (sort.isRandom) this.#preferences.randomSortSeed = Math.floor(clock.now())
    this.#rebuild()
  }

  get sortIsAscending(): boolean {
    return this.#preferences.sortIsAscending
  }

  /** What is in a random order gets another one instead. */
  set sortIsAscending(isAscending: boolean) {
    if (this.sort?.isRandom) this.sortBy(this.identifierOf(this.sort))
    else if (isAscending !== this.sortIsAscending) {
      this.#preferences.sortIsAscending = isAscending
      this.#rebuild()
    }
  }

  scrollLabelOf(index: number): ScrollLabelInfo | undefined {
    const marks = this.sort?.marks
    const id = this.ids[index]
    if (!marks || id === undefined || !this.#sorted) return undefined
    const text = this.#sorted.indexStringOf(id, index)
    return marks === 'date'
      ? CommonScrollLabels.genericDateScrollLabel(text)
      : CommonScrollLabels.genericTextScrollLabel(text)
  }

  // — Filters —

  get textFilter(): string | undefined {
    return this.#textFilter
  }

  set textFilter(typed: string | undefined) {
    const text = filterTextOf(typed)
    if (text === this.textFilter) return
    this.#textFilter = text
    this.#preferences.textFilter = text
    this.#rebuild()
  }

  get requireIsFavorite(): boolean {
    return this.#preferences.requireIsFavorite
  }

  set requireIsFavorite(isRequired: boolean) {
    this.#require('requireIsFavorite', isRequired)
  }

  /** Whether this browser can list only what is on the phone. */
  get knowsDownloads(): boolean {
    return this.browser.downloadedOnlyField !== undefined && !this.#downloadablesOnly
  }

  get requireIsDownloaded(): boolean {
    const field = this.#downloadedOnlyField
    return field !== undefined && this.#preferences[field] === true
  }

  set requireIsDownloaded(isRequired: boolean) {
    if (this.#downloadedOnlyField) this.#require(this.#downloadedOnlyField, isRequired)
  }

  /** None where it makes no difference. */
  get requireIsClassical(): boolean | undefined {
    return this.browser.classical && this.#preferences.requireIsClassical
  }

  set requireIsClassical(isRequired: boolean) {
    if (isRequired === this.requireIsClassical) return
    this.#preferences.requireIsClassical = isRequired
    this.onFocusFilterChanged()
    this.#rebuild()
  }

  get tagFilter(): readonly Tag[] {
    return filterTags(this.core.tagManager, this.#preferences.tagIds)
  }

  set tagFilter(tags: readonly Tag[]) {
    this.#preferences.tagIds = tags.map(({ objectId }) => objectId)
    this.#filterTags.follow(tags)
    this.onFocusFilterChanged()
    this.#rebuild()
  }

  /**
   * What the list was last built by, for the page that takes the place of this one. The choices themselves may be those of
   * another page by then: the list of another tag is made before this one is given up.
   */
  get filters(): LibraryFilters | undefined {
    return this.#listedBy
  }

  set filters(filters: LibraryFilters) {
    this.#storeFilters(filters)
    this.#filterTags.follow(this.tagFilter)
    this.onFocusFilterChanged()
    this.#rebuild()
  }

  /** Whether the filters besides the text leave anything, as far as that is known. */
  get hasCategoryFilterMatches(): boolean {
    if (this.isLoading || this.hasNothingToShow) return true
    return this.ids.length > 0 || !(this.#isFiltered || this.requireIsClassical)
  }

  /** Gives up all filters but the text. That for classical music goes last, when there are no others. */
  clearCategoryFilters(): void {
    if (!this.#isFiltered) {
      this.requireIsClassical = false
      return
    }
    this.#preferences.requireIsFavorite = false
    if (this.#downloadedOnlyField) this.#preferences[this.#downloadedOnlyField] = false
    if (this.#hasFocus) this.focusCubit?.clearFilters()
    this.tagFilter = []
    this.applyFocus()
  }

  // — The focus —

  get storedFocus(): FocusFilterValues | undefined {
    return this.#focusPreferences.focusFilter
  }

  set storedFocus(focus: FocusFilterValues | undefined) {
    this.#focusPreferences.focusFilter = focus
  }

  async criteriaOf(focus: FocusFilterValues | undefined): Promise<object> {
    const { classical } = this.browser
    const downloads = this.core.downloadManager
    return {
      ...queryCriteria(this.kind, focus),
      requireFavorite: this.requireIsFavorite,
      ...(classical && { [classical.criterion]: this.requireIsClassical }),
      requireTagIds: this.tagFilter.map(({ objectId }) => objectId),
      ...(this.kind === 'album' && {
        requireDownloadedIds: this.requireIsDownloaded ? await downloads.getRequiredDownloadedAlbumIds() : [],
      }),
    }
  }

  /** The library may have changed. */
  override reload(initiation?: LoadInitiation): void {
    super.reload(initiation)
    if (!this.isOffline) this.onFocusFilterChanged()
  }

  override dispose(): void {
    this.#filterTags.dispose()
    bus.removeEventHandler(downloadsChange, this.#followDownloads)
    bus.removeEventHandler('sync.success', this.#followMarks)
    this.core.downloadManager.removeListener(this.#followDownloadedTracks)
    this.#following.unsubscribe()
    this.#markNews.cancel()
    this.#libraryNews.cancel()
    this.focusCubit?.close()
    super.dispose()
  }

  get #hasFocus(): boolean {
    return (this.focusCubit?.focusThatHolds.filters.length ?? 0) > 0
  }

  get #isFiltered(): boolean {
    return this.requireIsFavorite || this.requireIsDownloaded || this.#hasFocus || this.tagFilter.length > 0
  }

  get #downloadedOnlyField() {
    return this.browser.downloadedOnlyField?.(this.core.connectivity.forcedOffline)
  }

  #require(field: 'requireIsFavorite' | DownloadedOnlyField, isRequired: boolean) {
    if (isRequired === this.#preferences[field]) return
    this.#preferences[field] = isRequired
    this.onFocusFilterChanged()
    this.#rebuild()
  }

  #storeFilters({
    tagIds,
    requireIsFavorite,
    requireIsDownloaded,
    requireIsClassical,
  }: LibraryFilters): void {
    Object.assign(this.#preferences, { tagIds, requireIsFavorite })
    if (this.#downloadedOnlyField) this.#preferences[this.#downloadedOnlyField] = requireIsDownloaded
    if (this.browser.classical) this.#preferences.requireIsClassical = requireIsClassical ?? false
  }

  readonly #followMarks = (): void => this.#markNews.debounce(() => this.#rebuild())

  /** Filtering by downloads ends when there are none any more. */
  readonly #followDownloads = (): void => {
    if (this.isDisposed || !this.browser.downloadedOnlyField) return
    if (this.requireIsDownloaded && this.#hasLostDownloads) this.requireIsDownloaded = false
    else this.#rebuild()
  }

  /** Those of an album come one after the other; in between there is news of how far they are. */
  readonly #followDownloadedTracks = (): void => {
    if (!this.requireIsDownloaded) {
      // The first one is enough to offer the filter.
      if (!this.hasDownloadedItems && this.#listsDownloads) this.#rebuild()
      return
    }
    const { downloadManager } = this.core
    const count = this.#sorted?.ids.filter(id => downloadManager.isDownloaded(id)).length ?? 0
    if (count === this.#downloadedTrackCount) return
    this.#downloadedTrackCount = count
    this.#followDownloads()
  }

  /** A search that leaves none of them says nothing of that, nor does a list that is still to come. */
  get #hasLostDownloads(): boolean {
    const { downloadManager } = this.core
    if (this.hasDownloadedItems || !this.#sorted) return false
    return !this.#sorted.ids.some(id => downloadManager.isDownloaded(id))
  }

  protected override get wantedFocus(): FocusFilterValues | undefined {
    const focus = this.focusCubit ? this.focusCubit.focusThatHolds : this.storedFocus
    return this.core.flags.enableFocus && focus?.filters.length ? focus : undefined
  }

  protected override onLists(): void {
    this.#offerFocus()
    this.#rebuild()
  }

  #offerFocus(): void {
    if (this.focusCubit || !this.core.flags.enableFocus) return
    const info = this.lists?.focusQueryInfo
    if (info) this.focusCubit = new FocusCubit(new FocusRepository(this), this.#read(info), this.storedFocus)
  }

  /** A list without counts is better than none. */
  #read(info: JsonObject): FocusQueryInfo {
    try {
      return this.browser.queryInfo.parse(info)
    } catch (error) {
      reportFailure(error, `reading the focus of ${this.pageName}`)
      return this.browser.queryInfo.parse({})
    }
  }

  // — What is listed —

  #rebuild(): void {
    const start = clock.elapsed()
    const { sort, requireIsFavorite, requireIsDownloaded, requireIsClassical } = this
    const { tagIds } = this.#preferences
    this.#listedBy = { tagIds, requireIsFavorite, requireIsDownloaded, requireIsClassical }
    this.#sorted = sort && this.lists?.sortedBy(sort, this.sortIsAscending)
    const all = this.#withoutThoseThatLeft(this.#sorted?.ids)
    this.#totalCount = all?.length
    this.hasFilterMatches = true
    let ids = all && this.#filtered(all)
    if (ids && this.textFilter) ids = this.#found(ids, this.textFilter)
    if (ids && sort?.isRandom) ids = shuffledBySeed(ids, this.#preferences.randomSortSeed ?? 0)
    this.#isListed = ids !== undefined
    // What makes no sense is not the same as nothing.
    if (sort && this.lists && !ids && !this.isLoading) this.loadFailed = true
    this.ids = ids ?? []
    const { favoriteManager } = this.core
    // Who has none at all isn't kept waiting while all items are asked.
    this.hasFavoriteItems =
      favoriteManager.hasFavorites && this.ids.some(id => favoriteManager.isFavorite(id))
    this.hasDownloadedItems = this.#listsDownloads
    if (all && ids) this.#logRebuild(all.length, Math.round(clock.elapsed() - start))
    this.notifyListeners()
  }

  /** The list may be older than what the user did: without the server, by days. */
  #withoutThoseThatLeft(ids: readonly string[] | undefined): readonly string[] | undefined {
    if (this.kind !== 'album') return ids
    const { libraryManager } = this.core
    return ids?.filter(id => !libraryManager.hasLeftLibrary(id))
  }

  get #listsDownloads(): boolean {
    const { downloadManager } = this.core
    return (
      this.browser.downloadedOnlyField !== undefined &&
      downloadManager.hasDownloads &&
      this.ids.some(id => downloadManager.isDownloaded(id))
    )
  }

  #logRebuild(count: number, milliseconds: number): void {
    const { textFilter } = this
    const steps = [
      `rebuild browser from ${count} items`,
      this.browser.classical && this.requireIsClassical && 'returning classical only',
      this.requireIsFavorite && 'returning favorites only',
      this.requireIsDownloaded && 'returning downloaded items only',
      this.#downloadablesOnly && 'returning downloadable items only',
      textFilter && `filtering by ${textFilter}`,
      textFilter && `got ${this.ids.length} items after filtering`,
      this.sort?.isRandom && `shuffled with seed ${this.#preferences.randomSortSeed ?? 0}`,
      `finished in ${milliseconds}ms`,
    ]
    Logger.named(`${this.pageName}PageState`).fine(steps.filter(Boolean).join('\n    '))
  }

  #filtered(ids: readonly string[]): readonly string[] | undefined {
    const allowed: ((id: string) => boolean)[] = []
    const allow = (ids: { has(id: string): boolean }) => allowed.push(id => ids.has(id))
    const tags = this.tagFilter
    if (tags.length > 0) {
      const data = tags.map(({ items, data }) => ({ items: [...items], expansion: data.expansion }))
      allow(TagFilterExpander.expand(data, this.browser.tagTarget))
    }
    if (this.requireIsClassical && this.browser.classical) {
      const classical = this.lists?.classical(this.browser.classical.ids)
      if (!classical) return undefined
      allow(classical)
    }
    if (this.requireIsFavorite) allowed.push(id => this.core.favoriteManager.isFavorite(id))
    if (this.requireIsDownloaded) allowed.push(id => this.core.downloadManager.isDownloaded(id))
    const { nameable } = this
    if (nameable) {
      // The library isn't empty for that.
      if (ids.length > 0 && !ids.some(id => nameable.has(id))) return undefined
      allow(nameable)
    }
    if (this.#downloadablesOnly) allow(this.lists?.downloadable ?? new Set())
    return allowed.length > 0 ? ids.filter(id => allowed.every(isAllowed => isAllowed(id))) : ids
  }

  #found(ids: readonly string[], text: string): readonly string[] | undefined {
    const found = this.lists?.found(ids, new TextFilter(text))
    this.hasFilterMatches = !found || ids.length === 0 || found.length > 0
    return found
  }
}
