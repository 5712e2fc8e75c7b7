import type * as z from 'zod'
import { MultipartLoader } from './multipart_loader.ts'
import { MultipartPageState, type PageCore } from './multipart_page_state.ts'
import { type FragmentOptions, OnFragment, PageFragment, type PageFragmentBuilder } from './page_fragments.ts'

/** A section made of one part, as that is read. */
export const onRecord = (
  type: string,
  key: string,
  record: z.ZodType,
  options?: FragmentOptions,
): OnFragment =>
  new OnFragment(type, ({ jsonData }) => new PageFragment(key, record.parse(jsonData)), options)

/** A page with several lists of sections, such as one for each tab. */
export abstract class ListedPageState<
  List extends string,
  Core extends PageCore = PageCore,
> extends MultipartPageState<Core> {
  readonly #lists = {} as Record<List, readonly PageFragment[]>

  /** The sections that have come. */
  get lists(): Readonly<Record<List, readonly PageFragment[]>> {
    return this.#lists
  }

  /** Whether there is nothing to show. */
  get isEmpty(): boolean {
    return Object.values<readonly PageFragment[]>(this.#lists).every(({ length }) => length === 0)
  }

  /** The server knows nothing of what the page is about. */
  get isMissing(): boolean {
    return this.isEmpty && !this.isLoading && !this.loadFailed
  }

  /** Before the page begins to load. */
  protected addList(list: List, builders: readonly PageFragmentBuilder[]): void {
    const loader = new MultipartLoader(builders, this)
    this.#lists[list] = loader.fragments
    loader.addListener(() => {
      this.#lists[list] = loader.fragments
      this.notifyListeners()
    })
  }
}
