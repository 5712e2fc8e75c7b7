import { clock, type Timer } from '#common/clock.ts'
import type { Epoch } from '#src/connectivity/network/epochs.ts'
import type { RawResult } from '#src/connectivity/network/raw_result.ts'
import type { HelloCancel } from '#src/connectivity/network/transport.ts'
import type { Credentials } from '#src/connectivity/session/session_records.ts'
import type { RetryPolicy } from '#src/connectivity/timing/retry_policy.ts'
import { PoorLink } from './poor_link.ts'
import type { ProbeMode, ProbePlan } from './probe_plan.ts'

const holdAfterServerError = 1000

export interface SentHello {
  readonly endpoint: string
  readonly epoch: Epoch
  readonly credentials: Credentials
  /** The recheck round that it belongs to, or 0. */
  readonly round: number
  /** Whether the server may be thought lost when this one is. */
  readonly countsLoss: boolean
}

/** The regular hellos to one endpoint. */
interface Lane {
  readonly interval: number
  dueAt: number
  readonly isFirst: boolean
  readonly isAdaptive: boolean
}

interface OpenHello {
  readonly cancel: AbortController
  readonly limit: Timer
}

/** Says which endpoints are due for a hello, and watches over those that are out. It sends nothing itself. */
export class HelloLaunch {
  readonly #policy: RetryPolicy
  readonly #link = new PoorLink()
  #entry: { readonly mode: ProbeMode; readonly firstEndpoint: string | undefined } | undefined
  #lanes = new Map<string, Lane>()
  #isResetPending = false
  readonly #open = new Map<SentHello, OpenHello>()
  readonly #inFlight = new Map<string, number>()

  constructor(policy: RetryPolicy) {
    this.#policy = policy
  }

  get isLinkPoor(): boolean {
    return this.#link.isPoor
  }

  /** Follows the plan. True when it, or the preferred endpoint, is another than before. */
  enter(plan: ProbePlan, endpoints: readonly string[]): boolean {
    const [firstEndpoint] = endpoints
    const former = this.#entry
    if (former && former.mode === plan.mode && former.firstEndpoint === firstEndpoint) return false
    this.#entry = { mode: plan.mode, firstEndpoint }
    this.#isResetPending = former?.mode === 'heartbeat' && plan.mode === 'retry'
    const wasWaiting = former?.mode === 'paused' || former?.mode === 'awaitingSession'
    const isImmediate = wasWaiting && plan.mode === 'heartbeat'
    this.#lanes = new Map()
    this.#addLanes(plan, endpoints, interval => (isImmediate ? 0 : this.#spread(interval)))
    this.stopOutsideLanes()
    return true
  }

  /** Takes over another list of endpoints without disturbing those that stay. */
  join(plan: ProbePlan, endpoints: readonly string[]): void {
    const former = this.#lanes
    this.#lanes = new Map()
    this.#addLanes(plan, endpoints, () => 0)
    for (const endpoint of this.#lanes.keys()) {
      const lane = former.get(endpoint)
      if (lane) this.#lanes.set(endpoint, lane)
    }
    this.stopOutsideLanes()
  }

  /** After the server was forgotten: the next plan is entered as the first. */
  leave(): void {
    this.#entry = undefined
  }

  get due(): string[] {
    const now = clock.elapsed()
    return this.#readyLanes.filter(([, { dueAt }]) => dueAt <= now).map(([endpoint]) => endpoint)
  }

  /** When to ask again, unless a hello ends before. */
  get nextAt(): number | undefined {
    const times = this.#readyLanes.map(([, { dueAt }]) => dueAt)
    return times.length > 0 ? Math.min(...times) : undefined
  }

  /** A regular hello goes to this endpoint now. */
  launched(endpoint: string): void {
    const lane = this.#lanes.get(endpoint)
    if (lane) lane.dueAt = clock.elapsed() + this.#spread(lane.interval)
  }

