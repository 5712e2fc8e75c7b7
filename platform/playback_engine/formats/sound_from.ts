import { isRefused } from '../media_failure.ts'
import {
  beyond,
  everythingFrom,
  partOf,
  readRange,
  type SoundBytes,
  type SoundFrom,
  streamOf,
} from '../sound_bytes.ts'
import { FileReader } from './file_reader.ts'
import { findFlacFrame, flacInOgg, flacOfOgg, readFlac } from './flac.ts'
import { findMp3Frame, type Mp3Frame, type Mp3Notes, readMp3 } from './mp3.ts'
import { largestPage, samplesInOgg } from './ogg.ts'

interface Place {
  /** In bytes. */
  at: number
  seconds: number
}

/** A file that is made of frames, of which each can be decoded by itself or after a few others. */
interface FramedFile {
  head: Uint8Array<ArrayBuffer>
  begin: Place
  end: Place
  /** So many bytes hold the beginning of a frame. */
  window: number
  frameIn(view: DataView, at: number): Place | undefined
  isGuessed?: boolean
}

/** In seconds before the time that is wanted. Decoders need some frames to set out. */
const latest = 0.3
const earliest = 1.2
const wanted = 0.6
const mostTries = 10

/** In samples: what every decoder of MP3 adds in front. */
const decoderDelay = 529
/** In bytes: room for a few frames. */
const mp3Window = 8 * 1024

/**
 * Files that say nowhere what stands where must be read from the beginning up to a place. This finds a frame near it
 * instead. Gives nothing for other files, and where little would be left out.
 */
export async function soundFrom(bytes: SoundBytes, seconds: number): Promise<SoundFrom | undefined> {
  const { isLive, ogg } = bytes
  // What a station sends now is what follows, however long it has been heard.
  if (isLive) return { bytes, begin: seconds, isGuessed: false }
  const later = bytes.later?.(seconds)
  if (later) return later
  const file = new FileReader(ogg ?? bytes)
  try {
    const framed = ogg
      ? await framedOgg(file)
      : ((await framedFlac(file)) ?? (await framedMp3(file, bytes, seconds)))
    const place = framed && (await findPlace(file, framed, seconds))
    if (!place) return undefined
    return {
      bytes: ogg
        ? unwrapped(framed.head, ogg, place.at)
        : new ShortenedBytes(framed.head, bytes, place.at, framed.end.at),
      begin: place.seconds,
      isGuessed: framed.isGuessed === true,
    }
  } catch (error) {
    if (isRefused(error)) throw error
    // Whoever reads from the beginning will come to know what is wrong.
    return undefined
  }
}

async function findPlace(
  file: FileReader,
  { begin, end, window, frameIn }: FramedFile,
  seconds: number,
): Promise<Place | undefined> {
  let [found, last] = [begin, begin]
  // In bytes a second; each try shows it better.
  let pace = (end.at - begin.at) / (end.seconds - begin.seconds)
  for (let tries = 0; seconds - found.seconds > earliest && tries < mostTries; tries++) {
    const at = Math.floor(last.at + (seconds - wanted - last.seconds) * pace)
    const place = Math.min(Math.max(at, begin.at), end.at - 1)
    const frame = frameIn(await file.read(place, window), place)
    if (!frame) return undefined
    if (frame.seconds < seconds - latest && frame.seconds > found.seconds) found = frame
    if (frame.seconds !== last.seconds) pace = (frame.at - last.at) / (frame.seconds - last.seconds)
    last = frame
  }
  return found === begin ? undefined : found
}

async function framedFlac(file: FileReader): Promise<FramedFile | undefined> {
  const flac = await readFlac(file)
  if (!flac || flac.length === 0 || file.size === undefined) return undefined
  return {
    head: flac.head,
    begin: { at: flac.first, seconds: 0 },
    end: { at: file.size, seconds: flac.length / flac.sampleRate },
    window: flac.largestFrame,
    frameIn: (view, at) => {
      const frame = findFlacFrame(view, flac)
      return frame && { at: at + frame.at, seconds: frame.sample / flac.sampleRate }
    },
  }
}

