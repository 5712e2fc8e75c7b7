/** FLAC in Ogg, as stations send it: each song is a stream of its own. */

const crc32 = new Uint32Array(256)
for (let value = 0; value < 256; value++) {
  let sum = value << 24
  for (let bit = 0; bit < 8; bit++) sum = sum & 0x80000000 ? (sum << 1) ^ 0x04c11db7 : sum << 1
  crc32[value] = sum
}

const checkOf = (bytes: Uint8Array): number => {
  let sum = 0
  for (const byte of bytes) sum = (sum << 8) ^ (crc32[(sum >>> 24) ^ byte] as number)
  return sum >>> 0
}

const beginning = 2
const end = 4

/** One packet, which must be shorter than 64 kilobytes. `samples` are there up to its end. */
function pageOf(packet: Uint8Array, song: number, number: number, samples: number, flags = 0): Buffer {
  const sizes = [...Array(Math.floor(packet.length / 255)).fill(255), packet.length % 255]
  const head = Buffer.alloc(27)
  head.write('OggS')
  head[5] = flags
  head.writeBigUInt64LE(BigInt(samples), 6)
  head.writeUInt32LE(song, 14)
  head.writeUInt32LE(number, 18)
  head[26] = sizes.length
  const page = Buffer.concat([head, Buffer.from(sizes), packet])
  page.writeUInt32LE(checkOf(page), 22)
  return page
}

/** The pages of a song: two that describe it, and one for each frame. */
export function* oggPages(
  song: number,
  frames: Buffer[],
  info: Buffer,
  blockSize: number,
): Generator<Buffer> {
  // Of this version, with one more packet before the music.
  const lead = Buffer.from([0x7f, ...Buffer.from('FLAC'), 1, 0, 0, 1])
  const head = Buffer.from([...Buffer.from('fLaC'), 0, 0, 0, info.length])
  yield pageOf(Buffer.concat([lead, head, info]), song, 0, 0, beginning)
  // Nobody has written any comments: the maker's name has no letters, and there are none behind it.
  yield pageOf(Buffer.from([0x84, 0, 0, 8, ...Buffer.alloc(8)]), song, 1, 0)
  for (const [index, frame] of frames.entries()) {
    const flags = index === frames.length - 1 ? end : 0
    yield pageOf(frame, song, index + 2, (index + 1) * blockSize, flags)
  }
}
