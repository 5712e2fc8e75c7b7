import { StateHolder } from '#common/state_holder.ts'
import type { FocusFilterValues } from '#src/records/focus/focus_filter_values.ts'
import type { FocusQueryInfo } from '#src/records/focus/focus_query_info.ts'

export interface FocusState {
  readonly focusFilter: FocusFilterValues
  /** What the server last said of what is left. */
  readonly queryInfo: FocusQueryInfo
}

const noFilters: FocusFilterValues = { filters: [], criteriaModes: {} }

/** By what a browser is narrowed down. Nothing can be chosen yet. */
export class FocusCubit extends StateHolder<FocusState> {
  constructor(queryInfo: FocusQueryInfo, focusFilter = noFilters) {
    super({ queryInfo, focusFilter })
  }

  /** Asks the server what is left. */
  fetchQueryInfo(): void {}

  clearFilters(): void {
    this.emit({ ...this.state, focusFilter: noFilters })
    this.fetchQueryInfo()
  }
}