async function framedOgg(file: FileReader): Promise<FramedFile | undefined> {
  const start = await file.read(0, 128)
  const flac = flacOfOgg(start)
  const length = await samplesInOgg(file, start)
  if (!length || file.size === undefined) return undefined
  return {
    head: flac.head,
    begin: { at: 0, seconds: 0 },
    end: { at: file.size, seconds: length / flac.sampleRate },
    window: largestPage + flac.largestFrame,
    frameIn: (view, at) => {
      const page = Buffer.from(view.buffer).indexOf('OggS')
      const frame = page < 0 ? undefined : findFlacFrame(new DataView(view.buffer, page), flac)
      return frame && { at: at + page, seconds: frame.sample / flac.sampleRate }
    },
  }
}

async function framedMp3(
  file: FileReader,
  bytes: SoundBytes,
  seconds: number,
): Promise<FramedFile | undefined> {
  const mp3 = await readMp3(file)
  if (!mp3 || file.size === undefined) return undefined
  const { first, notes } = mp3
  const pace = first.samples / first.sampleRate
  // Decoders leave out what was put in front of the music, and need a moment themselves.
  const delay = notes?.added ? (notes.added.before + decoderDelay) / first.sampleRate : 0
  const isGuessed = notes?.hasChangingBitrates === true
  const length = isGuessed ? notes.frames * pace : ((file.size - first.at) / first.averageSize) * pace
  // What is here can be read through, which is exact.
  if (isGuessed && seconds / length < (bytes.part ?? 1)) return undefined
  return {
    head: new Uint8Array(),
    begin: { at: first.at, seconds: -delay },
    end: { at: file.size, seconds: length - delay },
    window: mp3Window,
    isGuessed,
    frameIn: (view, at) => {
      const frame = findMp3Frame(view)
      if (!frame) return undefined
      const place = at + frame.at
      if (!isGuessed && !isSteady(view, first)) return undefined
      const frames = isGuessed
        ? shareOfTime(notes, place) * notes.frames
        : (place - first.at) / first.averageSize
      return { at: place, seconds: Math.round(frames) * pace - delay }
    },
  }
}

/** Without notes only the frames themselves tell that they are all of one size. */
function isSteady(view: DataView, { averageSize }: Mp3Frame): boolean {
  for (let frame = findMp3Frame(view); frame; frame = findMp3Frame(view, frame.at + frame.size))
    if (frame.averageSize !== averageSize) return false
  return true
}

/** How much of the time has gone by at this place, from 0 to 1. */
function shareOfTime({ at, bytes, table }: Mp3Notes, place: number): number {
  const wanted = ((place - at) / bytes) * 256
  const next = table.findIndex(entry => entry > wanted)
  const hundredth = next < 0 ? table.length - 1 : Math.max(0, next - 1)
  const [from, to] = [table[hundredth]!, table[hundredth + 1] ?? 256]
  return (hundredth + Math.min(1, (wanted - from) / (to - from))) / 100
}

/** A file of which a stretch behind its head is left out. */
class ShortenedBytes implements SoundBytes {
  readonly #head: Uint8Array<ArrayBuffer>
  readonly #rest: SoundBytes
  readonly #leftOut: number
  readonly #size: number

  constructor(head: Uint8Array<ArrayBuffer>, rest: SoundBytes, start: number, size: number) {
    this.#head = head
    this.#rest = rest
    this.#leftOut = start - head.length
    this.#size = size - this.#leftOut
  }

  async answer(range?: string): Promise<Response> {
    const { start, last } = readRange(range)
    const { length } = this.#head
    if (start < length) {
      const end = Math.min(length, last + 1)
      return partOf(start, end, this.#size, [this.#head.subarray(start, end)])
    }
    const whole = `bytes=${start + this.#leftOut}-${Number.isFinite(last) ? last + this.#leftOut : ''}`
    const answer = await this.#rest.answer(whole)
    if (answer.status !== 206) return beyond(this.#size)
    const [, end = ''] = /-(\d+)/.exec(answer.headers.get('content-range') ?? '') ?? []
    return partOf(start, Number(end) + 1 - this.#leftOut, this.#size, answer.body!)
  }

  release(): void {}
}

/** The same for a FLAC in Ogg, which can only be read on and on. */
function unwrapped(head: Uint8Array, ogg: SoundBytes, start: number): SoundBytes {
  const frames = async function* () {
    yield head
    yield* flacInOgg(everythingFrom(ogg, start))
  }
  return { answer: async () => new Response(streamOf(frames())), release: () => {} }
}
