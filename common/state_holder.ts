import { Observable, Subject } from 'rxjs'
import { isEqual } from './equality.ts'
import { reportFailure } from './failures.ts'

/**
 * Holds a current state and emits only changed ones. `state` is the new one at once; the stream delivers it in a
 * later microtask, so whoever emits never runs its listeners.
 */
export class StateHolder<S> {
  readonly #changes = new Subject<S>()
  #state: S
  #closed = false

  constructor(initial: S) {
    this.#state = initial
  }

  get state(): S {
    return this.#state
  }

  get isClosed(): boolean {
    return this.#closed
  }

  /** Every state emitted after subscribing, one by one and in order. */
  readonly stream: Observable<S> = new Observable<S>(subscriber => {
    return this.#changes.subscribe({
      next: state => {
        try {
          subscriber.next(state)
        } catch (error) {
          reportFailure(error, `listener of ${this.constructor.name}`)
        }
      },
      complete: () => subscriber.complete(),
    })
  })

  emit(state: S): void {
    if (this.#closed) throw new Error(`${this.constructor.name} is closed and takes no more states`)
    if (this.isSameState(this.#state, state)) return
    this.#state = state
    queueMicrotask(() => this.#changes.next(state))
  }

  /** States are the same when their fields are; a holder of something larger may judge otherwise. */
  protected isSameState(current: S, next: S): boolean {
    return isEqual(current, next)
  }

  close(): void {
    if (this.#closed) return
    this.#closed = true
    queueMicrotask(() => this.#changes.complete())
  }
}
