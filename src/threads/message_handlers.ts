import { callThread } from '#platform/threads/call.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { type Port, ReceivePort } from '#platform/threads/port.ts'

export type MessageHandler<P = unknown> = (payload: P) => unknown

const byPort = new Map<number, MessageHandlers>()

const handleMessage = threadFunction(
  import.meta.url,
  'handleMessage',
  (port: number, type: string, payload: unknown): unknown => {
    const handlers = byPort.get(port)
    if (!handlers) throw new Error(`Nobody takes ${type} messages any more`)
    return handlers.handle(type, payload)
  },
)

/** Has a message handled wherever `port` belongs, and gives what its handler gives. */
export const sendMessage = (port: Port, type: string, payload: unknown): Promise<unknown> =>
  callThread(port.thread, handleMessage, port.id, type, payload)

/** What one side of a long-running worker does about each type of message from the other. */
export class MessageHandlers {
  readonly #inbox = new ReceivePort()
  readonly #handlers = new Map<string, MessageHandler<never>>()
  readonly #open: Promise<void>

  /** Messages that come before `open` has resolved wait for it. */
  constructor(open = Promise.resolve()) {
    this.#open = open
    byPort.set(this.port.id, this)
  }

  get port(): Port {
    return this.#inbox.port
  }

  add<P>(type: string, handler: MessageHandler<P>): void {
    if (this.#handlers.has(type)) throw new Error(`Handler already registered for ${type} messages`)
    this.#handlers.set(type, handler)
  }

  async handle(type: string, payload: unknown): Promise<unknown> {
    await this.#open
    const handler = this.#handlers.get(type) as MessageHandler | undefined
    if (!handler) throw new Error(`No handler registered for ${type} message type`)
    return handler(payload)
  }

  close(): void {
    byPort.delete(this.port.id)
    this.#inbox.close()
  }
}
