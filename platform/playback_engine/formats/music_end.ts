import type { SoundBytes } from '../sound_bytes.ts'
import { FileReader, textAt } from './file_reader.ts'
import { readMp3 } from './mp3.ts'

/** An Ogg page is never larger. */
const largestPage = 65_307
const noPosition = 0xffff_ffff_ffff_ffffn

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

/** The last page says how many samples there are up to its end. */
async function endOfOgg(file: FileReader, first: DataView, sampleRate: number): Promise<number | undefined> {
  if (file.size === undefined) return undefined
  const stream = first.getUint32(14)
  const head = 27 + first.getUint8(26)
  const isOpus = textAt(first, head, 8) === 'OpusHead'
  const skipped = isOpus ? first.getUint16(head + 10, true) : 0
  const last = await file.read(Math.max(0, file.size - largestPage), largestPage)
  for (let at = last.byteLength - 27; at >= 0; at--) {
    if (last.getUint8(at) !== 0x4f || textAt(last, at) !== 'OggS' || last.getUint32(at + 14) !== stream)
      continue
    const position = last.getBigUint64(at + 6, true)
    if (position !== noPosition) return (Number(position) - skipped) / (isOpus ? 48_000 : sampleRate)
  }
  return undefined
}
