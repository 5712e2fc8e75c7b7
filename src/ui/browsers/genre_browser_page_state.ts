/*
 * Loads the genres and keeps them sorted by name or by number of albums. The loader's fragments
 * hold the answer as it came, and each rebuild sorts from them into `#items`, which `genres`
 * reads. Sort and direction live in the preferences and not here, so a state that is made later
 * begins with the same choice. An arriving part and a changed choice both end in `#rebuild`, which
 * notifies the listeners.
 */
import type * as z from 'zod'
import { di } from '#common/service_locator.ts'
import { Logger } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { Genre } from '#src/records/genre_records.ts'
import {
  type GenreBrowserItem,
  GenreBrowserItemsData,
  sortedGenres,
} from '#src/server_answers/browser_answers.ts'
import { API } from '#src/server_api/api.ts'
import { MultipartLoader } from '#src/ui/page_states/multipart_loader.ts'
import { MultipartPageState, type PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { onRecord } from '#src/ui/page_states/page_fragments.ts'
import type { PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'

/** What genres are sorted by, and whether that usually ascends. */
const sorts = {
  'GenreBrowserSort.name': { key: 'name', isAscending: true },
  'GenreBrowserSort.albumCount': { key: 'albumCount', isAscending: false },
} as const
export type GenreBrowserSort = keyof typeof sorts

const logger = Logger.named('GenreBrowserPageState')

/** The genres of the library, in the order that the user has chosen. It begins to load when it is made. */
export class GenreBrowserPageState extends MultipartPageState {
  readonly #preferences = di.get(PreferencesManager).genreBrowserPreferences
  #items: readonly GenreBrowserItem[] = []

  constructor(core: PageCore) {
    super(core, 'GenreBrowser')
    const items = onRecord('page.genrebrowser.items', 'items', GenreBrowserItemsData)
    const loader = new MultipartLoader([items], this)
    loader.addListener(() => {
      this.fragments = loader.fragments
      this.#rebuild()
    })
    // The API and the settings are looked up inside the callback, so a request takes the settings
    // as they are when it is made.
    this.load(() => di.get(API).getGenreBrowserPage(di.get(PreferencesManager).browseSettings))
  }

  /** Stored ones that couldn't be loaded anew are better than none. */
  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return this.loadFailed && this.#items.length > 0 ? 'primarySet' : 'none'
  }

  get genres(): Genre[] {
    return this.#items.map(({ genre }) => genre)
  }

  get sort(): string {
    return this.#preferences.sort
  }

  /** Another one comes in its own direction. */
  set sort(sort: GenreBrowserSort) {
    // Choosing the current sort again keeps a direction that the user has turned round.
    if (sort === this.sort) return
    this.#preferences.sort = sort
    // Written to the preferences directly: the setter of `sortIsAscending` would rebuild and
    // notify once more, with the job half done.
    this.#preferences.sortIsAscending = sorts[sort].isAscending
    this.#rebuild()
  }

  get sortIsAscending(): boolean {
    return this.#preferences.sortIsAscending
  }

  set sortIsAscending(isAscending: boolean) {
    if (isAscending === this.sortIsAscending) return
    this.#preferences.sortIsAscending = isAscending
    this.#rebuild()
  }

  #rebuild(): void {
    const { sort, sortIsAscending } = this
    // The stored sort is a plain text, so it may be none of the known ones; the key is then
    // undefined instead of an error.
    const key = sorts[sort as GenreBrowserSort]?.key
    // There is one builder, so the first fragment is the one with the genres. Before it has come,
    // the list is empty.
    const { items } = (this.fragments[0]?.payload ?? { items: [] }) as z.infer<typeof GenreBrowserItemsData>
    this.#items = sortedGenres(items, key, sortIsAscending)
    const rebuilt = `rebuild browser from ${items.length} items`
    logger.fine(`${rebuilt}    sorting ${items.length} items by ${sort} asc=${sortIsAscending}`)
    this.notifyListeners()
  }
}
