import { type JsonObject, jsonObject } from '#common/json_records.ts'
import type { TextFilter } from '#common/text_filter.ts'
import type { Store } from '#platform/object_store/store.ts'
import { callApart } from '#platform/threads/call_apart.ts'
import { Logger } from '#src/logging/logger.ts'
import type { FocusFilterValues } from '#src/records/focus/focus_filter_values.ts'
import { isSameFragment, type ResponseFragment } from '#src/records/response_fragment.ts'
import type { LibrarySort } from './library_browsers.ts'
import { joinNames, joinStoredNames, SearchableNames } from './searchable_names.ts'
import { SortedList } from './sorted_list.ts'

const logger = Logger.named('LibraryLists')

/** In bytes. */
const manyNames = 100_000
/** What was made of the names that the server has prepared, as long as somebody has these. */
const searchable = new WeakMap<ResponseFragment, SearchableNames>()
const joining = new WeakSet<ResponseFragment>()

/**
 * What the server has sent for a browser: all its items in every order, and what the phone needs to narrow them down. Lists
 * of large libraries are long: each is read when it is first wanted.
 */
export class LibraryLists {
  /** By which the server has narrowed them; none when they are of the whole library. */
  readonly focus: FocusFilterValues | undefined
  readonly #parts = new Map<string, ResponseFragment>()
  /** The latest. */
  #sorted: { json: JsonObject; isAscending: boolean; list: SortedList } | undefined

  /** What the `known` lists have already read of the same isn't read again. */
  constructor(
    parts: ReadonlyMap<string, ResponseFragment>,
    { focus, known }: { focus: FocusFilterValues | undefined; known: LibraryLists | undefined },
  ) {
    this.focus = focus
    if (known) this.#sorted = known.#sorted
    for (const [name, part] of parts) {
      const before = known ? known.#parts.get(name) : undefined
      this.#parts.set(name, before && isSameFragment(before, part) ? before : part)
    }
  }

  get focusQueryInfo(): JsonObject | undefined {
    return this.#read('focus_query_info')
  }

  /** Albums that the server lets the phone keep. */
  get downloadable(): ReadonlySet<string> {
    return new Set(idsOf(this.#read('items.is_download_supported')?.['albumIds']))
  }

  /** `ids` is what the server calls them. */
  classical(ids: string): ReadonlySet<string> | undefined {
    const classical = this.#read('items.is_classical')
    return classical && new Set(idsOf(classical[ids]))
  }

  sortedBy({ list }: LibrarySort, isAscending: boolean): SortedList | undefined {
    const json = this.#read(`items.sorted.${list}`)
    if (json !== this.#sorted?.json || isAscending !== this.#sorted?.isAscending)
      this.#sorted = json && { json, isAscending, list: new SortedList(json, { isAscending }) }
    return this.#sorted?.list
  }

  /** Those of `ids` in whose names the filter finds something. */
  found(ids: readonly string[], filter: TextFilter): readonly string[] | undefined {
    const names = this.#parts.get('items.filter')
    if (!names?.entity) return undefined
    if (names.isEmpty) return []
    try {
      return searchable
        .getOrInsertComputed(names, () => new SearchableNames(joinNames.run(names.entity!.body)))
        .find(ids, filter)
    } catch (error) {
      logger.warning(`unreadable names: ${error}`)
      return undefined
    }
  }

  /** So that the first letter that is typed doesn't wait for the names of a large library. */
  async prepareSearch(store: Store): Promise<void> {
    const names = this.#parts.get('items.filter')
    if (!names?.entity || names.bodyLength < manyNames) return
    if (searchable.has(names) || joining.has(names)) return
    joining.add(names)
    const { apart } = names.entity
    // A thread that went on living would keep a hundred megabytes for it.
    const joined = await (apart
      ? callApart(joinStoredNames, apart, store.directory)
      : // Bytes take along the whole answer that they are a part of.
        callApart(joinNames, new Uint8Array(names.entity.body))
    ).finally(() => joining.delete(names))
    if (!joined || searchable.has(names)) return
    const prepared = new SearchableNames(joined)
    searchable.set(names, prepared)
    await prepared.prepare()
  }

  /** None for what hasn't come, or makes no sense. */
  #read(name: string): JsonObject | undefined {
    const part = this.#parts.get(name)
    try {
      return part && jsonObject.safeParse(part.jsonData ?? nothing).data
    } catch (error) {
      logger.warning(`unreadable ${name}: ${error}`)
      return undefined
    }
  }
}

/** What a part without content lists. */
const nothing: JsonObject = {}
const idsOf = (json: unknown): readonly string[] => (Array.isArray(json) ? json : [])
