import { ValueNotifier } from '#common/change_notifier.ts'
import { FocusController } from '#toolkit/tree/focus.ts'
import { TextController } from '#toolkit/views/text_input.tsx'

/** The field of a page for searching. What the page shows before anybody searches gives way while the field is in use. */
export class BaseSearchPageState {
  readonly showsLanding = new ValueNotifier(true)
  readonly searchTextEditingController = new TextController()
  readonly searchFocusNode = new FocusController()

  constructor() {
    this.searchFocusNode.addListener(() => this.handleSearchFieldFocusChange(this.searchFocusNode.hasFocus))
  }

  /** A page may decide otherwise what it shows then. */
  handleSearchFieldFocusChange(hasFocus: boolean): void {
    this.showsLanding.value = !hasFocus
  }

  /** The button in the field: it empties the field for another search, or ends one for which nothing has been typed. */
  clear(): void {
    if (this.searchFocusNode.hasFocus && !this.searchTextEditingController.text.trim()) {
      this.searchFocusNode.blur()
    } else {
      this.searchTextEditingController.clear()
      this.searchFocusNode.focus()
    }
  }

  dispose(): void {
    this.showsLanding.dispose()
    this.searchTextEditingController.dispose()
    this.searchFocusNode.dispose()
  }
}
