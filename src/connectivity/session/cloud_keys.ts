import * as z from 'zod'

/** Asks for a session key. */
export interface AuthMobileAppRequest {
  readonly product: 'TarnLumo'
  readonly mobileId: string
  /** The account's login token. */
  readonly token: string
  readonly userId: string
  /** To which the answer is sealed, as Base64. */
  readonly publicKey: string
}

export const AuthMobileAppResponse = z.object({
  /** When the session key begins and ends, sealed; as Base64. */
  mobileAppEntitlement: z.string(),
  /** The session's token. */
  servicesEntitlement: z.string(),
  /** From when on the session is to be renewed. */
  refreshTime: z.string(),
})
export type AuthMobileAppResponse = z.infer<typeof AuthMobileAppResponse>

export const TransmitKey = z.object({ publicKey: z.string(), validFrom: z.string(), validTo: z.string() })
export type TransmitKey = z.infer<typeof TransmitKey>

export const ReceiveKey = z.object({
  publicKey: z.string(),
  privateKey: z.string(),
  validFrom: z.string(),
  validTo: z.string(),
})
export type ReceiveKey = z.infer<typeof ReceiveKey>

/** The keypair for one server: its keys are sealed as they come from the cloud, and plain once opened. Hexadecimal. */
export const KeypairResponse = z.object({
  keypairId: z.string(),
  transmitKey: TransmitKey,
  receiveKey: ReceiveKey,
})
export type KeypairResponse = z.infer<typeof KeypairResponse>

export interface AuthServiceProxy {
  auth(request: AuthMobileAppRequest): Promise<AuthMobileAppResponse>
}

export interface MobileServiceProxy {
  keypair(coreId: string): Promise<KeypairResponse>
  close(): void
}
