import type { HttpResponse } from './http_response.ts'

/** A mistake of the program, as against a failure of the network or of another side, which has a class or code of its own. */
export const isDefect = (error: unknown): boolean =>
  error instanceof TypeError ||
  error instanceof RangeError ||
  error instanceof ReferenceError ||
  (error instanceof Error && error.constructor === Error && !('code' in error))

/** An address as it may be logged and shown: without a login, and without what follows its path, which often carries tokens. */
export const shownAddress = (address: URL | string): string =>
  String(address)
    .replace(/[?#].*$/s, '')
    .replace(/\/\/[^/]*@/, '//')

/** Why a call has no good answer. */
export class HttpError extends Error {
  override name = 'HttpError'
  readonly type: 'connectTimeout' | 'response' | 'other'
  /** Of the type `response`. */
  readonly response: HttpResponse | undefined

  private constructor(type: HttpError['type'], message: string, response?: HttpResponse, cause?: unknown) {
    super(message, { cause })
    this.type = type
    this.response = response
  }

  /** An answer came, but its status tells of a failure. */
  static ofResponse(response: HttpResponse): HttpError {
    const { status, reason, url } = response
    return new HttpError('response', `${status} ${reason} from ${shownAddress(url)}`, response)
  }

  /** There was no connection when the call was ended. */
  static ofConnecting(cause: unknown): HttpError {
    return new HttpError('connectTimeout', 'No connection in time', undefined, cause)
  }

  /** Defects stay what they are. */
  static of(error: unknown): unknown {
    if (error instanceof HttpError || isDefect(error)) return error
    return new HttpError('other', String(error), undefined, error)
  }
}
