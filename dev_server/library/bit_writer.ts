/**
 * Packs values of varying bit widths into a caller's buffer, highest bit first; finish pads the
 * last byte with zeros.
 */
export class BitWriter {
  readonly bytes: Uint8Array
  length = 0
  #pending = 0
  #bits = 0

  constructor(bytes: Uint8Array) {
    this.bytes = bytes
  }

  /** At most 24 bits at once. */
  write(value: number, bits: number): void {
    // At most 7 bits are left over between calls, so 24 more still fit in 32.
    this.#pending = (this.#pending << bits) | (value & ((1 << bits) - 1))
    this.#bits += bits
    while (this.#bits >= 8) {
      this.#bits -= 8
      this.bytes[this.length++] = this.#pending >>> this.#bits
      this.#pending &= (1 << this.#bits) - 1
    }
  }

  rice(value: number, parameter: number): void {
    let quotient = value >>> parameter
    while (quotient >= 16) {
      this.write(0, 16)
      quotient -= 16
    }
    // For 37 with parameter 3, four zeros, a one and 101 go out as one 8-bit write.
    if (quotient + 1 + parameter <= 24) {
      this.write((1 << parameter) | (value & ((1 << parameter) - 1)), quotient + 1 + parameter)
    } else {
      this.write(1, quotient + 1)
      this.write(value, parameter)
    }
  }

  finish(): Uint8Array {
    if (this.#bits > 0) this.write(0, 8 - this.#bits)
    return this.bytes.subarray(0, this.length)
  }
}
