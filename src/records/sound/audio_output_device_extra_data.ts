/*
 * Reads the report on an output device and answers what the device can play. Reading splits the
 * report into checked formats and the unchecked rest; the getters work their answers out from the
 * formats at each call, so no result is stored that could go stale.
 */
import * as z from 'zod'
import { jsonObject, orNone, renamed, snakeKeyed, wholeNumber } from '#common/json_records.ts'

export const SampleType = z.enum(['pcm', 'dsd'])
export type SampleType = z.infer<typeof SampleType>

export const SampleSubtype = renamed({ none: 'none', mqa: 'mqa', mqaCore: 'mqa_core' })
export type SampleSubtype = z.infer<typeof SampleSubtype>

/** A form of sound that an output device takes. */
export const StreamFormat = snakeKeyed(
  z.object({
    sampleType: SampleType,
    sampleSubtype: orNone(SampleSubtype),
    sampleRate: wholeNumber,
    bitsPerSample: wholeNumber,
    channels: wholeNumber,
    mqaOriginalSampleRate: orNone(wholeNumber),
  }),
)
export type StreamFormat = z.infer<typeof StreamFormat>

/** What the playback engine found out about an output device. */
export class AudioOutputDeviceExtraData {
  readonly formats: readonly StreamFormat[]
  /** All else that was reported. */
  readonly otherData: Readonly<Record<string, unknown>>

  constructor(formats: readonly StreamFormat[], otherData: Readonly<Record<string, unknown>> = {}) {
    this.formats = formats
    this.otherData = otherData
  }

  static fromJson(json: unknown): AudioOutputDeviceExtraData {
    // A list that is missing or null counts as empty, but a single bad entry fails the whole
    // reading.
    const { formats, ...otherData } = jsonObject.parse(json)
    return new AudioOutputDeviceExtraData(z.array(StreamFormat).parse(formats ?? []), otherData)
  }

  /** In rising order, like the next. */
  get supportedPCMSampleRates(): number[] {
    return this.#ratesOf('pcm')
  }

  get supportedDSDSampleRates(): number[] {
    return this.#ratesOf('dsd')
  }

  get supportsDSDPlayback(): boolean {
    return this.supportedDSDSampleRates.length > 0
  }

  /**
   * Both rates are needed, each in 24 bits; 44,100 in 24 bits with 48,000 in 16 gives false.
   */
  get isMQADecoder(): boolean {
    return this.#hasIn24Bits(44_100, 48_000)
  }

  get isMQARenderer(): boolean {
    return this.#hasIn24Bits(88_200, 96_000)
  }

  get allowsMQACoreDecoding(): boolean {
    return this.isMQARenderer
  }

  #ratesOf(type: SampleType): number[] {
    const rates = this.formats.flatMap(({ sampleType, sampleRate }) =>
      sampleType === type ? [sampleRate] : [],
    )
    // A rate can come several times, with other bit depths or channels. Without the comparison,
    // sort would go by text and put 192000 before 44100.
    return [...new Set(rates)].sort((a, b) => a - b)
  }

  #hasIn24Bits(...rates: number[]): boolean {
    return rates.every(rate =>
      this.formats.some(({ sampleRate, bitsPerSample }) => sampleRate === rate && bitsPerSample === 24),
    )
  }
}
