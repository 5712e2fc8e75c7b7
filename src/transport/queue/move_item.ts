import { pq2log } from '#src/engine/transport_loggers.ts'
import type { TransportItem } from '../tracks/transport_item.ts'
import type { InsertionPoint } from './play_queue_state.ts'
import type { TarnQueue } from './tarn_queue.ts'

/** Puts an entry of the queue elsewhere. The current one plays on, and the others move around it. */
export function moveItem(
  queue: TarnQueue,
  item: TransportItem,
  point: InsertionPoint,
  reference: TransportItem | undefined,
): void {
  const index = queue.findIndex(item)
  if (index === undefined) return pq2log.severe('moveItem error (index == null)')
  const isRelative = point === 'after' || point === 'before'
  const referenceIndex = reference && reference !== item ? queue.findIndex(reference) : undefined
  if (isRelative && referenceIndex === undefined) {
    const operation = item === queue.current ? '_moveCurrent' : 'moveItem'
    return pq2log.severe(`${operation} error (reference:${reference ?? null} referenceIndex:null)`)
  }

  // Without the entry, what came after it is one further to the front.
  const place = (referenceIndex ?? 0) - (index < (referenceIndex ?? 0) ? 1 : 0)
  const target = { start: 0, end: queue.length, before: place, after: place + 1 }[point]
  if (item === queue.current) return queue.moveCurrent(target)
  const withinUpcoming =
    isRelative && item.queuePosition === 'Upcoming' && reference?.queuePosition === 'Upcoming'
  queue.removeAt(index, withinUpcoming)
  if (point === 'start') queue.addFirstHistory(item)
  else if (point === 'end') queue.addLastUpcoming([item])
  else queue.insertAt(target, item, withinUpcoming)
}
