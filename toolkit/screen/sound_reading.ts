import {
  ADTS,
  AudioBufferSink,
  FLAC,
  Input,
  MP3,
  MP4,
  MPEG_TS,
  OGG,
  UrlSource,
  WAVE,
  type WrappedAudioBuffer,
} from 'mediabunny'
import type { SoundFailure } from '#common/sound.ts'

export class ReadingFailure extends Error {
  readonly reason: SoundFailure

  constructor(reason: SoundFailure, message: string) {
    super(message)
    this.reason = reason
  }
}

const formats = [FLAC, MP3, MP4, ADTS, OGG, WAVE, MPEG_TS]
const noRetries = { getRetryDelay: () => null, handleUnhandledError: () => {} }

/** Browsers without a decoder for pieces, such as Safari before 26, still decode a file as a whole. */
export const isDecodingWhole = typeof AudioDecoder === 'undefined'

/** In seconds: shorter than a sample. */
const nothing = 1e-6
/** In seconds: frames are about as long or longer, and damage that takes longer is the end. */
const shortestDamage = 0.02
const longestDamage = 1
const decodedAhead = 1

/** Reads and decodes a sound from some time on. What is damaged is left out. All times are in seconds, and the sound's. */
export class SoundReading {
  /** Up to here it has been read. */
  at: number
  hasCome = false
  /** What of it couldn't be decoded last. */
  damage: ReadingFailure | undefined
  /** The times may be some seconds off. */
  isGuessed = false
  readonly #input: Input
  readonly #place: string
  /** Where the file begins that the phone gives, which leaves out most of what comes before. */
  #fileBegin = 0
  /** Some clocks don't begin at 0. */
  #clockBegin = 0
  #sink: AudioBufferSink | undefined
  /** The sample rate, where it is decoded as a whole. */
  #wholeAt: number | undefined
  readonly #end = new AbortController()

  constructor(address: string, from: number) {
    this.at = from
    const fetchFn: typeof fetch = async (...request) => {
      const answer = await fetch(...request)
      const [exact, guess] = ['begins-at', 'begins-about'].map(name => answer.headers.get(name))
      this.#fileBegin = Number(exact ?? guess)
      this.isGuessed = !!guess
      return answer
    }
    this.#place = from > 0 ? `${address}/${Math.round(from * 1000)}` : address
    this.#input = new Input({ source: new UrlSource(this.#place, { ...noRetries, fetchFn }), formats })
  }

  /** Gives the sample rate. Fails with a `ReadingFailure`, as `pieces` does. */
  async open(): Promise<number> {
    try {
      const track = await this.#input.getPrimaryAudioTrack()
      if (track && isDecodingWhole && !(await track.canDecode())) {
        this.#wholeAt = await track.getSampleRate()
        return this.#wholeAt
      }
      if (!track || !(await track.canDecode()))
        throw new ReadingFailure('codec', 'This browser can’t decode the sound')
      this.#clockBegin = Math.max(0, await track.getFirstTimestamp())
      this.#sink = new AudioBufferSink(track)
      return await track.getSampleRate()
    } catch (error) {
      throw explained(error)
    }
  }

  /** Damage alone is no failure. */
  async *pieces(): AsyncGenerator<WrappedAudioBuffer> {
    if (this.#wholeAt !== undefined) return yield await this.#whole(this.#wholeAt)
    for (let leap = shortestDamage; leap < longestDamage; leap *= 2) {
      try {
        for await (const piece of this.#sink!.buffers(this.at - this.#begin)) {
          if (!this.#isNew(piece)) continue
          yield this.#taken(piece)
          leap = shortestDamage
        }
        return
      } catch (error) {
        this.damage = explained(error)
        if (this.damage.reason !== 'corrupt') throw this.damage
      }
      // The decoder was ahead of what it has given.
      let isWhole = true
      for (const end = this.at + decodedAhead; isWhole && this.at < end; ) {
        const piece = await this.#sink!.getBuffer(this.at + nothing - this.#begin).catch(() => null)
        isWhole = piece !== null && this.#isNew(piece)
        if (piece && isWhole) yield this.#taken(piece)
      }
      if (!isWhole) this.at += leap
    }
  }

  async #whole(sampleRate: number): Promise<WrappedAudioBuffer> {
    try {
      const context = new OfflineAudioContext({ length: 1, sampleRate })
      const buffer = await context.decodeAudioData(await this.#file())
      return this.#taken({ buffer, timestamp: 0, duration: buffer.duration })
    } catch (error) {
      throw explained(error)
    }
  }

  /** The phone sends it in parts, where it makes one of several. */
  async #file(): Promise<ArrayBuffer> {
    const parts: ArrayBuffer[] = []
    for (let [at, size] = [0, 1]; at < size; ) {
      const request = { headers: { Range: `bytes=${at}-` }, signal: this.#end.signal }
      const answer = await fetch(this.#place, request)
      size = Number(answer.headers.get('content-range')?.split('/')[1])
      const part = await answer.arrayBuffer()
      parts.push(part)
      at += part.byteLength
    }
    return new Blob(parts).arrayBuffer()
  }

  /** What must be added to the file's times. */
  get #begin(): number {
    return this.#fileBegin - this.#clockBegin
  }

  dispose(): void {
    this.#end.abort()
    this.#input.dispose()
  }

  #isNew({ timestamp, duration }: WrappedAudioBuffer): boolean {
    return this.#begin + timestamp + duration > this.at + nothing
  }

  #taken({ buffer, timestamp, duration }: WrappedAudioBuffer): WrappedAudioBuffer {
    const begin = this.#begin + timestamp
    this.at = begin + duration
    this.hasCome = true
    return { buffer, timestamp: begin, duration }
  }
}

function explained(error: unknown): ReadingFailure {
  if (error instanceof ReadingFailure) return error
  // What can't be fetched now may come at another attempt.
  const isFetching = error instanceof TypeError || String(error).includes('Error fetching')
  return new ReadingFailure(isFetching ? 'slow' : 'corrupt', String(error))
}
