import type { Readable } from 'node:stream'
import { withTimeout } from '#common/clock.ts'

/** In milliseconds. A server that converts a long track may need its time. */
const longestSilence = 60_000

/** Takes as many bytes from a stream as are wanted. Fails when none come for a minute. */
export class ByteReader {
  readonly #chunks: AsyncIterator<Uint8Array>
  #rest: Uint8Array = new Uint8Array()

  constructor(body: Readable) {
    this.#chunks = body[Symbol.asyncIterator]()
  }

  /** At most this many, as soon as there are some. None at the end. */
  async some(limit: number): Promise<Uint8Array | undefined> {
    while (this.#rest.length === 0) {
      const next = await withTimeout(this.#chunks.next(), longestSilence, 'The next part of a transfer')
      if (next.done) return undefined
      this.#rest = next.value
    }
    const bytes = this.#rest.subarray(0, limit)
    this.#rest = this.#rest.subarray(bytes.length)
    return bytes
  }

  /** Fewer only at the end. */
  async exactly(count: number): Promise<Buffer> {
    const parts: Uint8Array[] = []
    for (let missing = count; missing > 0; ) {
      const part = await this.some(missing)
      if (!part) break
      parts.push(part)
      missing -= part.length
    }
    return Buffer.concat(parts)
  }
}
