import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, withTimeout } from '#common/clock.ts'
import { Logger } from '#src/logging/logger.ts'
import { inheritedKey } from '#toolkit/tree/inherited.tsx'

/** Who has started the load that is under way. */
export type LoadInitiation = 'programmatic' | 'interactive' | 'none'

/** How much of a page has arrived: nothing that counts, what people come for, or all. */
export type PageFragmentReceptionSynopsis = 'none' | 'primarySet' | 'complete'

const longestRefreshMs = 10_000

/** The data of a page, and whether they are being loaded. The page's views follow it. */
export abstract class PageState extends ChangeNotifier {
  isLoading = false
  /** For good: only another load can help. */
  loadFailed = false
  loadInitiation: LoadInitiation = 'none'
  /** The latest refresh. */
  refreshFuture: Promise<unknown> = Promise.resolve()

  abstract get lastLoadInitiationTime(): Date | undefined

  abstract reload(initiation?: LoadInitiation): void

  get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return 'none'
  }

  /** A page that doesn't know better has it once it has loaded. */
  get primaryContentReceived(): boolean {
    return this.receptionSynopsis !== 'none' || !(this.isLoading || this.loadFailed)
  }

  /** Loading has failed for good, and there is nothing that could be shown meanwhile. */
  get hasNothingToShow(): boolean {
    return this.loadFailed && !this.primaryContentReceived
  }

  /** Something beside the page's own content is still to come. */
  get isExternalContentLoading(): boolean {
    return false
  }

  /** Resolves with the latest refresh, after ten seconds at the latest. */
  get refreshFinished(): Promise<void> {
    return withTimeout(this.refreshFuture, longestRefreshMs).then(
      () => {},
      () => {},
    )
  }
}

/** Where the views of a page find its state. */
export const pageStateKey = inheritedKey<PageState | undefined>('page state')

/** A page whose data are made on the phone. */
export abstract class ReloadablePageState extends PageState {
  lastLoadTime = new Date(clock.now())
  isReloadIdle = true

  protected abstract reloadPage(): Promise<unknown>

  override get lastLoadInitiationTime(): Date {
    return this.lastLoadTime
  }

  override reload(initiation: LoadInitiation = 'programmatic'): void {
    this.loadInitiation = initiation
    this.refreshFuture = this.#reload()
  }

  async #reload(): Promise<void> {
    this.lastLoadTime = new Date(clock.now())
    this.isReloadIdle = false
    this.notifyListeners()
    // Views tell of failures by what the page then has.
    await Promise.try(() => this.reloadPage()).catch(() => {})
    this.isReloadIdle = true
    this.loadInitiation = 'none'
    this.notifyListeners()
  }
}

/** Of a page that has all it shows, but whose owner can do something when it is to be loaded anew. */
export class ReloadableNullPageState extends ReloadablePageState {
  readonly #action: (initiation: LoadInitiation) => Promise<unknown>

  constructor(action: (initiation: LoadInitiation) => Promise<unknown>) {
    super()
    this.#action = action
  }

  protected override async reloadPage(): Promise<void> {
    this.isLoading = true
    this.notifyListeners()
    try {
      await this.#action(this.loadInitiation)
    } finally {
      this.isLoading = false
      this.notifyListeners()
    }
  }
}

/** Of a page that has nothing to load. */
export class NullPageState extends PageState {
  readonly #owner: string

  /** The name of the page, for the log. */
  constructor(owner: string) {
    super()
    this.#owner = owner
  }

  override get lastLoadInitiationTime(): Date {
    return new Date(0)
  }

  override reload(): void {
    Logger.named('NullPageState').warning(
      `Page reload invoked for NullPageState associated with ${this.#owner} (Unimplemented)`,
    )
  }
}
