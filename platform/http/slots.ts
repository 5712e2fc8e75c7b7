/** Hands out at most so many slots per key at a time; the others wait in line. */
export class Slots {
  readonly #limit: () => number
  readonly #taken = new Map<string, number>()
  readonly #lines = new Map<string, (() => void)[]>()

  constructor(limit: () => number) {
    this.#limit = limit
  }

  /** Resolves with what gives the slot back, or rejects with the signal's reason. */
  async take(key: string, signal: AbortSignal): Promise<() => void> {
    signal.throwIfAborted()
    if ((this.#taken.get(key) ?? 0) >= this.#limit()) await this.#wait(key, signal)
    else this.#taken.set(key, (this.#taken.get(key) ?? 0) + 1)
    let isGivenBack = false
    return () => {
      if (isGivenBack) return
      isGivenBack = true
      this.#giveBack(key)
    }
  }

  #wait(key: string, signal: AbortSignal): Promise<void> {
    const line = this.#lines.get(key) ?? []
    this.#lines.set(key, line)
    return new Promise((resolve, reject) => {
      const next = () => {
        signal.removeEventListener('abort', onAbort)
        resolve()
      }
      const onAbort = () => {
        line.splice(line.indexOf(next), 1)
        reject(signal.reason)
      }
      line.push(next)
      signal.addEventListener('abort', onAbort, { once: true })
    })
  }

  #giveBack(key: string): void {
    const next = this.#lines.get(key)?.shift()
    // The slot goes straight to the next in line, so nobody can slip in between.
    if (next) return next()
    this.#lines.delete(key)
    const left = (this.#taken.get(key) ?? 1) - 1
    if (left > 0) this.#taken.set(key, left)
    else this.#taken.delete(key)
  }
}
