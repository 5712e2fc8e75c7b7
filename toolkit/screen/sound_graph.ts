import { IirFilter, type IirSos } from '#common/iir_filter.ts'
import type { SoundProcessing } from '#common/sound.ts'
import { SoundChangeover, type Stretch } from './sound_changeover.ts'
import { SoundClock } from './sound_clock.ts'

/** In seconds: so quickly a level follows its slider. */
export const levelTime = 0.01

let knownOutputRate: number | undefined
navigator.mediaDevices?.addEventListener('devicechange', () => {
  knownOutputRate = undefined
})

/** In Hz, what the loudspeaker takes. The browser converts sounds of other rates on their way there. */
export function outputRate(): number {
  if (knownOutputRate === undefined) {
    const context = new AudioContext()
    knownOutputRate = context.sampleRate
    void context.close()
  }
  return knownOutputRate
}

export const asFactor = (decibels: number) => 10 ** (decibels / 20)

/** All that happens to the sound of one sample rate on its way to the loudspeaker. */
export class SoundGraph {
  readonly context: AudioContext
  readonly clock: SoundClock
  /** Where sounds go in. */
  readonly input: GainNode
  readonly #volume: GainNode
  readonly #meter: AnalyserNode
  readonly #samples: Float32Array<ArrayBuffer>
  readonly #changeover: SoundChangeover
  /** As text, to be compared. */
  #processing: string | undefined

  constructor(sampleRate: number) {
    this.context = new AudioContext({ sampleRate, latencyHint: 'playback' })
    this.clock = new SoundClock(this.context)
    // One channel alone is heard on both sides.
    this.input = new GainNode(this.context, { channelCount: 2, channelCountMode: 'explicit' })
    this.#volume = new GainNode(this.context)
    this.#meter = new AnalyserNode(this.context, { fftSize: 32_768 })
    this.#samples = new Float32Array(this.#meter.fftSize)
    const processed = new GainNode(this.context)
    processed.connect(this.#volume).connect(this.context.destination)
    processed.connect(this.#meter)
    this.#changeover = new SoundChangeover(this.input, processed)
  }

  set volume(level: number) {
    this.#volume.gain.setTargetAtTime(level, this.context.currentTime, levelTime)
  }

  process(processing: SoundProcessing | undefined): void {
    const text = JSON.stringify(processing ?? {})
    if (text === this.#processing) return
    this.#processing = text
    this.#changeover.change(() => this.#build(processing))
  }

  /** Whether the processing has made something of the last moments too loud to be played as it is. */
  isClipping(): boolean {
    this.#meter.getFloatTimeDomainData(this.#samples)
    return this.#samples.some(sample => Math.abs(sample) > 1)
  }

  #build(processing: SoundProcessing | undefined): Stretch {
    const first = new GainNode(this.context, { gain: asFactor(processing?.headroomDb ?? 0) })
    const filter = new IirFilter(this.context.sampleRate)
    const stretches: Stretch[] = []
    for (const { gainDb, bands } of processing?.equalizers ?? []) {
      stretches.push(alone(new GainNode(this.context, { gain: asFactor(gainDb) })))
      for (const band of bands) {
        // There is nothing to be changed above half the sample rate.
        if (band.frequency >= filter.sampleRate / 2) continue
        for (const section of filter.sectionsOf(band)) stretches.push(alone(this.#section(section)))
      }
    }
    if (processing?.crossfeed) stretches.push(this.#crossfeed(processing.crossfeed, filter))
    if (processing?.balance) stretches.push(this.#balance(processing.balance))
    let last: AudioNode = first
    for (const stretch of stretches) {
      last.connect(stretch.first)
      last = stretch.last
    }
    return { first, last }
  }

  #section({ b0, b1, b2, a1, a2 }: IirSos): IIRFilterNode {
    return new IIRFilterNode(this.context, { feedforward: [b0, b1, b2], feedback: [1, a1, a2] })
  }

  /**
   * Gives each side a part of the low tones in which the other differs. What both sides have in common, such as a voice in
   * the middle, stays as it is.
   */
  #crossfeed({ levelDb, frequency }: NonNullable<SoundProcessing['crossfeed']>, filter: IirFilter): Stretch {
    const { context } = this
    const share = asFactor(-levelDb)
    const first = new ChannelSplitterNode(context, { numberOfOutputs: 2 })
    const last = new ChannelMergerNode(context, { numberOfInputs: 2 })
    const difference = new GainNode(context, { channelCount: 1, channelCountMode: 'explicit' })
    const left = new GainNode(context, { gain: -1 })
    const low = this.#section(filter.lowPass1stOrder(frequency))
    const toLeft = new GainNode(context, { gain: share / (1 + share) })
    const toRight = new GainNode(context, { gain: -share / (1 + share) })
    first.connect(left, 0).connect(difference)
    first.connect(difference, 1)
    difference.connect(low)
    low.connect(toLeft).connect(last, 0, 0)
    low.connect(toRight).connect(last, 0, 1)
    first.connect(last, 0, 0)
    first.connect(last, 1, 1)
    return { first, last }
  }

  #balance({ leftDb, rightDb, isMono }: NonNullable<SoundProcessing['balance']>): Stretch {
    const { context } = this
    const first = new GainNode(context, { channelCount: isMono ? 1 : 2, channelCountMode: 'explicit' })
    const stereo = new GainNode(context, { channelCount: 2, channelCountMode: 'explicit' })
    const sides = new ChannelSplitterNode(context, { numberOfOutputs: 2 })
    const last = new ChannelMergerNode(context, { numberOfInputs: 2 })
    first.connect(stereo).connect(sides)
    for (const [side, gainDb] of [leftDb, rightDb].entries()) {
      sides.connect(new GainNode(context, { gain: asFactor(gainDb) }), side).connect(last, 0, side)
    }
    return { first, last }
  }
}

const alone = (node: AudioNode): Stretch => ({ first: node, last: node })
