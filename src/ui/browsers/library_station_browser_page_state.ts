/*
 * Loads the library's stations and derives from them the list that the page shows. The loader's
 * listener copies its fragments into the state and rebuilds; a changed text filter rebuilds from
 * the same fragments without asking the server again. Each rebuild starts from all loaded items,
 * so a shorter filter brings stations back.
 */
import * as z from 'zod'
import { listOf, orNone } from '#common/json_records.ts'
import { di } from '#common/service_locator.ts'
import { CompoundSortKeyComparator } from '#common/sort_key_comparator.ts'
import { filterTextOf, TextFilter } from '#common/text_filter.ts'
import { Logger } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { Station } from '#src/records/live_radio.ts'
import { API } from '#src/server_api/api.ts'
import { MultipartLoader } from '#src/ui/page_states/multipart_loader.ts'
import { MultipartPageState, type PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { onRecord } from '#src/ui/page_states/page_fragments.ts'
import type { PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'

const StationBrowserItem = z.object({
  station: Station,
  sortKeys: z.object({ name: orNone(z.string()) }),
  textFilterKeys: listOf(z.string()),
})
type StationBrowserItem = z.infer<typeof StationBrowserItem>
const StationBrowserItemsData = z.object({ items: z.array(StationBrowserItem) })

const logger = Logger.named('LibraryStationBrowserPageState')

/**
 * `??` replaces only a missing name, so an empty one stays as it is and the comparator is handed a
 * string in either case.
 */
const keyOf = ({ sortKeys }: StationBrowserItem) => sortKeys.name ?? '\n'

/** The live radio stations of the library by their names. It begins to load when it is made. */
export class LibraryStationBrowserPageState extends MultipartPageState {
  stations: readonly Station[] = []
  hasFilterMatches = true
  #textFilter: string | undefined

  constructor(core: PageCore) {
    super(core, 'StationBrowser')
    const items = onRecord('page.stationbrowser.items', 'items', StationBrowserItemsData)
    const loader = new MultipartLoader([items], this)
    // Listening starts before the load does, so that no fragments are missed.
    loader.addListener(() => {
      this.fragments = loader.fragments
      this.#rebuild()
    })
    this.load(() => di.get(API).getStationBrowserPage(di.get(PreferencesManager).browseSettings))
  }

  /** Stored ones that couldn't be loaded anew are better than none. */
  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return this.loadFailed && this.#all.length > 0 ? 'primarySet' : 'none'
  }

  /** Whether the library has any, as far as that is known. */
  get isNotEmpty(): boolean {
    // While loading, or after a failure, emptiness isn't proven, so this stays true; only a
    // finished load with no items makes it false.
    return this.#all.length > 0 || this.isLoading || this.loadFailed
  }

  get textFilter(): string | undefined {
    return this.#textFilter
  }

  /** It lasts as long as the page. */
  set textFilter(typed: string | undefined) {
    const text = filterTextOf(typed)
    // The texts are compared as `filterTextOf` returns them, so typing that leaves its result
    // unchanged rebuilds nothing.
    if (text === this.textFilter) return
    this.#textFilter = text
    this.#rebuild()
  }

  get #all(): readonly StationBrowserItem[] {
    // The loader was given a single part, hence index 0; until it has come, the list is empty.
    return (this.fragments[0]?.payload as z.infer<typeof StationBrowserItemsData> | undefined)?.items ?? []
  }

  #rebuild(): void {
    const compare = CompoundSortKeyComparator.get(true)
    const filter = new TextFilter(this.#textFilter ?? '')
    const found = this.#all.filter(
      ({ textFilterKeys }) => !this.#textFilter || textFilterKeys.some(key => filter.matches(key)),
    )
    // A library without stations counts as matching, so the filter isn't blamed: 0 found of 5
    // gives false, 0 of 0 gives true.
    this.hasFilterMatches = found.length > 0 || this.#all.length === 0
    const steps = [
      `rebuilding browser from ${this.#all.length} items`,
      this.#textFilter && `filtering by ${this.#textFilter}`,
      this.#textFilter && `got ${found.length} items after filtering;`,
      `sorting ${found.length} items by StationBrowserSort.name asc=true`,
    ]
    if (this.fragments.length > 0) logger.fine(steps.filter(Boolean).join('    '))
    // Sorting comes before the mapping, since the sort keys belong to the item and are gone once
    // only its station is left.
    this.stations = found.toSorted((a, b) => compare(keyOf(a), keyOf(b))).map(({ station }) => station)
    this.notifyListeners()
  }
}
