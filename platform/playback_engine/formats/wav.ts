/*
 * Serves sound from another source as a WAV without ever building the whole file. The format alone
 * fixes the size, so a byte range can be answered at once. `#read` makes up the header anew where
 * the range touches it, asks `samplesFrom` for the rest from a whole frame on, and fills up with
 * zeros what the source fails to bring.
 */
import { beyond, partOf, readRange, type SoundBytes } from '../sound_bytes.ts'

export interface WavFormat {
  sampleRate: number
  channels: number
  bytesPerSample: number
  isFloat?: boolean
  /** In samples of each channel. */
  length: number
}

const headSize = 44

function headOf({ sampleRate, channels, bytesPerSample, isFloat, length }: WavFormat): Buffer {
  const head = Buffer.alloc(headSize)
  const frameSize = channels * bytesPerSample
  const size = length * frameSize
  head.write('RIFF')
  // The field has 32 bits, and Node throws for a larger number, so a very long sound gets the
  // highest value instead. 36 is the head without its first eight bytes.
  head.writeUInt32LE(Math.min(36 + size, 0xffff_ffff), 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  head.writeUInt16LE(isFloat ? 3 : 1, 20)
  head.writeUInt16LE(channels, 22)
  head.writeUInt32LE(sampleRate, 24)
  head.writeUInt32LE(sampleRate * frameSize, 28)
  head.writeUInt16LE(frameSize, 32)
  head.writeUInt16LE(bytesPerSample * 8, 34)
  head.write('data', 36)
  head.writeUInt32LE(Math.min(size, 0xffff_ffff), 40)
  return head
}

/** A WAV that is made of another sound wherever it is read. */
export class WavBytes implements SoundBytes {
  readonly #format: WavFormat
  readonly #source: SoundBytes
  readonly #samplesFrom: (sample: number) => AsyncIterable<Uint8Array>
  readonly release: () => void

  /** `samplesFrom` gives all that follows, as a WAV has it. */
  constructor(
    format: WavFormat,
    source: SoundBytes,
    samplesFrom: (sample: number) => AsyncIterable<Uint8Array>,
    release = () => source.release(),
  ) {
    this.#format = format
    this.#source = source
    this.#samplesFrom = samplesFrom
    this.release = release
  }

  get part(): number {
    return this.#source.part ?? 1
  }

  get isWantedAhead(): boolean {
    return this.#source.isWantedAhead === true
  }

  async answer(range?: string): Promise<Response> {
    const { channels, bytesPerSample, length } = this.#format
    const frameSize = channels * bytesPerSample
    const size = headSize + length * frameSize
    const { start, last } = readRange(range)
    if (start >= size) return beyond(size)
    const end = Math.min(size, last + 1)
    return partOf(start, end, size, this.#read(start, end, frameSize))
  }

  async *#read(start: number, end: number, frameSize: number): AsyncGenerator<Uint8Array> {
    // Bytes 40 to 99 take four bytes from here, and `at` goes on from 44.
    if (start < headSize) yield headOf(this.#format).subarray(start, end)
    let at = Math.max(start, headSize)
    if (at >= end) return
    const sample = Math.floor((at - headSize) / frameSize)
    // With frames of 4 bytes, a start at byte 51 is 7 bytes into the samples: sample 1, with 3
    // bytes to skip.
    let skipped = at - headSize - sample * frameSize
    for await (const chunk of this.#samplesFrom(sample)) {
      // A chunk shorter than `skipped` gives an empty piece, and the next chunk loses what is left
      // of it.
      const wanted = chunk.subarray(skipped, skipped + end - at)
      skipped = Math.max(0, skipped - chunk.length)
      at += wanted.length
      yield wanted
      if (at >= end) return
    }
    // There was less than the file had promised.
    while (at < end) {
      const silence = new Uint8Array(Math.min(end - at, 65_536))
      at += silence.length
      yield silence
    }
  }
}
