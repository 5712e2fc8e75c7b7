import type { Logger } from '#src/logging/logger.ts'
import { decodePauseStatus, decodeSeekAnswer, type EngineMessage } from './engine_messages.ts'
import type { PauseStatus } from './engine_types.ts'

type Decoder<T> = (message: EngineMessage) => T

/** Something that the engine tells again and again, on its own account. */
export class EngineEvent<T> {
  /** Gives none for a message that isn't worth telling. */
  readonly decoder: Decoder<T | undefined>
  readonly #listeners = new Set<(value: T) => void>()

  constructor(decoder: Decoder<T | undefined>) {
    this.decoder = decoder
  }

  subscribe(listener: (value: T) => void): void {
    this.#listeners.add(listener)
  }

  unsubscribe(listener: (value: T) => void): void {
    this.#listeners.delete(listener)
  }

  notify(value: T): void {
    for (const listener of this.#listeners) listener(value)
  }
}

/** Brings each message of the engine to whoever it is for. */
export class CallbackManager {
  #nextId = 0
  readonly #receivers = new Map<number, (message: EngineMessage) => void>()
  readonly #logger: Logger

  constructor(logger: Logger) {
    this.#logger = logger
  }

  registerEvent<T>(event: EngineEvent<T>): number {
    return this.#add(message => {
      const value = event.decoder(message)
      if (value !== undefined) event.notify(value)
    })
  }

  /** The callback hears no more after a value for which `isLast` holds. */
  register<T>(callback: (value: T) => void, decoder: Decoder<T>, isLast: (value: T) => boolean): number {
    const id = this.#add(message => {
      const value = decoder(message)
      if (isLast(value)) this.#receivers.delete(id)
      callback(value)
    })
    return id
  }

  registerPause(callback: (status: PauseStatus) => void): number {
    return this.register(callback, decodePauseStatus, () => true)
  }

  registerSeek(callback: (done: boolean) => void): number {
    return this.register(callback, decodeSeekAnswer, () => true)
  }

  readonly dispatch = (message: EngineMessage): void => {
    const receive = this.#receivers.get(message[0] as number)
    if (receive) receive(message)
    else this.#logger.severe(`Received feedback "${JSON.stringify(message)}" but found no callback`)
  }

  #add(receive: (message: EngineMessage) => void): number {
    const id = this.#nextId++
    this.#receivers.set(id, receive)
    return id
  }
}
