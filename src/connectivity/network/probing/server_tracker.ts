import { clock } from '#common/clock.ts'
import type { Epoch, EpochCounter } from '#src/connectivity/network/epochs.ts'
import type { ServerVerdict } from '#src/connectivity/network/facts.ts'
import { isPositive } from '#src/connectivity/network/predicates.ts'

/** How long a success covers for losses, and how long a server is gone before that counts as long. */
const graceMs = 30_000

/** A moment on both clocks: one stands still while the phone sleeps, the other can be set. */
interface Mark {
  readonly elapsed: number
  readonly wall: number
}

const markNow = (): Mark => ({ elapsed: clock.elapsed(), wall: clock.now() })

const isPast = ({ elapsed, wall }: Mark): boolean =>
  clock.elapsed() - elapsed >= graceMs || clock.now() - wall >= graceMs

function afterLoss(verdict: ServerVerdict, inGrace: boolean, losses: number): ServerVerdict {
  if (!isPositive(verdict)) return losses < 2 ? verdict : 'unreachable'
  if (inGrace) return losses < 3 ? 'failing' : 'unstable'
  return losses < 2 ? 'failing' : 'unreachable'
}

/** Judges the bound server by what becomes of the hellos to it. */
export class ServerTracker {
  readonly #epochs: EpochCounter
  #verdict: ServerVerdict = 'unknown'
  #verdictSince = clock.elapsed()
  #losses = 0
  /** The losses began soon after a success. */
  #isGraceLoss = false
  #isLastLossHeld = false
  #isHeldByTraffic = false
  #lastSuccess: { readonly mark: Mark; readonly epoch: Epoch } | undefined
  #lastSuccessAt: number | undefined
  #shownSuccessAt: number | undefined
  #bestSequence = -1
  #successSequence = 0
  #unreachableSince: Mark | undefined
  #isUnreachableLong = false

  constructor(epochs: EpochCounter, lastSuccessAt: number | undefined) {
    this.#epochs = epochs
    this.#lastSuccessAt = lastSuccessAt
    this.#shownSuccessAt = lastSuccessAt
  }

  get verdict(): ServerVerdict {
    return this.#verdict
  }

  get verdictSince(): number {
    return this.#verdictSince
  }

  get unreachableLong(): boolean {
    return this.#isUnreachableLong
  }

  get heldByTraffic(): boolean {
    return this.#isHeldByTraffic
  }

  /** As of the latest change of the verdict, so that not every success changes the facts. */
  get lastSuccessAt(): number | undefined {
    return this.#shownSuccessAt
  }

  get losses(): number {
    return this.#losses
  }

  /** Of the hellos that reached the server, the one sent last. */
  get bestSequence(): number {
    return this.#bestSequence
  }

  /** Other calls still had bytes when the last hello was lost. */
  get isLastLossHeld(): boolean {
    return this.#isLastLossHeld
  }

  succeeded(epoch: Epoch): void {
    this.#bestSequence = Math.max(this.#bestSequence, epoch.sequence)
    this.#successSequence = this.#epochs.nextSequence
    this.#isHeldByTraffic = false
    this.#endLosses()
    const mark = markNow()
    this.#lastSuccess = { mark, epoch }
    this.#lastSuccessAt = mark.wall
    this.#set('reachable')
  }

  /** `serverSentBytes`: other calls to the server had bytes while the hello was out. */
  lost(epoch: Epoch, serverSentBytes: boolean): void {
    if (serverSentBytes && isPositive(this.#verdict)) {
      if (epoch.sequence < this.#successSequence) return
      this.#endLosses()
      this.#isLastLossHeld = true
      this.#set('reachable')
      this.#isHeldByTraffic = true
      return
    }
    const inGrace = this.#isInGrace
    this.#isLastLossHeld = false
    if (this.#losses === 0) this.#isGraceLoss = inGrace && isPositive(this.#verdict)
    this.#losses++
    this.#set(afterLoss(this.#verdict, inGrace, this.#losses))
  }

  /** Not one endpoint answered when all were asked anew. */
  lostRecheck(): void {
    this.#endLosses()
    this.#losses = 1
    if (this.#verdict !== 'unreachable' && this.#verdict !== 'incompatible') this.#set('unconfirmed')
  }

  incompatible(): void {
    this.#endLosses()
    this.#set('incompatible')
  }

  /** It answered; that it refuses this phone is the session's affair. */
  deviceRefused(): void {
    this.#isHeldByTraffic = false
    this.#endLosses()
    this.#set('reachable')
  }

  /** Lets time pass; gives when to ask again. */
  applyGraceEnd(): number | undefined {
    if (!this.#isGraceLoss) return undefined
    if (this.#isInGrace) return (this.#lastSuccess?.mark.elapsed ?? clock.elapsed()) + graceMs
    this.#isGraceLoss = false
    if (this.#verdict === 'failing' || this.#verdict === 'unstable') this.#set('unreachable')
    return undefined
  }

  /** Lets time pass; gives when to ask again. */
  applyUnreachableLong(): number | undefined {
    if (!this.#unreachableSince || this.#isUnreachableLong) return undefined
    if (!isPast(this.#unreachableSince)) return this.#unreachableSince.elapsed + graceMs
    this.#isUnreachableLong = true
    return undefined
  }

  /** Another server, or none. */
  forget(): void {
    this.#set('unknown')
    this.#endLosses()
    this.#bestSequence = -1
    this.#lastSuccess = undefined
  }

  forgetLastSuccess(): void {
    this.#lastSuccessAt = undefined
    this.#shownSuccessAt = undefined
  }

  newNetwork(): void {
    this.#isGraceLoss = false
    this.#isLastLossHeld = false
  }

  get #isInGrace(): boolean {
    const last = this.#lastSuccess
    return last !== undefined && this.#epochs.isCurrent(last.epoch) && !isPast(last.mark)
  }

  #endLosses(): void {
    this.#losses = 0
    this.#isGraceLoss = false
    this.#isLastLossHeld = false
  }

  #set(verdict: ServerVerdict): void {
    if (verdict !== 'reachable') this.#isHeldByTraffic = false
    if (verdict === this.#verdict) return
    this.#verdict = verdict
    this.#verdictSince = clock.elapsed()
    this.#shownSuccessAt = this.#lastSuccessAt
    this.#unreachableSince = verdict === 'unreachable' ? markNow() : undefined
    this.#isUnreachableLong = false
  }
}
