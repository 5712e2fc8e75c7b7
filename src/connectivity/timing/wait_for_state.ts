import { clock } from '#common/clock.ts'
import type { StateHolder } from '#common/state_holder.ts'

interface WaitOptions<T> {
  /** Milliseconds. */
  readonly limit?: number | undefined
  /** What the wait gives when the limit passes. */
  readonly atLimit?: T
  readonly signal?: AbortSignal | undefined
}

/**
 * The first thing that `select` finds in the present state or a later one. None when the holder closes or the signal is
 * aborted first.
 */
export function waitForState<S, T>(
  holder: Pick<StateHolder<S>, 'state' | 'stream'>,
  select: (state: S) => T | undefined,
  { limit, atLimit, signal }: WaitOptions<T> = {},
): Promise<T | undefined> {
  const present = select(holder.state)
  if (present !== undefined || signal?.aborted) return Promise.resolve(present)
  return new Promise(resolve => {
    const finish = (result?: T) => {
      timer?.cancel()
      signal?.removeEventListener('abort', onAbort)
      subscription.unsubscribe()
      resolve(result)
    }
    const onAbort = () => finish()
    const timer = limit === undefined ? undefined : clock.after(limit, () => finish(atLimit))
    signal?.addEventListener('abort', onAbort)
    const subscription = holder.stream.subscribe({
      next: state => {
        const found = select(state)
        if (found !== undefined) finish(found)
      },
      // A holder that has long been closed completes while it is being subscribed to.
      complete: () => queueMicrotask(finish),
    })
  })
}
