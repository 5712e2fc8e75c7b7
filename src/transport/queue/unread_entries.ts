import type { TransportItem } from '../tracks/transport_item.ts'

/** An entry of the queue; none stands for the queue's beginning. */
type Place = TransportItem | undefined

const none: readonly string[] = []

/**
 * Stored entries of the queue that can't be read for now, as JSON texts. Each stays behind the entry that it followed,
 * so that a queue that was opened without a network is whole again when there is one.
 */
export class UnreadEntries {
  readonly #texts = new Map<Place, string[]>()

  add(place: Place, ...texts: readonly string[]): void {
    const known = this.#texts.get(place)
    if (known) known.push(...texts)
    else this.#texts.set(place, [...texts])
  }

  after(place: Place): readonly string[] {
    return this.#texts.get(place) ?? none
  }

  /** Before some of these, which are the whole queue, leave it. */
  moveFrom(removed: ReadonlySet<TransportItem>, queue: Iterable<TransportItem>): void {
    if (this.#texts.size === 0) return
    let place: Place
    for (const item of queue) {
      if (removed.has(item)) {
        this.add(place, ...this.after(item))
        this.#texts.delete(item)
      } else place = item
    }
  }

  forget(places: Iterable<Place>): void {
    for (const place of places) this.#texts.delete(place)
  }

  clear(): void {
    this.#texts.clear()
  }
}
