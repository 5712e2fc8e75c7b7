import { FileReader, textAt } from './formats/file_reader.ts'
import { readMusicEnd } from './formats/music_end.ts'
import { openSound } from './formats/open_sound.ts'
import type { ReadableSound } from './formats/playable.ts'
import { MediaFailure } from './media_failure.ts'
import type { SoundBytes } from './sound_bytes.ts'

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

/** How files begin whose sound nobody here decodes, such as those of Monkey's Audio, WavPack, DSD or Windows Media. */
const foreignMarks = ['MAC ', 'wvpk', 'DSD ', 'FRM8', 'MPCK', 'MP+', 'TTA1', 'FORM', 'caff', '0&²u', '\x0bw']

async function isForeign(bytes: SoundBytes): Promise<boolean> {
  const start = textAt(await new FileReader(bytes).read(0, 4), 0)
  return foreignMarks.some(mark => start.startsWith(mark))
}

/** Looks into the first bytes. Fails with a `MediaFailure` when they are no sound, or one of an unknown kind. */
export async function readSoundFacts(
  { bytes, codec: trueCodec }: ReadableSound,
  knownLength: number | undefined,
): Promise<SoundFacts> {
  using input = await openSound(bytes)
  try {
    const track = await input.getPrimaryAudioTrack()
    const codec = await track?.getCodec()
    if (!track || !codec)
      throw new MediaFailure('stoppedMissingCodec', 'codec', 'No sound that can be decoded')
    const sampleRate = await track.getSampleRate()
    // An MP4 tells the length of its music alone.
    const isExact = (await input.getFormat()).name === 'MP4'
    const noted = !isExact && framedCodecs.includes(codec) ? await readMusicEnd(bytes, sampleRate) : undefined
    // An MP3 without notes is only judged by its first frame, and by its end, which may take long to come.
    const isGuessed = codec === 'mp3' && !isExact && noted === undefined
    const seconds = isGuessed && knownLength ? null : await track.getDurationFromMetadata()
    // Some clocks don't begin at 0.
    const begin = Math.max(0, await track.getFirstTimestamp())
    const told = seconds === null || seconds <= begin ? undefined : (seconds - begin) * 1000
    const end = isExact ? told : noted
    const length =
      (isGuessed || told === undefined ? knownLength : undefined) ??
      told ??
      ((await track.computeDuration()) - begin) * 1000
    const musicEnd = end !== undefined && Math.abs(length - end) < longestFilling ? end : undefined
    return {
      codec: trueCodec ?? codec,
      sampleRate,
      channels: await track.getNumberOfChannels(),
      bitsPerSample: bitsPerSampleOf(codec, (await track.getDecoderConfig())?.description),
      length: Math.round(musicEnd ?? length),
      musicEnd,
    }
  } catch (error) {
    if (error instanceof MediaFailure) throw error
    if (await isForeign(bytes).catch(() => false))
      throw new MediaFailure('stoppedMissingCodec', 'format', 'A format that can’t be decoded')
    throw new MediaFailure('stoppedCorruptMedia', 'corrupt', String(error))
  }
}
