import { ChangeNotifier, type ValueListenable } from '#common/change_notifier.ts'
import { isEqual } from '#common/equality.ts'

export interface Size {
  width: number
  height: number
}

export interface Insets {
  top: number
  right: number
  bottom: number
  left: number
}

export type Brightness = 'light' | 'dark'
export type TextDirection = 'ltr' | 'rtl'

/** Lengths are CSS pixels. */
export interface WindowFacts {
  size: Size
  pixelRatio: number
  /** The whole display that the window is on. */
  displaySize: Size
  safeArea: Insets
  keyboardInsets: Insets
  gestureInsets: Insets
  brightness: Brightness
  textScale: number
  textDirection: TextDirection
}

/** The facts of the application's window, each to be followed by itself. All are none until a page has connected. */
export type PhoneWindow = {
  readonly [Name in keyof WindowFacts]: ValueListenable<WindowFacts[Name] | undefined>
} & {
  /** All of them together; tells of any change, after the single facts have. */
  readonly facts: ValueListenable<WindowFacts | undefined>
}

const noInsets: Insets = { top: 0, right: 0, bottom: 0, left: 0 }

/** A plain phone, for what a report leaves out. */
const usualWindow: WindowFacts = {
  size: { width: 412, height: 915 },
  pixelRatio: 1,
  displaySize: { width: 412, height: 915 },
  safeArea: noInsets,
  keyboardInsets: noInsets,
  gestureInsets: noInsets,
  brightness: 'light',
  textScale: 1,
  textDirection: 'ltr',
}

class Fact<T> extends ChangeNotifier implements ValueListenable<T> {
  readonly #read: () => T

  constructor(read: () => T) {
    super()
    this.#read = read
  }

  get value(): T {
    return this.#read()
  }
}

export class WindowStandIn implements PhoneWindow {
  #facts: WindowFacts | undefined

  readonly facts = new Fact(() => this.#facts)
  readonly size = new Fact(() => this.#facts?.size)
  readonly pixelRatio = new Fact(() => this.#facts?.pixelRatio)
  readonly displaySize = new Fact(() => this.#facts?.displaySize)
  readonly safeArea = new Fact(() => this.#facts?.safeArea)
  readonly keyboardInsets = new Fact(() => this.#facts?.keyboardInsets)
  readonly gestureInsets = new Fact(() => this.#facts?.gestureInsets)
  readonly brightness = new Fact(() => this.#facts?.brightness)
  readonly textScale = new Fact(() => this.#facts?.textScale)
  readonly textDirection = new Fact(() => this.#facts?.textDirection)

  /** Takes what has changed. Listeners find every new fact in place, whichever they follow. */
  report(changes: Partial<WindowFacts>): void {
    const before = this.#facts
    const after: WindowFacts = { ...(before ?? usualWindow), ...changes }
    const changed = (Object.keys(after) as (keyof WindowFacts)[]).filter(
      name => !before || !isEqual(before[name], after[name]),
    )
    if (changed.length === 0) return
    this.#facts = after
    for (const name of changed) this[name].notifyListeners()
    this.facts.notifyListeners()
  }

  /** As before the first page. */
  reset(): void {
    if (!this.#facts) return
    this.#facts = undefined
    for (const name of Object.keys(usualWindow) as (keyof WindowFacts)[]) this[name].notifyListeners()
    this.facts.notifyListeners()
  }
}
