import { transportLog } from '#src/engine/transport_loggers.ts'

/** Those who follow one kind of the play queue's news. */
export class QueueListeners<News extends unknown[]> {
  /** How the log calls the telling. */
  readonly #operation: string
  readonly #listeners = new Set<(...news: News) => unknown>()
  #hasEnded = false

  constructor(operation: string) {
    this.#operation = operation
  }

  get size(): number {
    return this.#listeners.size
  }

  add(listener: (...news: News) => unknown): void {
    if (!this.#hasEnded) this.#listeners.add(listener)
  }

  remove(listener: (...news: News) => unknown): void {
    this.#listeners.delete(listener)
  }

  end(): void {
    this.#hasEnded = true
    this.#listeners.clear()
  }

  notify(...news: News): void {
    this.notifyOf(() => news)
  }

  /** Once the operation that brings the news has ended. A listener that fails is nobody else's affair. */
  notifyOf(news: () => News): void {
    queueMicrotask(() => {
      for (const listener of [...this.#listeners])
        Promise.try(listener, ...news()).catch(error =>
          transportLog.severe(`${this.#operation} uncaught exception in callback:\n${error}`),
        )
    })
  }
}
