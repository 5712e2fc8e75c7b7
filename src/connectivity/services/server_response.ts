import type { Readable } from 'node:stream'
import { registerRecords } from '#platform/threads/codec.ts'
import type { AnswerHeaders, RawResponse } from '#src/connectivity/network/raw_result.ts'
import { comesSealed } from '#src/connectivity/network/wire/sealing.ts'
import { FormatError } from '#src/logging/format_error.ts'

/** A whole answer of the server. */
export class ServerResponse {
  /** 0 when no answer came. */
  readonly status: number
  readonly headers: AnswerHeaders
  readonly body: Uint8Array

  constructor(status: number, headers: AnswerHeaders, body: Uint8Array) {
    this.status = status
    this.headers = headers
    this.body = body
  }

  static of({ result, headers, body }: RawResponse): ServerResponse {
    return new ServerResponse(result.status ?? 0, headers, body)
  }

  /** What the body says, by its content type: JSON, a text, or the bytes. Fails when it isn't what it claims to be. */
  get data(): unknown {
    if (comesSealed(this.headers)) return JSON.parse(decoderOf('utf-8')!.decode(this.body))
    const contentType = this.headers['content-type'] ?? ''
    const [, charset] = /;\s*charset="?([^";\s]+)/i.exec(contentType) ?? []
    const decoder = charset && decoderOf(charset)
    return decoder ? decoder.decode(this.body) : this.body
  }

  /** What the server says in JSON. Fails for any other answer: it isn't sealed, so anyone could have written it. */
  get json(): unknown {
    if (!comesSealed(this.headers)) throw new FormatError('an answer that anyone could have written')
    return this.data
  }
}

function decoderOf(charset: string): TextDecoder | undefined {
  try {
    return new TextDecoder(charset, { fatal: true })
  } catch {
    return undefined
  }
}

/** An answer whose body is still coming. Whoever gets it reads the body to its end or destroys it. */
export interface ServerStream {
  readonly status: number
  readonly headers: AnswerHeaders
  readonly body: Readable
}

/** The server has answered, but not with what it was asked for. */
export class ServerAnswerException extends Error {
  override name = 'ServerAnswerException'
  readonly response: ServerResponse

  constructor(response: ServerResponse) {
    super(`The server answered with ${response.status}`)
    this.response = response
  }

  /** Asking again can't help. */
  get isFinal(): boolean {
    const { status } = this.response
    return status < 300 || (status >= 400 && status < 500)
  }

  override toString(): string {
    return `${this.name}(${this.response.status})`
  }
}

registerRecords(import.meta.url, ServerResponse, ServerAnswerException)
