import { clock } from '#common/clock.ts'
import { isSuccess, type RawResult } from '#src/connectivity/network/raw_result.ts'

const recentMs = 1000
const reportPauseMs = 1000

/** Tells the main thread of bytes from one origin; false when that is of no use any more. */
export type BytesTeller = () => boolean

const originOf = (endpoint: string): string => {
  const url = URL.parse(endpoint)
  return url?.host ? url.origin : endpoint
}

/** Notes what one call receives. What comes with a failure doesn't count. */
export class CallBytes {
  readonly #note: () => void
  #isGood = false

  constructor(note: () => void) {
    this.#note = note
  }

  status(status: number): void {
    this.#isGood = isSuccess(status)
  }

  note(): void {
    if (this.#isGood) this.#note()
  }
}

/**
 * Knows which endpoints deliver bytes. A hello that gets no answer while other calls go on well doesn't mean that the
 * server is gone.
 */
export class EndpointBytes {
  readonly #tellerOf: ((origin: string) => BytesTeller) | undefined
  #era = 0
  #deliveries = 0
  #byOrigin = new Map<string, { count: number; until: number }>()
  #lastReports = new Map<string, number>()

  /** `tellerOf`: for a worker, which counts nothing itself. */
  constructor(tellerOf?: (origin: string) => BytesTeller) {
    this.#tellerOf = tellerOf
  }

  /** Another network or another server: nothing from before counts any more. */
  startEra(): void {
    this.#era++
    this.#byOrigin.clear()
    this.#lastReports.clear()
  }

  callTo(endpoint: string): CallBytes {
    const era = this.#era
    const origin = originOf(endpoint)
    const tell = this.#tellerOf?.(origin)
    return new CallBytes(() => {
      if (era !== this.#era) return
      if (tell) this.#report(origin, tell)
      else this.#note(origin, clock.elapsed())
    })
  }

  /** A worker tells only once a second, so its word holds for the second to come. */
  noteOfIsolate(endpoint: string): void {
    this.#note(originOf(endpoint), clock.elapsed() + reportPauseMs)
  }

  /** Says in the hello's result whether other calls had bytes meanwhile. */
  async hello(endpoint: string, exchange: () => Promise<RawResult>): Promise<RawResult> {
    const [era, deliveries, origin] = [this.#era, this.#deliveries, originOf(endpoint)]
    const countBefore = this.#byOrigin.get(origin)?.count ?? 0
    const call = this.callTo(endpoint)
    const result = await exchange()
    const isSameEra = era === this.#era
    const { count, until } = this.#byOrigin.get(origin) ?? { count: 0, until: 0 }
    const endpointSentBytes = isSameEra && count > countBefore && clock.elapsed() - until <= recentMs
    const serverSentBytes = isSameEra && !result.firstByteReceived && this.#deliveries > deliveries
    if (result.status !== undefined) {
      call.status(result.status)
      call.note()
    }
    return endpointSentBytes || serverSentBytes ? { ...result, endpointSentBytes, serverSentBytes } : result
  }

  #report(origin: string, tell: BytesTeller): void {
    const last = this.#lastReports.get(origin)
    if (last !== undefined && clock.elapsed() - last < reportPauseMs) return
    if (tell()) this.#lastReports.set(origin, clock.elapsed())
  }

  #note(origin: string, until: number): void {
    const before = this.#byOrigin.get(origin)
    this.#deliveries++
    this.#byOrigin.set(origin, {
      count: (before?.count ?? 0) + 1,
      until: Math.max(before?.until ?? 0, until),
    })
  }
}
