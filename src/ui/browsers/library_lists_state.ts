import { defer, type Subscription } from 'rxjs'
import { isEqual } from '#common/equality.ts'
import { di } from '#common/service_locator.ts'
import { Debouncing } from '#common/throttling.ts'
import type { Store } from '#platform/object_store/store.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { FocusFilterValues } from '#src/records/focus/focus_filter_values.ts'
import { queryCriteria } from '#src/records/focus/query_criteria.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from '#src/server_api/api.ts'
import { MultipartPageState, type PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { type LibraryBrowser, type LibraryBrowserKind, libraryBrowsers } from './library_browsers.ts'
import { LibraryLists } from './library_lists.ts'

/** What loading the lists of a browser needs of the `Core`. */
export interface LibraryListsCore extends PageCore {
  readonly connectivity: PageCore['connectivity'] & { readonly showsOfflineContent: boolean }
  readonly store: Store
  readonly objects: { describedIds(): ReadonlySet<string> }
}

/**
 * Has the lists of a library browser. The server sends the whole library once in every order; only a focus has it sent anew,
 * all else the phone does itself. Lists are loaded whenever those that are there answer another focus than the wanted one.
 */
export abstract class LibraryListsState<Core extends LibraryListsCore> extends MultipartPageState<Core> {
  readonly kind: LibraryBrowserKind
  protected readonly browser: LibraryBrowser
  protected lists: LibraryLists | undefined
  /** What the phone can name, where the lists were taken without the server: all else would be rows without a name. */
  protected nameable: ReadonlySet<string> | undefined
  /** What the server, or the phone's store, has sent since it was last asked. */
  #arriving = new Map<string, ResponseFragment>()
  #arrivingFor: FocusFilterValues | undefined
  readonly #answers: Subscription
  /** The list comes first, and nobody types sooner. */
  readonly #searchPreparation = new Debouncing({ duration: 300 })

  constructor(core: Core, kind: LibraryBrowserKind) {
    const browser = libraryBrowsers[kind]
    super(core, browser.name)
    this.kind = kind
    this.browser = browser
    this.#answers = core.connectivity.serverAnsweringChanges.subscribe(() => {
      if (this.#needsOtherLists) this.reload()
    })
  }

  /** By which the server is to narrow the lists. */
  protected abstract get wantedFocus(): FocusFilterValues | undefined

  /** There are other lists now, or none any more. */
  protected abstract onLists(): void

  get isOffline(): boolean {
    return this.core.connectivity.showsOfflineContent
  }

  /** Another focus may have been chosen. */
  applyFocus(): void {
    if (this.#needsOtherLists) this.loadLists()
  }

  override dispose(): void {
    this.#answers.unsubscribe()
    this.#searchPreparation.cancel()
    super.dispose()
  }

  protected loadLists(): void {
    this.load(() =>
      defer(() => {
        this.#arriving = new Map()
        this.#arrivingFor = this.isOffline ? undefined : this.wantedFocus
        const criteria = this.#arrivingFor && queryCriteria(this.kind, this.#arrivingFor)
        return di.get(API)[this.browser.getPage](di.get(PreferencesManager).browseSettings, criteria)
      }),
    )
  }

  /** Stored lists are shown as soon as all are there, until the server has said whether they still hold. */
  protected override onFragment(fragment: ResponseFragment): void {
    const prefix = `page.${this.kind}browser.`
    if (!fragment.type?.startsWith(prefix)) return
    const part = fragment.type.slice(prefix.length)
    // Without content it takes nothing back.
    if (!fragment.isEmpty || !this.#arriving.has(part)) this.#arriving.set(part, fragment)
    if (!this.#isAnswered && partsOf(this.browser).every(part => this.#arriving.has(part))) this.#takeLists()
  }

  protected override onFinishedLoading(): void {
    super.onFinishedLoading()
    this.#takeLists()
    this.applyFocus()
  }

  /** Lists that answer another focus than the one above them are worse than none. */
  protected override onBackendOffline(): void {
    super.onBackendOffline()
    if (!this.loadFailed || this.#isAnswered) return
    this.lists = undefined
    this.onLists()
  }

  get #isAnswered(): boolean {
    return this.lists !== undefined && this.#isWanted(this.lists)
  }

  get #needsOtherLists(): boolean {
    if (this.isLoading) return !this.#isWanted({ focus: this.#arrivingFor })
    return !this.#isAnswered || (this.nameable !== undefined && !this.isOffline)
  }

  /** Without the server, the whole library has to do for any focus. */
  #isWanted({ focus }: Pick<LibraryLists, 'focus'>): boolean {
    return isEqual(focus, this.wantedFocus) || (focus === undefined && this.isOffline)
  }

  #takeLists(): void {
    this.lists = new LibraryLists(this.#arriving, { focus: this.#arrivingFor, known: this.lists })
    this.nameable = this.isOffline ? (this.nameable ?? this.core.objects.describedIds()) : undefined
    this.onLists()
    this.#searchPreparation.debounce(() => this.lists?.prepareSearch(this.core.store))
  }
}

/** Of the server's page. */
const partsOf = ({ name, sorts, classical }: LibraryBrowser): string[] => [
  ...sorts.map(({ list }) => `items.sorted.${list}`),
  'items.filter',
  ...(name === 'AlbumBrowser' ? ['items.is_download_supported'] : []),
  ...(classical ? ['items.is_classical'] : []),
  'focus_query_info',
]
