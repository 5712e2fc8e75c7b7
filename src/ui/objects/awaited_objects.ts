import type { Observable, Subscription } from 'rxjs'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { Throttling } from '#common/throttling.ts'
import type { ServerAnswering } from '#src/connectivity/network/answers/screen_answer.ts'
import type { CoreObjectCache } from '#src/library/objects/core_object_cache.ts'
import type { CoreObjects, CoreObjectsManager } from '#src/library/objects/core_objects_manager.ts'
import type { MetadataType } from '#src/records/metadata.ts'

/** Milliseconds until the server is asked once more for what it didn't give; then only when it answers again. */
const secondTryAfter = 5000

/** A view of more objects takes too long to be built anew for each that changes. */
const mostToldSingly = 20

interface WatchedCore {
  readonly connectivity: { readonly serverAnsweringChanges: Observable<ServerAnswering> }
  readonly objects: Pick<CoreObjectsManager, 'cached' | 'readObject'>
  readonly objectCache: CoreObjectCache
}

/** The library objects of a view that knows their ids. Tells when all are there, and when one of them changes. */
export class AwaitedObjects<T extends MetadataType> extends ChangeNotifier {
  readonly #core: WatchedCore
  readonly #type: T
  readonly #found = new Map<string, CoreObjects[T]>()
  readonly #followed = new Set<CoreObjects[T]>()
  /** Marked as such in the cache. */
  readonly #awaited = new Set<string>()
  readonly #leavesOutMissing: boolean
  #isAnswered = false
  /** While something is missing that the server was asked for. */
  #answers: Subscription | undefined
  #secondTry: Timer | undefined
  /** An answer or a synchronisation changes many at once, and each tells of it by itself. */
  readonly #changes = new Throttling({ duration: 100 })

  /** `leavesOutMissing`: once all have been asked for, those that came will do. Others join them when they come. */
  constructor(core: WatchedCore, type: T, leavesOutMissing = false) {
    super()
    this.#core = core
    this.#type = type
    this.#leavesOutMissing = leavesOutMissing
  }

  /** In the order of the ids; none while one is waited for. */
  all(ids: readonly string[]): CoreObjects[T][] | undefined {
    const found = ids.map(id => this.#find(id)).filter(object => object !== undefined)
    return found.length === ids.length || this.#isAnswered ? found : undefined
  }

  /** Until `stop` is called. */
  follow(ids: readonly string[], fetchOnDemand: boolean): void {
    const { objectCache } = this.#core
    const known = this.#found.size
    const missing = [...new Set(ids)].filter(id => !this.#find(id))
    this.#followFound()
    // Something may have come since the view was rendered.
    if (this.#found.size > known) this.notifyListeners()
    if (missing.length === 0) {
      this.#isAnswered = this.#leavesOutMissing
      return
    }
    for (const id of missing) {
      this.#awaited.add(id)
      objectCache.awaitObject(id)
    }
    objectCache.addListener(this.#look)
    const done = () => {
      this.#isAnswered = this.#leavesOutMissing
      this.#look()
      if (this.#isAnswered) this.notifyListeners()
      if (fetchOnDemand && this.#awaited.size > 0) this.#tryAgain()
    }
    unawaited(this.#read(fetchOnDemand).finally(done), 'reading the objects of a view')
  }

  async #read(fetchOnDemand: boolean): Promise<void> {
    const { objects } = this.#core
    await Promise.all(
      [...this.#awaited].map(async id => objects.readObject(this.#type, id, { fetchOnDemand })),
    )
  }

  #tryAgain(): void {
    if (this.#answers) return
    const read = () => {
      if (this.#awaited.size > 0) unawaited(this.#read(true), 'reading the missing objects of a view')
    }
    this.#secondTry = clock.after(secondTryAfter, read)
    this.#answers = this.#core.connectivity.serverAnsweringChanges.subscribe(answering => {
      if (answering !== 'no') read()
    })
  }

  #endTries(): void {
    this.#answers?.unsubscribe()
    this.#answers = undefined
    this.#secondTry?.cancel()
  }

  stop(): void {
    this.#endTries()
    for (const id of this.#awaited) this.#core.objectCache.stopAwaitingObject(id)
    this.#awaited.clear()
    this.#core.objectCache.removeListener(this.#look)
    for (const object of this.#followed) object.removeListener(this.#onChange)
    this.#followed.clear()
  }

  #find(id: string): CoreObjects[T] | undefined {
    const object = this.#found.get(id) ?? this.#core.objects.cached(this.#type, id)
    if (object) this.#found.set(id, object)
    return object
  }

  readonly #look = (): void => {
    const { size } = this.#awaited
    if (size === 0) return
    for (const id of this.#awaited) {
      if (!this.#find(id)) continue
      this.#awaited.delete(id)
      this.#core.objectCache.stopAwaitingObject(id)
    }
    if (this.#awaited.size === 0) {
      this.#core.objectCache.removeListener(this.#look)
      this.#endTries()
    } else if (!this.#isAnswered || this.#awaited.size === size) return
    this.#followFound()
    this.notifyListeners()
  }

  #followFound(): void {
    for (const object of this.#found.values()) {
      if (this.#followed.has(object)) continue
      this.#followed.add(object)
      object.addListener(this.#onChange)
    }
  }

  readonly #onChange = (): void => {
    if (this.#followed.size <= mostToldSingly) this.notifyListeners()
    else this.#changes.throttle(() => this.notifyListeners())
  }
}
