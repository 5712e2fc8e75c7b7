import { Subject } from 'rxjs'
import type { Session } from './session.ts'

const hubs = new Map<string, ChangeHub>()

/**
 * What the handles of this thread on one store share. It tells all threads which entities have changed, one message for
 * the commits of one go.
 */
export class ChangeHub {
  /** Ids of changed entities, by commits of any thread. */
  readonly changes = new Subject<ReadonlySet<number>>()
  /** The handle that has a write transaction open. It would wait for ever for another one of its own thread. */
  writer: Session | undefined
  readonly directory: string
  readonly #channel: BroadcastChannel
  #pending = new Set<number>()
  #users = 0

  private constructor(directory: string) {
    this.directory = directory
    this.#channel = new BroadcastChannel(`object_store ${directory}`)
    this.#channel.onmessage = event => this.changes.next((event as unknown as { data: Set<number> }).data)
    ;(this.#channel as unknown as { unref(): void }).unref()
  }

  static join(directory: string): ChangeHub {
    let hub = hubs.get(directory)
    if (!hub) hubs.set(directory, (hub = new ChangeHub(directory)))
    hub.#users++
    return hub
  }

  announce(entities: Iterable<number>): void {
    if (this.#pending.size === 0) queueMicrotask(() => this.#send())
    for (const entity of entities) this.#pending.add(entity)
  }

  #send(): void {
    if (this.#pending.size === 0) return
    const entities = this.#pending
    this.#pending = new Set()
    this.#channel.postMessage(entities)
    this.changes.next(entities)
  }

  leave(): void {
    this.#send()
    if (--this.#users > 0) return
    hubs.delete(this.directory)
    this.#channel.close()
  }
}
