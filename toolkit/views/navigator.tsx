import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { reportFailure, unawaited } from '#common/failures.ts'
import { type TransitionStatus, timeOf } from '../transitions.ts'
import { useListenable } from '../tree/follow.ts'
import { Inherited, useInherited } from '../tree/inherited.tsx'
import type { TreeElement } from '../tree/tree_element.ts'
import {
  navigatorKey as inheritedNavigator,
  routeKey,
  usePlaceOf,
  useViewContext,
  ViewContext,
} from '../tree/view_context.ts'
import { type ElementProps, element } from './basic.ts'
import { FloatingEntries, FloatingLayer, floatingLayerKey } from './floating.tsx'
import { type BackGuard, nextGuardOrder, Route } from './route.ts'
import { RouteView } from './route_view.tsx'
import { untilMoved } from './until_moved.ts'

export { Route }

/** A route asked for by name. */
export interface RouteRequest {
  name: string
  data: unknown
}

/** Makes the route for a request, or none when the name or the data is no good. */
export type RouteFactory = (request: RouteRequest, context: ViewContext) => Route | undefined

/** Hears of a navigator's changes, right after each. `below` is the route beneath, where there is one. */
export interface NavigatorObserver {
  didPush?(route: Route, below: Route | undefined): void
  didPop?(route: Route, below: Route | undefined): void
  didRemove?(route: Route, below: Route | undefined): void
  didReplace?(route: Route, old: Route): void
}

/** Leads to a navigator from anywhere, while it is there. */
export class NavigatorKey {
  current: Navigator | undefined
}

const always = () => true

/** Others' code may fail without leaving a route halfway. */
function attempt(what: string, work: () => void): void {
  try {
    work()
  } catch (error) {
    reportFailure(error, what)
  }
}

/** A stack of routes. Views reach the nearest one through their context. */
export class Navigator extends ChangeNotifier {
  /** Its own place in the tree, above all its routes; what is opened from there opens on it. */
  readonly context = new ViewContext()
  /** What floats above all its routes. */
  readonly floating: FloatingLayer
  generateRoute: RouteFactory | undefined
  observers: readonly NavigatorObserver[] = []
  #routes: readonly Route[] = []
  #shown: readonly Route[] = []
  /** By the route that comes, those that it takes the place of: they are seen until it is there. */
  readonly #replaced = new Map<Route, readonly Route[]>()
  #swiped: Route | undefined
  readonly #around: ViewContext
  /** How to end what a route's transition waits for. */
  readonly #moves = new WeakMap<Route, () => void>()

  constructor(around: ViewContext) {
    super()
    this.#around = around
    this.floating = new FloatingLayer(around)
  }

  /** For the element that shows it. */
  readonly ref = (element: TreeElement | null): void => {
    this.#around.ref(element)
    this.context.ref(element)
  }

  /** The outermost navigator around this one, or itself. */
  get root(): Navigator {
    return this.#around.navigator?.root ?? this
  }

  /** The active routes, the lowest first. */
  get routes(): readonly Route[] {
    return this.#routes
  }

  /** The active routes and those that are still leaving, the lowest first. */
  get shown(): readonly Route[] {
    return this.#shown
  }

  get current(): Route | undefined {
    return this.#routes.at(-1)
  }

  /** Whether there is more than the first route, which always stays. */
  get canPop(): boolean {
    return this.#routes.length > 1
  }

  /** Settles with the value that the route is closed with. */
  push<T>(route: Route<T>): Promise<T | undefined> {
    return this.pushAndRemoveUntil(route, always)
  }

  /** Nothing happens when no route goes by this name and data. */
  pushNamed<T>(name: string, data?: unknown): Promise<T | undefined> {
    return this.pushNamedAndRemoveUntil(name, always, data)
  }

