/*
 * Joins a burst of events into one for the bus. The base class does the gathering; the callback
 * given here decides what the gathered events become.
 */
import { ThrottlingCoalescableBehavior } from '#common/coalescing.ts'
import { bus, type Event } from './event_bus.ts'

/** Makes at most one bus event of all that come within 100 ms. */
export class CoalescableBusEventDispatcher<E extends Event> extends ThrottlingCoalescableBehavior<E, E> {
  readonly #coalescingCallback: (events: readonly E[]) => E | undefined

  constructor(coalescingCallback: (events: readonly E[]) => E | undefined) {
    super()
    this.#coalescingCallback = coalescingCallback
  }

  protected override coalesceData(events: readonly E[]): E | undefined {
    return this.#coalescingCallback(events)
  }

  protected override executeCoalescedAction(event: E | undefined): void {
    // A callback that gives undefined drops the whole burst without an event.
    if (event) bus.emit(event)
  }
}
