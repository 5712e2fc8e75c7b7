import { type FileHandle, open, rm } from 'node:fs/promises'

export const pieceSize = 64 * 1024

export async function* piecesOf(file: FileHandle, start: number, end: number): AsyncGenerator<Uint8Array> {
  for (let at = start; at < end; ) {
    const { bytesRead, buffer } = await file.read({
      buffer: new Uint8Array(Math.min(pieceSize, end - at)),
      position: at,
    })
    if (bytesRead === 0) throw new Error('The file has become shorter')
    yield buffer.subarray(0, bytesRead)
    at += bytesRead
  }
}

/** A file that can be read while it is written. What the disk has no room for stays in memory. */
export class Draft {
  readonly path: string
  readonly #hasRoom: () => Promise<boolean>
  #file: FileHandle | undefined
  /** Of its bytes, so many are in the file. */
  #written = 0
  readonly #held: { readonly at: number; readonly bytes: Uint8Array }[] = []
  #length = 0

  /** `hasRoom` is asked before each piece. */
  constructor(path: string, hasRoom = async () => true) {
    this.path = path
    this.#hasRoom = hasRoom
  }

  get length(): number {
    return this.#length
  }

  /** Whether the file has all of it. */
  get isFile(): boolean {
    return this.#file !== undefined && this.#held.length === 0
  }

  async append(bytes: Uint8Array): Promise<void> {
    if (!(await this.#isWritten(bytes))) this.#held.push({ at: this.#length, bytes })
    this.#length += bytes.length
  }

  /** Of what has been appended. */
  async *read(start: number, end: number): AsyncGenerator<Uint8Array> {
    if (start < this.#written) yield* piecesOf(this.#file!, start, Math.min(end, this.#written))
    const first = Math.max(
      0,
      this.#held.findLastIndex(({ at }) => at <= start),
    )
    for (let index = first; index < this.#held.length; index++) {
      const { at, bytes } = this.#held[index]!
      if (at >= end) return
      yield bytes.subarray(Math.max(0, start - at), end - at)
    }
  }

  /** Whoever reads it may go on. */
  async remove(): Promise<void> {
    await rm(this.path, { force: true })
  }

  async close(): Promise<void> {
    this.#held.length = 0
    await this.#file?.close()
  }

  async #isWritten(bytes: Uint8Array): Promise<boolean> {
    if (this.#held.length > 0) return false
    try {
      if (!(await this.#hasRoom())) return false
      await this.#write(bytes)
      return true
    } catch {
      return false
    }
  }

  async #write(bytes: Uint8Array): Promise<void> {
    this.#file ??= await open(this.path, 'w+')
    for (let at = 0; at < bytes.length; ) {
      const { bytesWritten } = await this.#file.write(bytes.subarray(at), { position: this.#written + at })
      at += bytesWritten
    }
    this.#written += bytes.length
  }
}
