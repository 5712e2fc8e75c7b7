/*
 * Turns a track into audio, either as a whole file held in memory or as an Ogg stream that loops
 * over songs. Both start from the blocks that playPiece composes. For a file, the quality decides
 * the sample rate and the album's format the container; the result is kept for later requests
 * until newer files push it out. FLAC from segmented services goes into MP4 with a table of byte
 * ranges. The stream bypasses these kept files and paces itself by the clock.
 */
import { clock, delay } from '#common/clock.ts'
import { alacFile } from './alac.ts'
import type { AudioFormat } from './catalogue.ts'
import { type Block, blockSize, playPiece } from './composer.ts'
import { encodeBlock, flacFile, framesOf, streamInfo } from './flac.ts'
import type { Album, Library, Track } from './library.ts'
import { mp4Head, mp4Segment } from './mp4.ts'
import { oggPages } from './ogg.ts'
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
/** By stations. */
const sentAheadMs = 20_000

/** Plays a track into a file when somebody first asks for it, and remembers the latest ones. */
export class AudioFiles {
  readonly #files = new Map<string, AudioFile>()
  #size = 0

  get(track: Track, album: Album, quality: Quality): AudioFile {
    const sampleRate = sampleRateOf(album, quality)
    // Keyed by rate, not quality: for an album at 44100, 'cd' and 'original' share one file.
    const key = `${track.id}/${sampleRate}`
    const known = this.#files.get(key)
    if (known) {
      // Last used, last to go.
      this.#files.delete(key)
      this.#files.set(key, known)
      return known
    }
    const file = written(played(track, album, sampleRate), sampleRate, album)
    this.#files.set(key, file)
    this.#size += file.bytes.length
    // A Map iterates in insertion order, so the least recently used file comes first. The loop
    // stops at the new file, which is kept even if it alone exceeds the limit.
    for (const [oldest, { bytes }] of this.#files) {
      if (this.#size <= mostBytes || oldest === key) break
      this.#files.delete(oldest)
      this.#size -= bytes.length
    }
    return file
  }
}

function played({ id: name, artistIds, pitch, seconds }: Track, album: Album, sampleRate: number): Block[] {
  const artist = artistIds[0] ?? album.id
  return playPiece({ artist, name, genres: album.genres, pitch, seconds }, sampleRate)
}

/** What a station sends that plays these for ever: no faster than one can hear it, but for the first seconds. */
export async function* onTheAir(songs: readonly Track[], library: Library): AsyncGenerator<Uint8Array> {
  const start = clock.elapsed()
  let sentMs = 0
  // Counts on across repeats, so each playing gets its own number; with no songs the stream ends
  // at once.
  for (let number = 0; songs.length > 0; number++) {
    const song = songs[number % songs.length]!
    const encoded = encodedBlocks(played(song, library.albums.get(song.albumId)!, cdRate))
    const info = streamInfo(encoded.length, blockSize, cdRate)
    for (const page of oggPages(number, framesOf(encoded, blockSize, cdRate), info, blockSize)) {
      yield page
      sentMs += (blockSize / cdRate) * 1000
      // With 25 s of sound sent after 2 s, this is 25000 - 20000 - 2000, so it waits 3000 ms.
      const early = sentMs - sentAheadMs - (clock.elapsed() - start)
      if (early > 0) await delay(early)
    }
  }
}

/** The lossy qualities are smaller by their sample rate: there is no lossy encoder here. */
export function sampleRateOf({ sampleRate = cdRate }: Pick<Album, 'sampleRate'>, quality: Quality): number {
  if (quality === 'original') return sampleRate
  // Both lossy qualities give 22050, whatever the album's own rate.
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

function encodedBlocks(blocks: Block[]): Uint8Array[] {
  // Keyed by object identity: a block that recurs in the piece is encoded once, and its bytes
  // appear repeatedly in the result, so they must not be changed in place.
  const known = new Map<Block, Uint8Array>()
  return blocks.map(block => known.getOrInsertComputed(block, () => encodeBlock(block.left, block.right)))
}

function encoded(blocks: Block[], sampleRate: number, album: Album): AudioFile {
  const all = encodedBlocks(blocks)
  const info = streamInfo(all.length, blockSize, sampleRate)
  const frames = framesOf(all, blockSize, sampleRate)
  if (!isSegmented(album)) return { format: 'Flac', type: 'audio/flac', bytes: flacFile(frames, info) }

  // Segments hold whole frames, so they last only about ten seconds; the last may be shorter.
  const each = Math.round((segmentSeconds * sampleRate) / blockSize)
  const parts = [mp4Head(info, sampleRate)]
  const segments = [{ start: 0, size: parts[0]?.length ?? 0, seconds: 0 }]
  let start = segments[0]?.size ?? 0
  for (let first = 0; first < frames.length; first += each) {
    const own = frames.slice(first, first + each)
    // The head already occupies parts[0], so segments are numbered from 1; first is the count of
    // frames before this one.
    const segment = mp4Segment(own, parts.length, first, blockSize)
    parts.push(segment)
    segments.push({ start, size: segment.length, seconds: (own.length * blockSize) / sampleRate })
    start += segment.length
  }
  return { format: 'Flac', type: 'audio/mp4', bytes: Buffer.concat(parts), segments }
}
