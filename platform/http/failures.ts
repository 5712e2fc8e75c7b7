import { constants } from 'node:os'

export type NetworkFailureKind =
  | 'lookup'
  | 'refused'
  | 'timedOut'
  | 'tls'
  | 'protocol'
  | 'aborted'
  /** The connection was cut while in use. */
  | 'closed'

/** Every way in which a call over the network fails. Told apart by `kind`, or by class. */
export abstract class NetworkFailure extends Error {
  abstract readonly kind: NetworkFailureKind
}

/** No connection, or one that was cut. */
export class SocketFailure extends NetworkFailure {
  override name = 'SocketFailure'
  readonly kind: 'lookup' | 'refused' | 'timedOut' | 'closed'
  /** The operating system's number, such as 111 for a refused connection. */
  readonly osCode: number | undefined

  constructor(kind: SocketFailure['kind'], message: string, osCode?: number, options?: ErrorOptions) {
    super(message, options)
    this.kind = kind
    this.osCode = osCode
  }
}

/** The handshake failed, or the certificate wasn't accepted. */
export class TlsFailure extends NetworkFailure {
  override name = 'TlsFailure'
  readonly kind = 'tls'
}

/** What came is no sound HTTP, or redirects without end. */
export class HttpProtocolFailure extends NetworkFailure {
  override name = 'HttpProtocolFailure'
  readonly kind = 'protocol'
  readonly url: URL | undefined

  constructor(message: string, url?: URL, options?: ErrorOptions) {
    super(message, options)
    this.url = url
  }
}

/** The caller ended the call; `cause` is the reason it gave. */
export class RequestAborted extends NetworkFailure {
  override name = 'RequestAborted'
  readonly kind = 'aborted'
}

export class ClientClosedError extends Error {
  override name = 'ClientClosedError'

  constructor() {
    super('Client is closed')
  }
}

const numbers: Record<string, number | undefined> = constants.errno

/** Names what Node.js reports about a connection in use or on its way. */
export function networkFailureOf(error: unknown, url: URL): Error {
  if (error instanceof NetworkFailure || error instanceof ClientClosedError) return error
  if (!(error instanceof Error)) return new SocketFailure('closed', String(error))
  const { code = '', syscall } = error as NodeJS.ErrnoException
  const osCode = numbers[code]
  const cause = { cause: error }
  if (syscall === 'getaddrinfo') {
    return new SocketFailure('lookup', `Failed host lookup: '${url.hostname}'`, osCode, cause)
  }
  if (code === 'ETIMEDOUT') return new SocketFailure('timedOut', 'Connection timed out', osCode, cause)
  if (code === 'ECONNRESET' || code === 'EPIPE') {
    return new SocketFailure('closed', 'Connection closed before the answer was complete', osCode, cause)
  }
  if (osCode !== undefined) return new SocketFailure('refused', error.message || code, osCode, cause)
  if (code.startsWith('HPE_')) return new HttpProtocolFailure(error.message, url, cause)
  if (code.startsWith('ERR_SSL_')) return new TlsFailure(error.message, cause)
  return error
}
