import { joined } from './chunks.ts'
import { flacInOgg, isFlacInOgg } from './formats/flac.ts'
import { beginsStream } from './formats/ogg.ts'
import { beyond, type SoundBytes, streamOf } from './sound_bytes.ts'

/**
 * A stream without an end: each reader hears what is sent from now on. Stations in Ogg send each song as a file of its own,
 * and so it is given: whoever has read one to its end goes on with the next.
 */
export class LiveBytes implements SoundBytes {
  readonly isLive = true
  readonly #tuneIn: () => Promise<AsyncIterable<Uint8Array>>
  readonly #leave: () => void
  #next: AsyncIterable<Uint8Array> | undefined
  #isOver = false

  /** An Ogg comes page by page. */
  constructor(
    first: AsyncIterable<Uint8Array>,
    tuneIn: () => Promise<AsyncIterable<Uint8Array>>,
    leave: () => void,
  ) {
    this.#next = first
    this.#tuneIn = tuneIn
    this.#leave = leave
  }

  async answer(): Promise<Response> {
    if (this.#isOver) return beyond(0)
    const chunks = this.#next ?? (await this.#tuneIn())
    this.#next = undefined
    return new Response(streamOf(readable(this.#song(chunks))))
  }

  release(): void {
    this.#leave()
  }

  async *#song(chunks: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array> {
    const source = chunks[Symbol.asyncIterator]()
    let hasMusic = false
    let isLeft = true
    try {
      for (;;) {
        const step = await source.next().catch(error => {
          if (!hasMusic) throw error
        })
        // Music that is cut, as in a tunnel, ends like a song: whoever goes on tunes in again.
        if (!step) return
        const { done, value } = step
        this.#isOver = done === true
        if (hasMusic && !done && beginsStream(value)) this.#next = joined(value, source)
        if (done || this.#next) {
          isLeft = false
          return
        }
        hasMusic ||= !beginsStream(value)
        yield value
      }
    } finally {
      if (isLeft) await source.return?.()
    }
  }
}

/** Browsers know FLAC only without an Ogg around it. */
async function* readable(song: AsyncGenerator<Uint8Array>): AsyncGenerator<Uint8Array> {
  const { done, value } = await song.next()
  if (done) return
  const whole = joined(value, song)
  yield* isFlacInOgg(value) ? flacInOgg(whole) : whole
}
