import type { FileHandle } from 'node:fs/promises'
import { ReadableStream } from 'node:stream/web'
import { unawaited } from '#common/failures.ts'
import { piecesOf } from './draft.ts'

/** The bytes of one sound, for any number of readers. */
export interface SoundBytes {
  /** How much of them has come, from 0 to 1: all unless it says otherwise. */
  readonly part?: number
  /** Out of which they are taken while they are read, if they are. Far places are found there. */
  readonly ogg?: SoundBytes | undefined
  /** Somebody waits for what is far ahead of all that has come. */
  readonly isWantedAhead?: boolean
  /** They have no end, and whoever asks gets what is sent from now on. */
  readonly isLive?: boolean
  /** Given where it is to be had before all that stands in front of it. */
  later?(seconds: number): SoundFrom | undefined
  /** Answers as a web server does that knows ranges; it may give less than was asked for. */
  answer(range?: string): Promise<Response>
  /** Nobody needs them any more. */
  release(): void
}

/** A sound without most of what comes before some time. */
export interface SoundFrom {
  readonly bytes: SoundBytes
  /** In seconds: when it begins. */
  readonly begin: number
  readonly isGuessed: boolean
}

export const streamOf = (chunks: AsyncIterable<Uint8Array> | Iterable<Uint8Array>) =>
  ReadableStream.from(chunks) as unknown as ConstructorParameters<typeof Response>[0]

export const beyond = (size: number) =>
  new Response(undefined, { status: 416, headers: { 'content-range': `bytes */${size}` } })

export function partOf(
  start: number,
  end: number,
  size: number | undefined,
  body: AsyncIterable<Uint8Array> | Iterable<Uint8Array>,
): Response {
  return new Response(streamOf(body), {
    status: 206,
    headers: {
      'content-range': `bytes ${start}-${end - 1}/${size ?? '*'}`,
      // A reader would take this for the end, unless it knows better.
      ...(size !== undefined && { 'content-length': String(end - start) }),
    },
  })
}

export function readRange(range = ''): { start: number; last: number } {
  const [, start = '0', last = ''] = /^bytes=(\d+)-(\d*)$/.exec(range) ?? []
  return { start: Number(start), last: last ? Number(last) : Number.POSITIVE_INFINITY }
}

/** Reads what somebody has asked for; ends early when the signal is aborted. */
export async function answerFor(
  bytes: SoundBytes,
  range?: string,
  signal?: AbortSignal | null,
): Promise<Response> {
  const answer = await bytes.answer(range)
  if (!answer.body || !signal) return answer
  const chunks = answer.body.values()
  const end = () => void chunks.return?.().catch(() => {})
  if (signal.aborted) end()
  signal.addEventListener('abort', end, { once: true })
  const { status, headers } = answer
  return new Response(streamOf(chunks), { status, headers })
}

/** All from a place on, also where each answer gives only a part of it. */
export async function* everythingFrom(bytes: SoundBytes, start: number): AsyncGenerator<Uint8Array> {
  for (let at = start; ; ) {
    const { status, body } = await bytes.answer(`bytes=${at}-`)
    if (status === 416 || !body) return
    for await (const chunk of body) {
      at += chunk.length
      yield chunk
    }
  }
}

/** What is in memory, such as a picture. */
export class KnownBytes implements SoundBytes {
  readonly #bytes: Uint8Array<ArrayBuffer>
  readonly #type: string

  constructor(bytes: Uint8Array, type: string) {
    this.#bytes = new Uint8Array(bytes)
    this.#type = type
  }

  async answer(): Promise<Response> {
    return new Response(this.#bytes, { headers: { 'content-type': this.#type } })
  }

  release(): void {}
}

/** An open file, which can be read until its release, also when it was removed or another one has taken its place. */
export class FileBytes implements SoundBytes {
  readonly #file: FileHandle

  constructor(file: FileHandle) {
    this.#file = file
  }

  async answer(range?: string): Promise<Response> {
    const { size } = await this.#file.stat()
    const { start, last } = readRange(range)
    if (start >= size) return beyond(size)
    const end = Math.min(size, last + 1)
    return partOf(start, end, size, piecesOf(this.#file, start, end))
  }

  release(): void {
    unawaited(this.#file.close(), 'Closing a file')
  }
}
