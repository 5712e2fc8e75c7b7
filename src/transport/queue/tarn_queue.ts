import * as z from 'zod'
import { fromJsonText } from '#common/json_records.ts'
import { random } from '#common/random.ts'
import { TransportItem } from '../tracks/transport_item.ts'
import type { TrackReader } from '../tracks/transport_track.ts'
import { QueueRegion } from './queue_region.ts'
import { UnreadEntries } from './unread_entries.ts'

const StoredQueue = z.object({
  shuffleActive: z.boolean(),
  history: z.array(z.unknown()),
  current: z.unknown().optional(),
  upcoming: z.array(z.unknown()),
  /** Positions in the plain order. */
  upcomingShuffled: z.array(z.unknown()),
})

/** Entries; a larger queue is neither kept nor stored. */
export const longestQueue = 25_000
/** Entries that are read at once. */
const itemsAtOnce = 32

/**
 * The entries of the play queue: those that have played, the current one and those to come. What is to come has two
 * orders, the plain and the shuffled one, so that shuffle can be switched off again. A queue index counts through all
 * three regions, the last in the order in effect.
 */
export class TarnQueue {
  readonly history = new QueueRegion('History')
  current: TransportItem | undefined
  readonly upcoming = new QueueRegion('Upcoming')
  readonly upcomingShuffled = new QueueRegion('Upcoming')
  /** It has changed since it was stored. */
  dirty = false
  #shuffleActive = false
  readonly #unread = new UnreadEntries()

  get length(): number {
    return this.historyLength + this.#currentLength + this.upcomingLength
  }

  get historyLength(): number {
    return this.history.length
  }

  /** Also where the next entry would be when there is none. */
  get currentIndex(): number {
    return this.history.length
  }

  get upcomingLength(): number {
    return this.upcoming.length
  }

