import { type FileReader, textAt } from './file_reader.ts'

/** The pages of an Ogg, each as a whole. */
export async function* oggPages(chunks: AsyncIterable<Uint8Array>): AsyncGenerator<Buffer> {
  let rest: Buffer = Buffer.alloc(0)
  for await (const chunk of chunks) {
    rest = Buffer.concat([rest, chunk])
    for (;;) {
      const start = rest.indexOf('OggS')
      // A part of the mark may have come.
      rest = rest.subarray(start < 0 ? Math.max(0, rest.length - 3) : start)
      const size = start < 0 ? undefined : pageSize(rest)
      if (size === undefined || rest.length < size) break
      yield rest.subarray(0, size)
      rest = rest.subarray(size)
    }
  }
}

const headSize = 27

/** None while too little of it is there. */
function pageSize(page: Buffer): number | undefined {
  const end = headSize + (page[headSize - 1] ?? 0)
  if (page.length < Math.max(headSize, end)) return undefined
  return page.subarray(headSize, end).reduce((sum, size) => sum + size, end)
}

/** Whether a new stream begins with it, as each song of a station does. */
export const beginsStream = (page: Uint8Array): boolean =>
  Buffer.from(page.subarray(0, 4)).toString() === 'OggS' && (page[5]! & 2) !== 0

export async function* oggPackets(chunks: AsyncIterable<Uint8Array>): AsyncGenerator<Buffer> {
  let parts: Buffer[] = []
  for await (const page of oggPages(chunks)) {
    let at = headSize + page[headSize - 1]!
    // Its first packet may have begun in a page that isn't here.
    let isCut = parts.length === 0 && (page[5]! & 1) !== 0
    for (const size of page.subarray(headSize, at)) {
      parts.push(page.subarray(at, at + size))
      at += size
      // What fills its part goes on in the next one.
      if (size === 255) continue
      if (!isCut) yield Buffer.concat(parts)
      isCut = false
      parts = []
    }
    if (isCut) parts = []
  }
}

/** In bytes, of a page. */
export const largestPage = 65_307
const noPosition = 0xffff_ffff_ffff_ffffn

/** The last page says how many samples there are up to its end. */
export async function samplesInOgg(file: FileReader, first: DataView): Promise<number | undefined> {
  if (file.size === undefined) return undefined
  const stream = first.getUint32(14)
  const last = await file.read(Math.max(0, file.size - largestPage), largestPage)
  for (let at = last.byteLength - headSize; at >= 0; at--) {
    if (last.getUint8(at) !== 0x4f || textAt(last, at) !== 'OggS' || last.getUint32(at + 14) !== stream)
      continue
    const position = last.getBigUint64(at + 6, true)
    if (position !== noPosition) return Number(position)
  }
  return undefined
}
