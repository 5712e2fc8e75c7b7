import { clock, type Timer } from '#common/clock.ts'

const tickMs = 30_000
const silenceMs = 90_000
const lastChanceMs = 10_000

interface Listener {
  /** The bridge is to hear that this task still runs. */
  onAlive(task: number): void
  /** The bridge hasn't answered for long. */
  onLost(): void
}

/** While tasks run, tells the bridge so now and then, and notices when it answers no more. */
export class IsolateAliveCheck {
  readonly #listener: Listener
  readonly #tasks = new Set<number>()
  #lastHeard = 0
  #ticks: Timer | undefined
  #lost: Timer | undefined

  constructor(listener: Listener) {
    this.#listener = listener
  }

  start(task: number): void {
    if (this.#tasks.size === 0) {
      this.hear()
      this.#ticks = clock.every(tickMs, () => this.#tick())
    }
    this.#tasks.add(task)
  }

  end(task: number): void {
    if (this.#tasks.delete(task) && this.#tasks.size === 0) this.stop()
  }

  /** Whatever comes from the bridge is a sign of life. */
  hear(): void {
    this.#lastHeard = clock.elapsed()
    this.#lost?.cancel()
    this.#lost = undefined
  }

  stop(): void {
    this.#tasks.clear()
    this.#ticks?.cancel()
    this.#lost?.cancel()
    this.#lost = undefined
  }

  #tick(): void {
    if (clock.elapsed() - this.#lastHeard >= silenceMs)
      this.#lost ??= clock.after(lastChanceMs, () => {
        this.stop()
        this.#listener.onLost()
      })
    for (const task of this.#tasks) this.#listener.onAlive(task)
  }
}
