import { open, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import { parseLogFileName, sortedLogFiles } from '#src/support/log_files.ts'

/** What is read and copied at once. */
export const sliceBytes = 546_816
/** A record that crosses the end of its slice belongs to it whole, up to so many bytes. */
const longestRest = 65_536

/** The lines of one log call, or a note of the writer. */
const recordStart = /\n(?=\d{4}-\d\d-\d\dT\S+ |=== )/

/** When a record was written; none for notes. */
export function timeOf(record: string): Date | undefined {
  const [text = ''] = /^\d{4}-\d\d-\d\dT\S+(?= )/.exec(record) ?? []
  const time = new Date(text)
  return Number.isNaN(time.getTime()) ? undefined : time
}

export const recordsIn = (text: string): string[] => (text === '' ? [] : text.split(recordStart))

/** Where the first record begins behind this place, or -1. */
function nextRecord(bytes: Buffer, place: number): number {
  // In latin1 each byte is a letter.
  const found = bytes.toString('latin1', place, place + longestRest).search(recordStart)
  return found < 0 ? -1 : place + found + 1
}

interface LogFile {
  readonly path: string
  readonly bytes: number
}

/** The log files of one day, as they were when it was made. They are read as if they were one. */
export class LogDay {
  /** "2026-01-31", or empty for files whose names tell no day. */
  readonly key: string
  readonly files: readonly LogFile[]
  readonly totalBytes: number

  constructor(key: string, files: readonly LogFile[]) {
    this.key = key
    this.files = files
    this.totalBytes = files.reduce((sum, { bytes }) => sum + bytes, 0)
  }

  get sliceCount(): number {
    return Math.ceil(this.totalBytes / sliceBytes)
  }

  /** The text of those records that begin in the slice. */
  async readSlice(index: number): Promise<string> {
    const start = index * sliceBytes
    const end = Math.min(start + sliceBytes, this.totalBytes)
    const bytes = await this.#read(start, Math.min(end + longestRest, this.totalBytes))
    const first = start > 0 ? nextRecord(bytes, 0) : 0
    const next = end < this.totalBytes ? nextRecord(bytes, end - start) : bytes.length
    // Of a record that is longer than all that was read, a part is better than nothing.
    const text = bytes.toString('utf8', Math.max(first, 0), next < 0 ? bytes.length : next).trimEnd()
    return `${first < 0 ? '…' : ''}${text}${next < 0 ? '…' : ''}`
  }

  /** Of those files that have a part of the slice. */
  fileNamesOf(index: number): string[] {
    const start = index * sliceBytes
    return this.#piecesIn(start, start + sliceBytes).map(({ path }) => basename(path))
  }

  #piecesIn(start: number, end: number): { path: string; from: number; to: number }[] {
    let fileStart = 0
    return this.files.flatMap(({ path, bytes }) => {
      const [from, to] = [Math.max(start - fileStart, 0), Math.min(end - fileStart, bytes)]
      fileStart += bytes
      return from < to ? [{ path, from, to }] : []
    })
  }

  async #read(start: number, end: number): Promise<Buffer> {
    const pieces: Buffer[] = []
    for (const { path, from, to } of this.#piecesIn(start, end)) {
      const file = await open(path)
      try {
        const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(to - from), { position: from })
        pieces.push(buffer.subarray(0, bytesRead))
      } finally {
        await file.close()
      }
    }
    return Buffer.concat(pieces)
  }
}

/** The oldest first; before them what tells no day. */
export async function readLogDays(directory: string): Promise<LogDay[]> {
  // The oldest file may be deleted meanwhile.
  const sizeOf = (path: string) =>
    stat(path).then(
      ({ size }) => size,
      () => 0,
    )
  const paths = await sortedLogFiles(directory)
  const files = await Promise.all(paths.map(async path => ({ path, bytes: await sizeOf(path) })))
  const byDay = Map.groupBy(
    files.filter(({ bytes }) => bytes > 0),
    ({ path }) => parseLogFileName(basename(path))?.day ?? '',
  )
  return [...byDay].map(([key, files]) => new LogDay(key, files))
}
