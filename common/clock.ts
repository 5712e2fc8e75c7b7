export interface Timer {
  readonly isActive: boolean
  cancel(): void
}

/** All time in the application comes from here, so that a test can play a whole evening in milliseconds. */
export interface Clock {
  /** Milliseconds since 1970, as the phone's own clock has them: it may be set back or forward. */
  now(): number
  /** Milliseconds that only ever grow, for measuring how long something takes. */
  elapsed(): number
  after(milliseconds: number, action: () => void): Timer
  every(milliseconds: number, action: () => void): Timer
}

// A timer of Node's with a longer delay would run at once.
const longestDelay = 2 ** 31 - 1

class SystemTimer implements Timer {
  isActive = true
  #handle: NodeJS.Timeout

  constructor(milliseconds: number, action: () => void, repeats: boolean) {
    const delay = Math.min(Math.max(milliseconds, 0), longestDelay)
    if (repeats) {
      this.#handle = setInterval(action, delay)
    } else {
      this.#handle = setTimeout(() => {
        this.isActive = false
        action()
      }, delay)
    }
  }

  cancel(): void {
    this.isActive = false
    clearTimeout(this.#handle)
  }
}

export const realClock: Clock = {
  now: () => Date.now(),
  elapsed: () => performance.now(),
  after: (milliseconds, action) => new SystemTimer(milliseconds, action, false),
  every: (milliseconds, action) => new SystemTimer(milliseconds, action, true),
}

let current = realClock

/** The one clock. Always ask it anew: a test may have replaced it. */
export const clock: Clock = {
  now: () => current.now(),
  elapsed: () => current.elapsed(),
  after: (milliseconds, action) => current.after(milliseconds, action),
  every: (milliseconds, action) => current.every(milliseconds, action),
}

export function replaceClock(next: Clock | undefined): void {
  current = next ?? realClock
}

/** Resolves after this time, or rejects with the signal's reason when that is aborted first. */
export function delay(milliseconds: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    if (signal?.aborted) return reject(signal.reason)
    const onAbort = () => {
      timer.cancel()
      reject(signal?.reason)
    }
    const timer = clock.after(milliseconds, () => {
      signal?.removeEventListener('abort', onAbort)
      resolve()
    })
    signal?.addEventListener('abort', onAbort, { once: true })
  })
}

export class TimeoutError extends Error {
  override name = 'TimeoutError'
}

/**
 * What `promise` gives, or a TimeoutError when it takes longer. The loser goes on by itself: its later failure is
 * swallowed, so abort it where it can be aborted.
 */
export function withTimeout<T>(
  promise: Promise<T>,
  milliseconds: number,
  what = 'The operation',
): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = clock.after(milliseconds, () =>
      reject(new TimeoutError(`${what} took longer than ${milliseconds} ms`)),
    )
    promise.then(
      value => {
        timer.cancel()
        resolve(value)
      },
      error => {
        timer.cancel()
        reject(error)
      },
    )
  })
}
