import { type ReactNode, useLayoutEffect, useState } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { type FocusController, focusOn } from '#toolkit/tree/focus.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Navigator } from '#toolkit/views/navigator.tsx'
import { useInsets } from '#toolkit/views/safe_area.tsx'
import type { StyleProp } from '#toolkit/views/style.ts'
import type { ModelessDialog } from './modeless_dialog.tsx'

/** At the foot of the screen; several stand on each other. */
interface Bar {
  readonly height: number
  /** What is kept clear below all of them. */
  readonly below: number
}

const byNavigator = new WeakMap<Navigator, Overlays>()

/**
 * All that lies over the application: drawers, prompts, floating dialogs and toasts. It knows what they have to leave free
 * at the foot of the screen, and takes them away when they make no sense any more.
 */
export class Overlays extends ChangeNotifier {
  readonly #navigator: Navigator
  readonly #bars = new Map<ViewContext, Bar>()
  readonly #floating = new Set<ModelessDialog>()
  #isLocked = false

  /** Those of the screen that the view is on. */
  static of(context: ViewContext): Overlays | undefined {
    const navigator = context.navigator?.root
    return navigator && byNavigator.getOrInsertComputed(navigator, () => new Overlays(navigator))
  }

  private constructor(navigator: Navigator) {
    super()
    this.#navigator = navigator
    navigator.addListener(() => this.notifyListeners())
  }

  /** How high the bars are that stand at the foot of the screen now: those of a drawer hide those of the pages. */
  get footHeight(): number {
    const all = [...this.#bars]
    const heights = this.#navigator.routes.map(route => {
      const bars = all.flatMap(([context, bar]) => (context.route === route && bar.height ? bar : []))
      return bars.reduce((sum, { height }) => sum + height, Math.max(0, ...bars.map(({ below }) => below)))
    })
    return heights.findLast(height => height > 0) ?? 0
  }

  setBar(context: ViewContext, bar: Bar | undefined): void {
    if (bar) this.#bars.set(context, bar)
    else this.#bars.delete(context)
    this.notifyListeners()
  }

  /** Whether a page stands in place of the application, over which nothing of it belongs. */
  get isLocked(): boolean {
    return this.#isLocked
  }

  set isLocked(isLocked: boolean) {
    if (isLocked === this.#isLocked) return
    this.#isLocked = isLocked
    if (isLocked) this.clear()
    this.notifyListeners()
  }

  /** Of the field in which somebody types, on whatever keyboard. */
  get #focus(): FocusController | undefined {
    const { element } = this.#navigator.context
    return element && focusOn(element.tree)
  }

  /** Settles once nobody types, and the application is there. What nobody has asked for waits for that. */
  async untilFree(): Promise<void> {
    for (;;) {
      const focus = this.#focus
      if (!this.#isLocked && !focus) return
      const { promise, resolve } = Promise.withResolvers<void>()
      this.addListener(resolve)
      focus?.addListener(resolve)
      await promise
      this.removeListener(resolve)
      focus?.removeListener(resolve)
    }
  }

  /** Closes all of it. Whoever has asked something there gets no answer. */
  clear(): void {
    this.#navigator.popUntil(() => false)
    for (const dialog of [...this.#floating]) void dialog.close({ immediately: true })
  }

  // — Called by floating dialogs —

  opened(dialog: ModelessDialog): void {
    this.#floating.add(dialog)
  }

  closed(dialog: ModelessDialog): void {
    this.#floating.delete(dialog)
  }
}

/** Around a bar at the foot of the screen, which stays free of what floats there. */
export function FootBar({ style, children }: { style?: StyleProp; children?: ReactNode }) {
  const context = useViewContext()
  const [height, setHeight] = useState(0)
  // What is around the bar may have kept clear of the screen's edge already.
  const below = (useWindow()?.insets.bottom ?? 0) - useInsets().bottom
  useLayoutEffect(() => {
    Overlays.of(context)?.setBar(context, { height, below })
  }, [context, height, below])
  useLayoutEffect(() => () => Overlays.of(context)?.setBar(context, undefined), [context])
  return (
    <View
      ref={context.ref}
      pointerEvents="box-none"
      onLayout={layout => setHeight(layout.height)}
      style={style}
    >
      {children}
    </View>
  )
}
