/*
 * Keeps the session's key usable by running a small state machine around one `HeldKey`. Planned
 * moments, refusals and requests to the cloud lead to `#renew`; its answer arrives in
 * `#onRenewed`, which sorts it into granted, denied or no answer and so settles the flags and the
 * next plan. A denial may lead on to a revocation check, and a renewal and a check never run at
 * the same time. `run` has to be called when something has come due, and `reset` when the account
 * changes.
 */
import { clock } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import type { Source } from '#src/connectivity/network/request_spec.ts'
import { type Backoff, type RetryPolicy, waitBeforeRetry } from '#src/connectivity/timing/retry_policy.ts'
import { type Due, type HeldKey, isDue } from './held_key.ts'
import { type KeyProtocol, noAnswer, type ProtocolResult, type RevocationVerdict } from './key_protocol.ts'
import { hasRunOut, isRenewalDue, renewalLead, renewalWait, runOutGrace } from './key_times.ts'
import type { KeyMaterial } from './session_records.ts'

const seconds = 1000
const freshFor = 300 * seconds
const longestKeyLife = 3600 * seconds
const stuckAfter = 600 * seconds
const checkGap = 120 * seconds
const recheckAfter = 300 * seconds
const longestCloudRequestPause = 60 * seconds

/** Who refused the session's key. */
interface Refusal {
  readonly source: Source
  /**
   * None for the cloud. It takes part in the comparison in `onRefused`, so a refusal by another
   * server counts as a new one.
   */
  readonly serverId: string | undefined
}

/**
 * Renews the session's key: in time, after a refusal, and for requests to the cloud that need it. When the cloud denies a
 * new one, it asks the account services whether the sign-in was ended before the session counts as refused.
 */
export class KeyRenewal {
  isRefused = false
  /** The key has run out and no new one comes. */
  isExpired = false
  readonly #key: HeldKey
  readonly #protocol: KeyProtocol
  readonly #policy: RetryPolicy
  readonly #onGranted: (isSameAccount: boolean) => void

  #isRenewing = false
  /**
   * May also be set while a renewal is already running, when a refusal comes in meanwhile.
   */
  #cause: Refusal | undefined
  #startedAt: number | undefined
  #due: Due | undefined
  #freshUntil: Due | undefined
  /** The refusal that the latest new key answered. */
  #answeredRefusal: Refusal | undefined
  #failures = 0
  /** Since when it fails in a way that matters. */
  #stuckSince: number | undefined

  /** The latest renewal was denied. */
  #isDenied = false
  /**
   * Survives a granted key, so that a cloud that grants keys and then refuses them goes on to
   * later pauses instead of starting over.
   */
  #deniedFailures = 0
  #deniedRefusal: Refusal | undefined

  /**
   * Failures on the present ladder. Both 0 and 1 stand for its first pause.
   */
  #ladderStep = 0
  #ladder: Backoff | undefined

  #isChecking = false
  #isCheckWanted = false
  #verdict: RevocationVerdict | undefined
  /**
   * Not cleared by `reset`, so the gap between two checks holds across a sign-in too.
   */
  #checkStartedAt: number | undefined
  #checkAfter: Due | undefined

  /** `onGranted` is called when a new key is held. */
  constructor(
    key: HeldKey,
    protocol: KeyProtocol,
    policy: RetryPolicy,
    onGranted: (isSameAccount: boolean) => void,
  ) {
    this.#key = key
    this.#protocol = protocol
    this.#policy = policy
    this.#onGranted = onGranted
  }

  get isRenewing(): boolean {
    return this.#isRenewing
  }

  get isCheckWanted(): boolean {
    return this.#isCheckWanted
  }

  /** Since the last good one. */
  get failures(): number {
    return this.#failures
  }

  get isRevoked(): boolean {
    return this.#verdict === 'revoked'
  }

  /** The session is busy answering a refusal. */
  get showsRefusal(): boolean {
    // Once renewals are stuck, a running one no longer shows as the answer to a refusal.
    const answersRefusal = this.#isRenewing && this.#cause !== undefined && this.#stuckSince === undefined
    return this.#isChecking || this.#isCheckWanted || answersRefusal
  }

