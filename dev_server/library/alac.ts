import { BitWriter } from './bit_writer.ts'
import { type Block, blockSize } from './composer.ts'
import { box, wholeMp4, words } from './mp4.ts'

/** An M4A of lossless frames whose samples stand as they are: no decoder minds. */
export function alacFile(blocks: readonly Block[], sampleRate: number): Buffer {
  const known = new Map<Block, Buffer>()
  const frames = blocks.map(block => {
    const frame = known.get(block) ?? frameOf(block)
    known.set(block, frame)
    return frame
  })
  // 16 bits, how numbers would be coded, and two channels.
  const config = [words(blockSize), [0, 16, 40, 10, 14, 2, 0, 255], words(0, 0, sampleRate)]
  return wholeMp4(frames, { type: 'alac', facts: box('alac', words(0), ...config), sampleRate, blockSize })
}

function frameOf({ left, right }: Block): Buffer {
  const writer = new BitWriter(new Uint8Array(4 * blockSize + 4))
  // A pair of channels, of usual length, and not compressed.
  writer.write(1, 3)
  writer.write(0, 16)
  writer.write(1, 4)
  for (let index = 0; index < blockSize; index++) {
    writer.write(left[index] as number, 16)
    writer.write(right[index] as number, 16)
  }
  writer.write(7, 3)
  return Buffer.from(writer.finish())
}
