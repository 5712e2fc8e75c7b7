import type { QueuePosition, TransportItem } from '../tracks/transport_item.ts'

/** Entries of the queue in a row. Each knows in which region it is. */
export class QueueRegion {
  readonly #position: QueuePosition
  #items: TransportItem[] = []

  constructor(position: QueuePosition) {
    this.#position = position
  }

  get items(): readonly TransportItem[] {
    return this.#items
  }

  get length(): number {
    return this.#items.length
  }

  /** None outside the region. */
  at(index: number): TransportItem | undefined {
    return this.#items[index]
  }

  add(items: readonly TransportItem[]): void {
    this.insertAt(this.length, items)
  }

  addFirst(items: readonly TransportItem[]): void {
    this.insertAt(0, items)
  }

  insertAt(index: number, items: readonly TransportItem[]): void {
    for (const item of items) item.queuePosition = this.#position
    // One by one they would push the rest along each time; all as arguments are too many at once.
    if (items.length === 1) this.#items.splice(index, 0, items[0]!)
    else this.#items = this.#items.slice(0, index).concat(items, this.#items.slice(index))
  }

  /** Takes out this many from there on; fewer where the region ends. */
  take(index: number, count = 1): TransportItem[] {
    return released(this.#items.splice(index, count))
  }

  takeLast(count: number): TransportItem[] {
    return this.take(Math.max(this.length - count, 0), count)
  }

  remove(item: TransportItem): void {
    const index = this.findIndex(item)
    if (index >= 0) this.take(index)
  }

  removeAll(items: ReadonlySet<TransportItem>): void {
    this.#items = this.#items.filter(item => !items.has(item))
  }

  /** Its contents become these, which other regions may have too. */
  setTo(items: readonly TransportItem[]): void {
    this.#items = [...items]
  }

  clear(): void {
    this.take(0, this.length)
  }

  /** Of this very entry; -1 when it isn't here. */
  findIndex(item: TransportItem): number {
    return this.#items.indexOf(item)
  }

  findTransportItemById(id: string): TransportItem | undefined {
    return this.#items.find(({ transportItemId }) => transportItemId === id)
  }
}

function released(items: TransportItem[]): TransportItem[] {
  for (const item of items) item.queuePosition = 'None'
  return items
}
