import { unawaited } from '#common/failures.ts'

/** Something that happened, told to whoever listens under its dotted name. */
export class Event<P = unknown> {
  readonly type: string
  readonly payload: P

  constructor(type: string, ...payload: undefined extends P ? [payload?: P] : [payload: P]) {
    this.type = type
    this.payload = payload[0] as P
  }
}

/** Must be the same function when it is removed: a class field with an arrow function, not a fresh `bind`. */
export type EventHandler<P = unknown> = (event: Event<P>) => unknown

interface EventPrefixHandlerTuple {
  readonly prefix: string
  readonly handler: EventHandler<never>
}

export class EventBus {
  #handlers: readonly EventPrefixHandlerTuple[] = []

  /** Hears every event whose name begins with `prefix`. What is added twice is called twice. */
  addEventHandler<P>(prefix: string, handler: EventHandler<P>): void {
    this.#handlers = [...this.#handlers, { prefix, handler }]
  }

  removeEventHandler<P>(prefix: string, handler: EventHandler<P>): void {
    const index = this.#handlers.findIndex(tuple => tuple.prefix === prefix && tuple.handler === handler)
    if (index >= 0) this.#handlers = this.#handlers.toSpliced(index, 1)
  }

  /** Returns before any handler has run; each then runs in a microtask of its own, in the order of registration. */
  emit(event: Event): void {
    for (const { prefix, handler } of this.#handlers) {
      if (!event.type.startsWith(prefix)) continue
      queueMicrotask(() =>
        unawaited(Promise.try(handler as EventHandler, event), `handler of the event ${event.type}`),
      )
    }
  }
}

/** This thread's own bus; events never cross threads. */
export const bus = new EventBus()
