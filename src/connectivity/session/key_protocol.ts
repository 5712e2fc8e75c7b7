import type { KeyMaterial, ServerKeypair } from './session_records.ts'

/**
 * `denied`: the cloud refuses. `noAnswer`: anything else that went wrong, also an answer that a sign-in or sign-out has
 * overtaken.
 */
export type ProtocolResult<T> =
  | { readonly kind: 'granted'; readonly value: T }
  | { readonly kind: 'denied' }
  | { readonly kind: 'noAnswer' }

export const granted = <T>(value: T): ProtocolResult<T> => ({ kind: 'granted', value })
export const denied: ProtocolResult<never> = { kind: 'denied' }
export const noAnswer: ProtocolResult<never> = { kind: 'noAnswer' }

/** What the account services say of the login token; `unavailable` when they don't say. */
export type RevocationVerdict = 'revoked' | 'tokenUsable' | 'unavailable'

/** What the session needs of the cloud. Ordinary failures are results; only a defect throws. */
export interface KeyProtocol {
  renew(material: KeyMaterial): Promise<ProtocolResult<KeyMaterial>>
  fetchKeypair(material: KeyMaterial, coreId: string): Promise<ProtocolResult<ServerKeypair>>
  checkRevocation(): Promise<RevocationVerdict>
  /** Whether a denied session is checked before it counts as refused. */
  readonly revocationCheckOn: boolean
}

/** Where the session's key outlives the application. */
export interface KeyStore {
  read(): Promise<KeyMaterial | undefined>
  write(material: KeyMaterial): Promise<void>
  clear(): Promise<void>
}
