import { readFileSync } from 'node:fs'
import { createSecureContext, getCACertificates, type SecureContext, type TLSSocket } from 'node:tls'

/** A file with the certificates of further authorities that this phone trusts, such as the development server's. */
const trustedAuthoritySetting = 'LUMO_TRUSTED_AUTHORITY'

let context: { readonly file: string | undefined; readonly secure: SecureContext } | undefined

/** Whom every secure connection of this phone trusts. */
export function trustedAuthorities(): SecureContext {
  const file = process.env[trustedAuthoritySetting] || undefined
  if (context?.file !== file || !context) {
    const ca = getCACertificates('default')
    const further = file ? [readFileSync(file, 'utf8')] : []
    context = { file, secure: createSecureContext({ ca: [...ca, ...further] }) }
  }
  return context.secure
}

/**
 * The one place that decides whether a server is who it says it is. A certificate that passes always will do; any
 * other only when the client's owner takes it for this host.
 */
export function isServerAccepted(
  socket: TLSSocket,
  host: string,
  port: number,
  acceptsBadCertificate: ((host: string, port: number) => boolean) | undefined,
): boolean {
  return socket.authorized || acceptsBadCertificate?.(host, port) === true
}
