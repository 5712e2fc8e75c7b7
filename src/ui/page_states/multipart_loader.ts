import { ChangeNotifier } from '#common/change_notifier.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import type { MultipartPageState, PageCore } from './multipart_page_state.ts'
import type { PageFragment, PageFragmentBuilder } from './page_fragments.ts'

/** A list of sections, in the order of their builders, that grows while the parts of the page come. */
export class MultipartLoader<Facts = unknown> extends ChangeNotifier {
  readonly #pageState: MultipartPageState<PageCore, never>
  readonly #builders: readonly PageFragmentBuilder<Facts>[]
  readonly #received = new Map<string, ResponseFragment>()
  readonly #followPage = () => this.#takeLoading()
  #fragments: readonly PageFragment<Facts>[]
  #isLoading = true
  /**
   * So many of the builders keep nothing waiting: all, once the page has loaded; after a load that failed, those up to
   * the last section that it has brought, which is shown then.
   */
  #notAwaited = 0

  constructor(
    builders: readonly PageFragmentBuilder<Facts>[],
    pageState: MultipartPageState<PageCore, never>,
  ) {
    super()
    this.#builders = builders
    this.#pageState = pageState
    this.#fragments = this.#listFragments()
    pageState.registerLoader(this)
    pageState.addListener(this.#followPage)
  }

  get fragments(): readonly PageFragment<Facts>[] {
    return this.#fragments
  }

  get isLoading(): boolean {
    return this.#isLoading
  }

  onFragment(fragment: ResponseFragment): void {
    if (fragment.type === undefined) return
    this.#received.set(fragment.type, fragment)
    const news = this.#builders.filter(builder => builder.onFragments(this.#received))
    if (news.length === 0) return
    this.#fragments = this.#listFragments()
    this.notifyListeners()
  }

  override dispose(): void {
    this.#pageState.unregisterLoader(this)
    this.#pageState.removeListener(this.#followPage)
    super.dispose()
  }

  #listFragments(): PageFragment<Facts>[] {
    const fragments: PageFragment<Facts>[] = []
    for (const [index, builder] of this.#builders.entries()) {
      if (builder.hasReceived) fragments.push(...builder.getFragments())
      else if (builder.holdsLaterSections && index >= this.#notAwaited) break
    }
    return fragments
  }

  #takeLoading(): void {
    const { isLoading, loadFailed, lastLoadInitiationTime } = this.#pageState
    if (isLoading === this.#isLoading) return
    this.#isLoading = isLoading
    if (!isLoading && lastLoadInitiationTime) {
      const loaded = loadFailed
        ? this.#builders.findLastIndex(({ hasReceived }) => hasReceived) + 1
        : this.#builders.length
      this.#notAwaited = Math.max(this.#notAwaited, loaded)
      this.#fragments = this.#listFragments()
    }
    this.notifyListeners()
  }
}
