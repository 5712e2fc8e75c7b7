import { ChangeNotifier } from '#common/change_notifier.ts'
import { FocusController } from '#toolkit/tree/focus.ts'
import { TextController } from '#toolkit/views/text_input.tsx'

/** A filter field that comes in place of a heading or of tabs. It tells when it comes and goes. */
export class SearchFilter extends ChangeNotifier {
  readonly text = new TextController()
  readonly focus = new FocusController()
  #isActive = false
  #isShown = false

  constructor() {
    super()
    this.text.addListener(() => this.#follow())
    this.focus.addListener(() => {
      if (!this.focus.hasFocus) this.#setActive(false)
    })
  }

  /** While it is in use, and for as long as it filters anything. */
  get isShown(): boolean {
    return this.#isShown
  }

  open(): void {
    this.#setActive(true)
    this.focus.focus()
  }

  /** The button in the field: with a text it empties the field, without one it closes it. */
  clear(): void {
    if (this.text.text) {
      this.text.clear()
      this.open()
    } else {
      this.focus.blur()
      this.#setActive(false)
    }
  }

  override dispose(): void {
    this.text.dispose()
    this.focus.dispose()
    super.dispose()
  }

  #setActive(isActive: boolean): void {
    this.#isActive = isActive
    this.#follow()
  }

  #follow(): void {
    const isShown = this.#isActive || this.text.text.trim() !== ''
    if (isShown === this.#isShown) return
    this.#isShown = isShown
    this.notifyListeners()
  }
}
