/*
 * Walks the boxes of an MP4, reading at most 16 bytes of each however much it holds; a box that
 * was found can be the stretch of the next search.
 */
import { type FileReader, textAt } from './file_reader.ts'

/** What a box holds, by its place in the file. */
export interface Stretch {
  readonly start: number
  readonly end: number
}

export async function* boxesOf(
  file: FileReader,
  { start, end }: Stretch,
): AsyncGenerator<Stretch & { type: string }> {
  for (let at = start; at + 8 <= end; ) {
    const head = await file.read(at, 16)
    const isLarge = head.getUint32(0) === 1 && head.byteLength === 16
    const size = isLarge ? Number(head.getBigUint64(8)) : head.getUint32(0)
    // With a size of 0, say, the loop would stay at this box forever.
    if (size < 8) return
    yield { type: textAt(head, 4), start: at + (isLarge ? 16 : 8), end: at + size }
    at += size
  }
}

export async function findBox(
  file: FileReader,
  within: Stretch | undefined,
  type: string,
): Promise<Stretch | undefined> {
  if (within) for await (const box of boxesOf(file, within)) if (box.type === type) return box
  return undefined
}
