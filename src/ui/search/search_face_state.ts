import { StateHolder } from '#common/state_holder.ts'
import type { RecentManager } from '#src/library/recents/recent_manager.ts'
import { BaseSearchPageState } from '#src/ui/lists/base_search_page_state.ts'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import type { SearchPageState } from './search_page_state.ts'

export interface SearchFace {
  /**
   * What the search page shows: `landing` before anybody searches, `recents` once the field is in use, `instant` what is
   * found while somebody types, `results` all that was found.
   */
  readonly kind: 'landing' | 'recents' | 'instant' | 'results'
  /** All recent searches are listed instead of the latest few. */
  readonly isExpanded: boolean
}

/** A search that was open when the page was given up. */
export interface KeptSearch {
  readonly inLibraryOnly: boolean
  readonly searchString: string
}

interface SearchFaceStateOptions {
  readonly pageState: SearchPageState
  readonly recentManager: Pick<RecentManager, 'recordTextSearch'>
  readonly kept?: KeptSearch | undefined
}

const atFirst: SearchFace = { kind: 'landing', isExpanded: false }

/** The field of the search page. What becomes of it decides what the page shows. */
export class SearchFaceState extends BaseSearchPageState {
  readonly face = new StateHolder(atFirst)
  readonly scrollController = new ScrollHandle()
  readonly #pageState: SearchPageState
  readonly #recentManager: SearchFaceStateOptions['recentManager']
  #lastSeenText = ''

  constructor({ pageState, recentManager, kept }: SearchFaceStateOptions) {
    super()
    this.#pageState = pageState
    this.#recentManager = recentManager
    this.searchTextEditingController.addListener(() => this.#takeText())
    if (!kept) return
    const { searchResultsState } = pageState
    if (searchResultsState.inLibraryOnly !== kept.inLibraryOnly) searchResultsState.toggleInLibraryOnly()
    this.#showResults(kept.searchString)
  }

  override handleSearchFieldFocusChange(hasFocus: boolean): void {
    super.handleSearchFieldFocusChange(hasFocus)
    const { kind } = this.face.state
    if (hasFocus) return this.#show(kind === 'landing' ? 'recents' : kind, true)
    if (this.#hasText) return
    // As long as there is a search, the page doesn't say that it couldn't load what stands here without one.
    this.#pageState.searchResultsState.clear()
    this.#show('landing')
  }

  /** Shows all that there is for a text, and remembers that it was searched for. */
  executeFullResultsSearch(searchString: string): void {
    this.searchFocusNode.blur()
    if (!searchString) return
    this.#recentManager.recordTextSearch(searchString)
    this.#showResults(searchString)
    this.scrollController.jumpTo(0)
  }

  /** The tab was chosen again. */
  restart(): void {
    if (this.face.state.kind === 'landing') this.searchFocusNode.focus()
    else this.#reset()
  }

  /**
   * From results it goes back to the recent searches, and from anything else to how the page was at first. Says whether
   * the page itself may go.
   */
  goBack(canPop: boolean): boolean {
    const { kind } = this.face.state
    if (kind === 'landing') return true
    const mayGo = canPop && !this.#hasText && this.searchFocusNode.hasFocus
    if (kind === 'results') {
      this.searchFocusNode.blur()
      this.searchTextEditingController.clear()
      this.#show('recents', true)
    } else this.#reset()
    return mayGo
  }

  /** What the page shall open with if it is given up now. */
  get searchToKeep(): KeptSearch | undefined {
    const { searchString, inLibraryOnly } = this.#pageState.searchResultsState
    return this.face.state.kind === 'results' && searchString ? { inLibraryOnly, searchString } : undefined
  }

  override dispose(): void {
    this.face.close()
    super.dispose()
  }

  get #hasText(): boolean {
    return this.searchTextEditingController.text.trim() !== ''
  }

  /** It is told of selections as well. */
  #takeText(): void {
    const { text } = this.searchTextEditingController
    this.#pageState.instantSearchState.setSearchText(text)
    if (text === this.#lastSeenText) return
    this.#lastSeenText = text
    this.#show(this.#hasText ? 'instant' : 'recents')
  }

  #showResults(searchString: string): void {
    this.searchTextEditingController.text = searchString
    this.#pageState.searchResultsState.executeSearch(searchString)
    this.#show('results', false)
  }

  #reset(): void {
    this.searchFocusNode.blur()
    this.searchTextEditingController.clear()
    this.#pageState.searchResultsState.clear()
    this.#show('landing', false)
  }

  #show(kind: SearchFace['kind'], isExpanded = this.face.state.isExpanded): void {
    if (!this.face.isClosed) this.face.emit({ kind, isExpanded })
  }
}
