/** A small FLAC encoder: 16 bits, two channels, fixed prediction and Rice codes. */

import { BitWriter } from './bit_writer.ts'

const crc8 = new Uint8Array(256)
const crc16 = new Uint16Array(256)
for (let value = 0; value < 256; value++) {
  let eight = value
  let sixteen = value << 8
  for (let bit = 0; bit < 8; bit++) {
    eight = eight & 0x80 ? (eight << 1) ^ 0x07 : eight << 1
    sixteen = sixteen & 0x8000 ? (sixteen << 1) ^ 0x8005 : sixteen << 1
  }
  crc8[value] = eight
  crc16[value] = sixteen
}

const order = 2

function writeChannel(writer: BitWriter, samples: Int16Array, residual: Uint32Array): void {
  const { length } = samples
  let sum = 0
  let largest = 0
  for (let index = order; index < length; index++) {
    const predicted = 2 * (samples[index - 1] as number) - (samples[index - 2] as number)
    const difference = (samples[index] as number) - predicted
    const folded = difference >= 0 ? difference * 2 : -difference * 2 - 1
    residual[index] = folded
    sum += folded
    if (folded > largest) largest = folded
  }
  const mean = sum / (length - order)
  const parameter = Math.min(14, Math.max(0, Math.floor(Math.log2(mean + 1))))
  writer.write(0b0001000 | order, 7)
  writer.write(0, 1)
  for (let index = 0; index < order; index++) writer.write(samples[index] as number, 16)
  writer.write(0, 2)
  writer.write(0, 4)
  writer.write(parameter, 4)
  for (let index = order; index < length; index++) writer.rice(residual[index] as number, parameter)
}

/** Every block is written in the same place first. */
let room = new Uint8Array(0)

/** What follows a frame's header. It doesn't depend on the frame's place, so a repeated block is encoded once. */
export function encodeBlock(left: Int16Array, right: Int16Array): Uint8Array {
  // A residual has at most 18 bits, and a Rice code of it at most 2^18 >> parameter more.
  const size = left.length * 16 + 64
  if (room.length < size) room = new Uint8Array(size)
  const writer = new BitWriter(room)
  const residual = new Uint32Array(left.length)
  writeChannel(writer, left, residual)
  writeChannel(writer, right, residual)
  return writer.finish().slice()
}

function numberBytes(value: number): number[] {
  if (value < 0x80) return [value]
  if (value < 0x800) return [0xc0 | (value >> 6), 0x80 | (value & 0x3f)]
  return [0xe0 | (value >> 12), 0x80 | ((value >> 6) & 0x3f), 0x80 | (value & 0x3f)]
}

/** What players must know before the first frame. */
export function streamInfo(blockCount: number, blockSize: number, sampleRate: number): Buffer {
  const info = Buffer.alloc(34)
  info.writeUInt16BE(blockSize, 0)
  info.writeUInt16BE(blockSize, 2)
  // Frame sizes stay 0, "not known". Then 20 bits of rate, 3 of channels less 1, 5 of bits less 1, 36 of samples.
  const samples = BigInt(blockCount * blockSize)
  info.writeBigUInt64BE((BigInt(sampleRate) << 44n) | (1n << 41n) | (15n << 36n) | samples, 10)
  return info
}

const checkOf = (bytes: Uint8Array): number => {
  let sum = 0
  for (const byte of bytes) sum = ((sum << 8) ^ (crc16[(sum >> 8) ^ byte] as number)) & 0xffff
  return sum
}

/** Two polynomials, multiplied as checksums are. */
function product(one: number, other: number): number {
  let result = 0
  for (let bit = 15; bit >= 0; bit--) {
    result = result & 0x8000 ? ((result << 1) ^ 0x8005) & 0xffff : result << 1
    if ((one >> bit) & 1) result ^= other
  }
  return result
}

/** By what a checksum is multiplied when so many zeros follow. */
function shiftOf(length: number): number {
  let [shift, power] = [1, 0x100]
  for (let rest = length; rest > 0; rest >>= 1) {
    if (rest & 1) shift = product(shift, power)
    power = product(power, power)
  }
  return shift
}

/** Encoded blocks, all of the same size, as frames that know their numbers. */
export function framesOf(blocks: Uint8Array[], blockSize: number, sampleRate: number): Buffer[] {
  // A repeated block is summed up once; only its head is new.
  const checks = new Map<Uint8Array, { sum: number; shift: number }>()
  return blocks.map((block, number) => {
    const check = checks.get(block) ?? { sum: checkOf(block), shift: shiftOf(block.length) }
    checks.set(block, check)
    // Fixed block size, given in 16 bits; the rate in tens of Hz, since some decoders don't look for it elsewhere; two
    // channels of 16 bits.
    const head = [
      0xff,
      0xf8,
      0x7e,
      0x18,
      ...numberBytes(number),
      (blockSize - 1) >> 8,
      (blockSize - 1) & 0xff,
      (sampleRate / 10) >> 8,
      (sampleRate / 10) & 0xff,
    ]
    const frame = Buffer.allocUnsafe(head.length + 1 + block.length + 2)
    frame.set(head)
    frame[head.length] = head.reduce((check, byte) => crc8[check ^ byte] as number, 0)
    frame.set(block, head.length + 1)
    const headSum = checkOf(frame.subarray(0, head.length + 1))
    frame.writeUInt16BE(product(headSum, check.shift) ^ check.sum, frame.length - 2)
    return frame
  })
}

export function flacFile(frames: Buffer[], info: Buffer): Buffer {
  // One block of metadata, the last one, 34 bytes long.
  const head = Buffer.from([...Buffer.from('fLaC'), 0x80, 0, 0, info.length])
  return Buffer.concat([head, info, ...frames])
}
