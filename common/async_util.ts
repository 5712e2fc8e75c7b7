import { unawaited } from './failures.ts'

/** For values that may be at hand already: then they are acted on at once, in the same frame, and otherwise later. */
export const AsyncUtil = {
  futureOrResult<T>(value: T | Promise<T>, onResult: (result: T) => void): void {
    if (value instanceof Promise) unawaited(value.then(onResult), 'what waits for a value')
    else onResult(value)
  },

  /**
   * With all values, in their order. When some are still to come it gives a promise, which fails with the first failure
   * once all have ended.
   */
  multipleFutureOrResults<T>(
    values: readonly (T | Promise<T>)[],
    onResults: (results: T[]) => void,
  ): Promise<void> | undefined {
    const isAtHand = (value: T | Promise<T>): value is T => !(value instanceof Promise)
    if (values.every(isAtHand)) {
      onResults([...values])
      return undefined
    }
    return Promise.allSettled(values).then(outcomes => {
      const failure = outcomes.find(outcome => outcome.status === 'rejected')
      if (failure) throw failure.reason
      onResults(outcomes.map(outcome => (outcome as PromiseFulfilledResult<Awaited<T>>).value))
    })
  },
}
