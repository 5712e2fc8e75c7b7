import { reportFailure, unawaited } from '#common/failures.ts'
import { toJson } from '#common/json_records.ts'
import { StateHolder } from '#common/state_holder.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent, type AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import { isFailure } from '#src/connectivity/services/api_response.ts'
import { type Filterable, isSameValue, keyOfValue } from '#src/records/focus/filterable.ts'
import {
  type CriteriaMode,
  categoryTraits,
  type FilterItem,
  type FocusCategory,
  FocusFilterValues,
  hasSameIdentity,
} from '#src/records/focus/focus_filter_values.ts'
import type { FocusQueryInfo } from '#src/records/focus/focus_query_info.ts'
import type { FocusRepository } from './focus_repository.ts'

export interface FocusState {
  readonly focusFilter: FocusFilterValues
  /** What the server last said of what is left. */
  readonly queryInfo: FocusQueryInfo
  /** Whether it is being asked again. */
  readonly isQueryLoading: boolean
  /** What each category offers by that answer, in the order of the categories. */
  readonly itemsByCategory: ReadonlyMap<FocusCategory, readonly Filterable[]>
}

/** What a text has found in a category; neither while that is being asked. */
export interface FocusCategorySearch {
  readonly results?: readonly Filterable[]
  readonly error?: unknown
}

const noFilters: FocusFilterValues = { filters: [], criteriaModes: {} }

/** Whether it is asked for or excluded. */
export const isSelected = ({ focusFilter }: FocusState, value: Filterable, category: FocusCategory) =>
  focusFilter.filters.some(item => item.category === category && isSameValue(item.value, value))

/** What has been chosen comes first, as the newest answer has it; what that doesn't have any more is left out. */
export function chosenFirst(
  { focusFilter }: FocusState,
  category: FocusCategory,
  offered: readonly Filterable[],
): readonly Filterable[] {
  const chosen = focusFilter.filters
    .filter(item => item.category === category)
    .flatMap(({ value }) => offered.find(item => isSameValue(item, value)) ?? [])
  // A genre may be called as the one that it is below, and is chosen with it.
  const listed = new Map<string, Filterable>()
  for (const item of [...chosen, ...offered]) listed.getOrInsert(keyOfValue(item), item)
  return [...listed.values()]
}

/**
 * By what a browser is narrowed down, while a person changes it. Each change asks the server what is left, and is stored
 * once it can't be taken back any more.
 */
export class FocusCubit extends StateHolder<FocusState> {
  /** Apart from the rest: what follows the focus needn't hear of each letter. */
  readonly categorySearch = new StateHolder<FocusCategorySearch>({})
  readonly #repository: FocusRepository
  #queries = 0
  #searches = 0
  #snapshot: FocusState | undefined

  constructor(repository: FocusRepository, queryInfo: FocusQueryInfo, focusFilter = noFilters) {
    super({ focusFilter, ...answerOf(repository, queryInfo), isQueryLoading: false })
    this.#repository = repository
    if (!repository.isOffline) this.fetchQueryInfo()
  }

  get isOffline(): boolean {
    return this.#repository.isOffline
  }

