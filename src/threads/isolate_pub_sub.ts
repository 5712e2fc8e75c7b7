import { EMPTY, Observable, Subject } from 'rxjs'
import { random } from '#common/random.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import type { Port } from '#platform/threads/port.ts'
import { GenIsolate } from './gen_isolate.ts'
import { GenIsolateClient } from './gen_isolate_client.ts'

/** Hands messages on between threads. A client that subscribes twice to a topic has one place in it. */
export class IsolatePubSubIsolate extends GenIsolate {
  /** Those that somebody listens to. */
  readonly topics = new Map<string, Map<string, Subject<unknown>>>()

  publish(topic: string, message: unknown): void {
    for (const messages of this.topics.get(topic)?.values() ?? []) messages.next(message)
  }

  subscribe(topic: string, clientId: string): Observable<unknown> {
    return new Observable(subscriber => {
      const clients = this.topics.getOrInsertComputed(topic, () => new Map<string, Subject<unknown>>())
      const messages = clients.getOrInsertComputed(clientId, () => new Subject())
      const subscription = messages.subscribe(subscriber)
      return () => {
        subscription.unsubscribe()
        if (!messages.observed) this.cancelSubscription(topic, clientId)
      }
    })
  }

  cancelSubscription(topic: string, clientId: string): void {
    const clients = this.topics.get(topic)
    clients?.get(clientId)?.complete()
    clients?.delete(clientId)
    if (clients?.size === 0) this.topics.delete(topic)
  }

  cancelClientSubscriptions(clientId: string): void {
    for (const topic of [...this.topics.keys()]) this.cancelSubscription(topic, clientId)
  }

  /** Answers after everything that it was asked before. */
  catchUp(): void {}

  override async terminate(): Promise<void> {
    for (const clients of this.topics.values()) for (const messages of clients.values()) messages.complete()
  }
}

const makeBroker = threadFunction(import.meta.url, 'makeBroker', () => new IsolatePubSubIsolate())

/** Lets threads talk by topics. The main thread starts the broker; other threads attach to its port. */
export class IsolatePubSub extends GenIsolateClient<IsolatePubSubIsolate> {
  readonly clientId = random.uuid()
  #retired = false

  constructor(isolateSendPort?: Port) {
    super(makeBroker, isolateSendPort)
  }

  static fromIsolateSendPort(isolateSendPort: Port): IsolatePubSub {
    return new IsolatePubSub(isolateSendPort)
  }

  get retired(): boolean {
    return this.#retired
  }

  /** Resolves when the broker has handed the message on. */
  publish(topic: string, message?: unknown): Promise<void> {
    return this.dispatchCall('publish', topic, message)
  }

  /** What is published under the topic from the subscription on. */
  subscribe(topic: string): Observable<unknown> {
    return this.#retired ? EMPTY : this.dispatchCast('subscribe', topic, this.clientId)
  }

  /** Completes all of this client's streams of the topic. */
  cancelSubscription(topic: string): void {
    this.dispatchMessage('cancelSubscription', topic, this.clientId)
  }

  /** For the end of a client that is attached: what it subscribes to later is empty. It can still publish. */
  retireAndCancelAllSubscriptions(): void {
    this.#retired = true
    this.dispatchMessage('cancelClientSubscriptions', this.clientId)
  }

  /**
   * Resolves when this client's subscriptions hold, and everything published before has arrived at them. Threads don't
   * wait for each other otherwise: what one learns from another may overtake what the broker brings.
   */
  catchUp(): Promise<void> {
    return this.dispatchCall('catchUp')
  }
}
