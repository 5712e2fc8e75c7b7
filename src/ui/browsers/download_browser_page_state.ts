/*
 * Keeps the list of downloaded albums and playlists for a page and rebuilds it as choices, the
 * cache, the queue, favourites or tags change. These triggers end in `rebuild`, which lets one
 * asynchronous loop run at a time: read the downloads if they are marked as stale, sort them,
 * narrow them by type or take the queue instead, then filter by tags, favourites and text. Choices
 * live in the stored preferences, except for an entered sort, which stays in memory. New lists are
 * put in place at the end of a pass, so a failed one leaves the old lists standing.
 */
import type { Observable, Subscription } from 'rxjs'
import type { Listenable, ValueListenable } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { filterTextOf, TextFilter } from '#common/text_filter.ts'
import type { DownloadQueueItems } from '#src/downloads/download_flow_state.ts'
import type { DownloadedItem } from '#src/downloads/download_queries.ts'
import type { DownloadableCacheEntry } from '#src/downloads/status/download_data_cache.ts'
import { bus } from '#src/events/event_bus.ts'
import { DownloadableFormatInfo } from '#src/library/downloadable_format_info.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { filterTags } from '#src/library/tags/filter_tags.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import { TagFilterExpander } from '#src/library/tags/tag_filter_expander.ts'
import { Logger } from '#src/logging/logger.ts'
import type { DownloadBrowserTypeFilter } from '#src/preferences/browser_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import { PageState } from '#src/ui/page_states/page_state.ts'
import { TagFilterListener } from '#src/ui/page_states/tag_filter_listener.ts'

export type DownloadBrowserItem = Album | Playlist

/** What this browser needs of the `Core`. */
export interface DownloadBrowserCore {
  readonly tagManager: { findTag(tagId: string): Tag | undefined }
  readonly favoriteManager: { isFavorite(objectId: string): boolean; readonly changes: Observable<void> }
  readonly playlistManager: { getPlaylist(playlistId: string): Playlist | undefined }
  readonly objects: {
    readObject(
      type: 'album',
      albumId: string,
      options: { fetchOnDemand: boolean },
    ): Album | Promise<Album | undefined>
  }
  readonly downloadManager: {
    readonly downloadDataCache: Listenable & {
      readonly hasMissingItems: boolean
      getKeyCachedData(objectId: string): DownloadableCacheEntry | undefined
      ensureItemsCached(items: readonly DownloadBrowserItem[]): Promise<void>
      refreshInProgressItems(): Promise<void>
    }
    readonly downloadQueueNotifier: ValueListenable<DownloadQueueItems>
    browseDownloads(): Promise<readonly DownloadedItem[]>
    failedDownloads(): Promise<readonly DownloadedItem[]>
  }
}

/** Another sort than the stored one, for as long as the page lasts. */
export interface EnteredSort {
  readonly sort: string
  readonly isAscending: boolean
}

const logger = Logger.named('DownloadBrowserPagestate')

const downloadsChange = 'downloadable.items.change'
const smartDownloadsChange = 'SmartDownloadsAnalyticsEventName.smartDownloadsEnabledPreferenceChanged'

/**
 * `conversionInProgress` is in this list and in `converting`, so it passes the manual filter,
 * while the other conversion states don't.
 */
const running: readonly DownloadStatus[] = ['inProgress', 'conversionInProgress']
const converting: readonly DownloadStatus[] = [
  'waitingToConvert',
  'conversionEnqueued',
  'conversionPaused',
  'conversionInProgress',
]
/** They come first, however the list is sorted. */
const active: readonly DownloadStatus[] = ['pending', 'enqueued', 'conversionEnqueued', ...running]

const taggedAsObjects: readonly string[] = ['album', 'artist', 'track', 'composition']

/**
 * Every field is optional, so an item without a cache entry can be compared as `{}`.
 */
type Values = {
  readonly [Key in 'downloadedDate' | 'downloadedSize' | 'formatInfo']?:
    | DownloadableCacheEntry[Key]
    | undefined
}
type Compare = (a: Values, b: Values) => number

