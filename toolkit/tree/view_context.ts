import { useLayoutEffect, useRef } from 'react'
import { type Curve, easeInOut } from '../curves.ts'
import { type Rect, rootId } from '../protocol.ts'
import type { Navigator, Route } from '../views/navigator.tsx'
import {
  type InheritedKey,
  inheritedKey,
  type Notification,
  notifyFrom,
  type Scope,
  useScope,
} from './inherited.tsx'
import { noneWithoutPage, type ScreenTree } from './screen_tree.ts'
import type { TreeElement } from './tree_element.ts'

/** The screen that a view is on. */
export const screenKey = inheritedKey<ScreenTree>('screen')
export const navigatorKey = inheritedKey<Navigator>('navigator')
export const routeKey = inheritedKey<Route>('route')

export interface BringIntoView {
  at?: number
  duration?: number
  curve?: Curve
}

/** A view's place in the tree, as presenters and handlers are given it. Every question may be asked at any time. */
export class ViewContext {
  /** Give this to the view's outermost element, so that `rect` knows it. */
  readonly ref = (element: TreeElement | null): void => {
    this.element = element ?? undefined
  }
  element: TreeElement | undefined
  /** Whether the view is on the screen, or at least in the tree. */
  mounted = false
  scope: Scope | undefined

  /** The nearest value of this kind above, as it is now, without following it. */
  read<T>(key: InheritedKey<T>): T | undefined {
    return this.scope?.holderOf(key as InheritedKey<never>)?.value as T | undefined
  }

  /** Sends a notification upwards; says whether a listener stopped it. */
  notify(notification: Notification): boolean {
    return notifyFrom(this.scope, notification)
  }

  /** Where the view stands in the window; none without a page. */
  async rect(): Promise<Rect | undefined> {
    const { element } = this
    if (!this.mounted || !element) return undefined
    const places = await element.tree.places([element]).catch(noneWithoutPage)
    return places?.[0]?.box
  }

  /** Runs `callback` once the page has laid out what is being changed now, unless the view has gone by then. */
  afterFrame(callback: () => void): void {
    this.read(screenKey)?.afterFrame(() => this.mounted && callback())
  }

  /**
   * Moves all scrollers around the view so that it stands at this part of each window: 0 at its start, 0.5 in its
   * middle. Settles when that is done; without a page nothing happens. Who is scrolling by then isn't taken elsewhere.
   */
  async bringIntoView({ at = 0, duration = 0, curve = easeInOut }: BringIntoView = {}): Promise<void> {
    const { element } = this
    if (!this.mounted || !element?.tree.isConnected.value) return
    const way = curve === 'linear' ? curve : [...curve]
    const known: number[] = []
    for (let place: TreeElement | undefined = element; place; place = place.parent) {
      if (place.type === 'scroll') known.push(place.revision)
    }
    await element.tree.ask(rootId, 'bringIntoView', element.id, at, duration, way, known).catch(() => {})
  }

  get navigator(): Navigator | undefined {
    return this.read(navigatorKey)
  }

  get route(): Route | undefined {
    return this.read(routeKey)
  }
}

export function useViewContext(): ViewContext {
  const own = useRef<ViewContext>(undefined)
  own.current ??= new ViewContext()
  usePlaceOf(own.current)
  return own.current
}

/** Makes the context that of the view which calls this, for as long as the view is there. */
export function usePlaceOf(context: ViewContext): void {
  context.scope = useScope()
  useLayoutEffect(() => {
    context.mounted = true
    return () => {
      context.mounted = false
    }
  }, [context])
}
