/*
 * Splits a multipart body into its parts while it is still arriving. The generator looks for
 * boundaries through a small buffer that pulls a chunk only when it holds too little, so a part is
 * read when the consumer asks for it. A body that breaks off, or a boundary followed by something
 * unexpected, ends in a `FormatError`.
 */
import { FormatError } from '#src/logging/format_error.ts'
import type { HttpHeaders, MultipartEntity } from '#src/records/response_fragment.ts'

const lineEnd = Buffer.from('\r\n')
const headersEnd = Buffer.from('\r\n\r\n')

/** No part of a page, and no line between them, is nearly as long. */
export const longestPart = 32 * 2 ** 20

/** Takes bytes as they come, up to what stands between them. */
class DelimitedBytes {
  readonly #chunks: AsyncIterator<Uint8Array>
  /**
   * What has come but has not been handed out yet.
   */
  #rest: Buffer = Buffer.alloc(0)

  constructor(chunks: AsyncIterable<Uint8Array>) {
    this.#chunks = chunks[Symbol.asyncIterator]()
  }

  /**
   * Gives the bytes before the delimiter and drops the delimiter itself.
   */
  async takeUntil(delimiter: Buffer): Promise<Buffer> {
    const parts: Buffer[] = []
    let length = 0
    for (;;) {
      const position = this.#rest.indexOf(delimiter)
      if (position >= 0) {
        parts.push(this.#rest.subarray(0, position))
        this.#rest = this.#rest.subarray(position + delimiter.length)
        return parts.length === 1 ? (parts[0] as Buffer) : Buffer.concat(parts)
      }
      // The delimiter's beginning may have come already.
      const searched = Math.max(this.#rest.length - delimiter.length + 1, 0)
      // All but the last bytes are set aside, one fewer than the delimiter has: of 10 bytes and a
      // delimiter of 4, 7 go and 3 stay to be searched again with the next chunk.
      parts.push(this.#rest.subarray(0, searched))
      this.#rest = this.#rest.subarray(searched)
      length += searched
      if (length > longestPart) throw new FormatError('a multipart body with a part that is too long')
      await this.#readMore()
    }
  }

  /**
   * Takes nothing away: the same bytes come again with the next `takeUntil`.
   */
  async peek(length: number): Promise<string> {
    while (this.#rest.length < length) await this.#readMore()
    return this.#rest.toString('latin1', 0, length)
  }

  async skipAll(): Promise<void> {
    while (!(await this.#chunks.next()).done);
  }

  async #readMore(): Promise<void> {
    const { done, value } = await this.#chunks.next()
    if (done) throw new FormatError('a multipart body without an end')
    this.#rest = Buffer.concat([this.#rest, value])
  }
}

function headersOf(block: Buffer): HttpHeaders {
  const headers: Record<string, string[]> = {}
  for (const line of block.toString().split('\r\n').filter(Boolean)) {
    const colon = line.indexOf(':')
    if (colon < 0) throw new FormatError('a part with a header that is none')
    // Names are lowercased and repeated ones gathered: 'A: 1' and 'a: 2' give a: ['1', '2'].
    const name = line.slice(0, colon).trim().toLowerCase()
    ;(headers[name] ??= []).push(line.slice(colon + 1).trim())
  }
  return headers
}

/** The boundary between the parts of a multipart answer; none for any other. */
export function multipartBoundaryOf(contentType = ''): string | undefined {
  const [type = '', ...parameters] = contentType.split(';').map(piece => piece.trim())
  const name = 'boundary='
  const boundary = parameters.find(parameter => parameter.toLowerCase().startsWith(name))
  return type.toLowerCase().startsWith('multipart/') ? boundary?.slice(name.length).trim() : undefined
}

/** The parts of a multipart body, each as soon as all of it has come. */
export async function* readMultipart(
  body: AsyncIterable<Uint8Array>,
  boundary: string,
): AsyncGenerator<MultipartEntity> {
  const bytes = new DelimitedBytes(body)
  const delimiter = Buffer.from(`\r\n--${boundary}`)
  // The first boundary may stand at the very start with no line end before it, so it is sought
  // without one. Whatever precedes it is dropped.
  await bytes.takeUntil(delimiter.subarray(lineEnd.length))
  for (;;) {
    const next = await bytes.peek(2)
    if (next === '--') return bytes.skipAll()
    if (next !== '\r\n') throw new FormatError('a boundary that ends neither a part nor the whole')
    // The peeked line end is still in front, so a part without headers also matches, at position
    // 0; `headersOf` filters out the empty line.
    const headers = headersOf(await bytes.takeUntil(headersEnd))
    // The delimiter includes the line end before the boundary, which therefore isn't part of the
    // body.
    yield { headers, body: await bytes.takeUntil(delimiter) }
  }
}
