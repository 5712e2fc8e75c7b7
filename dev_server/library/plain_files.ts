/*
 * Turns composed blocks into whole WAV and AIFF files in memory. Both take the interleaved samples
 * from `samplesOf` and put a head of fixed length before them, whose sizes follow from the number
 * of sample bytes. AIFF wants the higher byte first, so its samples are swapped.
 */
import { type Block, blockSize } from './composer.ts'

/** Of both channels in turn, 16 bits each, the lower 8 first. */
export function samplesOf(blocks: readonly Block[]): Buffer {
  const samples = new Int16Array(blocks.length * blockSize * 2)
  let at = 0
  for (const { left, right } of blocks) {
    for (let index = 0; index < blockSize; index++) {
      samples[at++] = left[index] as number
      samples[at++] = right[index] as number
    }
  }
  return Buffer.from(samples.buffer)
}

export function wavFile(blocks: readonly Block[], sampleRate: number): Buffer {
  const samples = samplesOf(blocks)
  const head = Buffer.alloc(44)
  head.write('RIFF')
  // The 44 bytes of the head without the first 8, which this size does not count.
  head.writeUInt32LE(36 + samples.length, 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  head.writeUInt16LE(1, 20)
  head.writeUInt16LE(2, 22)
  head.writeUInt32LE(sampleRate, 24)
  head.writeUInt32LE(sampleRate * 4, 28)
  head.writeUInt16LE(4, 32)
  head.writeUInt16LE(16, 34)
  head.write('data', 36)
  head.writeUInt32LE(samples.length, 40)
  return Buffer.concat([head, samples])
}

export function aiffFile(blocks: readonly Block[], sampleRate: number): Buffer {
  // Swaps in place, which touches nobody else: `samplesOf` makes a new array for each call.
  const samples = samplesOf(blocks).swap16()
  const head = Buffer.alloc(54)
  head.write('FORM')
  head.writeUInt32BE(46 + samples.length, 4)
  head.write('AIFFCOMM', 8)
  head.writeUInt32BE(18, 16)
  head.writeUInt16BE(2, 20)
  head.writeUInt32BE(samples.length / 4, 22)
  head.writeUInt16BE(16, 26)
  // The rate is a floating-point number of 80 bits.
  const exponent = Math.floor(Math.log2(sampleRate))
  head.writeUInt16BE(16_383 + exponent, 28)
  // Shifts the rate until its highest bit is bit 31. For 44100 the exponent is 15, and 44100 * 2
  // ** 16 = 2890137600 just fits 32 bits.
  head.writeUInt32BE(sampleRate * 2 ** (31 - exponent), 30)
  head.write('SSND', 38)
  head.writeUInt32BE(8 + samples.length, 42)
  return Buffer.concat([head, samples])
}
