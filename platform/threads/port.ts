import { Observable } from 'rxjs'
import { reportFailure } from '#common/failures.ts'
import { registerRecords } from './codec.ts'
import { holdThread } from './lifetime.ts'
import { receiveAt, sendTo, stopReceivingAt } from './lines.ts'
import { isMainThread, newId, thisThread } from './shared_memory.ts'

/**
 * The address of a receive port. It can be copied, held by many threads and sent on in messages. Two copies are equal
 * by their `id`, which no other port of the process has: use that as a key.
 */
export class Port {
  readonly thread: number
  readonly id: number

  constructor(thread: number, id: number) {
    this.thread = thread
    this.id = id
  }

  /**
   * Copies the message to the port. Messages from one thread to another arrive in the order in which they were sent;
   * those to a port that has closed are dropped. Bytes take along the whole buffer that they are a view of.
   */
  send(message: unknown): void {
    sendTo(this.thread, this.id, message)
  }

  equals(other: unknown): boolean {
    return other instanceof Port && other.id === this.id
  }

  toString(): string {
    return `Port ${this.id} of thread ${this.thread}`
  }
}

registerRecords(import.meta.url, Port)

interface MessageListener {
  next(message: unknown): void
  complete(): void
}

/** Receives messages in this thread. An open one keeps a worker thread alive. */
export class ReceivePort implements AsyncIterable<unknown> {
  /** The address to give away. */
  readonly port = new Port(thisThread, newId())
  readonly #queue: unknown[] = []
  // The main thread lives as long as the application.
  readonly #release = isMainThread ? () => {} : holdThread()
  #listener: MessageListener | undefined
  #closed = false

  constructor() {
    receiveAt(this.port.id, {
      receive: message => {
        this.#queue.push(message)
        this.#deliver()
      },
    })
  }

  /**
   * The messages, for one subscriber at a time; those that come while there is none wait for the next. So the first
   * can be taken with `firstValueFrom` and the others followed afterwards.
   */
  readonly messages: Observable<unknown> = new Observable(subscriber => {
    const stop = this.#follow({
      next: message => {
        try {
          subscriber.next(message)
        } catch (error) {
          reportFailure(error, `listener of ${this.port}`)
        }
      },
      complete: () => subscriber.complete(),
    })
    subscriber.add(stop)
  })

  get isClosed(): boolean {
    return this.#closed
  }

  listen(listener: (message: unknown) => void): void {
    this.messages.subscribe(listener)
  }

  /** One message after the other: the next is taken when the loop's body has finished with the last. */
  async *[Symbol.asyncIterator](): AsyncGenerator<unknown, void, undefined> {
    for (;;) {
      const next = await new Promise<{ message: unknown } | undefined>(resolve => {
        this.#follow({
          next: message => {
            this.#listener = undefined
            resolve({ message })
          },
          complete: () => resolve(undefined),
        })
      })
      if (!next) return
      yield next.message
    }
  }

  /** Messages that still wait are dropped. */
  close(): void {
    if (this.#closed) return
    this.#closed = true
    this.#queue.length = 0
    stopReceivingAt(this.port.id)
    this.#release()
    this.#listener?.complete()
  }

  #follow(listener: MessageListener): () => void {
    if (this.#listener) throw new Error(`${this.port} has a listener already`)
    this.#listener = listener
    this.#deliver()
    if (this.#closed) listener.complete()
    return () => {
      if (this.#listener === listener) this.#listener = undefined
    }
  }

  #deliver(): void {
    while (this.#listener && this.#queue.length > 0) this.#listener.next(this.#queue.shift())
  }
}
