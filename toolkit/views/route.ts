import type { ReactNode } from 'react'
import { ChangeNotifier, type ValueListenable, ValueNotifier } from '#common/change_notifier.ts'
import { reportFailure } from '#common/failures.ts'
import { fade, type Transition, type TransitionStatus } from '../transitions.ts'
import { KeptValues } from './kept_values.ts'
import type { Navigator } from './navigator.tsx'
import type { Color } from './style.ts'

/** What lies between a route and those beneath it, over the whole navigator. */
export interface Barrier {
  color?: Color
  /** Blurs what lies beneath, by this many pixels. */
  blur?: number
  /** A tap on it asks the route to go, as back does. */
  isDismissible?: boolean
}

export interface RouteOptions<T = unknown> {
  name?: string
  /** What was asked for along with the name. */
  data?: unknown
  build(route: Route<T>): ReactNode
  /** Covers all beneath it, which is then neither painted nor seen; true unless told otherwise. */
  isOpaque?: boolean
  /** A finger that comes in from the edge where reading begins moves it away, as back does. Left out, opaque routes do so. */
  swipesBack?: boolean
  /** Keeps its views while an opaque route covers it; true unless told otherwise. */
  maintainState?: boolean
  transition?: Transition
  barrier?: Barrier
  /** Set for what is a dialog to a screen reader; it names it. An empty text leaves that to what is in it. */
  dialogLabel?: string
}

let nextId = 0

/** Says whether the route may go. */
export type BackGuard = () => boolean | Promise<boolean>

/** A screen, dialog, sheet or menu on a navigator, from when it is pushed until it has gone. It is pushed once. */
export class Route<T = unknown> extends ChangeNotifier {
  readonly id = nextId++
  readonly name: string | undefined
  readonly data: unknown
  /** None before it is pushed and after it has gone. */
  navigator: Navigator | undefined
  /** Settles when the route is closed, ahead of its leaving transition: the value that it was closed with, or none. */
  readonly result: Promise<T | undefined>
  /** What its views leave for those that take their place. */
  readonly kept = new KeptValues()
  readonly #options: RouteOptions<T>
  readonly #status = new ValueNotifier<TransitionStatus>('dismissed')
  readonly #coverStatus = new ValueNotifier<TransitionStatus>('dismissed')
  readonly #guards: { order: number; guard: BackGuard }[] = []
  #maintainState: boolean
  #builds = 0
  #settle!: (value: T | undefined) => void

  constructor(options: RouteOptions<T>) {
    super()
    this.#options = options
    this.name = options.name
    this.data = options.data
    this.#maintainState = options.maintainState ?? true
    this.result = new Promise(resolve => {
      this.#settle = resolve
    })
  }

  // — What it is; a subclass may decide otherwise, and calls `rebuild` when its answer changes —

  build(): ReactNode {
    return this.#options.build(this)
  }

  get isOpaque(): boolean {
    return this.#options.isOpaque ?? true
  }

  get swipesBack(): boolean {
    return this.#options.swipesBack ?? this.isOpaque
  }

  get transition(): Transition {
    return this.#options.transition ?? fade
  }

  get barrier(): Barrier | undefined {
    return this.#options.barrier
  }

  get dialogLabel(): string | undefined {
    return this.#options.dialogLabel
  }

  get maintainState(): boolean {
    return this.#maintainState
  }

  set maintainState(value: boolean) {
    if (this.#maintainState === value) return
    this.#maintainState = value
    this.notifyListeners()
  }

  /** How often it was told to build anew. */
  get builds(): number {
    return this.#builds
  }

  rebuild(): void {
    this.#builds++
    this.notifyListeners()
  }

  // — Where it stands —

  /** On its navigator, and neither closed nor removed. */
  get isActive(): boolean {
    return this.navigator?.routes.includes(this as Route) ?? false
  }

  /** Active, and above all others. */
  get isCurrent(): boolean {
    return this.navigator?.current === this
  }

  get isFirst(): boolean {
    return this.navigator?.routes[0] === this
  }

  /** How far it has come with entering or leaving. */
  get status(): ValueListenable<TransitionStatus> {
    return this.#status
  }

  /** How far an opaque route above has come with covering it; dismissed while there is none. */
  get coverStatus(): ValueListenable<TransitionStatus> {
    return this.#coverStatus
  }

  /** Takes it off its navigator, as long as it is the topmost one there: a second tap on a way out does nothing. */
  close(value?: T): void {
    if (this.isCurrent) this.navigator!.pop(value)
  }

  /** Takes it off its navigator, wherever it stands there: beneath another one it goes without a transition or a value. */
  leave(): void {
    if (this.isCurrent) this.close()
    else this.navigator?.remove(this as Route)
  }

  // — Going back —

  /**
   * Asks `guard` before the phone's back, a tap on the barrier or `maybePop` closes the route. Guards are asked by
   * `order`, and the first refusal ends it. Answers a function that takes the guard away.
   */
  addBackGuard(guard: BackGuard, order = nextGuardOrder()): () => void {
    const entry = { order, guard }
    this.#guards.push(entry)
    this.#guards.sort((a, b) => a.order - b.order)
    return () => {
      this.#guards.splice(this.#guards.indexOf(entry), 1)
    }
  }

  /** A guard that fails has no say. */
  async mayGo(): Promise<boolean> {
    for (const { guard } of [...this.#guards]) {
      try {
        if (!(await guard())) return false
      } catch (error) {
        reportFailure(error, `A back guard of the route ${this.name ?? ''}`)
      }
    }
    return true
  }

  // — Called by the navigator —

  /** The route is closed; its leaving transition is still to come. A subclass adds to this. */
  didPop(value: T | undefined): void {
    this.#settle(value)
  }

  setStatus(status: TransitionStatus): void {
    this.#status.value = status
  }

  setCoverStatus(status: TransitionStatus): void {
    this.#coverStatus.value = status
  }

  /** It has gone from the screen for good. A subclass adds to this. */
  override dispose(): void {
    this.#settle(undefined)
    this.navigator = undefined
    super.dispose()
  }
}

let guardOrders = 0
export const nextGuardOrder = (): number => guardOrders++
