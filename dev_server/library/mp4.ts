type Part = Buffer | number[] | string

export const box = (type: string, ...parts: Part[]): Buffer => {
  const content = parts.map(part => Buffer.from(part as string))
  const head = Buffer.alloc(8)
  head.writeUInt32BE(8 + content.reduce((sum, { length }) => sum + length, 0))
  head.write(type, 4, 'latin1')
  return Buffer.concat([head, ...content])
}

export const words = (...values: number[]): Buffer => {
  const bytes = Buffer.alloc(values.length * 4)
  values.forEach((value, index) => void bytes.writeUInt32BE(value, index * 4))
  return bytes
}

const matrix = words(0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000)

interface Sound {
  type: string
  /** What a decoder must know. */
  facts: Buffer
  sampleRate: number
}

/** Two channels of 16 bits. The table says where its frames stand. */
function movie(
  { type, facts, sampleRate }: Sound,
  length: number,
  table: Buffer[],
  ...more: Buffer[]
): Buffer {
  const description = box(type, words(0, 1, 0, 0), [0, 2, 0, 16], words(0, (sampleRate << 16) >>> 0), facts)
  const media = box(
    'mdia',
    box('mdhd', words(0, 0, 0, sampleRate, length), [0x55, 0xc4, 0, 0]),
    box('hdlr', words(0, 0), 'soun', words(0, 0, 0), 'Sound\0'),
    box(
      'minf',
      box('smhd', words(0, 0)),
      box('dinf', box('dref', words(0, 1), box('url ', words(1)))),
      box('stbl', box('stsd', words(0, 1), description), ...table),
    ),
  )
  const track = box(
    'trak',
    box('tkhd', words(3, 0, 0, 1, 0, length, 0, 0, 0), [1, 0, 0, 0], matrix, words(0, 0)),
    media,
  )
  return box(
    'moov',
    box(
      'mvhd',
      words(0, 0, 0, sampleRate, length, 0x10000),
      [1, 0, 0, 0],
      words(0, 0),
      matrix,
      words(0, 0, 0, 0, 0, 0, 2),
    ),
    track,
    ...more,
  )
}

/** A file whose frames have `blockSize` samples each. */
export function wholeMp4(frames: Buffer[], { blockSize, ...sound }: Sound & { blockSize: number }): Buffer {
  const type = box('ftyp', 'M4A ', words(0), 'M4A isom')
  const head = (start: number) =>
    movie(sound, frames.length * blockSize, [
      box('stts', words(0, 1, frames.length, blockSize)),
      box('stsc', words(0, 1, 1, frames.length, 1)),
      box('stsz', words(0, 0, frames.length, ...frames.map(({ length }) => length))),
      box('stco', words(0, 1, start)),
    ])
  return Buffer.concat([type, head(type.length + head(0).length + 8), box('mdat', ...frames)])
}

// FLAC frames in a fragmented file: the form in which streaming services send segments.

/** What stands before the first segment. */
export function mp4Head(info: Buffer, sampleRate: number): Buffer {
  const facts = box('dfLa', words(0), [0x80, 0, 0, info.length], info)
  const nothing = [
    box('stts', words(0, 0)),
    box('stsc', words(0, 0)),
    box('stsz', words(0, 0, 0)),
    box('stco', words(0, 0)),
  ]
  return Buffer.concat([
    box('ftyp', 'iso6', words(0), 'iso6mp41'),
    movie({ type: 'fLaC', facts, sampleRate }, 0, nothing, box('mvex', box('trex', words(0, 1, 1, 0, 0, 0)))),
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