  /** Pushes the route and removes those beneath it, from the top down to the first that `stays`. */
  pushAndRemoveUntil<T>(pushed: Route<T>, stays: (route: Route) => boolean): Promise<T | undefined> {
    const route = pushed as Route
    if (!this.#take(route)) return pushed.result
    const below = this.current
    const kept = this.#routes.slice(0, this.#routes.findLastIndex(stays) + 1)
    const removed = this.#routes.slice(kept.length)
    this.#routes = [...kept, route]
    this.#enter(route, removed)
    this.#tell(observer => observer.didPush?.(route, below))
    for (const gone of removed.toReversed()) this.#tell(observer => observer.didRemove?.(gone, kept.at(-1)))
    return pushed.result
  }

  pushNamedAndRemoveUntil<T>(
    name: string,
    stays: (route: Route) => boolean,
    data?: unknown,
  ): Promise<T | undefined> {
    const route = this.generateRoute?.({ name, data }, this.context) as Route<T> | undefined
    return route ? this.pushAndRemoveUntil(route, stays) : Promise.resolve(undefined)
  }

  /** Puts the route in the place of the current one. */
  replace<T>(next: Route<T>): Promise<T | undefined> {
    const old = this.current
    if (!old) return this.push(next)
    const route = next as Route
    if (!this.#take(route)) return next.result
    this.#routes = this.#routes.with(-1, route)
    this.#enter(route, [old])
    this.#tell(observer => observer.didReplace?.(route, old))
    return next.result
  }

  /** Closes the topmost route with this value, unless it is the first. */
  pop(value?: unknown): void {
    const route = this.current
    if (!route || !this.canPop) return
    this.#routes = this.#routes.slice(0, -1)
    attempt('Closing a route', () => route.didPop(value))
    this.#dropReplaced(route)
    this.#move(route, 'reverse')
    this.#tell(observer => observer.didPop?.(route, this.current))
  }

  /** Closes routes until `test` holds for the topmost one, or only the first is left. */
  popUntil(test: (route: Route) => boolean): void {
    while (this.current && !test(this.current) && this.canPop) this.pop()
  }

  /**
   * Closes the topmost route if its guards agree, as the phone's back does. False when no guard objected and there was
   * nothing to close, so that whoever asked may go on elsewhere.
   */
  async maybePop(value?: unknown): Promise<boolean> {
    const route = this.current
    if (!route) return false
    if (!(await route.mayGo()) || !route.isCurrent) return true
    if (!this.canPop) return false
    this.pop(value)
    return true
  }

  /** Takes the route away, wherever it stands and without a transition; its result is none. */
  remove(route: Route): void {
    const index = this.#routes.indexOf(route)
    if (index < 0) return
    this.#routes = this.#routes.toSpliced(index, 1)
    this.#drop(route)
    this.#tell(observer => observer.didRemove?.(route, this.#routes[index - 1]))
  }

  /** The page has moved the route all the way. */
  transitionEnded(route: Route, direction: 'forward' | 'reverse'): void {
    if (route.status.value === direction) this.#moves.get(route)?.()
  }

  /** While a finger moves the route away, what lies beneath it is seen. */
  swipe(route: Route, isSwiped: boolean): void {
    this.#swiped = isSwiped ? route : undefined
    this.notifyListeners()
  }

  /** Whether nothing beneath the route is seen. */
  covers(route: Route): boolean {
    return route.isOpaque && route.status.value === 'completed' && route !== this.#swiped
  }

  /** Ends it with all its routes. */
  override dispose(): void {
    this.#routes = []
    for (const route of this.#shown.toReversed()) this.#drop(route)
    this.floating.dispose()
    super.dispose()
  }

  #take(route: Route): boolean {
    if (route.navigator || route.isDisposed) throw new Error('A route is pushed only once')
    if (this.isDisposed) {
      route.dispose()
      return false
    }
    route.navigator = this
    return true
  }

  #enter(route: Route, removed: readonly Route[]): void {
    const isFirst = this.#shown.length === 0
    this.#shown = [...this.#shown, route]
    this.#replaced.set(route, removed)
    if (isFirst) this.#setStatus(route, 'completed')
    else this.#move(route, 'forward')
  }

  #move(route: Route, direction: 'forward' | 'reverse'): void {
    this.#setStatus(route, direction)
    const end = untilMoved(this.context.element?.tree, timeOf(route.transition, direction), () => {
      if (route.status.value !== direction) return
      if (direction === 'reverse') return this.#drop(route)
      this.#setStatus(route, 'completed')
      this.#dropReplaced(route)
    })
    this.#moves.set(route, end)
  }

