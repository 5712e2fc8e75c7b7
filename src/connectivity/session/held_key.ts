import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { ControllerTimer } from '#src/connectivity/timing/controller_timer.ts'
import type { ReportingHolder } from '#src/connectivity/timing/reporting_holder.ts'
import type { KeyStore } from './key_protocol.ts'
import { isRenewalDue, renewalWait } from './key_times.ts'
import type { KeyMaterial } from './session_records.ts'

/**
 * A planned moment on both clocks. It has come when either has reached it, so that neither a phone that slept nor a clock
 * that was set puts it off.
 */
export interface Due {
  readonly elapsed: number
  readonly wall: number
}

export const isDue = (due: Due | undefined): boolean =>
  due !== undefined && (clock.elapsed() >= due.elapsed || clock.now() >= due.wall)

type Owner = Pick<ReportingHolder<unknown>, 'settle' | 'addError'>

/** The key of the session, and what renewing it and fetching its keypair have in common. */
export class HeldKey {
  material: KeyMaterial | undefined
  /** Whose keypair the session wants. */
  serverId: string | undefined
  /** The network may be used. */
  isOnline = true
  isForeground = true
  readonly #owner: Owner
  readonly #store: KeyStore
  readonly #runDue: () => void
  readonly #timer: ControllerTimer
  #generation = 0
  #episode = 0
  #saved: Promise<void> = Promise.resolve()

  constructor(owner: Owner, store: KeyStore, runDue: () => void) {
    this.#owner = owner
    this.#store = store
    this.#runDue = runDue
    this.#timer = new ControllerTimer(runDue)
  }

  /** Tells the keys apart that were held one after the other. */
  get generation(): number {
    return this.#generation
  }

  /** Resolves when the store holds what was held when this was asked. */
  get saved(): Promise<void> {
    return this.#saved
  }

  adopt(material: KeyMaterial): void {
    this.material = material
    this.#generation++
  }

  persist(): void {
    const material = this.material
    this.#saved = this.#saved
      .then(() => (material ? this.#store.write(material) : this.#store.clear()))
      .catch(error => this.#owner.addError(error))
  }

  /** What is under way belongs to the past: nobody hears of its result. */
  startEpisode(): void {
    this.#episode++
  }

  /** Asks the cloud, hands on the answer, and sees to what is due after it. */
  exchange<T>(ask: () => Promise<T>, fallback: T, handle: (answer: T) => void): void {
    const episode = this.#episode
    const answered = this.#owner.settle(ask, fallback, answer => {
      if (episode !== this.#episode) return
      handle(answer)
      this.#runDue()
    })
    unawaited(answered, 'handling an answer about the session')
  }

  dueAfter(wait: number): Due {
    return this.#dueAt(wait, clock.now() + wait)
  }

  /** After this time, or at that time of day if that comes first. */
  dueAfterOrAt(wait: number, time: number): Due {
    return this.#dueAt(Math.min(wait, time - clock.now()), time)
  }

  /** In time for something that ends then. `dueNow`: at once when it is high time; else never in a hurry. */
  planAt(end: number, { dueNow = false } = {}): Due {
    const now = clock.now()
    return this.dueAfter(dueNow && isRenewalDue(end, now) ? 0 : renewalWait(end, now))
  }

  close(): void {
    this.#timer.close()
  }

  #dueAt(wait: number, wall: number): Due {
    const elapsed = clock.elapsed() + wait
    this.#timer.wakeAt(elapsed)
    return { elapsed, wall }
  }
}
