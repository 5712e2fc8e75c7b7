import { clock, type Timer } from '#common/clock.ts'
import { type SyncResult, WaitingSyncs } from './waiting_syncs.ts'

const duration = 2000

/** Keeps synchronisations back for a moment, while something that matters more is loading. */
export class SyncHold {
  readonly #waiting = new WaitingSyncs()
  #timer: Timer | undefined

  get isHolding(): boolean {
    return this.#timer?.isActive ?? false
  }

  /** Begins the time anew; `release` runs at its end. */
  hold(release: () => Promise<SyncResult>): void {
    this.#timer?.cancel()
    this.#timer = clock.after(duration, () => this.#waiting.serve(release))
  }

  waitForRelease(): Promise<SyncResult> {
    return this.#waiting.wait()
  }
}
