import * as z from 'zod'
import { openBox } from '#common/boxes.ts'
import { boxKeyOf, bytesOfHex, withSecretKey } from '#src/connectivity/box_keys.ts'
import { buildSetting } from '#src/connectivity/build_setting.ts'
import { readJson } from '#src/logging/format_error.ts'
import type { AuthMobileAppResponse, KeypairResponse } from '../cloud_keys.ts'

// A box opens only with the key of whoever closed it, so what opens does come from the cloud. These fail with a
// `FormatError` or a `BoxNotOpenedError`.

/** The auth service's answer with the key that it was sealed to, made for it alone. */
export interface Grant {
  readonly answer: AuthMobileAppResponse
  readonly secretKey: Uint8Array
}

/** When a session's key begins and ends, in seconds since 1970. */
const AppEntitlement = z.object({ start: z.number().optional().catch(undefined), end: z.number() })
export type AppEntitlement = z.infer<typeof AppEntitlement>

export function openAppEntitlement({ answer, secretKey }: Grant): AppEntitlement {
  const closed = Buffer.from(answer.mobileAppEntitlement, 'base64')
  const senderKey = boxKeyOf(buildSetting('ENTITLEMENT_SENDER_PUBLIC_KEY'))
  return withSecretKey(Buffer.from(secretKey), key =>
    readJson(AppEntitlement, openBox(closed, senderKey, key)),
  )
}

/** The same keypair with its keys in the clear. */
export function openServerKeypair(keypair: KeypairResponse): KeypairResponse {
  const { transmitKey, receiveKey } = keypair
  const senderKey = boxKeyOf(buildSetting('KEYPAIR_SENDER_PUBLIC_KEY'))
  return withSecretKey(boxKeyOf(buildSetting('KEYPAIR_RECIPIENT_SECRET_KEY')), secretKey => {
    const opened = (closed: string) => openBox(bytesOfHex(closed), senderKey, secretKey).toString('hex')
    return {
      ...keypair,
      transmitKey: { ...transmitKey, publicKey: opened(transmitKey.publicKey) },
      receiveKey: {
        ...receiveKey,
        publicKey: opened(receiveKey.publicKey),
        privateKey: opened(receiveKey.privateKey),
      },
    }
  })
}
