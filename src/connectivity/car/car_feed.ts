import {
  defer,
  distinctUntilChanged,
  map,
  merge,
  type Observable,
  Subject,
  type Subscription,
  skip,
  startWith,
} from 'rxjs'
import { isEqual } from '#common/equality.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { isSignedOut } from '#src/connectivity/network/predicates.ts'
import { type CarState, CarWait } from './car_wait.ts'

/** What one car shows of the connection, from the moment when it was attached. */
export class CarStates {
  readonly changes = new Subject<CarState>()
  readonly #controller: ConnectivityCubit
  readonly #subscription: Subscription
  #wait: CarWait

  constructor(controller: ConnectivityCubit) {
    this.#controller = controller
    this.#wait = new CarWait(controller.state)
    this.#subscription = controller.stream.subscribe(facts => {
      const before = this.#wait.state
      this.#wait = new CarWait(facts, this.#wait)
      if (!isEqual(before, this.#wait.state)) this.changes.next(this.#wait.state)
    })
  }

  get current(): CarState {
    return new CarWait(this.#controller.state, this.#wait).state
  }

  close(): void {
    this.#subscription.unsubscribe()
    this.changes.complete()
  }
}

/** Gives each car its own states, and ends them all. */
export class CarFeed {
  readonly #controller: ConnectivityCubit
  readonly #attached = new Set<CarStates>()
  readonly #first: CarStates

  constructor(controller: ConnectivityCubit) {
    this.#controller = controller
    this.#first = this.attach()
  }

  /** Whoever attaches closes it. */
  attach(): CarStates {
    const states = new CarStates(this.#controller)
    this.#attached.add(states)
    states.changes.subscribe({ complete: () => this.#attached.delete(states) })
    return states
  }

  get current(): CarState {
    return this.#first.current
  }

  get changes(): Observable<CarState> {
    return this.#first.changes
  }

  close(): void {
    for (const states of [...this.#attached]) states.close()
  }
}

/** Ticks whenever a car has to look at its connection anew, for signing in or out too. */
export function carConnectionChanges(feed: CarFeed, controller: ConnectivityCubit): Observable<void> {
  const signing = defer(() =>
    controller.stream.pipe(startWith(controller.state), map(isSignedOut), distinctUntilChanged(), skip(1)),
  )
  return merge(feed.changes, signing).pipe(map(() => {}))
}