  /** Does what has come due. */
  run(): void {
    // When offline, `#renew` returns before it clears `#due`, so the renewal stays due for a later
    // run.
    if (isDue(this.#due)) this.#renew()
    if (isDue(this.#checkAfter)) {
      this.#checkAfter = undefined
      this.#isCheckWanted = true
    }
    this.#check()
  }

  takeKey(material: KeyMaterial, { renewNow = false } = {}): void {
    this.#key.adopt(material)
    this.#freshUntil = { elapsed: clock.elapsed() + freshFor, wall: clock.now() + freshFor }
    this.#due = this.#planRenewalOf(material, renewNow)
  }

  /** After a sign-in or sign-out. */
  reset(): void {
    // This doesn't stop an exchange under way. Its answer is dropped only when `startEpisode` was
    // called on the held key, so the two belong together.
    this.#isRenewing = false
    this.#cause = undefined
    this.#due = undefined
    this.#answeredRefusal = undefined
    this.#isChecking = false
    this.#endEpisode()
  }

  /** Tries again soon: the network is back, or the user. */
  restartRetries(): void {
    if (this.#ladderStep === 0) return
    this.#ladderStep = 0
    if (!this.#due || !this.#isOnLadder) return
    const wait = this.#ladderWait
    // Moves the plan only to an earlier moment: with 20 seconds left and a new wait of 30, the old
    // plan stays.
    if (clock.elapsed() + wait < this.#due.elapsed) this.#due = this.#key.dueAfter(wait)
  }

  /** The present key was refused. Gives the server when it refuses a key that was only just renewed for it. */
  onRefused(source: Source): 'byServerAgain' | undefined {
    const answersAlready = (this.#isRenewing && this.#cause !== undefined) || this.#isChecking
    if (!this.#key.material || !this.#key.isOnline) return undefined
    if (this.isRefused || this.isExpired || answersAlready || this.#isCheckWanted) return undefined
    if (source === 'cloud' && this.#verdict !== undefined) return undefined
    const refusal = { source, serverId: source === 'server' ? this.#key.serverId : undefined }
    // The latest key was already the answer to this same refusal. A server's repeat is reported to
    // the caller, the cloud's counts as a denial. Otherwise a running renewal takes the refusal on
    // as its cause, an untroubled session renews at once, and a stuck one only counts it and
    // leaves the rest to the planned try.
    if (isEqual(refusal, this.#answeredRefusal)) {
      if (source === 'server') return 'byServerAgain'
      this.#onRefusedAgainByCloud(refusal)
    } else if (this.#isRenewing) this.#cause = refusal
    else if (this.#stuckSince === undefined) this.#renew({ cause: refusal })
    else this.#failures++
    return undefined
  }

  /** The cloud answers, so that a refusal from before says little. */
  onCloudAnswered(): void {
    if (this.#isDenied || this.#isRenewing) return
    this.#deniedFailures = 0
    this.#deniedRefusal = undefined
  }

  onCloudRequest(): void {
    if (this.isRefused || this.isExpired) return
    const isFresh = this.#freshUntil !== undefined && this.#failures === 0 && !isDue(this.#freshUntil)
    if (!isFresh) this.#renewForCloudRequest()
  }

  /** One more try for whoever asked. A renewal without an answer leaves everything as it was. */
  onCloudRequestStopped(): void {
    if (!this.isRefused && !this.isExpired) return
    if (isDue(this.#due)) return this.run()
    // `#renew` clears `#due`. Without putting the plan back, a try that gets no answer would leave
    // nothing planned.
    const planned = this.#due
    this.#renewForCloudRequest({ keepsState: true })
    this.#due ??= planned
  }

  /** How long to wait after that many failures, which began to matter at `since`. */
  readonly waitAfter = (count: number, since: number | undefined): number => {
    if (since === undefined) return this.#policy.spread(this.#policy.backoff(count - 1))
    // Stuck for 4 minutes gives 30 seconds, for 10 minutes or more 300, each before the spread.
    const isLong = clock.elapsed() - since >= stuckAfter
    return this.#policy.spread((isLong ? 300 : 30) * seconds)
  }

  #planRenewalOf({ renewFrom, validUntil }: KeyMaterial, renewNow: boolean): Due {
    const now = clock.now()
    const isTime = isRenewalDue(renewFrom, now)
    if (renewNow && isTime) return this.#key.dueAfter(0)
    if (isRenewalDue(validUntil, now)) return this.#key.planAt(validUntil)
    const wait = isTime ? validUntil - renewalLead - now : renewalWait(renewFrom, now)
    // The wait on the elapsed clock is cut to an hour. With a planned time three hours off, the
    // renewal comes due after one hour, or earlier if the wall clock is set past that time.
    return this.#key.dueAfterOrAt(longestKeyLife, now + wait)
  }

  #renew({ cause, ...how }: { cause?: Refusal; keepsState?: boolean; byCloudRequest?: boolean } = {}): void {
    const { material, isOnline } = this.#key
    if (!material || this.#isRenewing || this.#isChecking || !isOnline) return
    this.#due = undefined
    this.#isRenewing = true
    this.#cause = cause
    this.#startedAt = clock.elapsed()
    this.#key.exchange<ProtocolResult<KeyMaterial>>(
      () => this.#protocol.renew(material),
      noAnswer,
      result => this.#onRenewed(result, how),
    )
  }

  #onRenewed(
    result: ProtocolResult<KeyMaterial>,
    { keepsState = false, byCloudRequest = false }: { keepsState?: boolean; byCloudRequest?: boolean },
  ): void {
    // Read only now, not when the renewal began, because `onRefused` may have set it in between.
    const cause = this.#cause
    this.#isRenewing = false
    this.#cause = undefined
    if (result.kind === 'granted') this.#onKeyGranted(result.value, cause)
    else if (result.kind === 'denied') this.#onKeyDenied({ keepsState })
    else if (keepsState) {
      this.#failures++
      this.#countLadderFailure(byCloudRequest)
    } else this.#onNoAnswer(cause !== undefined, byCloudRequest)
  }

  #onKeyGranted(granted: KeyMaterial, cause: Refusal | undefined): void {
    const held = this.#key.material
    const isSame = held?.account.userId === granted.account.userId
    this.takeKey(granted.withKeypair(isSame ? held.keypair : undefined))
    this.#key.persist()
    // Has to come before `#endEpisode`, which forgets `#deniedRefusal`. It lets `onRefused`
    // recognise the same refusal of this new key; for another account nothing is remembered.
    this.#answeredRefusal = isSame ? (cause ?? this.#deniedRefusal) : undefined
    // A new key that is refused again goes on where the denials left off.
    if (isSame && this.#deniedFailures > 0) this.#endFailures()
    else this.#endEpisode()
    this.#onGranted(isSame)
  }

  #onKeyDenied({ keepsState = false } = {}): void {
    this.#isDenied = true
    this.#failures++
    this.#deniedFailures++
    this.#stuckSince ??= clock.elapsed()
    // The counts must be raised first, since the wait is worked out from them.
    this.#due = this.#key.dueAfter(this.#stuckWait)
    // A try made for a stopped request plans the next one but leaves `isRefused` and `isExpired`
    // as they are.
    if (keepsState) return
    this.isExpired = false
    this.#decideRefusal()
  }

  #onNoAnswer(hadCause: boolean, byCloudRequest: boolean): void {
    this.#failures++
    if (this.#isDenied) this.#deniedFailures++
    // From here on a missing answer matters: the session has no key that still works for it, so it
    // shows as expired rather than refused.
    const isOver = this.isRefused || this.isExpired || this.#isCheckWanted || this.#hasKeyRunOut
    if (hadCause || isOver) this.#stuckSince ??= clock.elapsed()
    this.#countLadderFailure(byCloudRequest)
    if (isOver) {
      this.isRefused = false
      this.isExpired = true
    }
    const runOutAt = this.#runOutAt
    // While nothing is stuck, the next try may wait about an hour, but not beyond the moment the
    // key runs out: with 20 minutes left it comes in 20 minutes.
    this.#due =
      runOutAt === undefined || this.#stuckSince !== undefined
        ? this.#key.dueAfter(this.#stuckWait)
        : this.#key.dueAfterOrAt(this.#policy.spread(longestKeyLife), runOutAt)
  }

  #onRefusedAgainByCloud(refusal: Refusal): void {
    this.#deniedRefusal ??= refusal
    if (this.#isRenewing) this.#decideRefusal()
    else this.#onKeyDenied()
  }

  #renewForCloudRequest({ keepsState = false } = {}): void {
    const { material } = this.#key
    // After a denial or a verdict, requests start no renewals; those follow the planned waits
    // alone.
    if (!material || this.#isRenewing || this.#isCheckWanted || this.#isDenied || this.#verdict) return
    if (clock.now() < material.renewFrom || this.#isTooSoonForCloudRequest) return
    this.#renew({ keepsState, byCloudRequest: true })
  }

  get #isTooSoonForCloudRequest(): boolean {
    if (this.#startedAt === undefined || !this.#hasKeyRunOut || this.#isDenied) return false
    // A ladder pause of 5 minutes is cut to 60 seconds here, one of 10 seconds stands.
    return clock.elapsed() - this.#startedAt < Math.min(this.#ladderPause, longestCloudRequestPause)
  }

  /** The first moment at which the key counts as run out. */
  get #runOutAt(): number | undefined {
    const { material } = this.#key
    return material && material.validUntil + runOutGrace + 1
  }

  get #hasKeyRunOut(): boolean {
    const { material } = this.#key
    return material !== undefined && hasRunOut(material.validUntil, clock.now())
  }

  get #stuckWait(): number {
    const wait = this.#retryWait
    const runOutAt = this.#runOutAt
    // A key that still holds gets its next try no later than its end: a wait of 40 seconds becomes
    // 15 when it runs out in 15.
    if (this.#isDenied || runOutAt === undefined || this.#hasKeyRunOut) return wait
    return Math.min(wait, runOutAt - clock.now())
  }

  get #retryWait(): number {
    if (this.#isOnLadder) return this.#ladderWait
    if (!this.#isDenied || this.#stuckSince === undefined)
      return this.waitAfter(this.#failures, this.#stuckSince)
    // The first denial asks for pause 0. If two denials came before a granted key that was refused
    // again, the next one is the third and asks for pause 2.
    const pause = waitBeforeRetry(this.#policy.auth.deniedRenewal, this.#deniedFailures - 1)
    return this.#policy.spreadUpward(pause)
  }

  get #isOnLadder(): boolean {
    return !this.#isDenied && (this.#hasKeyRunOut || this.#stuckSince !== undefined)
  }

  get #presentLadder(): Backoff {
    const { runOutRenewal, deniedRenewal } = this.#policy.auth
    return this.#hasKeyRunOut ? runOutRenewal : deniedRenewal
  }

  get #ladderPause(): number {
    return waitBeforeRetry(this.#presentLadder, Math.max(this.#ladderStep - 1, 0))
  }

  get #ladderWait(): number {
    return this.#hasKeyRunOut
      ? this.#policy.spread(this.#ladderPause)
      : this.#policy.spreadUpward(this.#ladderPause)
  }

  #countLadderFailure(byCloudRequest: boolean): void {
    // A failure caused by a request climbs the ladder only once the key has run out, so frequent
    // requests don't lengthen the pauses before that.
    if (!this.#isOnLadder || (byCloudRequest && !this.#hasKeyRunOut)) return
    const ladder = this.#presentLadder
    // Changing ladders starts from the bottom: from step 3 on one, the first failure on the other
    // gives step 1.
    if (!isEqual(ladder, this.#ladder)) this.#ladderStep = 0
    this.#ladder = ladder
    this.#ladderStep++
  }

  #decideRefusal(): void {
    // Without the check a denial is final at once. With it, a verdict already given is used again
    // instead of asking twice.
    if (!this.#protocol.revocationCheckOn) this.isRefused = true
    else if (this.#verdict) this.isRefused = this.#verdict !== 'tokenUsable'
    else {
      this.#isCheckWanted = true
      this.#check()
    }
  }

  /** Asks whether the sign-in was ended elsewhere, when that is wanted and may be asked now. */
  #check(): void {
    if (!this.#key.material || !this.#isCheckWanted || this.#isChecking || this.#isRenewing) return
    const sinceLast = clock.elapsed() - (this.#checkStartedAt ?? Number.NEGATIVE_INFINITY)
    // If the last check began 50 seconds ago, the next is planned in 70. A first check is never
    // too soon, as its distance is infinite.
    if (sinceLast < checkGap) {
      this.#checkAfter ??= this.#key.dueAfter(checkGap - sinceLast)
      return
    }
    // `#isCheckWanted` stays set, so a later `run` asks once the network and the foreground are
    // back.
    if (!this.#key.isOnline || !this.#key.isForeground) return
    this.#isCheckWanted = false
    this.#checkAfter = undefined
    this.isRefused = false
    this.isExpired = false
    this.#isChecking = true
    this.#checkStartedAt = clock.elapsed()
    this.#key.exchange<RevocationVerdict>(
      () => this.#protocol.checkRevocation(),
      'unavailable',
      verdict => this.#onVerdict(verdict),
    )
  }

  #onVerdict(verdict: RevocationVerdict): void {
    this.#isChecking = false
    this.#verdict = verdict
    this.isRefused = verdict !== 'tokenUsable'
    // `unavailable` counts as refused too, but is asked again after 300 seconds. The other
    // verdicts stand until a key is granted or `reset` is called.
    this.#checkAfter = verdict === 'unavailable' ? this.#key.dueAfter(recheckAfter) : undefined
  }

  /**
   * Leaves `#deniedFailures` and `#deniedRefusal` to `#endEpisode`, and `#due` alone, because
   * `takeKey` has just planned it for the new key.
   */
  #endFailures(): void {
    this.#isDenied = false
    this.#failures = 0
    this.#ladderStep = 0
    this.#stuckSince = undefined
    this.isRefused = false
    this.isExpired = false
    this.#isCheckWanted = false
    this.#verdict = undefined
    this.#checkAfter = undefined
  }

  #endEpisode(): void {
    this.#endFailures()
    this.#deniedFailures = 0
    this.#deniedRefusal = undefined
  }
}
