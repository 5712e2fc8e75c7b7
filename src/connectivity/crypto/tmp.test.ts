import libsodium from 'libsodium-wrappers'
import { expect, test } from 'vitest'
import { authenticate, newBoxKeys, openBox, openSealed, seal } from './boxes.ts'

test('x', async () => {
  await libsodium.ready
  const k = newBoxKeys()
  const box = seal(Buffer.from('hallo'), k.publicKey)
  expect(Buffer.from(libsodium.crypto_box_seal_open(box, k.publicKey, k.secretKey)).toString()).toBe('hallo')
  expect(openSealed(seal(new Uint8Array(), k.publicKey), k.publicKey, k.secretKey).length).toBe(0)
  expect(() => openSealed(seal(new Uint8Array(), k.publicKey), k.secretKey, k.secretKey)).toThrow()
  const key = Buffer.alloc(32, 3)
  expect(Buffer.from(libsodium.crypto_auth('abc', key))).toEqual(authenticate('abc', key))
  const nonce = Buffer.alloc(24, 1),
    s = newBoxKeys()
  expect(
    openBox(
      Buffer.concat([nonce, libsodium.crypto_box_easy('', nonce, k.publicKey, s.secretKey)]),
      s.publicKey,
      k.secretKey,
    ).length,
  ).toBe(0)
})
