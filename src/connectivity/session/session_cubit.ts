/*
 * Keeps one session usable by joining a part that renews the key with one that fetches the bound
 * server's keypair; both work on the same held key. Events from outside change these parts, then
 * whatever has become due is run and a fresh snapshot is published. A sign-in or sign-out first
 * resets both parts, so that nothing of the earlier session carries over unless it is meant to.
 * The published state is derived from the parts each time and not stored.
 */
import { clock } from '#common/clock.ts'
import type { Source } from '#src/connectivity/network/request_spec.ts'
import { ReportingHolder } from '#src/connectivity/timing/reporting_holder.ts'
import type { RetryPolicy } from '#src/connectivity/timing/retry_policy.ts'
import { HeldKey } from './held_key.ts'
import type { KeyProtocol, KeyStore } from './key_protocol.ts'
import { KeyRenewal } from './key_renewal.ts'
import { hasRunOut } from './key_times.ts'
import { KeypairFetching } from './keypair_fetching.ts'
import {
  Credentials,
  initialSession,
  type KeyMaterial,
  type SessionAccount,
  type SessionSnapshot,
  type SessionState,
} from './session_records.ts'

/** Whether a key that has run out is just being renewed, so that waiting a little is worth while. */
export const renewsRunOutKey = ({ keyEnd, state }: SessionSnapshot, now: number): boolean =>
  keyEnd !== undefined &&
  hasRunOut(keyEnd, now) &&
  (state === 'refreshingScheduled' || state === 'refreshingAfter401')

/** Holds the key of whoever is signed in and the bound server's keypair, and keeps both usable. */
export class SessionCubit extends ReportingHolder<SessionSnapshot> {
  readonly #store: KeyStore
  readonly #key: HeldKey
  readonly #renewal: KeyRenewal
  readonly #keypairs: KeypairFetching
  /** The stored session has been read, or a sign-in or sign-out has made it worthless. */
  #isLoaded = false
  /**
   * Published as the account just while #isLoaded is false; after that the held key decides, even
   * if there is none.
   */
  #seededAccount: SessionAccount | undefined
  #refusingServer: string | undefined

