/*
 * Opens one plain or TLS connection for a URL and hands over its socket only when a request may be
 * sent on it. Success, error, close, timeout and abort all end in `settle`, which removes the
 * timer and the listeners, so the first of them decides.
 */
import { connect as connectPlainly, isIP, type Socket } from 'node:net'
import { connect as connectSecurely, type TLSSocket } from 'node:tls'
import { clock } from '#common/clock.ts'
import { isServerAccepted, trustedAuthorities } from './certificates.ts'
import { networkFailureOf, SocketFailure, TlsFailure } from './failures.ts'

export interface ConnectOptions {
  timeout: number | undefined
  acceptsBadCertificate: ((host: string, port: number) => boolean) | undefined
  signal: AbortSignal
}

// Node tries the addresses of a host one by one; its own quarter of a second is too short for a phone's network.
const timePerAddress = 2000

/** A connection on which nothing has been sent yet and, for https, whose server has been accepted. */
export function connect(url: URL, options: ConnectOptions): Promise<Socket> {
  const { timeout, acceptsBadCertificate, signal } = options
  const isSecure = url.protocol === 'https:' || url.protocol === 'wss:'
  // An IPv6 host stands in brackets in a URL: "[::1]" becomes "::1", the form that `isIP` and the
  // connect calls understand.
  const host = url.hostname.replace(/^\[(.*)\]$/, '$1')
  const port = Number(url.port) || (isSecure ? 443 : 80)
  return new Promise((resolve, reject) => {
    // A signal that is already aborted fires no more event, so the listener below would miss it.
    if (signal.aborted) return reject(signal.reason)
    let isReached = false
    const way = { host, port, autoSelectFamilyAttemptTimeout: timePerAddress, noDelay: true }
    const socket: Socket = isSecure
      ? connectSecurely({
          ...way,
          servername: isIP(host) ? '' : host,
          ALPNProtocols: ['http/1.1'],
          secureContext: trustedAuthorities(),
          // Judged below, before anything is sent.
          rejectUnauthorized: false,
        })
      : connectPlainly(way)

    const settle = (failure: Error | undefined) => {
      timer?.cancel()
      signal.removeEventListener('abort', onAbort)
      socket.off('error', onError).off('close', onClose)
      if (!failure) return resolve(socket)
      // An error may still come after the failure is settled; with no listener at all, Node.js
      // would throw it as an uncaught exception.
      socket.on('error', () => {}).destroy()
      reject(failure)
    }
    const onAbort = () => settle(signal.reason)
    const onError = (error: Error) =>
      settle(isReached ? new TlsFailure(error.message, { cause: error }) : networkFailureOf(error, url))
    // Before the TCP connection stands, this stays a `SocketFailure` of kind "closed"; during the
    // handshake `onError` turns it into a `TlsFailure`.
    const onClose = () =>
      onError(new SocketFailure('closed', 'The connection was closed while it was opened'))
    const timer =
      timeout === undefined
        ? undefined
        : clock.after(timeout, () =>
            settle(
              new SocketFailure(
                'timedOut',
                `HTTP connection timed out after ${timeout} ms, host: ${host}, port: ${port}`,
                110,
              ),
            ),
          )

    signal.addEventListener('abort', onAbort, { once: true })
    socket.on('error', onError).on('close', onClose)
    socket.once('connect', () => {
      isReached = true
      if (!isSecure) settle(undefined)
    })
    socket.once('secureConnect', () => {
      const secure = socket as TLSSocket
      try {
        if (isServerAccepted(secure, host, port, acceptsBadCertificate)) return settle(undefined)
        settle(new TlsFailure(`The certificate of ${host} isn't trusted: ${secure.authorizationError}`))
      } catch (error) {
        // `acceptsBadCertificate` is the caller's code; what it throws rejects the promise instead
        // of escaping from the event handler.
        settle(error as Error)
      }
    })
  })
}
