/*
 * Builds long files in memory, asks `soundFrom` for a late time in them and checks where the sound
 * it gives really begins. For that, the first frame of the result is looked up by its bytes among
 * the frames of the whole file, whose time must match the promised `begin`. This works because the
 * built frames carry numbers, which makes each one unique. `FarBytes` counts what is read, so that
 * a search which goes through the whole file fails too.
 */
import { BufferSource, type EncodedPacket, EncodedPacketSink, FLAC, Input, MP3 } from 'mediabunny'
import { expect, test } from 'vitest'
import { beyond, partOf, readRange, type SoundBytes } from '../sound_bytes.ts'
import { crc8 } from './flac.ts'
import { soundFrom } from './sound_from.ts'

/** A file at the other end of a slow line; counts what is read of it. */
class FarBytes implements SoundBytes {
  /**
   * Nothing of it is here yet. If this were absent it would count as 1, and an MP3 of changing
   * bitrates would be left to be read through.
   */
  readonly part = 0
  readonly #file: Buffer
  readBytes = 0

  constructor(file: Buffer) {
    this.#file = file
  }

  async answer(range?: string): Promise<Response> {
    const { start, last } = readRange(range)
    if (start >= this.#file.length) return beyond(this.#file.length)
    // An open range may end at infinity; `subarray` stops at the end of the file.
    const bytes = this.#file.subarray(start, last + 1)
    this.readBytes += bytes.length
    return partOf(start, start + bytes.length, this.#file.length, [bytes])
  }

  release(): void {}
}

async function framesIn(file: Uint8Array): Promise<EncodedPacket[]> {
  using input = new Input({ source: new BufferSource(file), formats: [FLAC, MP3] })
  return await Array.fromAsync(new EncodedPacketSink((await input.getPrimaryAudioTrack())!).packets())
}

/** As UTF-8 writes a letter. */
function codedNumber(value: number): number[] {
  if (value < 0x80) return [value]
  const further: number[] = []
  // Each round takes six bits off the end, until the rest fits beside the length in the first
  // byte. 4096 leaves 64, too much for the five bits free there, then 1, and becomes e1 80 80. The
  // largest number here, 1999 * 4096, takes five bytes.
  do {
    further.unshift(0x80 | (value & 0x3f))
    value >>= 6
  } while (value >= 1 << (6 - further.length))
  return [((0xff << (7 - further.length)) & 0xff) | value, ...further]
}

/** 2000 frames, those of the second half larger. They count themselves, or their samples where sizes may change. */
function flac(strategy: 'fixed' | 'changing'): Buffer {
  const blockSize = 4096
  const info = Buffer.alloc(34)
  info.writeUInt16BE(blockSize, 0)
  info.writeUInt16BE(blockSize, 2)
  // From the top: 44,100 Hz, the channels less one, the bits of a sample less one, and the number
  // of samples, 8,192,000 or about 186 seconds.
  info.writeBigUInt64BE((44_100n << 44n) | (1n << 41n) | (15n << 36n) | BigInt(2000 * blockSize), 10)
  const frames = Array.from({ length: 2000 }, (_, index) => {
    const isFixed = strategy === 'fixed'
    const number = codedNumber(isFixed ? index : index * blockSize)
    const head = Buffer.from([0xff, isFixed ? 0xf8 : 0xf9, 0x70, 0x18, ...number, 0x0f, 0xff])
    const check = crc8(new DataView(new Uint8Array(head).buffer), 0, head.length)
    // The halves meet at about 93 seconds. As the bytes of a second differ so much between them, a
    // place reckoned from the average is wrong at first and has to be corrected.
    return [head, Buffer.from([check]), Buffer.alloc(index < 1000 ? 2000 : 8000)]
  })
  return Buffer.concat([Buffer.from('fLaC'), Buffer.from([0x80, 0, 0, 34]), info, ...frames.flat()])
}

/** 8000 numbered frames, the first half of 128 kbit/s, and a note where each hundredth of their time begins. */
function mp3(mark: 'Xing' | 'Info', secondBitrate: 64 | 128): Buffer {
  const frameOf = (bitrate: number, number = 0) => {
    const frame = Buffer.alloc((144 * bitrate * 1000) / 48_000)
    // Above the bitrate's four bits stands what is the same in all frames; 9 and 5 are the places
    // of 128 and 64 in the list, counted from 1.
    frame.writeUInt32BE(0xfffb_0400 + (bitrate === 128 ? 9 : 5) * 0x1000)
    frame.writeUInt32BE(number, 100)
    return frame
  }
  const frames = Array.from({ length: 8000 }, (_, index) =>
    frameOf(index < 4000 ? 128 : secondBitrate, index),
  )
  const notes = frameOf(128)
  const sizes = [notes, ...frames].map(({ length }) => length)
  const size = sizes.reduce((sum, length) => sum + length, 0)
  // Behind the 4 bytes of the head and 32 that a frame with two channels has next.
  notes.write(mark, 36)
  for (const [index, value] of [15, frames.length, size].entries()) notes.writeUInt32BE(value, 40 + index * 4)
  for (let hundredth = 0, at = 0; hundredth < 100; hundredth++) {
    // Storing it in a byte drops the fraction. With changing bitrates a 256th of the file is about
    // 9000 bytes, or 47 of the small frames and 1.1 seconds, hence the wide tolerance below.
    notes[52 + hundredth] = (at / size) * 256
    at += sizes.slice(hundredth * 80, hundredth * 80 + 80).reduce((sum, length) => sum + length, 0)
  }
  return Buffer.concat([notes, ...frames])
}

test.each([
  ['a FLAC', flac('fixed'), 1e-9],
  ['a FLAC of changing frames', flac('changing'), 1e-9],
  ['an MP3 of one bitrate', mp3('Info', 128), 1e-9],
  ['an MP3 of changing bitrates', mp3('Xing', 64), 2],
])('%s can be heard from any time on without what comes before', async (_, file, error) => {
  const frames = await framesIn(file)
  for (const seconds of [30, 100, 150]) {
    const bytes = new FarBytes(file)
    const from = (await soundFrom(bytes, seconds))!
    expect(from.begin).toBeLessThan(seconds)
    expect(from.begin).toBeGreaterThan(seconds - 3)
    expect(bytes.readBytes).toBeLessThan(300_000)
    const head = Buffer.from(await (await from.bytes.answer('bytes=0-')).arrayBuffer())
    // With a FLAC the first answer stops at the end of the head, although its range is open.
    const rest = Buffer.from(await (await from.bytes.answer(`bytes=${head.length}-`)).arrayBuffer())
    const [first] = await framesIn(Buffer.concat([head, rest]))
    const same = frames.find(({ data }) => Buffer.compare(data, first!.data) === 0)
    expect(Math.abs(same!.timestamp - from.begin)).toBeLessThanOrEqual(error)
  }
})

/** Each frame has a page of its own. */
function inOgg(flac: Buffer, frames: readonly EncodedPacket[]): Buffer {
  const page = (packet: Uint8Array, position: number) => {
    // A part of less than 255 ends the packet, even if it is empty: 2008 bytes become seven of 255
    // and one of 223.
    const sizes = [...new Array<number>(Math.floor(packet.length / 255)).fill(255), packet.length % 255]
    const head = Buffer.alloc(27)
    head.write('OggS')
    head.writeBigUInt64LE(BigInt(position), 6)
    head[26] = sizes.length
    return Buffer.concat([head, Buffer.from(sizes), packet])
  }
  const lead = Buffer.concat([Buffer.from('7f464c414301000000', 'hex'), flac.subarray(0, 42)])
  // The position counts the samples up to the end of the page, so the last one tells the length of
  // the whole.
  return Buffer.concat([page(lead, 0), ...frames.map(({ data }, index) => page(data, (index + 1) * 4096))])
}

test('a FLAC in Ogg can be heard from any time on, too', async () => {
  const file = flac('fixed')
  const frames = await framesIn(file)
  const ogg = new FarBytes(inOgg(file, frames))
  // Its own bytes fail, so the place must be found in `ogg` alone.
  const translation = { ogg, answer: () => Promise.reject(new Error('Slow')), release: () => {} }
  const from = (await soundFrom(translation, 100))!
  expect(from.begin).toBeLessThan(100)
  expect(from.begin).toBeGreaterThan(97)
  expect(ogg.readBytes).toBeLessThan(500_000)
  const [first] = await framesIn(Buffer.from(await (await from.bytes.answer()).arrayBuffer()))
  const same = frames.find(({ data }) => Buffer.compare(data, first!.data) === 0)
  expect(same!.timestamp).toBeCloseTo(from.begin, 9)
})

test('an MP3 that doesn’t tell of its changing bitrates is read from its beginning', async () => {
  // Without the frame of notes, the first size would stand for all: 2,304,000 bytes would make
  // 6000 frames and 144 seconds, where there are 8000 and 192.
  const unnoted = mp3('Xing', 64).subarray(384)
  expect(await soundFrom(new FarBytes(unnoted), 150)).toBeUndefined()
})
