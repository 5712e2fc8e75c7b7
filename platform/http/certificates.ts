import { createSecureContext, getCACertificates, type SecureContext, type TLSSocket } from 'node:tls'

const setting = 'TRUSTED_AUTHORITY'

let context: { readonly authority: string | undefined; readonly secure: SecureContext } | undefined

/**
 * Trusts one more authority than the public ones, such as the development server's: the Base64 text of its DER
 * certificate. Threads that start later trust it too. The environment variable `TRUSTED_AUTHORITY` does the same.
 */
export function trustAuthority(certificate: string | undefined): void {
  if (certificate) process.env[setting] = certificate
  else delete process.env[setting]
}

/** Whom every secure connection of this phone trusts. */
export function trustedAuthorities(): SecureContext {
  const authority = process.env[setting] || undefined
  if (!context || context.authority !== authority) {
    const further = authority ? [`-----BEGIN CERTIFICATE-----\n${authority}\n-----END CERTIFICATE-----`] : []
    const secure = createSecureContext({ ca: [...getCACertificates('default'), ...further] })
    context = { authority, secure }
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