  /** The signal ends the hello; its reason is a `HelloCancel`. */
  open(hello: SentHello, { isAdaptive }: { isAdaptive: boolean }): AbortSignal {
    const now = clock.elapsed()
    const cancel = new AbortController()
    const limit = clock.after(this.#link.limitOf(now, isAdaptive), () =>
      cancel.abort('limit' satisfies HelloCancel),
    )
    this.#link.sent(hello, now)
    this.#open.set(hello, { cancel, limit })
    this.#inFlight.set(hello.endpoint, this.#inFlightTo(hello.endpoint) + 1)
    return cancel.signal
  }

  /** Whether the result is to be used. `isCurrent`: neither the network nor the server has changed. */
  ended(hello: SentHello, result: RawResult, isCurrent: boolean): boolean {
    const now = clock.elapsed()
    this.#inFlight.set(hello.endpoint, Math.max(this.#inFlightTo(hello.endpoint) - 1, 0))
    const open = this.#open.get(hello)
    open?.limit.cancel()
    this.#open.delete(hello)
    this.#link.ended(hello, now, result, open === undefined)
    const lane = this.#lanes.get(hello.endpoint)
    if (lane && this.#link.isLate) lane.dueAt = Math.max(lane.dueAt, now + this.#spread(lane.interval))
    const isUsed = isCurrent && open !== undefined
    if (lane && isUsed && (result.status ?? 0) >= 500)
      lane.dueAt = Math.max(lane.dueAt, now + holdAfterServerError)
    return isUsed
  }

  /** Those that no hello is out to. */
  free(endpoints: readonly string[]): string[] {
    return endpoints.filter(endpoint => this.#inFlightTo(endpoint) === 0)
  }

  /** Whether the next hello should go over fresh connections. */
  takeReset(): boolean {
    const isPending = this.#isResetPending
    this.#isResetPending = false
    return isPending
  }

  /** Whether one of them can't take another hello now. */
  isAnyFull({ isAdaptive }: ProbePlan, endpoints: readonly string[]): boolean {
    return endpoints.some(
      (endpoint, index) => this.#inFlightTo(endpoint) >= this.#cap({ isAdaptive, isFirst: index === 0 }),
    )
  }

  stopOutsideLanes(): void {
    this.#stop(({ endpoint }) => !this.#lanes.has(endpoint))
  }

  stopAll(): void {
    this.#stop(() => true)
  }

  newLink(): void {
    this.#link.newLink()
  }

  get #readyLanes(): [string, Lane][] {
    return [...this.#lanes].filter(([endpoint, lane]) => this.#inFlightTo(endpoint) < this.#cap(lane))
  }

  #inFlightTo(endpoint: string): number {
    return this.#inFlight.get(endpoint) ?? 0
  }

  #cap({ isAdaptive, isFirst }: { isAdaptive: boolean; isFirst: boolean }): number {
    if (isAdaptive || this.#link.isLate) return 1
    return isFirst ? 10 : 5
  }

  #addLanes(plan: ProbePlan, endpoints: readonly string[], waitOf: (interval: number) => number): void {
    const now = clock.elapsed()
    for (const [index, endpoint] of endpoints.entries()) {
      const isFirst = index === 0
      const interval = isFirst ? plan.firstInterval : plan.otherInterval
      if (interval === undefined) continue
      const dueAt = now + waitOf(interval)
      this.#lanes.set(endpoint, { interval, dueAt, isFirst, isAdaptive: plan.isAdaptive })
    }
  }

  /** Only retries keep exact time. */
  #spread(interval: number): number {
    return this.#entry?.mode === 'retry' ? interval : this.#policy.spread(interval)
  }

  #stop(isStopped: (hello: SentHello) => boolean): void {
    for (const [hello, { cancel, limit }] of this.#open) {
      if (!isStopped(hello)) continue
      this.#open.delete(hello)
      limit.cancel()
      cancel.abort('stop' satisfies HelloCancel)
    }
  }
}
