import { transportLog } from '#src/playback/transport_loggers.ts'

/** Those who follow one kind of news of the play queue, each told by itself and after whoever brought the news has ended. */
export class QueueListeners<News extends unknown[]> {
  readonly #operation: string
  readonly #listeners = new Set<(...news: News) => unknown>()

  constructor(operation: string) {
    this.#operation = operation
  }

  get size(): number {
    return this.#listeners.size
  }

  add(listener: (...news: News) => unknown): void {
    this.#listeners.add(listener)
  }

  remove(listener: (...news: News) => unknown): void {
    this.#listeners.delete(listener)
  }

  notify(...news: News): void {
    if (this.size === 0) return
    queueMicrotask(() => {
      for (const listener of [...this.#listeners]) this.#tell(listener, news)
    })
  }

  async #tell(listener: (...news: News) => unknown, news: News): Promise<void> {
    try {
      await listener(...news)
    } catch (error) {
      transportLog.error(`${this.#operation}: uncaught exception in callback:\n${error}`)
    }
  }
}
