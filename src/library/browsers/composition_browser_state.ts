/*
 * Ties the sort of an artist's compositions to the stored preferences. The constructor copies the
 * stored sort into the spec, and `sortBy` changes spec and store together. Each then notifies the
 * spec's listeners, once ordering and direction are both set, so that no one sees half a change.
 */
import { di } from '#src/app/service_locator.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { BrowserState } from './browser_state.ts'
import type { CompositionBrowserSpec, CompositionOrdering } from './composition_browser_spec.ts'

const orderings: readonly CompositionOrdering[] = ['popularity', 'compositionDate', 'title', 'catalogNumber']

const sortOf = (ordering: CompositionOrdering) => `CompositionsDetailsBrowserSort.${ordering}`
/**
 * Falls back to popularity for a stored name that matches no ordering.
 */
const orderingOf = (sort: string): CompositionOrdering =>
  orderings.find(ordering => sortOf(ordering) === sort) ?? 'popularity'

/** An artist's compositions, sorted as the user last wanted to see those of any artist. */
export abstract class CompositionBrowserState<T> extends BrowserState<T, CompositionBrowserSpec> {
  constructor(spec: CompositionBrowserSpec) {
    super(spec)
    // Has to follow `super`, as private members don't exist on the instance before it returns.
    const { sort, sortIsAscending } = this.#stored
    spec.ordering = orderingOf(sort)
    spec.ascending = sortIsAscending
    spec.notifyListeners()
  }

  get sort(): string {
    return sortOf(this.browserSpec.ordering)
  }

  /** The sort that holds already is turned round. */
  sortBy(sort: string): void {
    const spec = this.browserSpec
    if (sort === this.sort) {
      spec.ascending = !spec.ascending
    } else {
      spec.ordering = orderingOf(sort)
      // Popularity starts with the highest, the other orderings with the lowest.
      spec.ascending = spec.ordering !== 'popularity'
      this.#stored.sort = sort
    }
    // Stored in both cases, since turning the sort round changes the direction alone.
    this.#stored.sortIsAscending = spec.ascending
    spec.notifyListeners()
  }

  get #stored() {
    return di.get(PreferencesManager).artistCompositionsBrowserPreferences
  }
}
