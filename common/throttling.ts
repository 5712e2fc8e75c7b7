import { Observable, Subject } from 'rxjs'
import { ChangeNotifier, type Listenable, ValueNotifier } from './change_notifier.ts'
import { clock, type Timer } from './clock.ts'
import { isEqual } from './equality.ts'
import { unawaited } from './failures.ts'

/**
 * Runs an action at once and again at the end of the interval, and drops what is asked for in between. As a stream it
 * tells false when an interval begins and true when it ends.
 */
export class Throttling extends Observable<boolean> {
  readonly duration: number
  readonly #state: Subject<boolean>
  #isReady = true
  #isClosed = false

  constructor({ duration = 1000 } = {}) {
    const state = new Subject<boolean>()
    super(subscriber => state.subscribe(subscriber))
    this.#state = state
    this.duration = duration
  }

  /** What the action gives, or none when it was dropped. */
  throttle<T>(action: () => T): T | undefined {
    if (!this.#isReady) return undefined
    this.#state.next(false)
    this.#isReady = false
    clock.after(this.duration, () => {
      this.#isReady = true
      if (this.#isClosed) return
      this.#state.next(true)
      unawaited(Promise.try(action), 'throttled action')
    })
    return action()
  }

  close(): void {
    this.#isClosed = true
    this.#state.complete()
  }
}

/** Runs the newest action once nothing has been asked for during the delay. */
export class Debouncing {
  readonly duration: number
  #timer: Timer | undefined

  constructor({ duration }: { duration: number }) {
    this.duration = duration
  }

  get isActive(): boolean {
    return this.#timer !== undefined
  }

  debounce(action: () => unknown): void {
    this.cancel()
    const timer = clock.after(this.duration, () => {
      const run = Promise.try(action).finally(() => {
        if (this.#timer === timer) this.#timer = undefined
      })
      unawaited(run, 'debounced action')
    })
    this.#timer = timer
  }

  cancel(): void {
    this.#timer?.cancel()
    this.#timer = undefined
  }
}

/** Takes over the newest value of a burst 750 ms after the burst's first. */
export class DebouncingValueNotifier<T> extends ValueNotifier<T> {
  #pending: { readonly value: T } | undefined
  #timer: Timer | undefined

  override get value(): T {
    return super.value
  }

  override set value(value: T) {
    if (this.#pending && isEqual(this.#pending.value, value)) return
    this.#pending = { value }
    if (!this.#timer?.isActive) this.#timer = clock.after(750, this.#apply)
  }

  override dispose(): void {
    this.#timer?.cancel()
    super.dispose()
  }

  readonly #apply = () => {
    if (!this.#pending || isEqual(this.#pending.value, super.value)) return
    super.value = this.#pending.value
    this.#pending = undefined
  }
}

/** Tells of its sources' changes at most once an interval, at its end. */
export class ThrottlingChangeNotifierWrapper extends ChangeNotifier {
  readonly #sources: readonly Listenable[]
  #timer: Timer | undefined

  constructor(...sources: Listenable[]) {
    super()
    this.#sources = sources
    for (const source of sources) source.addListener(this.#handleNotification)
  }

  override dispose(): void {
    for (const source of this.#sources) source.removeListener(this.#handleNotification)
    this.#timer?.cancel()
    super.dispose()
  }

  readonly #handleNotification = () => {
    if (!this.#timer?.isActive) this.#timer = clock.after(1200, () => this.notifyListeners())
  }
}

/** One signal a change; listens to the notifier only while it is listened to. */
export function changeSignalOf(notifier: Listenable): Observable<void> {
  return new Observable(subscriber => {
    const onChange = () => subscriber.next()
    notifier.addListener(onChange)
    return () => notifier.removeListener(onChange)
  })
}
