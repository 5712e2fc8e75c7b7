import { clock } from '#common/clock.ts'
import type { RetryPolicy } from '#src/connectivity/timing/retry_policy.ts'
import { type Due, type HeldKey, isDue } from './held_key.ts'
import { type KeyProtocol, noAnswer, type ProtocolResult } from './key_protocol.ts'
import type { KeyRenewal } from './key_renewal.ts'
import { hasRunOut } from './key_times.ts'
import { KeypairLane } from './keypair_lane.ts'
import type { KeyMaterial, ServerKeypair } from './session_records.ts'

/** Sees to it that the session has a keypair for the bound server. */
export class KeypairFetching {
  readonly #key: HeldKey
  readonly #protocol: KeyProtocol
  readonly #renewal: KeyRenewal
  readonly #lane: KeypairLane
  #isServerBound = false
  #due: Due | undefined

  constructor(key: HeldKey, protocol: KeyProtocol, policy: RetryPolicy, renewal: KeyRenewal) {
    this.#key = key
    this.#protocol = protocol
    this.#renewal = renewal
    this.#lane = new KeypairLane(policy)
  }

  get lacksKeypair(): boolean {
    return this.#lane.lacksKeypair
  }

  /** The session would work if only it had a keypair. */
  get isInGap(): boolean {
    const { isRefused, isExpired, showsRefusal } = this.#renewal
    const isMissing = this.#lane.lacksKeypair || this.#lane.isRefused
    return isMissing && !isRefused && !isExpired && !showsRefusal
  }

  get isRefused(): boolean {
    return this.#lane.isRefused
  }

  run(): void {
    if (isDue(this.#due)) this.#fetch()
  }

  /** The same key without a keypair that is of no use any more. */
  withUsableKeypair(material: KeyMaterial): KeyMaterial {
    const { keypair } = material
    const isUsable =
      keypair?.serverId === this.#key.serverId && !hasRunOut(keypair?.validTo ?? 0, clock.now())
    return isUsable || !keypair ? material : material.withKeypair(undefined)
  }

  /** A key has been taken from the store or from a sign-in. */
  start(): void {
    const keypair = this.#key.material?.keypair
    if (keypair) this.#due = this.#key.planAt(keypair.validTo, { dueNow: true })
    else this.#fetch()
  }

  endEpisode(): void {
    this.#lane.endEpisode()
  }

  /** `keepsGap`: the account stays, and with it what is known of a missing keypair. */
  reset({ keepsGap = false } = {}): void {
    this.#lane.reset({ keepsGap })
    this.#due = undefined
  }

  forgetCloudAnswer(): void {
    this.#lane.forgetCloudAnswer()
  }

  /** With a new key a fetch that has failed may well succeed. */
  onKeyRenewed(isSameAccount: boolean): void {
    if (!isSameAccount) this.#lane.forgetCloudAnswer()
    const waitsToRetry = !this.#lane.isFetching && this.#due !== undefined && !this.#hasUsableKeypair
    if (isSameAccount && !waitsToRetry) return
    this.reset({ keepsGap: isSameAccount })
    this.#fetch()
  }

  onServerBound(coreId: string): void {
    const isUnderWay = coreId === this.#key.serverId && this.#lane.isFetching
    this.#isServerBound = true
    this.#key.serverId = coreId
    const { material } = this.#key
    if (!material) return
    if (material.keypair?.serverId === coreId) {
      this.#due ??= this.#key.planAt(material.keypair.validTo, { dueNow: true })
      return
    }
    if (!isUnderWay) this.reset()
    if (material.keypair) this.#take(material.withKeypair(undefined))
    this.#fetch()
  }

  onServerUnbound(): void {
    this.#isServerBound = false
    this.reset()
    this.#dropUnusableKeypair()
  }

  onMissing(coreId: string): void {
    this.#key.serverId ??= coreId
    if (coreId !== this.#key.serverId || this.#due) return
    if (this.#key.material?.keypair?.serverId !== coreId) this.#fetch()
  }

  onUnusable(coreId: string): void {
    if (this.#key.material?.keypair?.serverId === coreId && this.#lane.failures === 0) this.#fetch()
  }

  onCloudAnswered(): void {
    const before = this.#lane.nextFetchAt
    if (this.#lane.cloudAnswered(clock.elapsed())) return this.#fetch()
    const { nextFetchAt } = this.#lane
    if (nextFetchAt !== undefined && before === undefined)
      this.#due = this.#key.dueAfter(nextFetchAt - clock.elapsed())
  }

  #fetch(): void {
    const { material, serverId, generation, isOnline } = this.#key
    const now = clock.elapsed()
    if (!material || serverId === undefined || !this.#isServerBound || !this.#lane.mayStart(now)) return
    if (!isOnline || material.token === '') {
      // Whatever happens next gives it another try.
      this.#due ??= { elapsed: now, wall: clock.now() }
      return
    }
    this.#due = undefined
    const id = this.#lane.start(now)
    this.#key.exchange<ProtocolResult<ServerKeypair>>(
      () => this.#protocol.fetchKeypair(material, serverId),
      noAnswer,
      result => this.#onFetched(result, id, generation === this.#key.generation),
    )
  }

  #onFetched(result: ProtocolResult<ServerKeypair>, id: number, isCurrent: boolean): void {
    if (!this.#lane.ends(id, result, isCurrent)) return
    if (result.kind === 'granted') this.#onGranted(result.value)
    else if (result.kind === 'denied') this.#onDenied(isCurrent)
    else {
      this.#lane.lacksKeypair = !this.#hasUsableKeypair
      this.#planRetry(this.#lane.lacksKeypair)
      if (this.#lane.retriesOnAnswer) this.#fetch()
    }
  }

  #onGranted(keypair: ServerKeypair): void {
    if (!this.#key.material) return
    this.#take(this.#key.material.withKeypair(keypair))
    this.#lane.endEpisode()
    this.#due = this.#key.planAt(keypair.validTo)
  }

  #onDenied(isCurrent: boolean): void {
    if (isCurrent) {
      this.#lane.refused()
      this.#planRetry(true)
      this.#renewal.onRefused('cloud')
    }
    this.#dropUnusableKeypair()
    // An older key was denied; the present one may do.
    if (!isCurrent) this.#fetch()
  }

  #planRetry(isLacking: boolean): void {
    const { waitAfter } = this.#renewal
    const wait = this.#lane.waitAfterFailure(clock.elapsed(), this.isInGap, isLacking, waitAfter)
    this.#due = this.#key.dueAfter(wait)
  }

  get #hasUsableKeypair(): boolean {
    const { material } = this.#key
    return material !== undefined && this.withUsableKeypair(material).keypair !== undefined
  }

  #dropUnusableKeypair(): void {
    const { material } = this.#key
    const usable = material && this.withUsableKeypair(material)
    if (usable && usable !== material) this.#take(usable)
  }

  #take(material: KeyMaterial): void {
    this.#key.adopt(material)
    this.#key.persist()
  }
}
