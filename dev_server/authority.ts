/*
 * Makes a self-signed authority for development and, with its key, certificates for a server on
 * this machine. What `createAuthority` returns can be kept as text, checked with `isValid`, and
 * passed to `createServerCertificate`. The metadata import stands first because the X.509 library
 * needs it when it loads.
 */
import 'reflect-metadata'
import * as x509 from '@peculiar/x509'
import { z } from 'zod'

/** A certificate and its private key, both as PEM text. */
export const authoritySchema = z.object({ certificate: z.string(), privateKey: z.string() })
export type Authority = z.infer<typeof authoritySchema>

const algorithm = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' }
const day = 24 * 60 * 60 * 1000

// Certificates are checked against the machine's real time, also where a test plays with the application's clock.
const validity = (days: number) => ({
  notBefore: new Date(Date.now() - day),
  notAfter: new Date(Date.now() + days * day),
})

/**
 * Both the life of a server certificate and the time an authority must still have left.
 */
const certificateDays = 365

/** Whether it can vouch for a server from now on. One that was made while the machine's clock was wrong can't. */
export function isValid({ certificate }: Authority): boolean {
  const { notBefore, notAfter } = new x509.X509Certificate(certificate)
  // A server certificate made now must not outlive its authority. An authority made for 3650 days
  // therefore passes for about 3285.
  return notBefore.getTime() <= Date.now() && notAfter >= validity(certificateDays).notAfter
}

/**
 * With 15 bytes it stays within the 20 that X.509 allows, even if a zero byte is put in front to
 * keep the number positive.
 */
const serialNumber = () => Buffer.from(crypto.getRandomValues(new Uint8Array(15))).toString('hex')

async function pemOf(key: CryptoKey): Promise<string> {
  return x509.PemConverter.encode(await crypto.subtle.exportKey('pkcs8', key), 'PRIVATE KEY')
}

export async function createAuthority(): Promise<Authority> {
  x509.cryptoProvider.set(crypto)
  // The keys must be extractable, or `pemOf` could not export the private one.
  const keys = await crypto.subtle.generateKey(algorithm, true, ['sign', 'verify'])
  // The path length of 0 lets it sign server certificates, but no further authorities below it.
  const certificate = await x509.X509CertificateGenerator.createSelfSigned({
    serialNumber: serialNumber(),
    name: 'CN=Tarn Lumo development authority',
    ...validity(3650),
    signingAlgorithm: algorithm,
    keys,
    extensions: [
      new x509.BasicConstraintsExtension(true, 0, true),
      new x509.KeyUsagesExtension(x509.KeyUsageFlags.keyCertSign | x509.KeyUsageFlags.cRLSign, true),
      await x509.SubjectKeyIdentifierExtension.create(keys.publicKey),
    ],
  })
  return { certificate: certificate.toString('pem'), privateKey: await pemOf(keys.privateKey) }
}

/** A certificate for this machine's own names, signed by the authority. */
export async function createServerCertificate(authority: Authority): Promise<Authority> {
  x509.cryptoProvider.set(crypto)
  const issuer = new x509.X509Certificate(authority.certificate)
  // Needed only for signing here, so this copy of the key can't be exported again.
  const signingKey = await crypto.subtle.importKey(
    'pkcs8',
    x509.PemConverter.decodeFirst(authority.privateKey),
    algorithm,
    false,
    ['sign'],
  )
  const keys = await crypto.subtle.generateKey(algorithm, true, ['sign', 'verify'])
  // The issuer has to equal the authority's subject, since that links the two. Clients compare the
  // host with the alternative names, so a further name or address must be added there; the subject
  // alone won't do.
  const certificate = await x509.X509CertificateGenerator.create({
    serialNumber: serialNumber(),
    subject: 'CN=localhost',
    issuer: issuer.subject,
    ...validity(certificateDays),
    signingAlgorithm: algorithm,
    publicKey: keys.publicKey,
    signingKey,
    extensions: [
      new x509.BasicConstraintsExtension(false, undefined, true),
      new x509.ExtendedKeyUsageExtension([x509.ExtendedKeyUsage.serverAuth]),
      new x509.SubjectAlternativeNameExtension([
        { type: 'dns', value: 'localhost' },
        { type: 'ip', value: '127.0.0.1' },
        { type: 'ip', value: '::1' },
      ]),
      await x509.AuthorityKeyIdentifierExtension.create(issuer),
    ],
  })
  // The same shape as an authority, but this pair can't sign others. The authority's own
  // certificate isn't included.
  return { certificate: certificate.toString('pem'), privateKey: await pemOf(keys.privateKey) }
}
