/*
 * Builds sessions, keys and keypairs for tests, with a cloud and a store that live in memory. The
 * session made here talks to both, so a test steers it by replacing the cloud's handlers or the
 * store's content, and reads the recorded calls. Ends are reckoned from the shared clock when a
 * key is made, so a virtual clock has to be installed first.
 */
import { clock } from '#common/clock.ts'
import { RetryPolicy } from '#src/connectivity/timing/retry_policy.ts'
import { granted, type KeyProtocol, type KeyStore, type ProtocolResult } from '../key_protocol.ts'
import { SessionCubit } from '../session_cubit.ts'
import { KeyMaterial, type ServerKeypair, type SessionAccount } from '../session_records.ts'

export const hours = 3_600_000

export const accountOf = (userId: string): SessionAccount => ({
  userId,
  email: `${userId}@example.org`,
  firstName: undefined,
  lastName: undefined,
})

export const keypairFor = (serverId: string, validFor = 24 * hours): ServerKeypair => ({
  serverId,
  keypairId: `keypair of ${serverId}`,
  validTo: clock.now() + validFor,
})

/**
 * Runs on across tests, so that keys made by keyOf differ in their tokens unless a test sets them.
 */
let tokens = 0

/** A key of this user that ends in ten hours. */
export const keyOf = (
  userId: string,
  fields: Partial<ConstructorParameters<typeof KeyMaterial>[0]> = {},
): KeyMaterial =>
  new KeyMaterial({
    account: accountOf(userId),
    token: `token ${++tokens}`,
    validUntil: clock.now() + 10 * hours,
    ...fields,
  })

/** A cloud that grants everything at once, until told otherwise. */
export class TestProtocol implements KeyProtocol {
  revocationCheckOn = false
  /** What was asked for: "renew", "keypair of …", "check". */
  readonly calls: string[] = []
  /**
   * A field and not a method, so that a test can replace it. The granted key has a new token and
   * no keypair.
   */
  onRenew = async (material: KeyMaterial): Promise<ProtocolResult<KeyMaterial>> =>
    granted(keyOf(material.account.userId))
  onFetchKeypair = async (coreId: string): Promise<ProtocolResult<ServerKeypair>> =>
    granted(keypairFor(coreId))
  onCheck: KeyProtocol['checkRevocation'] = async () => 'unavailable'

  renew(material: KeyMaterial): Promise<ProtocolResult<KeyMaterial>> {
    // Noted before the handler runs, so that a call left unanswered is in the list too.
    this.calls.push('renew')
    return this.onRenew(material)
  }

  fetchKeypair(_: KeyMaterial, coreId: string): Promise<ProtocolResult<ServerKeypair>> {
    this.calls.push(`keypair of ${coreId}`)
    return this.onFetchKeypair(coreId)
  }

  checkRevocation(): ReturnType<KeyProtocol['checkRevocation']> {
    this.calls.push('check')
    return this.onCheck()
  }
}

export class TestKeyStore implements KeyStore {
  stored: KeyMaterial | undefined

  async read(): Promise<KeyMaterial | undefined> {
    return this.stored
  }

  async write(material: KeyMaterial): Promise<void> {
    this.stored = material
  }

  async clear(): Promise<void> {
    this.stored = undefined
  }
}

/**
 * The session starts in the state 'loading': neither load nor a sign-in has been called.
 */
export function givenSession() {
  const protocol = new TestProtocol()
  const store = new TestKeyStore()
  const policy = new RetryPolicy(() => undefined)
  return { protocol, store, policy, session: new SessionCubit(protocol, store, policy) }
}
