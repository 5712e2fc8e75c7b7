import { clock, type Timer } from './clock.ts'

/** Collects events while a scope is open and acts once on all of them when the outermost one closes. */
export abstract class CoalescableBehavior<E, C> {
  #coalescingCount = 0
  #pendingData: E[] = []

  protected abstract coalesceData(events: readonly E[]): C | undefined
  protected abstract executeCoalescedAction(coalesced: C | undefined): void

  executeCoalescableAction(event: E): void {
    if (this.#coalescingCount > 0) this.#pendingData.push(event)
    else this.executeCoalescedAction(this.coalesceData([event]))
  }

  startCoalescing(): void {
    this.#coalescingCount++
  }

  endCoalescing(): void {
    if (this.#coalescingCount === 0 || --this.#coalescingCount > 0) return
    const events = this.#pendingData
    this.#pendingData = []
    this.executeCoalescedAction(this.coalesceData(events))
  }
}

/** The first event of a quiet period opens a window of 100 ms, which later ones don't extend. */
export abstract class ThrottlingCoalescableBehavior<E, C> extends CoalescableBehavior<E, C> {
  #throttlingTimer: Timer | undefined

  override executeCoalescableAction(event: E): void {
    if (!this.#throttlingTimer?.isActive) {
      this.startCoalescing()
      this.#throttlingTimer = clock.after(100, () => this.endCoalescing())
    }
    super.executeCoalescableAction(event)
  }
}
