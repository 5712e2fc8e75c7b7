import { ChangeNotifier } from '#common/change_notifier.ts'
import type { ScreenTree } from './screen_tree.ts'
import type { TreeElement } from './tree_element.ts'
import type { ViewContext } from './view_context.ts'

const holders = new WeakMap<ScreenTree, FocusController>()

/** Takes the keyboard's focus for one view, gives it up again, and tells when that view gains or loses it. */
export class FocusController extends ChangeNotifier {
  #element: TreeElement | undefined
  #isWanted = false

  get hasFocus(): boolean {
    return this.#element !== undefined && holders.get(this.#element.tree) === this
  }

  /** Whether its view shall take the focus when it appears. */
  get isWanted(): boolean {
    return this.#isWanted
  }

  /** That of its view, while there is one. */
  get element(): TreeElement | undefined {
    return this.#element
  }

  focus(): void {
    this.#isWanted = !this.#element
    this.#element?.command('focus')
    this.gained()
  }

  blur(): void {
    this.#isWanted = false
    if (!this.hasFocus) return
    this.#element?.command('blur')
    this.lost()
  }

  // — The view's side —

  /** `takesFocus`: the page gives it the focus as soon as it shows it. */
  attach(element: TreeElement, takesFocus = false): () => void {
    this.#element = element
    this.#isWanted = false
    if (takesFocus) this.gained()
    return () => {
      if (this.#element !== element) return
      this.lost()
      this.#element = undefined
    }
  }

  gained(): void {
    const tree = this.#element?.tree
    const before = tree && holders.get(tree)
    if (!tree || before === this) return
    holders.set(tree, this)
    before?.notifyListeners()
    this.notifyListeners()
  }

  lost(): void {
    if (!this.hasFocus) return
    holders.delete(this.#element!.tree)
    this.notifyListeners()
  }
}

/** What follows the focus on this screen, while a view with a controller has it: fields always have one. */
export const focusOn = (tree: ScreenTree): FocusController | undefined => holders.get(tree)

/** The element on this screen whose view has the focus, as far as a controller follows it. */
export const focusedElement = (tree: ScreenTree): TreeElement | undefined => focusOn(tree)?.element

/** Takes the focus away from the field that has it on the screen of this view; the keyboard closes. */
export function dropFocus({ element }: ViewContext): void {
  element?.tree.root.command('dropFocus')
  if (element) holders.get(element.tree)?.lost()
}
