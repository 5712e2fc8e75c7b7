/** FLAC frames in a fragmented MP4 file: the form in which streaming services send segments. */

type Part = Buffer | number[] | string

const box = (type: string, ...parts: Part[]): Buffer => {
  const content = parts.map(part => Buffer.from(part as string))
  const head = Buffer.alloc(8)
  head.writeUInt32BE(8 + content.reduce((sum, { length }) => sum + length, 0))
  head.write(type, 4, 'latin1')
  return Buffer.concat([head, ...content])
}

const words = (...values: number[]): Buffer => {
  const bytes = Buffer.alloc(values.length * 4)
  values.forEach((value, index) => void bytes.writeUInt32BE(value, index * 4))
  return bytes
}

const matrix = words(0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000)

/** What stands before the first segment. */
export function mp4Head(info: Buffer, sampleRate: number): Buffer {
  const sampleEntry = box(
    'fLaC',
    words(0, 1, 0, 0),
    [0, 2, 0, 16],
    words(0, (sampleRate << 16) >>> 0),
    box('dfLa', words(0), [0x80, 0, 0, info.length], info),
  )
  const table = box(
    'stbl',
    box('stsd', words(0, 1), sampleEntry),
    box('stts', words(0, 0)),
    box('stsc', words(0, 0)),
    box('stsz', words(0, 0, 0)),
    box('stco', words(0, 0)),
  )
  const media = box(
    'mdia',
    box('mdhd', words(0, 0, 0, sampleRate, 0), [0x55, 0xc4, 0, 0]),
    box('hdlr', words(0, 0), 'soun', words(0, 0, 0), 'Sound\0'),
    box(
      'minf',
      box('smhd', words(0, 0)),
      box('dinf', box('dref', words(0, 1), box('url ', words(1)))),
      table,
    ),
  )
  const track = box(
    'trak',
    box('tkhd', words(3, 0, 0, 1, 0, 0, 0, 0, 0), [1, 0, 0, 0], matrix, words(0, 0)),
    media,
  )
  return Buffer.concat([
    box('ftyp', 'iso6', words(0), 'iso6mp41'),
    box(
      'moov',
      box(
        'mvhd',
        words(0, 0, 0, sampleRate, 0, 0x10000),
        [1, 0, 0, 0],
        words(0, 0),
        matrix,
        words(0, 0, 0, 0, 0, 0, 2),
      ),
      track,
      box('mvex', box('trex', words(0, 1, 1, 0, 0, 0))),
    ),
  ])
}

/** One segment: frames of `blockSize` samples each, the first of them the `firstFrame`th of the track. */
export function mp4Segment(frames: Buffer[], number: number, firstFrame: number, blockSize: number): Buffer {
  const moof = (dataOffset: number) =>
    box(
      'moof',
      box('mfhd', words(0, number)),
      box(
        'traf',
        // Offsets count from this box, and every frame is as long as the others.
        box('tfhd', words(0x020008, 1, blockSize)),
        box('tfdt', words(0x01000000, 0, firstFrame * blockSize)),
        box('trun', words(0x000201, frames.length, dataOffset, ...frames.map(({ length }) => length))),
      ),
    )
  return Buffer.concat([moof(moof(0).length + 8), box('mdat', ...frames)])
}
