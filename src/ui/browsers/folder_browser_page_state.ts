import type { Subscription } from 'rxjs'
import type { Listenable } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import {
  type FolderItem,
  FolderItemsData,
  type FolderLocation,
  FolderLocationsData,
} from '#src/records/folder_records.ts'
import { API } from '#src/server_api/api.ts'
import { MultipartLoader } from '#src/ui/page_states/multipart_loader.ts'
import { MultipartPageState, type PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { OnFragment, PageFragment } from '#src/ui/page_states/page_fragments.ts'
import type { LoadInitiation, PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'

const freshFor = 60_000

/** The storage locations that the server watches, and the folders in them that the user likes. */
export class FolderBrowserPageState extends MultipartPageState<PageCore & Listenable> {
  favorites: readonly FolderItem[] = []
  locations: readonly FolderLocation[] = []
  /** There is no field for one. */
  textFilter: string | undefined
  /** A load has come to a good end. */
  hasLoaded = false
  readonly #answers: Subscription
  #lastRequestTime: number | undefined
  /** A synchronisation has caused this load, so it must not cause another one. */
  #isBySync = false
  #refresh: PromiseWithResolvers<unknown> | undefined

  /** It begins to load. */
  constructor(core: PageCore & Listenable) {
    super(core, 'FolderBrowser')
    const builders = [
      new OnFragment(
        'page.folderbrowser.favorites',
        ({ jsonData }) => new PageFragment('favorites', FolderItemsData.parse(jsonData).folders),
        // What is stored of the page may have to do without them.
        { acceptsCached: false, holdsLaterSections: false },
      ),
      new OnFragment(
        'page.folderbrowser.root_folders',
        ({ jsonData }) => new PageFragment('locations', FolderLocationsData.parse(jsonData).folders),
      ),
    ]
    const loader = new MultipartLoader(builders, this)
    loader.addListener(() => {
      this.fragments = loader.fragments
      if (!loader.isLoading) this.#finishLoad()
    })
    this.load(() => {
      this.#lastRequestTime = clock.now()
      return di.get(API).getFolderBrowserPage(di.get(PreferencesManager).browseSettings)
    })
    this.#answers = core.connectivity.serverAnsweringChanges.subscribe(answering => {
      const isEmpty = this.favorites.length === 0 && this.locations.length === 0
      if (answering === 'well' && isEmpty) this.reload()
    })
    core.addListener(this.#followCore)
  }

  /** This page decides for itself when the library is synchronised. */
  override get pageLoadSyncBehavior() {
    return 'noSync' as const
  }

  /** Stored locations that couldn't be loaded anew are better than none. */
  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return this.loadFailed && this.locations.length > 0 ? 'primarySet' : 'none'
  }

  /** It has turned out that there is nothing. */
  get isEmpty(): boolean {
    return this.hasLoaded && this.favorites.length === 0 && this.locations.length === 0
  }

  /** Not when what is shown is fresh, unless somebody pulls. */
  override reload(initiation: LoadInitiation = 'programmatic'): void {
    if (initiation !== 'interactive' && !this.#isReloadDue) return
    if (initiation === 'interactive') {
      this.#finishRefresh(undefined)
      this.#refresh = Promise.withResolvers()
      this.refreshFuture = this.#refresh.promise
    }
    super.reload(initiation)
  }

  protected override onBackendOffline(): void {
    this.#lastRequestTime = undefined
    super.onBackendOffline()
  }

  override dispose(): void {
    this.#finishRefresh(undefined)
    this.core.removeListener(this.#followCore)
    this.#answers.unsubscribe()
    super.dispose()
  }

  get #isReloadDue(): boolean {
    const isFresh = this.#lastRequestTime !== undefined && clock.now() - this.#lastRequestTime <= freshFor
    return !isFresh || this.loadFailed
  }

  #finishLoad(): void {
    const partsOf = <T>(key: string) =>
      this.fragments.filter(fragment => fragment.key === key).flatMap(({ payload }) => payload as T[])
    this.favorites = partsOf('favorites')
    this.locations = partsOf('locations')
    if (!this.loadFailed) this.hasLoaded = true
    const isBySync = this.#isBySync
    this.#isBySync = false
    if (this.#refresh) this.#finishRefresh(this.core.sync({ cause: 'pull' }))
    else if (!isBySync) this.core.sync({ cause: 'pageLoad' }).catch(() => {})
    this.notifyListeners()
  }

  /** Once `last` has come to its end, however that is. */
  #finishRefresh(last: Promise<unknown> | undefined): void {
    this.#refresh?.resolve(last?.catch(() => {}))
    this.#refresh = undefined
  }

  readonly #followCore = (): void => {
    // One that is under way goes on: each notification would begin it anew.
    if (this.isLoading || !this.#isReloadDue) return
    this.#isBySync = true
    this.reload()
  }
}
