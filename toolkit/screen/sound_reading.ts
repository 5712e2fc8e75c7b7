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
import type { Sound } from '#common/sound.ts'
import { ReadingFailure } from './sound_failure.ts'
import { WholeSound } from './sound_whole.ts'

const formats = [FLAC, MP3, MP4, ADTS, OGG, WAVE, MPEG_TS]
const noRetries = { getRetryDelay: () => null, handleUnhandledError: () => {} }

/** In seconds: shorter than a sample. */
const nothing = 1e-6
/** In seconds: frames are about as long or longer, and damage that takes longer is the end. */
const shortestDamage = 0.02
const longestDamage = 1
const decodedAhead = 1

/** Each has its own number, also in a page loaded anew: so it finds what has come since the last one. */
let readings = Date.now()

/** Reads and decodes a sound from some time on. What is damaged is left out. All times are in seconds, and the sound's. */
export class SoundReading {
  /** Up to here it has been read. */
  at: number
  hasCome = false
  /** What of it couldn't be decoded last. */
  damage: ReadingFailure | undefined
  /** The times may be some seconds off. */
  isGuessed = false
  /** There is nothing more behind this place, as of a station that has come to its end. */
  isAtEnd = false
  readonly #sound: Sound
  readonly #steadyRate: number | undefined
  readonly #place: string
  readonly #input: Input
  /** Where the file begins that the phone gives, which leaves out most of what comes before. */
  #fileBegin = 0
  /** Some clocks don't begin at 0. */
  #clockBegin = 0
  #sink: AudioBufferSink | undefined
  #whole: WholeSound | undefined
  readonly #end = new AbortController()

  /** With a steady sample rate, it comes at that one, which only a sound with an end can do. */
  constructor(sound: Sound, from: number, steadyRate: number | undefined) {
    this.at = from
    this.#sound = sound
    this.#steadyRate = steadyRate
    const fetchFn: typeof fetch = async (...request) => {
      const answer = await fetch(...request)
      this.isAtEnd = answer.status === 416
      const [exact, guess] = ['begins-at', 'begins-about'].map(name => answer.headers.get(name))
      this.#fileBegin = Number(exact ?? guess)
      this.isGuessed = !!guess
      return answer
    }
    this.#place = from > 0 ? `${sound.address}/${Math.round(from * 1000)}/${++readings}` : sound.address
    this.#input = new Input({ source: new UrlSource(this.#place, { ...noRetries, fetchFn }), formats })
  }

  /** Gives the sample rate. Fails with a `ReadingFailure`, as `pieces` does. */
  async open(): Promise<number> {
    try {
      const track = await this.#input.getPrimaryAudioTrack()
      if (!track) throw new ReadingFailure('codec', 'There is no sound')
      this.#clockBegin = Math.max(0, await track.getFirstTimestamp())
      const sampleRate = await track.getSampleRate()
      const { lengthMs } = this.#sound
      const steadyRate = lengthMs === undefined ? undefined : this.#steadyRate
      if ((steadyRate ?? sampleRate) === sampleRate && (await track.canDecode())) {
        this.#sink = new AudioBufferSink(track)
        return sampleRate
      }
      if (!steadyRate) throw new ReadingFailure('codec', 'This browser can’t decode the sound')
      this.#whole = new WholeSound(track, this.#place, lengthMs! / 1000, steadyRate)
      return steadyRate
    } catch (error) {
      throw ReadingFailure.of(error)
    }
  }

  /** Damage alone is no failure. */
  async *pieces(): AsyncGenerator<WrappedAudioBuffer> {
    if (this.#whole) {
      const piece = await this.#whole.decode(this.#end.signal).catch(error => this.#leaveOut(error))
      if (piece && this.#isNew(piece)) yield this.#taken(piece)
      return
    }
    for (let leap = shortestDamage; leap < longestDamage; leap *= 2) {
      try {
        for await (const piece of this.#sink!.buffers(this.at - this.#begin)) {
          if (!this.#isNew(piece)) continue
          yield this.#taken(piece)
          leap = shortestDamage
        }
        return
      } catch (error) {
        this.#leaveOut(error)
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

  #leaveOut(error: unknown): void {
    this.damage = ReadingFailure.of(error)
    if (this.damage.reason !== 'corrupt') throw this.damage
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
