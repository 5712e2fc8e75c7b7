import sodium from 'sodium-native'

/** A box was closed for another key, closed by somebody else, or changed on its way. */
export class BoxNotOpenedError extends Error {
  override name = 'BoxNotOpenedError'

  constructor() {
    super('The box does not open')
  }
}

const {
  crypto_box_PUBLICKEYBYTES: keyBytes,
  crypto_box_NONCEBYTES: nonceBytes,
  crypto_box_MACBYTES: tagBytes,
  crypto_box_SEALBYTES: sealBytes,
} = sodium

/** Public and secret keys are equally long. */
export const isBoxKey = (key: Uint8Array): boolean => key.length === keyBytes

export const wipeKey = (key: Buffer): void => sodium.sodium_memzero(key)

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

/** Gives a nonce and its box, which shows who has closed it. */
export function closeBox(content: Uint8Array, recipientKey: Buffer, secretKey: Buffer): Buffer {
  const closed = Buffer.allocUnsafe(nonceBytes + tagBytes + content.length)
  const nonce = closed.subarray(0, nonceBytes)
  sodium.randombytes_buf(nonce)
  sodium.crypto_box_easy(closed.subarray(nonceBytes), bufferOf(content), nonce, recipientKey, secretKey)
  return closed
}

/** Opens a nonce and its box, which only the sender of this key can have closed. */
export function openBox(closed: Uint8Array, senderKey: Buffer, secretKey: Buffer): Buffer {
  if (closed.length < nonceBytes + tagBytes || !isBoxKey(secretKey)) throw new BoxNotOpenedError()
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
