import { BoxNotOpenedError, isBoxKey, wipeKey } from '#common/boxes.ts'
import { FormatError } from '#src/logging/format_error.ts'

/** Whether something from outside is damaged or false, as against a failure of the program. */
export const isUnreadable = (error: unknown): boolean =>
  error instanceof FormatError || error instanceof BoxNotOpenedError

/** Fails with a `FormatError`. */
export function bytesOfHex(hex: string): Buffer {
  if (!/^([0-9a-f]{2})*$/i.test(hex)) throw new FormatError('a text that is not hexadecimal')
  return Buffer.from(hex, 'hex')
}

/** Fails with a `FormatError`. */
export function boxKeyOf(hex: string): Buffer {
  const key = bytesOfHex(hex)
  if (!isBoxKey(key)) throw new FormatError('a box key of the wrong length')
  return key
}

/** Wipes the key as soon as it has been used. */
export function withSecretKey<T>(key: Buffer, use: (key: Buffer) => T): T {
  try {
    return use(key)
  } finally {
    wipeKey(key)
  }
}
