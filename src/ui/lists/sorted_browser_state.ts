import type { Listenable } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { BrowserState } from './browser_state.ts'

interface SortedSpec<Ordering> extends Listenable {
  ordering: Ordering
  ascending: boolean
  notifyListeners(): void
}

/** What the user has chosen last, for all lists of this kind. */
interface StoredSort {
  sort: string
  sortIsAscending: boolean
}

/** The sorts by the names that menus and preferences have for them; the first also stands for unknown ones. */
export type Sorts<Ordering> = readonly (readonly [sort: string, ordering: Ordering])[]

/** Either date may be the one that the user wants albums to be sorted by. */
function byWantedDate<Ordering extends string>(ordering: Ordering): Ordering {
  const isDate = ordering === 'releaseDate' || ordering === 'originalReleaseDate'
  return isDate ? (di.get(PreferencesManager).browseSettings.orderAlbumsByDate as Ordering) : ordering
}

/** A list whose sort the user chooses. The next one of its kind opens with the same. */
export abstract class SortedBrowserState<
  T,
  Ordering extends string,
  Spec extends SortedSpec<Ordering>,
> extends BrowserState<T, Spec> {
  readonly #stored: StoredSort
  readonly #sorts: Sorts<Ordering>

  /** Begins to load. */
  constructor(spec: Spec, stored: StoredSort, sorts: Sorts<Ordering>) {
    super(spec)
    this.#stored = stored
    this.#sorts = sorts
    spec.ordering = this.toOrdering(stored.sort)
    spec.ascending = stored.sortIsAscending
    spec.notifyListeners()
  }

  get sort(): string {
    const ordering = byWantedDate(this.browserSpec.ordering)
    const [sort] = this.#sorts.find(([, each]) => byWantedDate(each) === ordering) ?? this.#sorts[0]!
    return sort
  }

  toOrdering(sort: string): Ordering {
    const [, ordering] = this.#sorts.find(([name]) => name === sort) ?? this.#sorts[0]!
    return byWantedDate(ordering)
  }

  /** The sort that holds already is turned round. */
  sortBy(sort: string): void {
    if (sort === this.sort) {
      this.#sortInDirection(!this.browserSpec.ascending)
      return
    }
    const ordering = this.toOrdering(sort)
    this.browserSpec.ordering = ordering
    this.#stored.sort = sort
    this.#sortInDirection(ordering !== 'popularity')
  }

  /** Tells whether it ascends now. */
  invertSortOrder(): boolean {
    this.#sortInDirection(!this.browserSpec.ascending)
    return this.browserSpec.ascending
  }

  /** What the server is asked for: the spec, with the date that the user wants now. */
  protected get request(): Spec {
    return { ...this.browserSpec, ordering: byWantedDate(this.browserSpec.ordering) }
  }

  #sortInDirection(isAscending: boolean): void {
    this.browserSpec.ascending = isAscending
    this.#stored.sortIsAscending = isAscending
    this.browserSpec.notifyListeners()
  }
}
