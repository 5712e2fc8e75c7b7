import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { MultipartLoader } from './multipart_loader.ts'
import { MultipartPageState, type PageCore } from './multipart_page_state.ts'
import type { PageFragment, PageFragmentBuilder } from './page_fragments.ts'

/**
 * A page with several lists of sections, such as one for each tab. `Payloads` are those of the sections that others ask
 * for, by the sections' keys.
 */
export abstract class ListedPageState<
  List extends string,
  Payloads extends object = object,
  Core extends PageCore = PageCore,
  Facts = unknown,
> extends MultipartPageState<Core> {
  readonly #lists = {} as Record<List, readonly PageFragment<Facts>[]>
  readonly #emptyLists = {} as Record<List, readonly PageFragment<Facts>[]>
  #isGone = false
  /** Rather than by what was stored once. */
  #isToldByServer = false

  /** The sections that have come; none of something that the server no longer has, whatever was stored of it. */
  get lists(): Readonly<Record<List, readonly PageFragment<Facts>[]>> {
    return this.#isGone ? this.#emptyLists : this.#lists
  }

  /** The server has said that it has no such thing, and sent nothing of it since. */
  get isGone(): boolean {
    return this.#isGone
  }

  /** Of the first section with this key; none until it is there. */
  payload<Key extends keyof Payloads & string>(list: List, key: Key): Payloads[Key] | undefined {
    return this.lists[list].find(section => section.key === key)?.payload as Payloads[Key] | undefined
  }

  /** Whether there is nothing to show. */
  get isEmpty(): boolean {
    return Object.values<readonly PageFragment<Facts>[]>(this.lists).every(({ length }) => length === 0)
  }

  /** The server knows nothing of what the page is about. */
  get isMissing(): boolean {
    return this.isEmpty && !this.isLoading && !this.loadFailed
  }

  protected override onFragment({ type = '', isEmpty, isFromCache }: ResponseFragment): void {
    const isGone = type === 'page.not_found'
    if (!isGone && (isEmpty || !type.startsWith('page.'))) return
    // What was stored once says nothing against what the server says now.
    if (isFromCache && this.#isToldByServer) return
    this.#isToldByServer = !isFromCache
    if (isGone === this.#isGone) return
    this.#isGone = isGone
    this.notifyListeners()
  }

  /** Each in its order, before the page begins to load. */
  protected addLists(lists: Readonly<Record<List, readonly PageFragmentBuilder<Facts>[]>>): void {
    for (const list of Object.keys(lists) as List[]) {
      this.#emptyLists[list] = []
      const loader = new MultipartLoader(lists[list], this)
      this.#lists[list] = loader.fragments
      loader.addListener(() => {
        this.#lists[list] = loader.fragments
        this.notifyListeners()
      })
    }
  }
}
