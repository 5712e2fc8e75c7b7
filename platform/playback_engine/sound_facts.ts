import type { UrlSource } from 'mediabunny'
import { readMusicEnd } from './formats/music_end.ts'
import { MediaFailure } from './media_failure.ts'
import { answerFor, type SoundBytes } from './sound_bytes.ts'

export interface SoundFacts {
  /** Such as "flac". */
  codec: string
  sampleRate: number
  channels: number
  /** Only lossless formats have it. */
  bitsPerSample: number | undefined
  /** In milliseconds. */
  length: number
  /** The same to the sample, for formats that fill up their last frame. */
  musicEnd: number | undefined
}

/** Their last frame, and what a decoder adds to it, take no longer than this, in milliseconds. */
const framedCodecs = ['mp3', 'aac', 'opus', 'vorbis']
const longestFilling = 200

function bitsPerSampleOf(
  codec: string,
  description: ArrayBufferLike | ArrayBufferView | undefined,
): number | undefined {
  const [, ofPcm] = /^pcm-[a-z](\d+)/.exec(codec) ?? []
  if (ofPcm) return Number(ofPcm)
  if (codec !== 'flac' || !description) return undefined
  const bytes = ArrayBuffer.isView(description)
    ? new DataView(description.buffer, description.byteOffset, description.byteLength)
    : new DataView(description)
  // Behind the mark, the block's head and the sizes: 20 bits for the rate, 3 for the channels, and 5 for this.
  return bytes.byteLength < 22 ? undefined : ((bytes.getUint16(20) >> 4) & 31) + 1
}

const reading = {
  getRetryDelay: () => null,
  // What was read ahead and isn't wanted any more may fail.
  handleUnhandledError: () => {},
}

/** Looks into the first bytes. Fails with a `MediaFailure` when they are no sound, or one of an unknown kind. */
export async function readSoundFacts(
  bytes: SoundBytes,
  knownLength: number | undefined,
): Promise<SoundFacts> {
  // Takes a moment to load, which start-up can do without.
  const { ALL_FORMATS, Input, UrlSource } = await import('mediabunny')
  const source: UrlSource = new UrlSource('http://sound/', {
    ...reading,
    fetchFn: async (_, init) =>
      answerFor(bytes, new Headers(init?.headers).get('range') ?? undefined, init?.signal),
  })
  using input = new Input({ source, formats: ALL_FORMATS })
  try {
    const track = await input.getPrimaryAudioTrack()
    const codec = await track?.getCodec()
    if (!track || !codec)
      throw new MediaFailure('stoppedMissingCodec', 'codec', 'No sound that can be decoded')
    const seconds = await track.getDurationFromMetadata()
    const length = (seconds === null ? knownLength : seconds * 1000) ?? (await track.computeDuration()) * 1000
    const sampleRate = await track.getSampleRate()
    const end = framedCodecs.includes(codec) ? await readMusicEnd(bytes, sampleRate) : undefined
    const musicEnd = end !== undefined && Math.abs(length - end) < longestFilling ? end : undefined
    return {
      codec,
      sampleRate,
      channels: await track.getNumberOfChannels(),
      bitsPerSample: bitsPerSampleOf(codec, (await track.getDecoderConfig())?.description),
      length: Math.round(musicEnd ?? length),
      musicEnd,
    }
  } catch (error) {
    if (error instanceof MediaFailure) throw error
    throw new MediaFailure('stoppedCorruptMedia', 'corrupt', String(error))
  }
}
