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
import type { Sound, SoundFailure } from '#common/sound.ts'
import { asFactor, levelTime, type SoundGraph } from './sound_graph.ts'

export class VoiceFailure extends Error {
  readonly reason: SoundFailure

  constructor(reason: SoundFailure, message: string) {
    super(message)
    this.reason = reason
  }
}

const formats = [FLAC, MP3, MP4, ADTS, OGG, WAVE, MPEG_TS]
const noRetries = { getRetryDelay: () => null, handleUnhandledError: () => {} }

/** One sound from some place on: reads and decodes it, and knows what of it is on its way to the loudspeaker. */
export class Voice {
  sound: Sound
  /** In seconds: where in the sound it begins. */
  readonly from: number
  /** On the clock of the sound: when its beginning is heard, and its end. */
  startsAt: number | undefined
  endsAt: number | undefined
  isStarted = false
  readonly #input: Input
  /** In seconds: where in the sound the file begins that the phone gives. */
  #begin = 0
  #isBeginGuessed = false
  #opening: Promise<number> | undefined
  #pieces: AsyncIterator<WrappedAudioBuffer> | undefined
  #gain: GainNode | undefined
  readonly #scheduled = new Set<AudioBufferSourceNode>()

  constructor(sound: Sound, from: number) {
    this.sound = sound
    this.from = from
    // The phone may leave out most of what comes before.
    const address = from > 0 ? `${sound.address}/${Math.round(from * 1000)}` : sound.address
    const fetchFn: typeof fetch = async (...request) => {
      const answer = await fetch(...request)
      const [exact, guess] = ['begins-at', 'begins-about'].map(name => answer.headers.get(name))
      this.#begin = Number(exact ?? guess)
      this.#isBeginGuessed = !!guess
      return answer
    }
    this.#input = new Input({ source: new UrlSource(address, { ...noRetries, fetchFn }), formats })
  }

  /** Gives the sample rate. Fails with a `VoiceFailure`, as `read` does. */
  open(): Promise<number> {
    this.#opening ??= explained(async () => {
      const track = await this.#input.getPrimaryAudioTrack()
      if (!track || !(await track.canDecode())) {
        throw new VoiceFailure('codec', 'This browser can’t decode the sound')
      }
      this.#pieces = new AudioBufferSink(track).buffers(this.from - this.#begin)[Symbol.asyncIterator]()
      return track.getSampleRate()
    })
    return this.#opening
  }

  /** The next piece; none at the end. */
  async read(): Promise<WrappedAudioBuffer | undefined> {
    const { done, value } = await explained(() => this.#pieces!.next())
    return done ? undefined : value
  }

  /** Gives the seconds that the piece takes. */
  schedule(graph: SoundGraph, { buffer, timestamp }: WrappedAudioBuffer, at: number): number {
    if (!this.#gain) {
      this.#gain = new GainNode(graph.context, { gain: asFactor(this.sound.gainDb) })
      this.#gain.connect(graph.input)
    }
    const { sampleRate, length } = buffer
    const placeOf = (seconds: number) => Math.round((seconds - this.#begin - timestamp) * sampleRate)
    // The first piece may begin before its sound does, and the last one end after it.
    const skipped = Math.max(0, placeOf(this.from))
    const musicEnd = this.#isBeginGuessed ? undefined : this.sound.musicEndMs
    const end = Math.min(length, placeOf((musicEnd ?? Number.POSITIVE_INFINITY) / 1000))
    if (skipped >= end) return 0
    const source = new AudioBufferSourceNode(graph.context, { buffer })
    source.connect(this.#gain)
    source.onended = () => this.#scheduled.delete(source)
    const seconds = (end - skipped) / sampleRate
    source.start(at, skipped / sampleRate, seconds)
    this.#scheduled.add(source)
    return seconds
  }

  level(gainDb: number): void {
    this.sound = { ...this.sound, gainDb }
    this.#gain?.gain.setTargetAtTime(asFactor(gainDb), this.#gain.context.currentTime, levelTime)
  }

  dispose(): void {
    this.#input.dispose()
    for (const source of this.#scheduled) source.stop()
    this.#gain?.disconnect()
  }
}

async function explained<T>(work: () => Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (error) {
    if (error instanceof VoiceFailure) throw error
    // What can't be fetched now may come at another attempt.
    const isFetching = error instanceof TypeError || String(error).includes('Error fetching')
    throw new VoiceFailure(isFetching ? 'slow' : 'corrupt', String(error))
  }
}
