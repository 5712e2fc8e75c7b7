import type { SoundBytes } from '../sound_bytes.ts'

/** In bytes: what is looked for next often stands close by, and each request takes its time. */
const window = 8192
/** What hasn't been found by then isn't there: damaged files lead from one place to the next without an end. */
const mostLooks = 200

/** Looks into a file without reading all of it. */
export class FileReader {
  readonly #bytes: SoundBytes
  #looks = 0
  #start = 0
  #window = new ArrayBuffer()
  /** None while more of it may come. */
  size: number | undefined

  constructor(bytes: SoundBytes) {
    this.#bytes = bytes
  }

  /** Gives less where the file ends. */
  async read(start: number, length: number): Promise<DataView<ArrayBuffer>> {
    const isHere = start >= this.#start && start + length <= this.#start + this.#window.byteLength
    if (!isHere) {
      if (++this.#looks > mostLooks) throw new RangeError('The file leads nowhere')
      const end = start + Math.max(length, window)
      const answer = await this.#bytes.answer(`bytes=${start}-${end - 1}`)
      const size = answer.headers.get('content-range')?.split('/')[1]
      this.size = size === undefined || size === '*' ? undefined : Number(size)
      this.#start = start
      this.#window = await answer.arrayBuffer()
    }
    const from = start - this.#start
    return new DataView(this.#window.slice(from, from + length))
  }
}

export function textAt(view: DataView, at: number, length = 4): string {
  return String.fromCharCode(...new Uint8Array(view.buffer, at, length))
}

/** Where the sound begins behind what taggers put in front of it. */
export async function endOfTags(file: FileReader): Promise<number> {
  let at = 0
  for (let tag = await file.read(0, 10); textAt(tag, 0, 3) === 'ID3'; tag = await file.read(at, 10)) {
    const size = [6, 7, 8, 9].reduce((sum, place) => sum * 128 + tag.getUint8(place), 0)
    at += 10 + size + (tag.getUint8(5) & 0x10 ? 10 : 0)
  }
  return at
}
