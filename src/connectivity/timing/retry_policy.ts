import { random } from '#common/random.ts'

const seconds = 1000
const retryLadder = [1, 2, 4, 8, 16, 30].map(step => step * seconds)
const spreadShare = 0.2

/** The longest pause of the retry ladder. */
export const longestRetryPause = 30 * seconds

/** Waits that double from `floor` up to `max`, in milliseconds. */
export interface Backoff {
  readonly floor: number
  readonly max: number
}

/** `attempt` counts from 0. */
export function waitBeforeRetry({ floor, max }: Backoff, attempt: number): number {
  return Math.min(floor * 2 ** checked(attempt), max)
}

export interface AuthBackoffs {
  /** Before the cloud is asked again about an account that is locked. */
  readonly lockoutDiscover: Backoff
  /** … after it refused to answer. */
  readonly refusedDiscover: Backoff
  /** Before a renewal of the session's key after a denied one. */
  readonly deniedRenewal: Backoff
  /** … while the key has run out. */
  readonly runOutRenewal: Backoff
}

/** The number that the maker has set from afar under this name, or none. */
export type IntReader = (name: string) => number | undefined

/** How long to wait before trying again. All times are milliseconds. */
export class RetryPolicy {
  readonly #readInt: IntReader

  constructor(readInt: IntReader) {
    this.#readInt = readInt
  }

  /** `attempt` counts from 0. */
  backoff(attempt: number): number {
    return retryLadder[checked(attempt)] ?? longestRetryPause
  }

  /** A fifth longer or shorter at most. */
  spread(wait: number): number {
    return Math.round(wait * (1 + spreadShare * (2 * random.next() - 1)))
  }

  /** A fifth longer at most. */
  spreadUpward(wait: number): number {
    return Math.round(wait * (1 + spreadShare * Math.abs(2 * random.next() - 1)))
  }

  /** Read afresh each time, since the maker may change them. */
  get auth(): AuthBackoffs {
    return {
      lockoutDiscover: this.#remote('lockout_discover', 5, 300),
      refusedDiscover: this.#remote('refused_discover', 1, 300),
      deniedRenewal: this.#remote('denied_renewal', 30, 720),
      runOutRenewal: this.#remote('run_out_renewal', 5, 720),
    }
  }

  lockedDiscoverWait(attempt: number): number {
    return waitBeforeRetry(this.auth.lockoutDiscover, attempt)
  }

  refusedDiscoverWait(attempt: number): number {
    return this.spreadUpward(waitBeforeRetry(this.auth.refusedDiscover, attempt))
  }

  #remote(name: string, defaultFloor: number, defaultMax: number): Backoff {
    const read = (end: string) => this.#readInt(`tarnmobile.connectivity.${name}_backoff_${end}_seconds`)
    const [floor, max] = [read('floor'), read('max')]
    const isSound = floor !== undefined && max !== undefined && floor > 0 && max >= floor
    return isSound
      ? { floor: floor * seconds, max: max * seconds }
      : { floor: defaultFloor * seconds, max: defaultMax * seconds }
  }
}

function checked(attempt: number): number {
  if (attempt < 0) throw new RangeError(`attempt: ${attempt} is negative`)
  return attempt
}
