/** Writes a message, byte by byte from its beginning. */
export class MessageWriter {
  #bytes = new Uint8Array(256)
  #view = new DataView(this.#bytes.buffer)
  #length = 0

  /** To be called before `#view` is looked at: there may be another one afterwards. */
  #reserve(length: number): number {
    const start = this.#length
    this.#length += length
    if (this.#length > this.#bytes.length) {
      // At least doubled, so many small writes copy seldom, while one large piece still fits: 250
      // bytes and 8 more give 512, 250 and 1000 more give 1250. New bytes are zero, which the
      // padding in `float64` relies on.
      const larger = new Uint8Array(Math.max(this.#length, this.#bytes.length * 2))
      larger.set(this.#bytes)
      this.#bytes = larger
      this.#view = new DataView(larger.buffer)
    }
    return start
  }

  byte(value: number): void {
    const start = this.#reserve(1)
    this.#view.setUint8(start, value)
  }

  int64(value: bigint): void {
    const start = this.#reserve(8)
    this.#view.setBigInt64(start, value, true)
  }

  float64(value: number): void {
    // Pads to a multiple of 8 from the message's beginning: at length 1, `-1 & 7` skips 7 bytes;
    // at length 8, none.
    this.#reserve(-this.#length & 7)
    const start = this.#reserve(8)
    this.#view.setFloat64(start, value, true)
  }

  size(value: number): void {
    // One byte up to 253; 254 and 255 announce two or four more bytes, so 300 becomes 254, 44, 1.
    if (value < 254) return this.byte(value)
    const isShort = value <= 0xffff
    this.byte(isShort ? 254 : 255)
    const start = this.#reserve(isShort ? 2 : 4)
    if (isShort) this.#view.setUint16(start, value, true)
    else this.#view.setUint32(start, value, true)
  }

  bytes(value: Uint8Array): void {
    this.size(value.length)
    const start = this.#reserve(value.length)
    this.#bytes.set(value, start)
  }

  get result(): Uint8Array {
    return this.#bytes.slice(0, this.#length)
  }
}

/** Reads a message from its beginning. Fails with a RangeError where it ends too early. */
export class MessageReader {
  readonly #bytes: Uint8Array
  readonly #view: DataView
  #place = 0

  constructor(bytes: Uint8Array) {
    this.#bytes = bytes
    // The bytes may be a window on a larger buffer, so the view needs their offset and length.
    this.#view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  }

  #take(length: number): number {
    const start = this.#place
    // Moves on without a check: the view's getters throw past the end, but `bytes` has to check
    // for itself, because `slice` would just return less.
    this.#place += length
    return start
  }

  /** The next byte, which stays the next. */
  get next(): number {
    return this.#view.getUint8(this.#place)
  }

  get nextButOne(): number | undefined {
    return this.#bytes[this.#place + 1]
  }

  byte(): number {
    return this.#view.getUint8(this.#take(1))
  }

  int32(): number {
    return this.#view.getInt32(this.#take(4), true)
  }

  int64(): number {
    return Number(this.#view.getBigInt64(this.#take(8), true))
  }

  float64(): number {
    // Skips the padding that the writer put in, so both must count from the same beginning.
    this.#take(-this.#place & 7)
    return this.#view.getFloat64(this.#take(8), true)
  }

  size(): number {
    const size = this.byte()
    if (size < 254) return size
    return size === 254
      ? this.#view.getUint16(this.#take(2), true)
      : this.#view.getUint32(this.#take(4), true)
  }

  bytes(): Uint8Array {
    const length = this.size()
    const start = this.#take(length)
    if (this.#place > this.#bytes.length) throw new RangeError('A message ends within its bytes')
    return this.#bytes.slice(start, this.#place)
  }
}