  #drop(route: Route): void {
    if (!this.#shown.includes(route)) return
    this.#shown = this.#shown.filter(other => other !== route)
    this.#setStatus(route, 'dismissed')
    this.#moves.get(route)?.()
    this.#dropReplaced(route)
    attempt('Ending a route', () => route.dispose())
  }

  #dropReplaced(route: Route): void {
    const replaced = this.#replaced.get(route) ?? []
    this.#replaced.delete(route)
    for (const gone of replaced) this.#drop(gone)
  }

  #setStatus(moved: Route, status: TransitionStatus): void {
    moved.setStatus(status)
    let covering: Route | undefined
    for (const route of this.#shown.toReversed()) {
      route.setCoverStatus(covering?.status.value ?? 'dismissed')
      if (route.isOpaque) covering = route
    }
    this.notifyListeners()
  }

  #tell(tell: (observer: NavigatorObserver) => void): void {
    for (const observer of this.observers) {
      attempt(`${observer.constructor.name}, which observes a navigator,`, () => tell(observer))
    }
  }
}

interface NavigatorElementProps extends ElementProps {
  /** The phone's back; only the outermost navigator listens. */
  onBack?: () => void
  children?: ReactNode
}
const NavigatorElement = element<NavigatorElementProps>('navigator')

export interface NavigatorViewProps {
  navigatorKey?: NavigatorKey
  /** The view of the first route. */
  home?: ReactNode
  /** The name of the first route, where there is no `home`. */
  initialRoute?: string
  generateRoute?: RouteFactory
  /** They are told in this order. */
  observers?: readonly NavigatorObserver[]
}

/** The place of a navigator and all that it shows. What every screen needs above it goes around this view. */
export function NavigatorView(props: NavigatorViewProps) {
  const around = useViewContext()
  const own = useRef<Navigator>(undefined)
  own.current ??= new Navigator(around)
  const navigator = own.current
  navigator.generateRoute = props.generateRoute
  navigator.observers = props.observers ?? []
  useListenable(navigator)
  const home = useRef<Route>(undefined)

  const { navigatorKey } = props
  useLayoutEffect(() => {
    if (!navigatorKey) return
    navigatorKey.current = navigator
    return () => {
      if (navigatorKey.current === navigator) navigatorKey.current = undefined
    }
  }, [navigatorKey, navigator])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the first route is made once
  useLayoutEffect(() => {
    if (props.initialRoute !== undefined) void navigator.pushNamed(props.initialRoute)
    else {
      home.current = new Route({ build: () => undefined })
      void navigator.push(home.current)
    }
    return () => navigator.dispose()
  }, [navigator])

  const isOutermost = around.navigator === undefined
  let isCovered = false
  const routes = navigator.shown
    .toReversed()
    .map(route => {
      const view = (
        <RouteView
          key={route.id}
          route={route}
          isCovered={isCovered}
          view={route === home.current ? props.home : undefined}
        />
      )
      isCovered ||= navigator.covers(route)
      return view
    })
    .toReversed()
  return (
    <NavigatorElement
      ref={navigator.ref}
      onBack={isOutermost ? () => unawaited(navigator.maybePop(), 'Going back') : undefined}
    >
      <Inherited of={inheritedNavigator} value={navigator}>
        <Inherited of={floatingLayerKey} value={navigator.floating}>
          <Place of={navigator.context} />
          {routes}
          <FloatingEntries layer={navigator.floating} />
        </Inherited>
      </Inherited>
    </NavigatorElement>
  )
}

/** Makes the context one of this place. */
function Place({ of: context }: { of: ViewContext }) {
  usePlaceOf(context)
  return null
}

/** Lets `guard` decide whether the route around the view may go. An outer view's guard is asked before an inner one's. */
export function useBackGuard(guard: BackGuard): void {
  const route = useInherited(routeKey)
  const latest = useRef(guard)
  latest.current = guard
  const order = useRef<number>(undefined)
  order.current ??= nextGuardOrder()
  useLayoutEffect(() => route?.addBackGuard(() => latest.current(), order.current), [route])
}
