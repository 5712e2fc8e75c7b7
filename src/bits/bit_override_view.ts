import type { Bit } from './bit.ts'
import { Bits } from './bits.ts'

/** A remotely set value as developers see it: what the service sent, and what they put over it. */
export class BitOverrideView {
  readonly #name: string

  constructor({ name }: Bit) {
    this.#name = name
  }

  get hasOverride(): boolean {
    return this.overrideValue !== undefined
  }

  get overrideValue(): unknown {
    return Bits.overrideOf(this.#name)
  }

  get serverValue(): unknown {
    return Bits.serverValueOf(this.#name)
  }
}
