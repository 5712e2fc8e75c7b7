import { defer, from, type Subscription, switchMap } from 'rxjs'
import { clock, type Timer } from '#common/clock.ts'
import { reportFailure } from '#common/failures.ts'
import { type JsonObject, jsonObject } from '#common/json_records.ts'
import { di } from '#common/service_locator.ts'
import { filterTextOf, TextFilter } from '#common/text_filter.ts'
import { bus } from '#src/events/event_bus.ts'
import { TagFilterExpander } from '#src/library/tag_filter_expander.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { FocusFilterValues } from '#src/records/focus/focus_filter_values.ts'
import type { FocusQueryInfo } from '#src/records/focus/focus_query_info.ts'
import { queryCriteria } from '#src/records/focus/query_criteria.ts'
import { isSameFragment, type ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from '#src/server_api/api.ts'
import { FocusCubit } from '#src/ui/focus/focus_cubit.ts'
import { type FocusedBrowser, FocusRepository } from '#src/ui/focus/focus_repository.ts'
import { MultipartLoader } from '#src/ui/pages/multipart_loader.ts'
import { MultipartPageState, type PageCore } from '#src/ui/pages/multipart_page_state.ts'
import { OnFragment, PageFragment } from '#src/ui/pages/page_fragments.ts'
import type { LoadInitiation, PageFragmentReceptionSynopsis } from '#src/ui/pages/page_state.ts'
import { TagFilterListener } from '#src/ui/pages/tag_filter_listener.ts'
import { CommonScrollLabels, type ScrollLabelInfo } from '#src/ui/scaffold/scroll_label.ts'
import { filterTags } from './known_tags.ts'
import {
  type DownloadedOnlyField,
  type LibraryBrowser,
  type LibraryBrowserKind,
  type LibrarySort,
  libraryBrowsers,
  type StoredChoices,
} from './library_browsers.ts'
import { shuffledBySeed } from './shuffled_by_seed.ts'
import { SortedList } from './sorted_list.ts'

/** What these browsers need of the `Core`. */
export interface LibraryBrowserCore extends PageCore {
  readonly connectivity: PageCore['connectivity'] & {
    readonly forcedOffline: boolean
    readonly showsOfflineContent: boolean
  }
  readonly flags: { readonly enableFocus: boolean }
  readonly tagManager: { getTag(tagId: string): Tag }
  readonly favoriteManager: { isFavorite(objectId: string): boolean }
  readonly downloadManager: {
    isDownloaded(itemId: string): boolean
    getRequiredDownloadedAlbumIds(): Promise<string[]>
  }
}

export interface LibraryBrowserOptions {
  /** It opens with all that has this tag, whatever it was filtered by before. */
  initialTagId?: string | undefined
  /** Only albums that the server lets the phone keep; sorted and filtered apart from the others. */
  downloadablesOnly?: boolean | undefined
}

const downloadsChange = 'downloadable.items.change'
/**
 * So long the server may take before the list is shown as the phone has stored it, where that may be of another focus: all
 * else the phone applies itself.
 */
const patience = 300

/**
 * The items of a library browser, as they are sorted and filtered. The server sends the whole list once in every order;
 * only tags, a focus and the wish for classical music have it sent anew.
 */
export class LibraryBrowserPageState
  extends MultipartPageState<LibraryBrowserCore>
  implements FocusedBrowser
{
  readonly kind: LibraryBrowserKind
  readonly #browser: LibraryBrowser
  readonly #preferences: StoredChoices
  /** A focus is shared with what can be downloaded, all other choices aren't. */
  readonly #focusPreferences: StoredChoices
  readonly #downloadablesOnly: boolean
  readonly #filterTags = new TagFilterListener(() => {
    this.onFocusFilterChanged()
    this.#reloadWithCriteria()
  })
  /** The list was asked for with filters that the phone applies itself: when they go, the rest of it is missing. */
  #isNarrowedByServer = false
  /** The stored list is shown, which no focus narrows. */
  #hasWaitedForServer = false
  readonly #answers: Subscription
  declare focusCubit: FocusCubit | undefined
  /** Of what is listed, in its order. */
  ids: readonly string[] = []
  /** What these were taken from. */
  #sorted: SortedList | undefined
  #storedListTimer: Timer | undefined
  /** The stored page, until the server has said whether it still holds. */
  #shownEarly: readonly PageFragment[] | undefined
  /** False when the text filter has left nothing. */
  hasFilterMatches = true
  /** False when the library turned out to have nothing for this browser. */
  isNotEmpty = true
  hasFavoriteItems = false
  hasDownloadedItems = false

  /** It begins to load. */
  constructor(
    core: LibraryBrowserCore,
    kind: LibraryBrowserKind,
    { initialTagId, downloadablesOnly = false }: LibraryBrowserOptions = {},
  ) {
    const browser: LibraryBrowser = libraryBrowsers[kind]
    super(core, browser.name)
    this.kind = kind
    this.#browser = browser
    this.#downloadablesOnly = downloadablesOnly
    const all = di.get(PreferencesManager)
    this.#focusPreferences = browser.preferencesOf(all)
    this.#preferences = downloadablesOnly ? all.downloadableAlbumBrowserPreferences : this.#focusPreferences
    if (initialTagId !== undefined) this.#showAllTagged(initialTagId)

    const parts = [
      ...new Set(browser.sorts.map(({ list }) => `items.sorted.${list}`)),
      'items.filter',
      ...(kind === 'album' ? ['items.is_download_supported'] : []),
      ...(browser.classical ? ['items.is_classical'] : []),
      'focus_query_info',
    ]
    // Each is read only when it is needed: lists of large libraries are long.
    const builders = parts.map(
      part => new OnFragment(`page.${kind}browser.${part}`, fragment => new PageFragment(part, fragment)),
    )
    const loader = new MultipartLoader(builders, this)
    loader.addListener(() => {
      this.fragments = loader.fragments
      if (!loader.isLoading) {
        const early = this.#shownEarly
        this.#shownEarly = undefined
        // What has been read of the stored page needn't be read again.
        if (early && this.ids.length > 0 && isSamePage(early, this.fragments)) this.fragments = early
        else this.#showList()
      } else if (loader.fragments.length === parts.length)
        this.#storedListTimer ??= clock.after(this.storedFocus?.filters.length ? patience : 0, () => {
          if (!this.isLoading || this.#sorted) return
          this.#shownEarly = this.fragments
          this.#showList()
        })
    })
    bus.addEventHandler(downloadsChange, this.#followDownloads)
    this.#answers = core.connectivity.serverAnsweringChanges.subscribe(() => {
      if (this.#hasWaitedForServer && !this.isOffline) this.reload()
    })
    this.load(() => this.#openPage())
    this.#filterTags.follow(this.tagFilter)
  }

  /** A list that couldn't be loaded anew is better than none. */
  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return this.loadFailed && this.#sorted ? 'primarySet' : 'none'
  }

  /** Albums among those listed that the server lets the phone keep. */
  get downloadableIds(): readonly string[] {
    const allowed = this.#downloadable
    return this.ids.filter(id => allowed.has(id))
  }

  // — Sorting —

  get sorts(): readonly LibrarySort[] {
    return this.#browser.sorts
  }

  /** None when a sort is stored that there is no more. */
  get sort(): LibrarySort | undefined {
    const { sort } = this.#preferences
    return this.sorts.find(each => this.identifierOf(each) === sort)
  }

  identifierOf({ name }: LibrarySort): string {
    return `${this.#browser.name}Sort.${name}`
  }

  /** Another one comes in its usual direction. Random is another order each time. */
  sortBy(identifier: string): void {
    const sort = this.sorts.find(each => this.identifierOf(each) === identifier)
    if (!sort) throw new Error(`invalid ${this.#browser.name}Sort: ${identifier}`)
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
    return this.#preferences.textFilter
  }

  set textFilter(typed: string | undefined) {
    const text = filterTextOf(typed)
    if (text === this.textFilter) return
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
    return this.#browser.downloadedOnlyField !== undefined && !this.#downloadablesOnly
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
    return this.#browser.classical && this.#preferences.requireIsClassical
  }

  set requireIsClassical(isRequired: boolean) {
    if (isRequired === this.requireIsClassical) return
    this.#preferences.requireIsClassical = isRequired
    this.onFocusFilterChanged()
    this.#reloadWithCriteria()
  }

  get tagFilter(): readonly Tag[] {
    return filterTags(this.core.tagManager, this.#preferences.tagIds)
  }

  set tagFilter(tags: readonly Tag[]) {
    this.#preferences.tagIds = tags.map(({ objectId }) => objectId)
    this.#filterTags.follow(tags)
    this.onFocusFilterChanged()
    this.#reloadWithCriteria()
    // The phone knows what they leave: nobody has to wait for the server.
    this.#rebuild()
  }

  /** Whether the filters besides the text leave anything. */
  get hasCategoryFilterMatches(): boolean {
    return this.isLoading || this.ids.length > 0 || !(this.#isFiltered || this.requireIsClassical)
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
  }

  // — The focus —

  get isOffline(): boolean {
    return this.core.connectivity.showsOfflineContent
  }

  get storedFocus(): FocusFilterValues | undefined {
    return this.#focusPreferences.focusFilter
  }

  set storedFocus(focus: FocusFilterValues | undefined) {
    this.#focusPreferences.focusFilter = focus
  }

  async criteriaOf(focus: FocusFilterValues | undefined): Promise<object> {
    const { classical } = this.#browser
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

  /** Another focus has been chosen. */
  applyFocus(): void {
    this.#reloadWithCriteria()
  }

  /** The library may have changed. */
  override reload(initiation?: LoadInitiation): void {
    this.#shownEarly = undefined
    super.reload(initiation)
    if (!this.isOffline) this.onFocusFilterChanged()
  }

  override dispose(): void {
    this.#filterTags.dispose()
    bus.removeEventHandler(downloadsChange, this.#followDownloads)
    this.#answers.unsubscribe()
    this.#storedListTimer?.cancel()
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
    return this.#browser.downloadedOnlyField?.(this.core.connectivity.forcedOffline)
  }

  #require(field: 'requireIsFavorite' | DownloadedOnlyField, isRequired: boolean) {
    if (isRequired === this.#preferences[field]) return
    this.#preferences[field] = isRequired
    this.onFocusFilterChanged()
    this.#rebuild()
    if (this.#isNarrowedByServer && !isRequired) this.#reloadWithCriteria()
  }

  #showAllTagged(tagId: string): void {
    this.#preferences.tagIds = [tagId]
    this.storedFocus = undefined
    this.#preferences.textFilter = undefined
    this.#preferences.requireIsFavorite = false
    if (this.#downloadedOnlyField) this.#preferences[this.#downloadedOnlyField] = false
    if (this.#browser.classical) this.#preferences.requireIsClassical = false
  }

  /** Filtering by downloads ends when there are none any more. */
  readonly #followDownloads = (): void => {
    if (this.isDisposed || !this.#browser.downloadedOnlyField) return
    if (this.requireIsDownloaded && !this.hasDownloadedItems) this.requireIsDownloaded = false
    else this.#rebuild()
  }

  // — What the server is asked —

  #reloadWithCriteria(): void {
    this.load(() => this.#openPage())
  }

  #openPage() {
    return defer(() => from(this.#criteria())).pipe(
      switchMap(criteria =>
        di.get(API)[this.#browser.getPage](di.get(PreferencesManager).browseSettings, criteria),
      ),
    )
  }

  /** None while the phone has to do without the server. */
  async #criteria(): Promise<object | undefined> {
    this.#isNarrowedByServer = false
    this.#hasWaitedForServer = this.isOffline
    if (this.isOffline) return undefined
    this.#isNarrowedByServer = this.requireIsFavorite || this.requireIsDownloaded
    return this.criteriaOf(this.focusCubit ? this.focusCubit.focusThatHolds : this.storedFocus)
  }

  // — What it answers —

  #jsonOf(part: string): JsonObject | undefined {
    const fragment = this.fragments.find(({ key }) => key === part)?.payload as ResponseFragment | undefined
    try {
      return jsonObject.safeParse(fragment?.jsonData).data
    } catch (error) {
      // What makes no sense is not the same as nothing.
      this.loadFailed = true
      this.logger.warning(`unreadable ${part}: ${error}`)
      return undefined
    }
  }

  get #downloadable(): ReadonlySet<string> {
    return new Set(idsOf(this.#jsonOf('items.is_download_supported')?.['albumIds']))
  }

  #offerFocus(): void {
    if (this.focusCubit || !this.core.flags.enableFocus) return
    const info = this.#jsonOf('focus_query_info')
    if (info) this.focusCubit = new FocusCubit(new FocusRepository(this), this.#read(info), this.storedFocus)
  }

  /** A list without counts is better than none. */
  #read(info: JsonObject): FocusQueryInfo {
    try {
      return this.#browser.queryInfo.parse(info)
    } catch (error) {
      reportFailure(error, `reading the focus of ${this.pageName}`)
      return this.#browser.queryInfo.parse({})
    }
  }

  #showList(): void {
    this.#offerFocus()
    this.#rebuild()
  }

  #rebuild(): void {
    const start = clock.elapsed()
    const { sort, sortIsAscending } = this
    const json = sort && this.#jsonOf(`items.sorted.${sort.list}`)
    this.#sorted = json && new SortedList(json, { isAscending: sortIsAscending })
    const all = this.#sorted?.ids
    this.isNotEmpty = !(
      all?.length === 0 &&
      !this.isLoading &&
      !this.loadFailed &&
      !this.#isFiltered &&
      !this.requireIsClassical
    )
    this.hasFilterMatches = true
    let ids = all && this.#filtered(all)
    if (ids && this.textFilter) ids = this.#found(ids, this.textFilter)
    if (ids && sort?.isRandom) ids = shuffledBySeed(ids, this.#preferences.randomSortSeed ?? 0)
    this.ids = ids ?? []
    const { favoriteManager, downloadManager } = this.core
    this.hasFavoriteItems = this.ids.some(id => favoriteManager.isFavorite(id))
    this.hasDownloadedItems =
      this.#browser.downloadedOnlyField !== undefined && this.ids.some(id => downloadManager.isDownloaded(id))
    this.logger.fine(
      `rebuild browser from ${all?.length ?? 0} items, ${this.ids.length} left, in ${Math.round(clock.elapsed() - start)}ms`,
    )
    this.notifyListeners()
  }

  #filtered(ids: readonly string[]): readonly string[] | undefined {
    const allowed: ((id: string) => boolean)[] = []
    const allow = (ids: { has(id: string): boolean }) => allowed.push(id => ids.has(id))
    const tags = this.tagFilter
    if (tags.length > 0) {
      const data = tags.map(({ items, data }) => ({ items: [...items], expansion: data.expansion }))
      allow(TagFilterExpander.expand(data, this.#browser.tagTarget))
    }
    if (this.requireIsClassical && this.#browser.classical) {
      const classical = this.#jsonOf('items.is_classical')
      if (!classical) return undefined
      allow(new Set(idsOf(classical[this.#browser.classical.ids])))
    }
    if (this.requireIsFavorite) allowed.push(id => this.core.favoriteManager.isFavorite(id))
    if (this.requireIsDownloaded) allowed.push(id => this.core.downloadManager.isDownloaded(id))
    if (this.#downloadablesOnly) allow(this.#downloadable)
    return allowed.length > 0 ? ids.filter(id => allowed.every(isAllowed => isAllowed(id))) : ids
  }

  /** The server has prepared the texts in which a filter looks. */
  #found(ids: readonly string[], text: string): readonly string[] | undefined {
    const texts = this.#jsonOf('items.filter')
    if (!texts) return undefined
    const filter = new TextFilter(text)
    const found = ids.filter(id => idsOf(texts[id]).some(name => filter.matchesFast(name)))
    this.hasFilterMatches = ids.length === 0 || found.length > 0
    return found
  }
}

const isSamePage = (one: readonly PageFragment[], other: readonly PageFragment[]) =>
  one.length === other.length &&
  one.every(({ payload }, index) =>
    isSameFragment(payload as ResponseFragment, other[index]!.payload as ResponseFragment),
  )

const idsOf = (json: unknown): readonly string[] => (Array.isArray(json) ? json : [])
