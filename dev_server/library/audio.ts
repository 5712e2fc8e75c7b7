import { alacFile } from './alac.ts'
import type { AudioFormat } from './catalogue.ts'
import { type Block, blockSize, playPiece } from './composer.ts'
import { encodeBlock, flacFile, framesOf, streamInfo } from './flac.ts'
import type { Album, Track } from './library.ts'
import { mp4Head, mp4Segment } from './mp4.ts'
import { aiffFile, wavFile } from './plain_files.ts'

export type Quality = 'lossy' | 'lossyHigh' | 'cd' | 'original'

export const extensions: Readonly<Record<AudioFormat, string>> = {
  Flac: 'flac',
  Wav: 'wav',
  Aiff: 'aiff',
  Alac: 'm4a',
}

export interface AudioFile {
  format: AudioFormat
  type: 'audio/flac' | 'audio/wav' | 'audio/aiff' | 'audio/mp4'
  bytes: Buffer
  /** Where the pieces of a file lie that is played by a playlist; the first one is its head and has no length. */
  segments?: { start: number; size: number; seconds: number }[]
}

const cdRate = 44100
const mostBytes = 96 * 1024 * 1024

/** Plays a track into a file when somebody first asks for it, and remembers the latest ones. */
export class AudioFiles {
  readonly #files = new Map<string, AudioFile>()
  #size = 0

  get(track: Track, album: Album, quality: Quality): AudioFile {
    const sampleRate = sampleRateOf(album, quality)
    const key = `${track.id}/${sampleRate}`
    const known = this.#files.get(key)
    if (known) {
      // Last used, last to go.
      this.#files.delete(key)
      this.#files.set(key, known)
      return known
    }
    const { id: name, artistIds, pitch, seconds } = track
    const artist = artistIds[0] ?? album.id
    const blocks = playPiece({ artist, name, genres: album.genres, pitch, seconds }, sampleRate)
    const file = written(blocks, sampleRate, album)
    this.#files.set(key, file)
    this.#size += file.bytes.length
    for (const [oldest, { bytes }] of this.#files) {
      if (this.#size <= mostBytes || oldest === key) break
      this.#files.delete(oldest)
      this.#size -= bytes.length
    }
    return file
  }
}

/** The lossy qualities are smaller by their sample rate: there is no lossy encoder here. */
export function sampleRateOf({ sampleRate = cdRate }: Pick<Album, 'sampleRate'>, quality: Quality): number {
  if (quality === 'original') return sampleRate
  return quality === 'cd' ? cdRate : cdRate / 2
}

/** Services that send a track as a playlist of segments. */
export const isSegmented = ({ service }: Album) => service === 'TIDAL' || service === 'Nugs'

function written(blocks: Block[], sampleRate: number, album: Album): AudioFile {
  const { format = 'Flac' } = album
  switch (format) {
    case 'Flac':
      return encoded(blocks, sampleRate, album)
    case 'Wav':
      return { format, type: 'audio/wav', bytes: wavFile(blocks, sampleRate) }
    case 'Aiff':
      return { format, type: 'audio/aiff', bytes: aiffFile(blocks, sampleRate) }
    case 'Alac':
      return { format, type: 'audio/mp4', bytes: alacFile(blocks, sampleRate) }
  }
}

const segmentSeconds = 10

function encoded(blocks: Block[], sampleRate: number, album: Album): AudioFile {
  const known = new Map<Block, Uint8Array>()
  const all = blocks.map(block => {
    const bytes = known.get(block) ?? encodeBlock(block.left, block.right)
    known.set(block, bytes)
    return bytes
  })
  const info = streamInfo(all.length, blockSize, sampleRate)
  const frames = framesOf(all, blockSize)
  if (!isSegmented(album)) return { format: 'Flac', type: 'audio/flac', bytes: flacFile(frames, info) }

  const each = Math.round((segmentSeconds * sampleRate) / blockSize)
  const parts = [mp4Head(info, sampleRate)]
  const segments = [{ start: 0, size: parts[0]?.length ?? 0, seconds: 0 }]
  let start = segments[0]?.size ?? 0
  for (let first = 0; first < frames.length; first += each) {
    const own = frames.slice(first, first + each)
    const segment = mp4Segment(own, parts.length, first, blockSize)
    parts.push(segment)
    segments.push({ start, size: segment.length, seconds: (own.length * blockSize) / sampleRate })
    start += segment.length
  }
  return { format: 'Flac', type: 'audio/mp4', bytes: Buffer.concat(parts), segments }
}