  /** By what the browser goes: without what is only being tried. */
  get focusThatHolds(): FocusFilterValues {
    return (this.#snapshot ?? this.state).focusFilter
  }

  /** Asks the server what is left. Only the newest question counts. */
  fetchQueryInfo(): void {
    unawaited(this.#fetchQueryInfo(), 'asking what a focus leaves')
  }

  /** Chooses it, or gives it up where it is chosen or excluded. */
  toggleFilter(item: FilterItem): void {
    const { filters } = this.state.focusFilter
    const others = filters.filter(other => !hasSameIdentity(other, item))
    this.#choose(others.length < filters.length ? others : [...withRoomFor(item, filters), item])
  }

  toggleExcluded(item: FilterItem): void {
    this.#choose(
      this.state.focusFilter.filters.map(other =>
        hasSameIdentity(other, item) && other.excluded === item.excluded
          ? { ...other, excluded: !other.excluded }
          : other,
      ),
    )
  }

  setCriteriaMode(category: FocusCategory, mode: CriteriaMode): void {
    const { filters, criteriaModes } = this.state.focusFilter
    this.#narrowBy({ filters, criteriaModes: { ...criteriaModes, [category]: mode } })
  }

  clearFilters(): void {
    this.#narrowBy(noFilters)
  }

  // — Looking for a value —

  searchCategoryItems(category: FocusCategory, text: string): void {
    const search = ++this.#searches
    const ask = async () => {
      const { focusFilter } = this.state
      const answer = await this.#repository
        .searchCategoryItems(category, focusFilter, text)
        .catch((error: unknown) => ({ error }))
      if (this.isClosed || search !== this.#searches) return
      this.categorySearch.emit(isFailure(answer) ? answer : { results: answer.data })
    }
    unawaited(ask(), 'looking for values of a focus')
  }

  clearCategorySearch(): void {
    this.#searches++
    if (!this.isClosed) this.categorySearch.emit({})
  }

  // — What can be taken back —

  saveSnapshot(): void {
    this.#snapshot = this.state
  }

  /** What was chosen since holds from now on. */
  discardSnapshot(): void {
    this.#snapshot = undefined
    if (!this.isClosed) this.#repository.saveFocusFilter(this.state.focusFilter)
  }

  /** Where nothing was tried, what is known of the focus by now holds. */
  restoreSnapshot(): void {
    const before = this.#snapshot
    this.#snapshot = undefined
    if (!before || this.isClosed || before.focusFilter === this.state.focusFilter) return
    this.emit({ ...before, isQueryLoading: false })
    this.fetchQueryInfo()
  }

  // — Analytics —

  reportDrawer(action: 'opened' | 'closed'): void {
    this.#report('tarnmobile.focus_drawer_toggled', {
      focus_active_filters: this.state.focusFilter.filters.length,
      focus_action: action,
    })
  }

  reportFilters(action: 'applied' | 'reset'): void {
    this.#report('tarnmobile.focus_filters_applied_reset', {
      focus_filters: toJson(FocusFilterValues, this.state.focusFilter),
      focus_total_count: this.state.queryInfo.totalCount,
      focus_action: action,
    })
  }

  override close(): void {
    this.categorySearch.close()
    super.close()
  }

  /** What can be chosen in a large library is long to compare. */
  protected override isSameState(current: FocusState, next: FocusState): boolean {
    return current.isQueryLoading === next.isQueryLoading && super.isSameState(current, next)
  }

  async #fetchQueryInfo(): Promise<void> {
    if (this.isClosed) return
    const query = ++this.#queries
    this.emit({ ...this.state, isQueryLoading: true })
    const { focusFilter } = this.state
    const answer = await this.#repository.fetchQueryInfo(focusFilter).catch((error: unknown) => {
      reportFailure(error, 'asking what a focus leaves')
      return { error }
    })
    if (query !== this.#queries || this.isClosed) return
    const news = isFailure(answer) ? undefined : answerOf(this.#repository, answer.data)
    this.emit({ ...this.state, ...news, isQueryLoading: false })
  }

  #choose(filters: FilterItem[]): void {
    this.#narrowBy({ ...this.state.focusFilter, filters })
  }

  /** Its browser may have gone while the dialog is still seen. */
  #narrowBy(focusFilter: FocusFilterValues): void {
    if (this.isClosed) return
    this.emit({ ...this.state, focusFilter })
    if (!this.#snapshot) this.#repository.saveFocusFilter(focusFilter)
    this.fetchQueryInfo()
  }

  #report(type: string, properties: AnalyticsProperties): void {
    const { browserType, analyticsContext } = this.#repository
    const { favorites, tags, downloads } = analyticsContext
    Analytics.report(
      new AnalyticsEvent(type, {
        properties: {
          focus_browser_type: browserType,
          ...properties,
          focus_favorites: favorites,
          focus_tags: tags,
          focus_downloads: downloads,
        },
      }),
    )
  }
}

const answerOf = (repository: FocusRepository, queryInfo: FocusQueryInfo) => ({
  queryInfo,
  itemsByCategory: new Map(
    repository.supportedCategories.map(category => [
      category,
      repository.buildCategoryItems(category, queryInfo),
    ]),
  ),
})

/** Some categories take one value at a time. What an item has or hasn't goes beside it. */
function withRoomFor({ category, value }: FilterItem, filters: readonly FilterItem[]): readonly FilterItem[] {
  const isAlone =
    categoryTraits[category]?.isSingleSelection === true && value.valueType !== 'booleanFilterOption'
  if (!isAlone) return filters
  return filters.filter(
    other => other.category !== category || other.value.valueType === 'booleanFilterOption',
  )
}
