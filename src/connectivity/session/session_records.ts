import { isEqual } from '#common/equality.ts'
import { registerRecords } from '#platform/threads/codec.ts'

/** `loggingIn` is never published; it reads as not signed in. */
const sessionStates = [
  'loading',
  'loggedOut',
  'loggingIn',
  'valid',
  'refreshingScheduled',
  'refreshingAfter401',
  'refused',
  'expired',
] as const
export type SessionState = (typeof sessionStates)[number]

export interface SessionAccount {
  readonly userId: string
  readonly email: string | undefined
  readonly firstName: string | undefined
  readonly lastName: string | undefined
}

/** Names the keypair for which requests to a server are sealed. */
export interface ServerKeypair {
  readonly serverId: string
  readonly keypairId: string
  /** Until when requests may be sealed for it, by the phone's clock. */
  readonly validTo: number
}

/** What a caller needs to sign and seal its calls. */
export class Credentials {
  /** Empty for an ended key. */
  readonly token: string
  /** Grows with every key that the session takes, so that it tells which key was refused. */
  readonly keyGeneration: number
  readonly keypair: ServerKeypair | undefined

  constructor(token: string, keyGeneration: number, keypair: ServerKeypair | undefined) {
    this.token = token
    this.keyGeneration = keyGeneration
    this.keypair = keypair
  }

  equals(other: unknown): boolean {
    return other instanceof Credentials && isEqual({ ...this }, { ...other })
  }

  toString(): string {
    return `Credentials(keyGeneration: ${this.keyGeneration}, token: <hidden>, keypair: ${this.keypair?.keypairId})`
  }
}

interface KeyFields {
  readonly account: SessionAccount
  readonly token: string
  readonly validUntil: number
  readonly refreshAt?: number | undefined
  readonly keypair?: ServerKeypair | undefined
}

/** A granted session key. */
export class KeyMaterial implements KeyFields {
  readonly account: SessionAccount
  /** Signs calls to the cloud; empty for an ended key. */
  readonly token: string
  readonly validUntil: number
  /** From when on the cloud asks for a new one. */
  readonly refreshAt: number | undefined
  readonly keypair: ServerKeypair | undefined

  constructor({ account, token, validUntil, refreshAt, keypair }: KeyFields) {
    this.account = account
    this.token = token
    this.validUntil = validUntil
    this.refreshAt = refreshAt
    this.keypair = keypair
  }

  get renewFrom(): number {
    return Math.min(this.refreshAt ?? this.validUntil, this.validUntil)
  }

  withKeypair(keypair: ServerKeypair | undefined): KeyMaterial {
    return new KeyMaterial({ ...this, keypair })
  }

  equals(other: unknown): boolean {
    return other instanceof KeyMaterial && isEqual({ ...this }, { ...other })
  }

  toString(): string {
    return `KeyMaterial(account: ${this.account.userId}, token: <hidden>, validUntil: ${timeText(this.validUntil)}, refreshAt: ${timeText(this.refreshAt)}, keypair: ${this.keypair?.keypairId})`
  }
}

const timeText = (time: number | undefined) => time && new Date(time).toISOString()

/** What the session tells the rest of the application. */
export interface SessionSnapshot {
  readonly state: SessionState
  readonly keyEnd: number | undefined
  /** Present whenever a key is held, whatever its state. */
  readonly credentials: Credentials | undefined
  /** The server that refused a key which had just been renewed. */
  readonly refusingServer: string | undefined
  readonly account: SessionAccount | undefined
  /** Renewals that failed since the last good one. */
  readonly attempt: number
  /** Expired only because the server's keypair is missing or refused: calls to the cloud go on. */
  readonly expiredByKeypair: boolean
  readonly keypairRefused: boolean
  /** The account's sign-in was ended elsewhere. */
  readonly revoked: boolean
}

export const initialSession: SessionSnapshot = {
  state: 'loading',
  keyEnd: undefined,
  credentials: undefined,
  refusingServer: undefined,
  account: undefined,
  attempt: 0,
  expiredByKeypair: false,
  keypairRefused: false,
  revoked: false,
}

registerRecords(import.meta.url, Credentials, KeyMaterial)
