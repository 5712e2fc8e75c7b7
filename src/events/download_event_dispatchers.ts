/*
 * Turns frequent download notices into few bus events. Each dispatcher wraps every notice in an
 * event and passes it to its own coalescing dispatcher, so queue and item changes are joined
 * separately.
 */
import { CoalescableBusEventDispatcher } from './coalescable_bus_event_dispatcher.ts'
import { DownloadableItemsChangeEvent, DownloadQueueChangeEvent, type EventObjectId } from './events.ts'

export class DownloadQueueChangeEventDispatcher {
  /**
   * These events carry no payload, so the last can stand for all.
   */
  readonly #dispatcher = new CoalescableBusEventDispatcher<DownloadQueueChangeEvent>(events => events.at(-1))

  notifyQueueChange(): void {
    this.#dispatcher.executeCoalescableAction(new DownloadQueueChangeEvent())
  }
}

/** One event for all items that change within 100 ms, each item once. */
export class DownloadableItemChangeEventDispatcher {
  readonly #dispatcher = new CoalescableBusEventDispatcher<DownloadableItemsChangeEvent>(events => {
    const ids = new Map<string, EventObjectId>()
    // The first mention keeps its place, and only objectId is compared: a, b and then b, c give a,
    // b, c.
    for (const id of events.flatMap(event => event.payload.objectIds))
      if (!ids.has(id.objectId)) ids.set(id.objectId, id)
    // Bursts of empty lists alone end without an event.
    return ids.size > 0 ? new DownloadableItemsChangeEvent([...ids.values()]) : undefined
  })

  notifyItemChange(objectId: EventObjectId): void {
    this.notifyItemsChange([objectId])
  }

  notifyItemsChange(objectIds: readonly EventObjectId[]): void {
    this.#dispatcher.executeCoalescableAction(new DownloadableItemsChangeEvent(objectIds))
  }
}
