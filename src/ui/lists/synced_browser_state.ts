import type { Listenable } from '#common/change_notifier.ts'
import { filterTextOf } from '#common/text_filter.ts'
import type { SyncCause } from '#src/core/sync/sync_cause.ts'
import { ReloadablePageState } from '#src/ui/page_states/page_state.ts'

/** What these browsers need of the `Core`. */
export interface SyncedBrowserCore extends Listenable {
  readonly isSyncInProgress: boolean
  sync(options: { cause: SyncCause }): Promise<unknown>
}

/** How a browser was last sorted and searched. */
export interface SyncedBrowserSettings {
  textFilter: string | undefined
  sort: string
  sortIsAscending: boolean
}

export interface SyncedBrowserSort<Ordering> {
  readonly ordering: Ordering
  /** Its usual direction. */
  readonly isAscending: boolean
  readonly title: 'name' | 'trackCount' | 'length' | 'dateModified' | 'dateCreated'
}

/** The sorts by the names under which they are stored. The first also stands for unknown ones. */
export type SyncedBrowserSorts<Ordering> = Readonly<Record<string, SyncedBrowserSort<Ordering>>>

/** A list of what the phone has of the library. To load it again means to have the library synchronised. */
export abstract class SyncedBrowserState<
  Core extends SyncedBrowserCore,
  Ordering extends string,
> extends ReloadablePageState {
  readonly core: Core
  readonly sorts: SyncedBrowserSorts<Ordering>
  protected readonly settings: SyncedBrowserSettings
  /** The page above may be searched for something else. */
  #textFilter: string | undefined

  constructor(core: Core, settings: SyncedBrowserSettings, sorts: SyncedBrowserSorts<Ordering>) {
    super()
    this.core = core
    this.settings = settings
    this.#textFilter = settings.textFilter
    this.sorts = sorts
    core.addListener(this.#followCore)
  }

  /** Lists everything anew. */
  abstract rebuild(): void

  /** After something has changed by itself. */
  protected onNews(): void {
    this.rebuild()
  }

  /** Whether the page says that it loads while the library is synchronised. */
  protected abstract readonly showsSyncs: boolean

  get sort(): string {
    return this.settings.sort
  }

  /** It comes in its usual direction, also when it was chosen before. */
  set sort(sort: string) {
    this.settings.sort = sort
    this.settings.sortIsAscending = this.sorts[sort]?.isAscending ?? true
    this.rebuild()
  }

  get sortIsAscending(): boolean {
    return this.settings.sortIsAscending
  }

  set sortIsAscending(isAscending: boolean) {
    this.settings.sortIsAscending = isAscending
    this.rebuild()
  }

  get textFilter(): string | undefined {
    return this.#textFilter
  }

  set textFilter(typed: string | undefined) {
    const text = filterTextOf(typed)
    if (text === this.textFilter) return
    this.#textFilter = text
    this.settings.textFilter = text
    this.rebuild()
  }

  protected get ordering(): Ordering {
    return (this.sorts[this.sort] ?? Object.values(this.sorts)[0]!).ordering
  }

  protected override async reloadPage(): Promise<void> {
    const isInteractive = this.loadInitiation === 'interactive'
    const refresh = () => {
      if (this.isDisposed) return
      if (isInteractive) this.rebuild()
      else this.onNews()
    }
    refresh()
    await this.core.sync({ cause: isInteractive ? 'pull' : 'pageLoad' })
    refresh()
  }

  override dispose(): void {
    this.core.removeListener(this.#followCore)
    super.dispose()
  }

  readonly #followCore = (): void => {
    const { isSyncInProgress } = this.core
    const isLoading = isSyncInProgress && this.showsSyncs
    const hasChanged = isLoading !== this.isLoading
    this.isLoading = isLoading
    if (!isSyncInProgress) this.onNews()
    if (hasChanged) this.notifyListeners()
  }
}
