/** Keeps the newest entries of what is cheap to make again. */
export class Recent<V> {
  readonly #entries = new Map<string, V>()
  readonly #limit: number

  constructor(limit: number) {
    this.#limit = limit
  }

  get(key: string, make: () => V): V {
    let value = this.#entries.get(key)
    if (value === undefined) {
      if (this.#entries.size >= this.#limit) this.#entries.delete(this.#entries.keys().next().value!)
      this.#entries.set(key, (value = make()))
    }
    return value
  }
}
