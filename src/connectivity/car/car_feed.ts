import {
  defer,
  distinctUntilChanged,
  map,
  type Observable,
  Subject,
  type Subscription,
  startWith,
} from 'rxjs'
import { isEqual } from '#common/equality.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { isSignedOut } from '#src/connectivity/network/predicates.ts'
import { type CarState, CarWait } from './car_wait.ts'

/** What cars show of the connection. */
export class CarFeed {
  readonly changes = new Subject<CarState>()
  /** Whether somebody has to sign in, now and from now on: a phone that is offline by choice may need that too. */
  readonly signedOut: Observable<boolean>
  readonly #controller: ConnectivityCubit
  readonly #subscription: Subscription
  #wait: CarWait

  constructor(controller: ConnectivityCubit) {
    this.#controller = controller
    this.#wait = new CarWait(controller.state)
    this.signedOut = defer(() =>
      controller.stream.pipe(startWith(controller.state), map(isSignedOut), distinctUntilChanged()),
    )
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
