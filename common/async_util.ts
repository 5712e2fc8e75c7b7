import { unawaited } from './failures.ts'

/** Something that one may cease to wait for; it goes on by itself. */
export class CancelableOperation {
  /** Fails as the work does. It never ends once the operation is cancelled. */
  readonly finished: Promise<void>
  #isCanceled = false

  constructor(work: Promise<void>) {
    this.finished = new Promise((resolve, reject) => {
      work.then(
        () => this.#isCanceled || resolve(),
        error => this.#isCanceled || reject(error),
      )
    })
  }

  cancel(): void {
    this.#isCanceled = true
  }
}

/**
 * For values that may be at hand already, such as the library's things in views: then they are acted on at once, in the
 * same frame, and otherwise later. For whoever writes a view that reads such values by itself: those that are there have
 * hooks for it.
 */
export const AsyncUtil = {
  futureOrResult<T>(value: T | Promise<T>, onResult: (result: T) => void): void {
    if (value instanceof Promise) unawaited(value.then(onResult), 'what waits for a value')
    else onResult(value)
  },

  /**
   * With all values, in their order. When some are still to come it gives an operation, which fails with the first
   * failure once all have ended.
   */
  multipleFutureOrResults<T>(
    values: readonly (T | Promise<T>)[],
    onResults: (results: T[]) => void,
  ): CancelableOperation | undefined {
    const isAtHand = (value: T | Promise<T>): value is T => !(value instanceof Promise)
    if (values.every(isAtHand)) {
      onResults([...values])
      return undefined
    }
    const all = Promise.all(values) as Promise<T[]>
    return new CancelableOperation(
      Promise.allSettled([all, ...values])
        .then(() => all)
        .then(onResults),
    )
  },
}
