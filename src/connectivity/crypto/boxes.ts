import sodium from 'sodium-native'
import { FormatError } from '#src/connectivity/format_error.ts'

/** A box was closed for another key, closed by somebody else, or changed on its way. */
class BoxNotOpenedError extends Error {
  override name = 'BoxNotOpenedError'

  constructor() {
    super('The box does not open')
  }
}

/** Whether something from outside is damaged or false, as against a failure of the program. */
export const isUnreadable = (error: unknown): boolean =>
  error instanceof FormatError || error instanceof BoxNotOpenedError

const {
  crypto_box_PUBLICKEYBYTES: keyBytes,
  crypto_box_NONCEBYTES: nonceBytes,
  crypto_box_MACBYTES: tagBytes,
  crypto_box_SEALBYTES: sealBytes,
} = sodium

/** Fails with a `FormatError`. */
export function bytesOfHex(hex: string): Buffer {
  if (!/^([0-9a-f]{2})*$/i.test(hex)) throw new FormatError('a text that is not hexadecimal')
  return Buffer.from(hex, 'hex')
}

/** Public and secret keys are equally long. Fails with a `FormatError`. */
export function boxKeyOf(hex: string): Buffer {
  const key = bytesOfHex(hex)
  if (key.length !== keyBytes) throw new FormatError('a box key of the wrong length')
  return key
}

export const wipeKey = (key: Buffer): void => sodium.sodium_memzero(key)

/** Wipes the key as soon as it has been used. */
export function withSecretKey<T>(key: Buffer, use: (key: Buffer) => T): T {
  try {
    return use(key)
  } finally {
    wipeKey(key)
  }
}

export function newBoxKeys(): { publicKey: Buffer; secretKey: Buffer } {
  const keys = { publicKey: Buffer.alloc(keyBytes), secretKey: Buffer.alloc(keyBytes) }
  sodium.crypto_box_keypair(keys.publicKey, keys.secretKey)
  return keys
}

const bufferOf = (bytes: Uint8Array) => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)

/** Closes it for whoever has the secret key; nothing tells who has closed it. */
export function seal(content: Uint8Array, publicKey: Buffer): Buffer {
  const box = Buffer.allocUnsafe(content.length + sealBytes)
  sodium.crypto_box_seal(box, bufferOf(content), publicKey)
  return box
}

export function openSealed(box: Uint8Array, publicKey: Buffer, secretKey: Buffer): Buffer {
  if (box.length < sealBytes) throw new BoxNotOpenedError()
  const content = Buffer.allocUnsafe(box.length - sealBytes)
  if (!sodium.crypto_box_seal_open(content, bufferOf(box), publicKey, secretKey))
    throw new BoxNotOpenedError()
  return content
}

/** Opens a nonce and its box, which only the sender of this key can have closed. */
export function openBox(closed: Uint8Array, senderKey: Buffer, secretKey: Buffer): Buffer {
  if (closed.length < nonceBytes + tagBytes)
    throw new FormatError('a sealed value shorter than its nonce and its tag')
  if (secretKey.length !== keyBytes) throw new FormatError('a box key of the wrong length')
  const [nonce, box] = [bufferOf(closed).subarray(0, nonceBytes), bufferOf(closed).subarray(nonceBytes)]
  const content = Buffer.allocUnsafe(box.length - tagBytes)
  if (!sodium.crypto_box_open_easy(content, box, nonce, senderKey, secretKey)) throw new BoxNotOpenedError()
  return content
}

/** Proves that the text comes from somebody who has the key. */
export function authenticate(text: string, key: Buffer): Buffer {
  const tag = Buffer.alloc(sodium.crypto_auth_BYTES)
  sodium.crypto_auth(tag, Buffer.from(text), key)
  return tag
}
