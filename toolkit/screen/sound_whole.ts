import { EncodedPacketSink, type InputAudioTrack, MP4, MPEG_TS, type WrappedAudioBuffer } from 'mediabunny'
import { ReadingFailure } from './sound_failure.ts'

/** Per channel: a sample that is decoded takes four bytes. */
const mostSamples = 2 ** 27

/** A file that is decoded at once, at any sample rate. */
export class WholeSound {
  readonly #track: InputAudioTrack
  readonly #address: string
  readonly #length: number
  readonly #sampleRate: number

  /** All of it lasts so many seconds, also where the address leaves out some. */
  constructor(track: InputAudioTrack, address: string, length: number, sampleRate: number) {
    this.#track = track
    this.#address = address
    this.#length = length
    this.#sampleRate = sampleRate
  }

  async decode(signal: AbortSignal): Promise<WrappedAudioBuffer> {
    const file = await new Blob(await this.#read(signal)).arrayBuffer()
    let sampleRate = this.#sampleRate
    while (sampleRate * this.#length > mostSamples) sampleRate /= 2
    const context = new OfflineAudioContext({ length: 1, sampleRate })
    const buffer = await context.decodeAudioData(file).catch(async error => {
      const isKnown = new Audio().canPlayType(await this.#track.input.getMimeType())
      throw new ReadingFailure(isKnown ? 'corrupt' : 'codec', String(error))
    })
    const { duration } = buffer
    const begin = await this.#track.getFirstTimestamp()
    // Some decoders leave out what an encoder has put in front of the music.
    const isLeftOut = begin < 0 && duration + begin / 2 < this.#length
    return { buffer, timestamp: isLeftOut ? 0 : begin, duration }
  }

  async #read(signal: AbortSignal): Promise<BlobPart[]> {
    const format = await this.#track.input.getFormat()
    const isFlac = (await this.#track.getCodec()) === 'flac'
    // Not every browser knows MPEG-TS, or an MP4 made of fragments. What stands in there is a file by itself.
    return format === MPEG_TS || (format === MP4 && isFlac) ? this.#packets() : this.#parts(signal)
  }

  async #packets(): Promise<BlobPart[]> {
    const { description } = (await this.#track.getDecoderConfig()) ?? {}
    const parts = [description ?? '']
    for await (const { data } of new EncodedPacketSink(this.#track).packets()) parts.push(data)
    return parts as BlobPart[]
  }

  /** What still comes in is sent part by part, and has a size only at its end. */
  async #parts(signal: AbortSignal): Promise<BlobPart[]> {
    const parts: Blob[] = []
    for (let [at, size] = [0, Number.POSITIVE_INFINITY]; at < size; ) {
      const answer = await fetch(this.#address, { headers: { range: `bytes=${at}-` }, signal })
      if (answer.status === 416) break
      if (!answer.ok) throw new TypeError(`Error fetching the sound: ${answer.status}`)
      const part = await answer.blob()
      parts.push(part)
      if (answer.status === 200) break
      at += part.size
      const [, total] = /\/(\d+)$/.exec(answer.headers.get('content-range') ?? '') ?? []
      size = Number(total ?? size)
    }
    return parts
  }
}
