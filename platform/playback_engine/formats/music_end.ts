import type { SoundBytes } from '../sound_bytes.ts'
import { FileReader, textAt } from './file_reader.ts'
import { readMp3 } from './mp3.ts'
import { samplesInOgg } from './ogg.ts'

/**
 * In milliseconds: where the music of an MP3 or Ogg ends, if the file says so. Such music comes in frames of one size, and
 * what fills up the last one would be heard as a gap between two tracks.
 */
export async function readMusicEnd(bytes: SoundBytes, sampleRate: number): Promise<number | undefined> {
  const file = new FileReader(bytes)
  try {
    const start = await file.read(0, 64)
    const seconds = await (textAt(start, 0) === 'OggS' ? endOfOgg(file, start, sampleRate) : endOfMp3(file))
    return seconds && seconds * 1000
  } catch (error) {
    // Less is there than the file says, which its decoder may bear.
    if (error instanceof RangeError) return undefined
    throw error
  }
}

async function endOfMp3(file: FileReader): Promise<number | undefined> {
  const { first, notes } = (await readMp3(file)) ?? {}
  if (!first || !notes?.added) return undefined
  const { before, behind } = notes.added
  return (notes.frames * first.samples - before - behind) / first.sampleRate
}

async function endOfOgg(file: FileReader, first: DataView, sampleRate: number): Promise<number | undefined> {
  const samples = await samplesInOgg(file, first)
  const head = 27 + first.getUint8(26)
  const isOpus = textAt(first, head, 8) === 'OpusHead'
  const skipped = isOpus ? first.getUint16(head + 10, true) : 0
  return samples && (samples - skipped) / (isOpus ? 48_000 : sampleRate)
}