  constructor(protocol: KeyProtocol, store: KeyStore, policy: RetryPolicy) {
    super(initialSession)
    this.#store = store
    this.#key = new HeldKey(this, store, () => this.#runDue())
    // Reads #keypairs when it is called and not now, because the fetching is made one statement
    // later and needs the renewal.
    this.#renewal = new KeyRenewal(this.#key, protocol, policy, isSameAccount =>
      this.#keypairs.onKeyRenewed(isSameAccount),
    )
    this.#keypairs = new KeypairFetching(this.#key, protocol, policy, this.#renewal)
  }

  /** Shows this account until the stored session has been read. */
  seed(account: SessionAccount | undefined): void {
    if (this.isClosed || this.#isLoaded) return
    this.#seededAccount = account
    this.#publish()
  }

  async load(): Promise<void> {
    if (this.isClosed || this.#isLoaded) return
    let material: KeyMaterial | undefined
    try {
      material = await this.#store.read()
    } catch (error) {
      this.addError(error)
    }
    // A sign-in or sign-out during the read sets #isLoaded through #reset. What was read is then
    // out of date and must not replace the newer key or bring back the ended one.
    if (this.isClosed || this.#isLoaded) return
    this.#isLoaded = true
    if (material) this.#start(material, { renewNow: true })
    this.#runDue()
  }

  /** Resolves when the key is stored. */
  async onLoggedIn(material: KeyMaterial): Promise<void> {
    if (this.isClosed) return
    // Read before #reset, like isRefused below, because both describe the episode that ends there.
    const held = this.#key.material
    const isSameAccount = held?.account.userId === material.account.userId
    // Where the cloud has ended the session, the keys for the server may have ended with it.
    const keepsKeypair = isSameAccount && !this.#renewal.isRefused
    this.#reset({ keepsGap: isSameAccount })
    const keypair = material.keypair ?? (keepsKeypair ? held?.keypair : undefined)
    this.#start(material.withKeypair(keypair), { renewNow: hasRunOut(material.validUntil, clock.now()) })
    if (this.#key.material?.keypair) this.#keypairs.endEpisode()
    this.#key.persist()
    this.#runDue()
    await this.#key.saved
  }

  /** Resolves when nothing is stored any more. */
  async logout(): Promise<void> {
    if (this.isClosed) return
    this.#reset()
    this.#key.material = undefined
    this.#key.persist()
    this.#publish()
    await this.#key.saved
  }

  onServerBound(coreId: string): void {
    if (this.#refusingServer === coreId) this.#refusingServer = undefined
    this.#act(() => this.#keypairs.onServerBound(coreId))
  }

  onServerUnbound(): void {
    this.#act(() => this.#keypairs.onServerUnbound())
  }

  onEnvironment(foreground: boolean, networkUsable: boolean): void {
    // Must be worked out before the fields are overwritten. Going from offline to online gives
    // true; reporting the same pair again gives false and leaves the pauses alone.
    const isBetter = (networkUsable && !this.#key.isOnline) || (foreground && !this.#key.isForeground)
    this.#key.isOnline = networkUsable
    this.#key.isForeground = foreground
    this.#act(() => {
      if (isBetter) this.#renewal.restartRetries()
    })
  }

  /** A call made with the key of this generation was answered with 401 or 403. */
  noteRefused(source: Source, keyGeneration: number): void {
    // Guards against late answers: if a call went out with key 3 and key 4 has been taken since,
    // its 401 says nothing about key 4.
    if (keyGeneration !== this.#key.generation) return
    // Without a keypair a server's refusal does not count against the key, and so starts no
    // renewal.
    if (source === 'server' && this.#keypairs.lacksKeypair) return
    this.#act(() => {
      if (this.#renewal.onRefused(source) === 'byServerAgain')
        this.#refusingServer = this.#key.material?.keypair?.serverId ?? this.#key.serverId
    })
  }

  noteKeypairMissing(coreId: string): void {
    this.#act(() => this.#keypairs.onMissing(coreId))
  }

  noteKeypairUnusable(coreId: string): void {
    this.#act(() => this.#keypairs.onUnusable(coreId))
  }

  noteCloudAnswered(): void {
    this.#act(() => {
      this.#renewal.onCloudAnswered()
      this.#keypairs.onCloudAnswered()
    })
  }

  /** A request to the cloud is about to go. */
  noteCloudRequest(): void {
    this.#act(() => this.#renewal.onCloudRequest())
  }

  /** A request to the cloud could not go, since the session is refused or expired. */
  noteCloudRequestStopped(): void {
    this.#act(() => this.#renewal.onCloudRequestStopped())
  }

  override close(): void {
    this.#key.close()
    super.close()
  }

  /**
   * Common path of the events: nothing happens once closed, and the snapshot goes out even if
   * nothing was due.
   */
  #act(action: () => void): void {
    if (this.isClosed) return
    action()
    this.#runDue()
  }

  #start(material: KeyMaterial, { renewNow }: { renewNow: boolean }): void {
    // A server that has been bound already wins over the one of the given keypair, which fills in
    // just while none is known.
    this.#key.serverId ??= material.keypair?.serverId
    this.#renewal.takeKey(this.#keypairs.withUsableKeypair(material), { renewNow })
    this.#keypairs.start()
  }

  #reset({ keepsGap = false } = {}): void {
    this.#key.startEpisode()
    this.#isLoaded = true
    this.#renewal.reset()
    this.#keypairs.forgetCloudAnswer()
    this.#keypairs.reset({ keepsGap })
  }

  #runDue(): void {
    if (this.isClosed) return
    this.#renewal.run()
    this.#keypairs.run()
    this.#publish()
  }

  #publish(): void {
    if (!this.isClosed) this.emit(this.#snapshot)
  }

  /**
   * The order of the tests is the rule. A refusal outranks an expiry, and both outrank a renewal
   * under way. A wanted check counts as refused just while the key has not expired: with
   * isCheckWanted and isExpired both true and isRefused false the result is 'expired'.
   */
  get #derivedState(): SessionState {
    const { isRefused, isExpired, isCheckWanted, isRenewing, showsRefusal } = this.#renewal
    if (!this.#key.material) return this.#isLoaded ? 'loggedOut' : 'loading'
    if (isRefused || (isCheckWanted && !isExpired)) return 'refused'
    if (isExpired || this.#keypairs.lacksKeypair || this.#keypairs.isInGap) return 'expired'
    if (showsRefusal) return 'refreshingAfter401'
    return isRenewing ? 'refreshingScheduled' : 'valid'
  }

  /**
   * expiredByKeypair follows the gap and not the state: for a refused key within a gap the state
   * reads 'refused' while this flag is still true.
   */
  get #snapshot(): SessionSnapshot {
    const { material, generation } = this.#key
    const { isInGap } = this.#keypairs
    return {
      state: this.#derivedState,
      keyEnd: material?.validUntil,
      credentials: material && new Credentials(material.token, generation, material.keypair),
      refusingServer: this.#refusingServer,
      account: this.#isLoaded ? material?.account : this.#seededAccount,
      attempt: this.#renewal.failures,
      expiredByKeypair: isInGap,
      keypairRefused: isInGap && this.#keypairs.isRefused,
      revoked: this.#renewal.isRevoked,
    }
  }
}
