/*
 * Wraps methods of `ChangeNotifier`, `Subject` and the event bus so that whatever gets a listener
 * is noted, and adds the notes up by class name or event prefix when asked. The wrapping happens
 * on import, so listeners added to notifiers or to the bus before then are not counted. Sources
 * are held only weakly, so counting keeps none of them alive.
 */
import { Subject } from 'rxjs'
import { ChangeNotifier, type Listener } from '#common/change_notifier.ts'
import { bus } from '#src/events/event_bus.ts'

/** What has been listened to, as long as it lives. */
const sources = new Set<WeakRef<object>>()
/**
 * Each `WeakRef` is a new object, so `sources` alone couldn't tell that a source is there already.
 */
const known = new WeakSet<object>()
const listenersOf = new WeakMap<object, Set<Listener>>()

function note(source: object): void {
  if (known.has(source)) return
  known.add(source)
  sources.add(new WeakRef(source))
}

const { addListener, removeListener, dispose } = ChangeNotifier.prototype
Object.assign(ChangeNotifier.prototype, {
  addListener(this: ChangeNotifier, listener: Listener) {
    note(this)
    const own = listenersOf.get(this) ?? new Set()
    if (!this.isDisposed) listenersOf.set(this, own.add(listener))
    addListener.call(this, listener)
  },
  removeListener(this: ChangeNotifier, listener: Listener) {
    listenersOf.get(this)?.delete(listener)
    removeListener.call(this, listener)
  },
  dispose(this: ChangeNotifier) {
    listenersOf.delete(this)
    dispose.call(this)
  },
})

const subjects = Subject.prototype as unknown as { _subscribe(subscriber: unknown): unknown }
const subscribe = subjects._subscribe
// Only notes the subject: its own `observers` are read when counting, so unsubscribing needs no
// wrapper.
subjects._subscribe = function (subscriber) {
  note(this)
  return subscribe.call(this, subscriber)
}

const handlers = new Map<string, number>()
const { addEventHandler, removeEventHandler } = bus
const count = (prefix: string, change: number) => handlers.set(prefix, (handlers.get(prefix) ?? 0) + change)
bus.addEventHandler = (prefix, handler) => {
  count(prefix, 1)
  addEventHandler.call(bus, prefix, handler as never)
}
bus.removeEventHandler = (prefix, handler) => {
  count(prefix, -1)
  removeEventHandler.call(bus, prefix, handler as never)
}

/** How many listen to each kind of thing in this thread. Garbage must have been collected before. */
export function countedListeners(): Record<string, number> {
  const counts: Record<string, number> = {}
  const add = (name: string, listeners: number) => {
    // Sources of one class share a name and add up: 2 and 3 listeners give 5. Names with none are
    // left out.
    if (listeners > 0) counts[name] = (counts[name] ?? 0) + listeners
  }
  for (const reference of sources) {
    const source = reference.deref()
    if (!source) sources.delete(reference)
    else if (source instanceof Subject)
      add(source.constructor.name, (source as unknown as { observers: unknown[] }).observers?.length ?? 0)
    else add(source.constructor.name, listenersOf.get(source)?.size ?? 0)
  }
  for (const [prefix, listeners] of handlers) add(`event ${prefix}`, listeners)
  return counts
}