/**
 * With one value missing the result is 1 or -1: a missing `a` against a present `b` gives 1 - 0 =
 * 1, which puts `a` later. Two missing values give 0 and keep their order. The caller's direction
 * is applied to this result too.
 */
const compared = <T>(a: T | undefined, b: T | undefined, compare: (a: T, b: T) => number) =>
  a === undefined || b === undefined ? Number(a === undefined) - Number(b === undefined) : compare(a, b)

/** What has no such value comes last, or first when the order descends. */
const comparisons: Readonly<Record<string, Compare>> = {
  dateDownloaded: (a, b) => compared(a.downloadedDate, b.downloadedDate, (a, b) => a.getTime() - b.getTime()),
  fileSize: (a, b) => compared(a.downloadedSize, b.downloadedSize, (a, b) => a - b),
  downloadFormat: (a, b) =>
    compared(a.formatInfo, b.formatInfo, (a, b) => formatOf(a).compareTo(formatOf(b))),
}

/**
 * `isMixed` is split off because the constructor takes it as an argument of its own.
 */
const formatOf = ({ isMixed, ...info }: NonNullable<Values['formatInfo']>) =>
  new DownloadableFormatInfo(info, isMixed)

/** The albums and playlists on the phone, and those on their way. */
export class DownloadBrowserPageState extends PageState {
  readonly core: DownloadBrowserCore
  readonly #preferences = di.get(PreferencesManager).downloadBrowserPreferences
  readonly #filterTags = new TagFilterListener(() => this.rebuild())
  readonly #favorites: Subscription
  #all: readonly DownloadBrowserItem[] = []
  /** All there are. */
  downloads: readonly DownloadBrowserItem[] = []
  /** What the page shows. */
  filteredDownloads: readonly DownloadBrowserItem[] = []
  /** False when the text filter has left nothing. */
  hasFilterMatches = true
  /** False when there are downloads of the chosen type, but none that is a favourite or has the tags that are asked for. */
  hasCategoryFilterMatches = true
  /** Of what is listed. */
  #listedType: DownloadBrowserTypeFilter | undefined
  /**
   * Overrides the stored sort and direction while it is set, and is never written to the
   * preferences.
   */
  #enteredSort: EnteredSort | undefined
  /**
   * Starts as true, so the first pass reads the downloads. Later passes reuse `#all` until
   * something sets this again.
   */
  #needsManagerReload = true
  /**
   * One flag is enough for many requests, since a single further pass takes in all that has
   * changed until then.
   */
  #isRebuildAsked = false

