/** When a call was made: what comes back after the network or the bound server has changed is out of date. */
export interface Epoch {
  readonly network: number
  readonly binding: number
  readonly sequence: number
}

/** Stamps every hello, discovery and request of one connectivity layer. */
export class EpochCounter {
  #network = 0
  #binding = 0
  #sequence = 0

  get network(): number {
    return this.#network
  }

  get binding(): number {
    return this.#binding
  }

  get nextSequence(): number {
    return this.#sequence
  }

  next(): Epoch {
    return { network: this.#network, binding: this.#binding, sequence: this.#sequence++ }
  }

  newNetwork(): void {
    this.#network++
  }

  newBinding(): void {
    this.#binding++
  }

  isCurrent({ network, binding }: Epoch): boolean {
    return network === this.#network && binding === this.#binding
  }
}
