import type { Readable } from 'node:stream'
import type * as z from 'zod'
import type { HeaderLines, HttpClientAnswer } from '#platform/http/http_client.ts'
import { readWhole } from '#platform/http/read_whole.ts'
import type { AnswerHeaders } from '#src/connectivity/network/raw_result.ts'
import { readJson } from '#src/logging/format_error.ts'

/** Up to here it is cheaper to let the rest of an answer come than to open another connection. */
const longestSkipped = 64 * 2 ** 10

/** Lets go of a body that nobody needs. Resolves when its connection is free for others, or closed. */
export async function skipBody(body: Readable): Promise<void> {
  let length = 0
  for await (const chunk of body as AsyncIterable<Uint8Array>) {
    length += chunk.length
    // Leaving the loop closes the connection.
    if (length > longestSkipped) return
  }
}

export function headerMapOf(lines: HeaderLines): AnswerHeaders {
  // Without a prototype, a header may have any name.
  const headers: Record<string, string> = Object.create(null)
  for (const [name, value] of lines) {
    const key = name.toLowerCase()
    const before = headers[key]
    headers[key] = before === undefined ? value : `${before},${value}`
  }
  return headers
}

/** An answer that has been read to its end. */
export class HttpResponse {
  readonly url: URL
  readonly status: number
  readonly reason: string
  readonly headers: AnswerHeaders
  readonly body: Uint8Array
  readonly #lines: HeaderLines

  constructor({ url, status, reason, headers }: HttpClientAnswer, body: Uint8Array) {
    this.url = url
    this.status = status
    this.reason = reason
    this.headers = headerMapOf(headers)
    this.#lines = headers
    this.body = body
  }

  static async read(answer: HttpClientAnswer): Promise<HttpResponse> {
    return new HttpResponse(answer, await readWhole(answer.body))
  }

  /** Each value of a header by itself; `name` in lower case. */
  valuesOf(name: string): string[] {
    return this.#lines.filter(([present]) => present.toLowerCase() === name).map(([, value]) => value)
  }

  get text(): string {
    return new TextDecoder().decode(this.body)
  }

  /** Fails with a `FormatError`. */
  json<Schema extends z.ZodType>(schema: Schema): z.output<Schema> {
    return readJson(schema, this.body)
  }
}