  get #currentLength(): number {
    return this.current ? 1 : 0
  }

  get #firstUpcomingIndex(): number {
    return this.historyLength + this.#currentLength
  }

  /** In the order in effect. */
  get #active(): QueueRegion {
    return this.#shuffleActive ? this.upcomingShuffled : this.upcoming
  }

  get #inactive(): QueueRegion {
    return this.#shuffleActive ? this.upcoming : this.upcomingShuffled
  }

  /** None outside the queue. */
  at(index: number): TransportItem | undefined {
    const { historyLength } = this
    if (index < historyLength) return this.history.at(index)
    return index === historyLength && this.current
      ? this.current
      : this.#active.at(index - this.#firstUpcomingIndex)
  }

  /** All entries, in the order in effect. */
  *[Symbol.iterator](): Generator<TransportItem> {
    yield* this.history.items
    if (this.current) yield this.current
    yield* this.#active.items
  }

  /** The last entry that isn't upcoming. */
  get #lastPlayed(): TransportItem | undefined {
    return this.current ?? this.history.at(this.historyLength - 1)
  }

  /** Whether this holds for an entry from there on. */
  some(index: number, test: (item: TransportItem) => boolean): boolean {
    for (; index < this.length; index++) if (test(this.at(index)!)) return true
    return false
  }

  get upcomingFirst(): TransportItem | undefined {
    return this.#active.at(0)
  }

  /** Of all tracks to come whose length is known. */
  get upcomingSeconds(): number {
    let seconds = 0
    for (const { tracks } of this.upcoming.items)
      for (const { track } of tracks) seconds += track.lengthSeconds ?? 0
    return seconds
  }

  findIndex(item: TransportItem): number | undefined {
    if (item === this.current) return this.currentIndex
    const inHistory = this.history.findIndex(item)
    if (inHistory >= 0) return inHistory
    const inUpcoming = this.#active.findIndex(item)
    return inUpcoming < 0 ? undefined : this.#firstUpcomingIndex + inUpcoming
  }

  findTransportItemById(id: string): TransportItem | undefined {
    if (this.current?.transportItemId === id) return this.current
    return this.history.findTransportItemById(id) ?? this.#active.findTransportItemById(id)
  }

  // — Shuffle —

  get shuffleActive(): boolean {
    return this.#shuffleActive
  }

  /** Switching it on draws a new order. */
  set shuffleActive(isActive: boolean) {
    this.dirty = true
    if (isActive && !this.#shuffleActive) this.drawShuffledOrder()
    this.#shuffleActive = isActive
  }

  drawShuffledOrder(): void {
    this.upcomingShuffled.setTo(random.shuffled(this.upcoming.items))
  }

  /** Later moves change the shuffled order alone, which begins as the plain one. */
  shuffleKeepingOrder(): void {
    this.dirty = true
    if (!this.#shuffleActive) this.upcomingShuffled.setTo(this.upcoming.items)
    this.#shuffleActive = true
  }

  // — Adding and removing —

  addFirstUpcoming(items: readonly TransportItem[]): void {
    this.dirty = true
    this.upcoming.addFirst(items)
    this.upcomingShuffled.addFirst(items)
  }

  addLastUpcoming(items: readonly TransportItem[]): void {
    this.dirty = true
    this.upcoming.add(items)
    this.upcomingShuffled.add(items)
  }

  addFirstHistory(item: TransportItem): void {
    this.dirty = true
    this.history.addFirst([item])
  }

  /** With `withinUpcoming` only the order in effect changes, since the entry has kept its place in the other. */
  insertAt(index: number, item: TransportItem, withinUpcoming = false): void {
    this.dirty = true
    const { historyLength, length } = this
    const place = index - this.#firstUpcomingIndex
    if (withinUpcoming) this.#active.insertAt(place, [item])
    else if (length === 0) this.#setCurrent(item)
    else if (index >= length) this.addLastUpcoming([item])
    else if (index > historyLength || (historyLength === 0 && !this.current)) {
      this.upcoming.insertAt(Math.max(place, 0), [item])
      this.upcomingShuffled.insertAt(Math.max(place, 0), [item])
    } else this.history.insertAt(Math.max(index, 0), [item])
  }

  removeAt(index: number, withinUpcoming = false): void {
    this.dirty = true
    if (index < 0 || index >= this.length) return
    if (index < this.historyLength) this.history.take(index)
    else if (index === this.currentIndex && this.current) this.#setCurrent(undefined)
    else {
      const [item] = this.#active.take(index - this.#firstUpcomingIndex)
      if (item && !withinUpcoming) this.#inactive.remove(item)
    }
  }

  removeAll(items: ReadonlySet<TransportItem>): void {
    this.dirty = true
    this.#unread.moveFrom(items, this)
    if (this.current && items.has(this.current)) this.current = undefined
    for (const region of [this.history, this.upcoming, this.upcomingShuffled]) region.removeAll(items)
    for (const item of items) item.queuePosition = 'None'
  }

  /** Drops the oldest entries and, when those that have played aren't enough, the last ones. */
  limitLength(limit: number): void {
    const excess = this.length - limit
    if (excess <= 0) return
    this.dirty = true
    const dropped = this.history.take(0, excess).length
    if (dropped === excess) return
    this.upcoming.takeLast(excess - dropped)
    this.drawShuffledOrder()
  }

  clear(): void {
    this.#unread.clear()
    this.history.clear()
    this.#setCurrent(undefined)
    this.clearUpcoming()
  }

  clearUpcoming(): void {
    this.dirty = true
    this.#unread.forget([this.#lastPlayed, ...this.upcoming.items])
    this.upcoming.clear()
    this.upcomingShuffled.clear()
  }

  // — Moving through the queue —

  /** The next entry, if any, becomes the current one. */
  shiftOneToHistory(): void {
    this.dirty = true
    if (this.current) this.history.add([this.current])
    this.current = undefined
    this.#setCurrent(this.#takeFirstUpcoming(1)[0])
  }

  /** The entry at this index becomes the current one; all others keep their order. */
  goTo(index: number): void {
    this.dirty = true
    const { length, historyLength, current } = this
    if (length === 0) return
    index = Math.min(Math.max(index, 0), length - 1)
    if (index === historyLength && current) return
    if (index < historyLength) {
      if (current) this.addFirstUpcoming([current])
      this.addFirstUpcoming(this.history.takeLast(historyLength - index))
    } else {
      const passed = this.#takeFirstUpcoming(index - this.#firstUpcomingIndex)
      if (current) this.history.add([current])
      this.history.add(passed)
    }
    this.current = undefined
    this.shiftOneToHistory()
  }

  /** The others move around the current entry until it is at this index. */
  moveCurrent(index: number): void {
    this.dirty = true
    if (!this.current) return
    const distance = index - this.historyLength
    if (distance > 0) this.history.add(this.#takeFirstUpcoming(distance))
    else this.addFirstUpcoming(this.history.takeLast(-distance))
  }

  /** The first ones in the order in effect. */
  #takeFirstUpcoming(count: number): TransportItem[] {
    const taken = this.#active.take(0, count)
    if (taken.length === 1) this.#inactive.remove(taken[0]!)
    else if (taken.length > 1) this.#inactive.removeAll(new Set(taken))
    return taken
  }

  // — The stored queue —

  get jsonText(): string {
    const last = this.#lastPlayed
    const history = last ? [...this.#unread.after(undefined)] : []
    for (const item of this.history.items) {
      history.push(item.jsonText)
      if (item !== last) history.push(...this.#unread.after(item))
    }

    const upcoming = [...this.#unread.after(last)]
    const shuffled = [...upcoming.keys()]
    const places = new Map<TransportItem, number>()
    for (const item of this.upcoming.items) {
      places.set(item, upcoming.length)
      upcoming.push(item.jsonText, ...this.#unread.after(item))
    }
    for (const item of this.upcomingShuffled.items) {
      const place = places.get(item)!
      shuffled.push(place)
      for (const index of this.#unread.after(item).keys()) shuffled.push(place + 1 + index)
    }
    return (
      `{"shuffleActive":${this.shuffleActive},"history":[${history}],"current":${this.current?.jsonText ?? null},` +
      `"upcoming":[${upcoming}],"upcomingShuffled":[${shuffled}]}`
    )
  }

  /**
   * Entries that can't be read are left out. While `mayComeBack` says so, since many a track can't be had only as long
   * as there is no network, they stay in what is stored. False when the current entry is another than it was.
   */
  async fromJsonText(text: string, readTrack: TrackReader, mayComeBack: () => boolean): Promise<boolean> {
    const stored = fromJsonText(StoredQueue, text)
    const read = await readItems(
      [...stored.history, ...(stored.current ? [stored.current] : []), ...stored.upcoming],
      readTrack,
      mayComeBack,
    )
    const upcoming = read.splice(read.length - stored.upcoming.length)
    const current = stored.current ? read.pop() : undefined
    const shuffled = new Set(stored.upcomingShuffled.map(place => upcoming[place as number]).filter(isItem))
    this.clear()
    this.history.add(read.filter(isItem))
    if (isItem(current)) this.#setCurrent(current)
    this.upcoming.add(upcoming.filter(isItem))
    this.upcomingShuffled.add([...shuffled.union(new Set(this.upcoming.items))])
    this.#shuffleActive = stored.shuffleActive
    let place: TransportItem | undefined
    for (const entry of [...read, current, ...upcoming]) {
      if (isItem(entry)) place = entry
      else if (entry !== undefined) this.#unread.add(place, entry)
    }
    const isWhereItWas = this.current !== undefined
    if (!isWhereItWas && this.upcomingLength > 0) this.shiftOneToHistory()
    this.dirty = false
    return isWhereItWas
  }

  #setCurrent(item: TransportItem | undefined): void {
    if (this.current) this.current.queuePosition = 'None'
    this.current = item
    if (item) item.queuePosition = 'Current'
  }
}

/**
 * One after the other, entries would keep whoever opens a long queue waiting. Gives the JSON text of those that may be
 * read later.
 */
async function readItems(
  stored: readonly unknown[],
  readTrack: TrackReader,
  mayComeBack: () => boolean,
): Promise<(TransportItem | string | undefined)[]> {
  const items: (TransportItem | string | undefined)[] = []
  const entries = stored.entries()
  const readSome = async () => {
    for (const [place, json] of entries) {
      const item = await TransportItem.fromJson(json, readTrack)
      items[place] = item ?? (mayComeBack() ? JSON.stringify(json) : undefined)
    }
  }
  await Promise.all(Array.from({ length: itemsAtOnce }, readSome))
  return items
}

const isItem = (entry: TransportItem | string | undefined) => entry instanceof TransportItem
