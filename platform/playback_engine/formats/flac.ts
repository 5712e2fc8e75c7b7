import { endOfTags, type FileReader, textAt } from './file_reader.ts'
import { oggPackets } from './ogg.ts'

/** What a decoder must know before the first frame. */
export interface Flac {
  /** The file's beginning up to there, without what else stands in front of the music. */
  head: Uint8Array<ArrayBuffer>
  /** Where the first frame begins. */
  first: number
  sampleRate: number
  /** In samples; 0 when the file doesn't say. */
  length: number
  /** In samples. */
  largestBlock: number
  /** In bytes. */
  largestFrame: number
}

const infoSize = 34

/** From the block of information that every FLAC has. */
export function flacOf(info: DataView<ArrayBuffer>, first: number): Flac {
  const head = new Uint8Array(8 + infoSize)
  // One block of metadata, the last one.
  head.set([...new TextEncoder().encode('fLaC'), 0x80, 0, 0, infoSize])
  head.set(new Uint8Array(info.buffer, info.byteOffset, infoSize), 8)
  const largestBlock = info.getUint16(2)
  const facts = info.getUint32(10)
  const channels = ((facts >>> 9) & 7) + 1
  const bits = ((facts >>> 4) & 31) + 1
  return {
    head,
    first,
    sampleRate: facts >>> 12,
    length: (info.getUint8(13) & 15) * 2 ** 32 + info.getUint32(14),
    largestBlock,
    // As plain samples, of which the difference between two sides has a bit more.
    largestFrame: Math.ceil((largestBlock * channels * (bits + 1)) / 8) + 32,
  }
}

export async function readFlac(file: FileReader): Promise<Flac | undefined> {
  const start = await endOfTags(file)
  const view = await file.read(start, 8 + infoSize)
  if (textAt(view, 0) !== 'fLaC') return undefined
  let first = start + 4
  for (let isLast = false; !isLast; ) {
    const block = (await file.read(first, 4)).getUint32(0)
    isLast = block >>> 31 === 1
    first += 4 + (block & 0xff_ffff)
  }
  return flacOf(new DataView(view.buffer, 8), first)
}

export function crc8(view: DataView, start: number, end: number): number {
  let sum = 0
  for (let at = start; at < end; at++) {
    sum ^= view.getUint8(at)
    for (let bit = 0; bit < 8; bit++) sum = sum & 0x80 ? ((sum << 1) ^ 0x07) & 0xff : sum << 1
  }
  return sum
}

/** The first sample of the frame that begins here, counted from that of the file; none if there is no frame. */
function sampleAt(view: DataView, at: number, { largestBlock }: Flac): number | undefined {
  const countsSamples = view.getUint8(at + 1) === 0xf9
  const sizes = view.getUint8(at + 2)
  const lead = view.getUint8(at + 4)
  // A number is written as UTF-8 writes a letter.
  const further = lead < 0x80 ? 0 : Math.clz32(~(lead << 24)) - 1
  let number = further === 0 ? lead : lead & (0x3f >> further)
  for (let place = 1; place <= further; place++) number = number * 64 + (view.getUint8(at + 4 + place) & 0x3f)
  const sizeBytes = { 6: 1, 7: 2 }[sizes >> 4] ?? 0
  const rateBytes = { 12: 1, 13: 2, 14: 2 }[sizes & 15] ?? 0
  const end = at + 5 + further + sizeBytes + rateBytes
  if (crc8(view, at, end) !== view.getUint8(end)) return undefined
  return countsSamples ? number : number * largestBlock
}

/** The first frame in these bytes. */
export function findFlacFrame(view: DataView, flac: Flac): { at: number; sample: number } | undefined {
  for (let at = 0; at + 16 <= view.byteLength; at++) {
    if (view.getUint8(at) !== 0xff || (view.getUint8(at + 1) & 0xfe) !== 0xf8) continue
    const sample = sampleAt(view, at, flac)
    if (sample !== undefined) return { at, sample }
  }
  return undefined
}

/** In an Ogg, this and some numbers stand in front of the usual beginning of a file. */
const oggMark = '\x7fFLAC'
const oggLead = 9

export const isFlacInOgg = (start: Uint8Array): boolean =>
  Buffer.from(start.subarray(0, 4)).toString() === 'OggS' &&
  Buffer.from(start.subarray(28, 28 + oggMark.length)).toString() === oggMark

/** From the first bytes of such an Ogg: its first page has a head and the size of one packet. */
export const flacOfOgg = (start: DataView<ArrayBuffer>): Flac =>
  flacOf(new DataView(start.buffer, 28 + oggLead + 8), 0)

/** The same frames without the Ogg around them. `length` is in samples, for a beginning that doesn't tell it. */
export async function* flacInOgg(chunks: AsyncIterable<Uint8Array>, length = 0): AsyncGenerator<Uint8Array> {
  for await (const packet of oggPackets(chunks)) {
    if (packet[0] === 0xff) yield packet
    else if (packet.toString('latin1', 0, oggMark.length) === oggMark) {
      const head = Buffer.from(packet.subarray(oggLead, oggLead + 8 + infoSize))
      // What else stands in front of the music is left out.
      head[4]! |= 0x80
      if (length < 2 ** 32 && head.readUInt32BE(22) === 0) head.writeUInt32BE(length, 22)
      yield head
    }
  }
}
