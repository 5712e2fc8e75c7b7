import { encodeBlock, flacFile, framesOf, streamInfo } from './flac.ts'
import type { Album, Track } from './library.ts'
import { mp4Head, mp4Segment } from './mp4.ts'
import { blockSize, type Loop, playLoop } from './synthesiser.ts'

export type Quality = 'lossy' | 'lossyHigh' | 'cd' | 'original'

export interface AudioFile {
  type: 'audio/flac' | 'audio/wav' | 'audio/mp4'
  bytes: Buffer
  /** Where the pieces of a file lie that is played by a playlist; the first one is its head and has no length. */
  segments?: { start: number; size: number; seconds: number }[]
}

const mostBytes = 96 * 1024 * 1024

/** Plays a track into a file when somebody first asks for it, and remembers the latest ones. */
export class AudioFiles {
  readonly #files = new Map<string, AudioFile>()
  #size = 0

  get(track: Track, album: Album, quality: Quality): AudioFile {
    const sampleRate = sampleRateOf(quality)
    const key = `${track.id}/${sampleRate}`
    const known = this.#files.get(key)
    if (known) {
      // Last used, last to go.
      this.#files.delete(key)
      this.#files.set(key, known)
      return known
    }
    const loop = playLoop(track.id, track.pitch, album.genres[0] ?? '', track.seconds, sampleRate)
    const pieces = piecesOf(loop, track.seconds)
    const file = album.format === 'Wav' ? wavFile(pieces, sampleRate) : encoded(pieces, sampleRate, album)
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
export const sampleRateOf = (quality: Quality) => (quality.startsWith('lossy') ? 22050 : 44100)

interface Piece {
  left: Int16Array
  right: Int16Array
}

/** The loop over and over, block by block; blocks that sound the same are the same object. */
function piecesOf(loop: Loop, seconds: number): Piece[] {
  const count = Math.max(1, Math.round((seconds * loop.sampleRate) / blockSize))
  const loopBlocks: Piece[] = []
  for (let start = 0; start < loop.left.length; start += blockSize) {
    loopBlocks.push({
      left: loop.left.subarray(start, start + blockSize),
      right: loop.right.subarray(start, start + blockSize),
    })
  }
  const fading = Math.min(count >> 2, Math.ceil((3 * loop.sampleRate) / blockSize))
  return Array.from({ length: count }, (_, index) => {
    const block = loopBlocks[index % loopBlocks.length] as Piece
    const left = count - index
    if (index === 0) return shaped(block, 0, 1)
    if (left <= fading) return shaped(block, left / fading, (left - 1) / fading)
    return block
  })
}

function shaped({ left, right }: Piece, from: number, to: number): Piece {
  const shape = (samples: Int16Array) =>
    samples.map((sample, index) => sample * (from + ((to - from) * index) / blockSize) ** 2)
  return { left: shape(left), right: shape(right) }
}

/** Services that send a track as a playlist of segments. */
export const isSegmented = ({ service }: Album) => service === 'TIDAL' || service === 'Nugs'

const segmentSeconds = 10

function encoded(pieces: Piece[], sampleRate: number, album: Album): AudioFile {
  const blocks = new Map<Piece, Uint8Array>()
  const all = pieces.map(piece => {
    const block = blocks.get(piece) ?? encodeBlock(piece.left, piece.right)
    blocks.set(piece, block)
    return block
  })
  const info = streamInfo(all.length, blockSize, sampleRate)
  const frames = framesOf(all, blockSize)
  if (!isSegmented(album)) return { type: 'audio/flac', bytes: flacFile(frames, info) }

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
  return { type: 'audio/mp4', bytes: Buffer.concat(parts), segments }
}

function wavFile(pieces: Piece[], sampleRate: number): AudioFile {
  const size = pieces.length * blockSize * 4
  const file = Buffer.alloc(44 + size)
  file.write('RIFF', 0, 'latin1')
  file.writeUInt32LE(36 + size, 4)
  file.write('WAVEfmt ', 8, 'latin1')
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(2, 22)
  file.writeUInt32LE(sampleRate, 24)
  file.writeUInt32LE(sampleRate * 4, 28)
  file.writeUInt16LE(4, 32)
  file.writeUInt16LE(16, 34)
  file.write('data', 36, 'latin1')
  file.writeUInt32LE(size, 40)
  const samples = new Int16Array(file.buffer, file.byteOffset + 44, size / 2)
  let at = 0
  for (const { left, right } of pieces) {
    for (let index = 0; index < blockSize; index++) {
      samples[at++] = left[index] as number
      samples[at++] = right[index] as number
    }
  }
  return { type: 'audio/wav', bytes: file }
}
