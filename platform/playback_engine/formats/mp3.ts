import { endOfTags, type FileReader, textAt } from './file_reader.ts'

/** In kbit/s, of the format's first version and of the later ones. */
const bitrates = [
  [32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  [8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
]
/** Of the first version; the later ones have halves and quarters. */
const sampleRates = [44_100, 48_000, 32_000]
/** Some taggers leave room in front of the music. */
const searched = 8192

export interface Mp3Frame {
  /** In the bytes in which it was found. */
  at: number
  /** In bytes, rounded down where frames take turns in being one longer, and as they are on average. */
  size: number
  averageSize: number
  samples: number
  sampleRate: number
  isMono: boolean
}

function frameAt(view: DataView, at: number): Mp3Frame | undefined {
  const head = view.getUint32(at)
  const bits = (from: number, mask: number) => (head >>> from) & mask
  const version = bits(19, 3)
  const isFirstVersion = version === 3
  const bitrate = bitrates[isFirstVersion ? 0 : 1]![bits(12, 15) - 1]
  const fullRate = sampleRates[bits(10, 3)]
  if (bits(21, 0x7ff) !== 0x7ff || version === 1 || bits(17, 3) !== 1 || !bitrate || !fullRate)
    return undefined
  const sampleRate = fullRate / (isFirstVersion ? 1 : version === 2 ? 2 : 4)
  const samples = isFirstVersion ? 1152 : 576
  const averageSize = ((samples / 8) * bitrate * 1000) / sampleRate
  const size = Math.floor(averageSize) + bits(9, 1)
  return { at, size, averageSize, samples, sampleRate, isMono: bits(6, 3) === 3 }
}

/** The first frame from this place on that another one follows. */
export function findMp3Frame(view: DataView, from = 0): Mp3Frame | undefined {
  for (let at = from; at + 4 <= view.byteLength; at++) {
    const frame = view.getUint8(at) === 0xff ? frameAt(view, at) : undefined
    const next = frame && at + frame.size + 4 <= view.byteLength ? frameAt(view, at + frame.size) : undefined
    if (frame && next?.sampleRate === frame.sampleRate) return frame
  }
  return undefined
}

/** What encoders note in a frame of its own, in front of the music. */
export interface Mp3Notes {
  /** Where it stands. */
  at: number
  hasChangingBitrates: boolean
  frames: number
  /** From its own frame on. */
  bytes: number
  /** Where each hundredth of the time begins, in 256ths of the bytes. */
  table: Uint8Array
  /** In samples: what was put in front of the music and behind it, if the encoder says so. */
  added: { before: number; behind: number } | undefined
}

export interface Mp3 {
  /** The first frame with music. As in the notes, its place counts from the beginning of the file. */
  first: Mp3Frame
  notes: Mp3Notes | undefined
}

export async function readMp3(file: FileReader): Promise<Mp3 | undefined> {
  const start = await endOfTags(file)
  const view = await file.read(start, searched)
  const frame = findMp3Frame(view)
  if (!frame) return undefined
  const notes = notesIn(view, frame)
  const first = notes ? findMp3Frame(view, frame.at + frame.size) : frame
  return {
    first: { ...(first ?? frame), at: start + (first ?? frame).at },
    notes: notes && { ...notes, at: start + frame.at },
  }
}

function notesIn(view: DataView, { at: frameAt, samples, isMono }: Mp3Frame): Mp3Notes | undefined {
  const at = frameAt + 4 + (samples === 1152 ? (isMono ? 17 : 32) : isMono ? 9 : 17)
  const mark = at + 144 <= view.byteLength ? textAt(view, at) : ''
  // All of them, or what follows stands elsewhere.
  if (!['Xing', 'Info'].includes(mark) || (view.getUint32(at + 4) & 15) !== 15) return undefined
  const frames = view.getUint32(at + 8)
  // They are written at the end, to which some encoders didn't come.
  if (frames === 0) return undefined
  const encoder = at + 120
  return {
    at: frameAt,
    hasChangingBitrates: mark === 'Xing',
    frames,
    bytes: view.getUint32(at + 12),
    table: new Uint8Array(view.buffer, at + 16, 100),
    added: ['LAME', 'Lavf', 'Lavc'].includes(textAt(view, encoder))
      ? { before: view.getUint16(encoder + 21) >>> 4, behind: view.getUint16(encoder + 22) & 0xfff }
      : undefined,
  }
}
