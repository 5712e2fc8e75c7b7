import { ChangeNotifier } from '#common/change_notifier.ts'
import { Throttling } from '#common/throttling.ts'

/** What the cache needs of an album, artist, track, composition or performance. */
export interface CacheableObject {
  readonly id: string
  /** Albums and tracks have one. */
  updateAvailability?(hasConnectivity: boolean): void
  outdate(): void
}

type Kind<T> = abstract new (...args: never[]) => T

/** The library objects that exist while one server's `Core` lives: one for each kind and id. */
export class CoreObjectCache extends ChangeNotifier {
  readonly #throttling = new Throttling({ duration: 100 })
  readonly #objects = new Map<unknown, Map<string, CacheableObject>>()
  readonly #awaitedCounts = new Map<string, number>()
  #isOutdated = false

  /** Listeners hear of a burst of new objects at its start and 100 ms later. */
  cacheObject(object: CacheableObject): void {
    if (this.isDisposed) return
    const ofItsKind = this.#objects.getOrInsertComputed(object.constructor, () => new Map())
    ofItsKind.set(object.id, object)
    // It may have been read from what the phone had stored before.
    if (this.#isOutdated) object.outdate()
    this.#throttling.throttle(() => this.notifyListeners())
  }

  readObject<T extends CacheableObject>(kind: Kind<T>, id: string): T | undefined {
    return this.#objects.get(kind)?.get(id) as T | undefined
  }

  /** Marks an id that some view waits for, until `stopAwaitingObject` is called as often. */
  awaitObject(id: string): void {
    this.#awaitedCounts.set(id, (this.#awaitedCounts.get(id) ?? 0) + 1)
  }

  stopAwaitingObject(id: string): void {
    const count = this.#awaitedCounts.get(id) ?? 0
    if (count > 1) this.#awaitedCounts.set(id, count - 1)
    else this.#awaitedCounts.delete(id)
  }

  isAwaited(id: string): boolean {
    return this.#awaitedCounts.has(id)
  }

  updateAvailability(hasConnectivity: boolean): void {
    for (const ofOneKind of this.#objects.values())
      for (const object of ofOneKind.values()) object.updateAvailability?.(hasConnectivity)
  }

  /** What is known of the objects is no longer right. They stay the same ones for all who show them. */
  outdate(): void {
    this.#isOutdated = true
    for (const ofOneKind of this.#objects.values()) for (const object of ofOneKind.values()) object.outdate()
  }

  override dispose(): void {
    this.#throttling.close()
    super.dispose()
  }
}
