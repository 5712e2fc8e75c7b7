import type { WrappedAudioBuffer } from 'mediabunny'
import type { Sound } from '#common/sound.ts'
import { downmixed } from './sound_downmix.ts'
import { ReadingFailure } from './sound_failure.ts'
import { asFactor, levelTime, type SoundGraph } from './sound_graph.ts'
import { SoundReading } from './sound_reading.ts'

/** In seconds: as much behind a damaged place is given up where nobody can say what follows. */
const gap = 3
/** Where more is missing, a clock has been set anew. */
const longestSilence = 10
/** In a row, of a station that sends something, but nothing that can be heard. */
const mostTries = 5

/** One sound from some place on: knows what of it is on its way to the loudspeaker. */
export class Voice {
  sound: Sound
  /** In seconds: where in the sound it begins. */
  readonly from: number
  /** On the clock of the sound: when its beginning is heard, and its end. */
  startsAt: number | undefined
  endsAt: number | undefined
  isStarted = false
  /** It is known to be a sound that can be decoded. */
  isOpen = false
  readonly #steadyRate: number | undefined
  #reading: SoundReading
  #opening: Promise<number> | undefined
  readonly #pieces: AsyncIterator<WrappedAudioBuffer>
  #gain: GainNode | undefined
  /** Up to here, in seconds of the sound, it is on its way. */
  #scheduledTo: number | undefined
  readonly #scheduled = new Set<AudioBufferSourceNode>()
  #isOver = false

  constructor(sound: Sound, from: number, steadyRate: number | undefined) {
    this.sound = sound
    this.from = from
    this.#steadyRate = steadyRate
    this.#reading = new SoundReading(sound, from, steadyRate)
    this.#pieces = this.#read()
  }

  /** Gives the sample rate. Fails with a `ReadingFailure`, as `read` does. */
  open(): Promise<number> {
    this.#opening ??= this.#reading.open().then(sampleRate => {
      this.isOpen = true
      return sampleRate
    })
    return this.#opening
  }

  /** The next piece; none at the end. */
  async read(): Promise<WrappedAudioBuffer | undefined> {
    const { done, value } = await this.#pieces.next()
    return done ? undefined : value
  }

  async *#read(): AsyncGenerator<WrappedAudioBuffer> {
    yield* this.#reading.pieces()
    const { hasCome, damage } = this.#reading
    if (damage && !hasCome) throw damage
    const { lengthMs } = this.sound
    // A station may send song after song, each as a file. Elsewhere, too early an end is a place behind which a reader can't
    // find the next frame.
    const isMissingMore = () => lengthMs === undefined || this.#reading.at + gap < lengthMs / 1000
    let triesLeft = mostTries
    while (!this.#isOver && isMissingMore()) {
      const { hasCome, isAtEnd } = this.#reading
      if (hasCome) triesLeft = mostTries
      else if (lengthMs !== undefined || isAtEnd) return
      // Its network may come and go.
      else if (triesLeft-- === 0)
        throw new ReadingFailure('slow', 'The station sends nothing that can be heard')
      const from = this.#reading.at + (lengthMs === undefined ? 0 : gap)
      this.#reading.dispose()
      this.#reading = new SoundReading(this.sound, from, this.#steadyRate)
      const isMore = await this.#reading.open().then(
        () => true,
        failure => {
          // A station that is refused hasn't come to its end.
          if (lengthMs === undefined && failure.reason === 'slow') throw failure
          return false
        },
      )
      if (isMore) yield* this.#reading.pieces()
    }
  }

  /** Gives the seconds that the piece takes. */
  schedule(graph: SoundGraph, { buffer, timestamp }: WrappedAudioBuffer, at: number): number {
    if (!this.#gain) {
      this.#gain = new GainNode(graph.context, { gain: asFactor(this.sound.gainDb) })
      this.#gain.connect(graph.input)
    }
    const { sampleRate, length } = buffer
    const placeOf = (seconds: number) => Math.round((seconds - timestamp) * sampleRate)
    // The first piece may begin before its sound does, and the last one end after it.
    const skipped = Math.max(0, placeOf(this.from))
    const musicEnd = this.#reading.isGuessed ? undefined : this.sound.musicEndMs
    const end = Math.min(length, placeOf((musicEnd ?? Number.POSITIVE_INFINITY) / 1000))
    if (skipped >= end) return 0
    const source = new AudioBufferSourceNode(graph.context, { buffer: downmixed(buffer) })
    source.connect(this.#gain)
    source.onended = () => this.#scheduled.delete(source)
    const seconds = (end - skipped) / sampleRate
    const begin = timestamp + skipped / sampleRate
    // What was left out is silent, so that the rest comes at its time.
    const leftOut = begin - (this.#scheduledTo ?? begin)
    const silence = leftOut > 0 && leftOut < longestSilence ? leftOut : 0
    this.#scheduledTo = begin + seconds
    source.start(at + silence, skipped / sampleRate)
    // On a busy machine it may begin late, and would sound along with the next piece.
    source.stop(at + silence + seconds)
    this.#scheduled.add(source)
    return silence + seconds
  }

  level(gainDb: number): void {
    this.sound = { ...this.sound, gainDb }
    this.#gain?.gain.setTargetAtTime(asFactor(gainDb), this.#gain.context.currentTime, levelTime)
  }

  dispose(): void {
    this.#isOver = true
    this.#reading.dispose()
    for (const source of this.#scheduled) {
      source.stop()
      // Safari would keep the whole track: what is cut off from the loudspeaker never ends there.
      source.buffer = null
    }
    this.#gain?.disconnect()
  }
}