  constructor(core: DownloadBrowserCore, initialSort?: string) {
    // The arrow functions declared further down, such as `#followCache`, are fields and are set as
    // soon as `super()` returns, so they can be registered below.
    super()
    this.core = core
    // A sort given by the opener starts descending and leaves the stored one alone.
    if (initialSort !== undefined) this.#enteredSort = { sort: initialSort, isAscending: false }
    const { downloadDataCache, downloadQueueNotifier } = core.downloadManager
    downloadDataCache.addListener(this.#followCache)
    downloadQueueNotifier.addListener(this.#followQueue)
    // `loadDownloads` is an arrow field, so it keeps its `this`, and `dispose` can remove the very
    // same function.
    for (const name of [downloadsChange, smartDownloadsChange]) bus.addEventHandler(name, this.loadDownloads)
    this.#filterTags.follow(this.tagFilter)
    this.#favorites = core.favoriteManager.changes.subscribe(() => this.rebuild())
    this.rebuild()
  }

  override get lastLoadInitiationTime(): Date {
    return new Date(0)
  }

  /** The phone knows by itself what is on it. */
  override reload(): void {}

  // — What is chosen —

  get downloadsFilter(): DownloadBrowserTypeFilter {
    return this.#preferences.downloadBrowserFilter
  }

  set downloadsFilter(filter: DownloadBrowserTypeFilter) {
    if (filter === this.downloadsFilter) return
    this.#preferences.downloadBrowserFilter = filter
    this.rebuild()
  }

  get enteredSort(): EnteredSort | undefined {
    return this.#enteredSort
  }

  set enteredSort(sort: EnteredSort | undefined) {
    this.#enteredSort = sort
    this.rebuild()
  }

  get sort(): string {
    return this.#enteredSort?.sort ?? this.#preferences.sort
  }

  set sort(sort: string) {
    // Has to be noted before the entered sort is dropped, because it decides below whether
    // choosing the stored sort changes anything.
    const wasEntered = this.#enteredSort !== undefined
    this.#enteredSort = undefined
    if (sort !== this.#preferences.sort) {
      this.#preferences.sort = sort
      // A newly stored sort gets its own starting direction: ascending for the date, descending
      // for any other.
      this.#preferences.sortIsAscending = sort === 'dateDownloaded'
    } else if (!wasEntered) return
    this.rebuild()
  }

  get sortIsAscending(): boolean {
    return this.#enteredSort?.isAscending ?? this.#preferences.sortIsAscending
  }

  set sortIsAscending(isAscending: boolean) {
    if (isAscending === this.sortIsAscending) return
    // While a sort is entered, its direction changes with it and the stored direction stays
    // untouched. The object is replaced because its fields are read-only.
    if (this.#enteredSort) this.#enteredSort = { ...this.#enteredSort, isAscending }
    else this.#preferences.sortIsAscending = isAscending
    this.rebuild()
  }

  get requireIsFavorite(): boolean {
    return this.#preferences.requireIsFavorite
  }

  set requireIsFavorite(isRequired: boolean) {
    if (isRequired === this.requireIsFavorite) return
    this.#preferences.requireIsFavorite = isRequired
    this.rebuild()
  }

  get textFilter(): string | undefined {
    return this.#preferences.textFilter
  }

  set textFilter(typed: string | undefined) {
    // Compared in the form in which it is stored, so typing that comes down to the same filter
    // text causes no rebuild.
    const text = filterTextOf(typed)
    if (text === this.textFilter) return
    this.#preferences.textFilter = text
    this.rebuild()
  }

  get tagFilter(): readonly Tag[] {
    return filterTags(this.core.tagManager, this.#preferences.tagIds)
  }

  set tagFilter(tags: readonly Tag[]) {
    this.#preferences.tagIds = tags.map(({ objectId }) => objectId)
    // The listener has to move to the new tags, or later changes would be followed for the old
    // selection.
    this.#filterTags.follow(tags)
    this.rebuild()
  }

  /** Asks for no favourites and tags any more. */
  clearCategoryFilters(): void {
    // Written straight to the preferences, as the `tagFilter` setter on the next line rebuilds for
    // both.
    this.#preferences.requireIsFavorite = false
    this.tagFilter = []
  }

  // — The lists —

  /** There is nothing of the chosen type, also while that is looked up once more. */
  get isEmpty(): boolean {
    // While a newly chosen type is being looked up, `#listedType` still holds the former one, or
    // undefined at first, so the page isn't called empty too early. A repeated lookup of the same
    // type leaves the answer as it was.
    return this.#listedType === this.downloadsFilter && this.filteredDownloads.length === 0
  }

  /** What is on the phone has changed. */
  readonly loadDownloads = (): void => {
    this.#needsManagerReload = true
    this.rebuild()
  }

  /** Soon; one after the other, and once for all that is asked for meanwhile. */
  rebuild(): void {
    // Set before the check below, so a running loop finds the request and makes another pass
    // instead of a second loop starting.
    this.#isRebuildAsked = true
    if (this.isLoading || this.isDisposed) return
    this.isLoading = true
    unawaited(this.#rebuild(), 'the list of downloads')
  }

  override dispose(): void {
    this.#filterTags.dispose()
    this.#favorites.unsubscribe()
    for (const name of [downloadsChange, smartDownloadsChange])
      bus.removeEventHandler(name, this.loadDownloads)
    const { downloadDataCache, downloadQueueNotifier } = this.core.downloadManager
    downloadQueueNotifier.removeListener(this.#followQueue)
    downloadDataCache.removeListener(this.#followCache)
    super.dispose()
  }

  async #rebuild(): Promise<void> {
    this.notifyListeners()
    while (this.#isRebuildAsked && !this.isDisposed) {
      // Cleared before the work begins. A request that arrives during one of the awaits below sets
      // it again and so isn't lost.
      this.#isRebuildAsked = false
      try {
        if (this.#needsManagerReload) await this.#readDownloads()
        // Needed for the queue as well: it is here that the cache is filled for the entries that
        // `#queued` and `#ofType` look up.
        const downloads = await this.#sorted()
        const ofType =
          this.downloadsFilter === 'queuedDownloads' ? await this.#queued() : this.#ofType(downloads)
        // No await lies between here and the next assignment, so both lists change together for
        // anyone who reads them.
        this.filteredDownloads = this.#filtered(ofType)
        this.downloads = downloads
      } catch (error) {
        // What was there stays.
        logger.warning('rebuilding the list failed', error)
      }
    }
    // From the last check of the loop to `isLoading = false` nothing is awaited. A request
    // therefore can't fall into a gap where it is turned away with no pass left to serve it.
    this.#listedType = this.downloadsFilter
    this.isLoading = false
    this.notifyListeners()
  }

  async #readDownloads(): Promise<void> {
    // Cleared before the read, not after it: a change reported while the read is under way marks
    // the list as stale again, and the next pass reads once more.
    this.#needsManagerReload = false
    const { downloadManager } = this.core
    try {
      this.#all = await this.#objectsOf(await downloadManager.browseDownloads())
      await downloadManager.downloadDataCache.refreshInProgressItems()
    } catch (error) {
      // The next rebuild tries the read again. Nothing repeats it by itself, since the loop goes
      // on only when another request has come in.
      this.#needsManagerReload = true
      throw error
    }
  }

  /** Those that can be read. */
  async #objectsOf(items: readonly DownloadedItem[]): Promise<DownloadBrowserItem[]> {
    const { playlistManager, objects } = this.core
    const read = await Promise.all(
      items.map(({ objectType, objectId }) =>
        objectType === 'playlist'
          ? playlistManager.getPlaylist(objectId)
          : objects.readObject('album', objectId, { fetchOnDemand: true }),
      ),
    )
    return read.filter(item => item !== undefined)
  }

  async #sorted(): Promise<DownloadBrowserItem[]> {
    const { downloadDataCache } = this.core.downloadManager
    await downloadDataCache.ensureItemsCached(this.#all)
    // The sort and its direction are read after the await, so a choice made meanwhile already
    // counts. A sort without a comparison falls back to the date.
    const compare = comparisons[this.sort] ?? comparisons['dateDownloaded']!
    const direction = this.sortIsAscending ? 1 : -1
    return this.#all
      .map(item => {
        // Status and values are looked up once per item before sorting, not in each comparison.
        // `map` also makes a new array, so `#all` keeps its order.
        const entry = downloadDataCache.getKeyCachedData(item.objectId)
        const status = entry?.downloadStatus
        return { item, values: entry ?? {}, isActive: status !== undefined && active.includes(status) }
      })
      .sort((a, b) => Number(b.isActive) - Number(a.isActive) || direction * compare(a.values, b.values))
      .map(({ item }) => item)
  }

  #ofType(downloads: readonly DownloadBrowserItem[]): readonly DownloadBrowserItem[] {
    const { downloadsFilter: filter } = this
    return downloads.filter(({ objectId }) => {
      const entry = this.core.downloadManager.downloadDataCache.getKeyCachedData(objectId)
      const status = entry?.downloadStatus
      // An item without a known status is left out of every type.
      if (status === undefined) return false
      const kind = entry?.requestContextType ?? 'manual'
      const isSeen = status === 'completed' || running.includes(status)
      if (filter === 'manualDownloads') return isSeen && kind === 'manual'
      // Reached for all downloads and for smart ones. Those that are pending, enqueued or failed
      // pass none of the filters here; `waitingToConvert` passes for all, but not for manual.
      return (isSeen || converting.includes(status)) && (filter === 'allDownloads' || kind === 'smart')
    })
  }

  /** What the user waits for, in the order in which it comes; what has failed stands before what hasn't begun. */
  async #queued(): Promise<DownloadBrowserItem[]> {
    const { downloadManager } = this.core
    const { downloadDataCache, downloadQueueNotifier } = downloadManager
    const { currentItemId, queuedItemIds } = downloadQueueNotifier.value
    // Queue ids that aren't among the items read so far are skipped below, because `?? []` adds
    // nothing to the flattened list.
    const byId = new Map(this.#all.map(item => [item.objectId, item]))
    const queued = [...(currentItemId === undefined ? [] : [currentItemId]), ...queuedItemIds]
      .flatMap(id => byId.get(id) ?? [])
      .filter(
        ({ objectId, downloadStatus }) =>
          downloadDataCache.getKeyCachedData(objectId)?.requestContextType !== 'smart' &&
          downloadStatus !== 'completed',
      )
    // Keeps a failed download that is queued again from appearing twice.
    const listed = new Set(queued.map(({ objectId }) => objectId))
    const failed = await this.#objectsOf(await downloadManager.failedDownloads())
    // The failed ones go in at the first item that isn't in progress: for `b` in progress, then
    // `e` and `a`, that is index 1. An empty queue gives -1, which is raised to 0, so the failed
    // ones stand alone.
    const waiting = queued.findIndex(({ downloadStatus }) => downloadStatus !== 'inProgress')
    return queued.toSpliced(
      Math.max(0, waiting),
      0,
      ...failed.filter(({ objectId }) => !listed.has(objectId)),
    )
  }

  #filtered(items: readonly DownloadBrowserItem[]): readonly DownloadBrowserItem[] {
    const start = clock.elapsed()
    const { requireIsFavorite, tagFilter, textFilter } = this
    const tagged = tagFilter.length > 0 ? idsTagged(tagFilter) : undefined
    const left = items.filter(
      ({ objectId }) =>
        (!tagged || tagged.has(objectId)) &&
        (!requireIsFavorite || this.core.favoriteManager.isFavorite(objectId)),
    )
    // Stays true when there was nothing to filter. From five items, two favourites and no text
    // match, this flag is true and `hasFilterMatches` is false, so the page can tell which filter
    // emptied the list.
    this.hasCategoryFilterMatches = items.length === 0 || left.length > 0
    const filter = new TextFilter(textFilter ?? '')
    // One matching key is enough. An item without any keys is left out, even when no text is set.
    const found = left.filter(item => item.downloadableFilterKeys.some(key => filter.matches(key)))
    this.hasFilterMatches = left.length === 0 || found.length > 0
    const steps = [
      `filter download browser from ${items.length} items ==========`,
      requireIsFavorite && 'returning favorites only',
      textFilter && `filtering by ${textFilter}`,
      textFilter && `got ${found.length} items after filtering`,
      `finished in ${Math.round(clock.elapsed() - start)}ms ==============`,
    ]
    logger.fine(steps.filter(Boolean).join('\n    '))
    return found
  }

  readonly #followCache = (): void => {
    // Missing items call for a new read; otherwise the known ones are just sorted and filtered
    // again with the changed entries.
    if (this.core.downloadManager.downloadDataCache.hasMissingItems) this.#needsManagerReload = true
    this.rebuild()
  }

  readonly #followQueue = (): void => {
    const { currentItemId, queuedItemIds } = this.core.downloadManager.downloadQueueNotifier.value
    const known = new Set(this.#all.map(({ objectId }) => objectId))
    const isNew = (id: string | undefined) => id !== undefined && !known.has(id)
    // An id that isn't in `#all` means a download was added since the last read. Mere movement in
    // the queue matters only while the queue is what's listed.
    if ([currentItemId, ...queuedItemIds].some(isNew)) this.loadDownloads()
    else if (this.downloadsFilter === 'queuedDownloads') this.rebuild()
  }
}

/** Albums by what the tags cover, and playlists if they have a tag themselves. */
function idsTagged(tags: readonly Tag[]): ReadonlySet<string> {
  const data = tags.map(({ items, data }) => ({ items: [...items], expansion: data.expansion }))
  // Items of other types, such as playlists, aren't left to the expansion but match by their own
  // id; being in one of the tags is enough.
  const others = tags.flatMap(({ items }) =>
    items.filter(({ objectType }) => !taggedAsObjects.includes(objectType)).map(({ objectId }) => objectId),
  )
  return TagFilterExpander.expandMany(data).union(new Set(others))
}
