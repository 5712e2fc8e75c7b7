import { reportFailure } from '#common/failures.ts'

/** Answers a message; without an answer the sender hears that nobody is there. */
export type MessageHandler = (message: Uint8Array) => Promise<Uint8Array | undefined>

/** One end of the way on which the application and what runs beside it on the phone send each other bytes. */
export interface Messenger {
  /** Gives none when the other end doesn't handle the channel, or couldn't make sense of the message. */
  send(channel: string, message: Uint8Array): Promise<Uint8Array | undefined>
  /** A channel has one handler at a time: the newest. None takes it away. */
  setHandler(channel: string, handler: MessageHandler | undefined): void
}

class MessengerEnd implements Messenger {
  readonly #handlers = new Map<string, MessageHandler>()
  readonly #other: () => MessengerEnd

  constructor(other: () => MessengerEnd) {
    this.#other = other
  }

  setHandler(channel: string, handler: MessageHandler | undefined): void {
    if (handler) this.#handlers.set(channel, handler)
    else this.#handlers.delete(channel)
  }

  async send(channel: string, message: Uint8Array): Promise<Uint8Array | undefined> {
    const handler = this.#other().#handlers.get(channel)
    // Each end runs in its own time: nothing of the other has happened when this returns.
    await undefined
    try {
      return await handler?.(message)
    } catch (error) {
      reportFailure(error, `A message on ${channel}`)
      return undefined
    }
  }
}

/** The application's end, and that of everything else on the phone. */
export class MessengerStandIn implements Messenger {
  readonly #application = new MessengerEnd(() => this.#phone)
  readonly #phone = new MessengerEnd(() => this.#application)
  /** For whoever plays the phone's part: a car, an assistant, a test. */
  readonly otherEnd: Messenger = this.#phone

  send(channel: string, message: Uint8Array): Promise<Uint8Array | undefined> {
    return this.#application.send(channel, message)
  }

  setHandler(channel: string, handler: MessageHandler | undefined): void {
    this.#application.setHandler(channel, handler)
  }
}
