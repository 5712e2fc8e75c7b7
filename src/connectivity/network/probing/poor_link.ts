import type { RawResult } from '#src/connectivity/network/raw_result.ts'

const seconds = 1000
const lateAfter = 1 * seconds
const recentFor = 3 * seconds
const keepRecentFor = 13 * seconds
const keepAloneFor = 120 * seconds
const lateHold = 30 * seconds
const ordinaryLimit = 5 * seconds
const longestHelloLimit = 10 * seconds

/** One hello that is out. */
interface Send {
  readonly at: number
  /** Those that were out already, and still are. */
  readonly overlapping: Set<object>
  /** One of those came back while this one was out, so its own time tells nothing. */
  isSpoiled: boolean
}

interface Answer {
  readonly send: Send
  readonly at: number
  readonly took: number
  readonly isLate: boolean
  readonly row: number
}

const isAlone = ({ isSpoiled, overlapping }: Send) => !isSpoiled && overlapping.size === 0

/**
 * Judges the link to the server by how long hellos take. Hellos that queue behind each other on one slow connection count
 * as one, so only the time of a hello that was out alone is taken at its word. All times are on the clock that only grows.
 */
export class PoorLink {
  #isPoor = false
  #isLate = false
  /** Bad signs with neither a fast answer nor a plain outage between them. */
  #strikes = 0
  #row = 0
  #fastStreak = 0
  #lastLateAt: number | undefined
  #recentAnswers: { readonly at: number; readonly isLate: boolean }[] = []
  #aloneAnswers: { readonly at: number; readonly took: number }[] = []
  #waitingAnswers: Answer[] = []
  readonly #open = new Map<object, Send>()

  /** So poor that people should know. */
  get isPoor(): boolean {
    return this.#isPoor
  }

  /** Answers take long, so hellos must not crowd. */
  get isLate(): boolean {
    return this.#isLate
  }

  sent(hello: object, now: number): void {
    this.#open.set(hello, { at: now, overlapping: new Set(this.#open.keys()), isSpoiled: false })
  }

  /** How long to wait for the next hello. `isAdaptive`: the longer the longer the last ones took. */
  limitOf(now: number, isAdaptive: boolean): number {
    if (this.#isPoor || this.#isLate) return longestHelloLimit
    if (!isAdaptive) return ordinaryLimit
    const recent = this.#aloneAnswers.filter(({ at }) => now - at <= keepAloneFor)
    const longest = Math.max(0, ...recent.map(({ took }) => took))
    return Math.min(Math.max(longest * 2, ordinaryLimit), longestHelloLimit)
  }

  /** `isStale`: nobody waited for it any more. */
  ended(hello: object, now: number, result: RawResult, isStale: boolean): void {
    const send = this.#open.get(hello)
    if (!send) return
    this.#open.delete(hello)
    this.#endOverlaps(hello, now, isStale && !result.firstByteReceived)
    const took = now - send.at
    if (!result.firstByteReceived) {
      if (result.cause !== 'timeout' || isStale) return
      const hadFastAnswer = this.#recentAnswers.some(({ at, isLate }) => !isLate && at >= send.at)
      if (!result.endpointSentBytes || hadFastAnswer) return this.#countTimeout(send.at)
    }
    // Without a first byte the endpoint was busy sending to others: this one is as good as late.
    const isLate = !result.firstByteReceived || took > lateAfter
    this.#takeAnswer({ send, at: now, took, isLate, row: this.#row })
  }

  /** Another network or another server. */
  newLink(): void {
    this.#isPoor = false
    this.#isLate = false
    this.#fastStreak = 0
    this.#lastLateAt = undefined
    this.#recentAnswers = []
    this.#aloneAnswers = []
    this.#waitingAnswers = []
    this.#open.clear()
    this.#endRow()
  }

  #endOverlaps(hello: object, now: number, isCancelled: boolean): void {
    for (const send of [...this.#open.values(), ...this.#waitingAnswers.map(answer => answer.send)])
      if (send.overlapping.delete(hello) && !isCancelled) send.isSpoiled = true
    const judged = this.#waitingAnswers.filter(({ send }) => send.isSpoiled || isAlone(send))
    this.#waitingAnswers = this.#waitingAnswers.filter(answer => !judged.includes(answer))
    for (const answer of judged) if (isAlone(answer.send)) this.#countAlone(answer, now)
  }

  #countTimeout(sentAt: number): void {
    const followedAnswer = this.#recentAnswers.some(({ at }) => at <= sentAt && sentAt - at <= recentFor)
    if (!followedAnswer) return this.#endRow()
    this.#fastStreak = 0
    this.#strike()
  }

  #takeAnswer(answer: Answer): void {
    const { at, isLate, send } = answer
    this.#recentAnswers = this.#recentAnswers.filter(other => at - other.at <= keepRecentFor)
    this.#recentAnswers.push({ at, isLate })
    if (isLate) {
      this.#isLate = true
      this.#fastStreak = 0
    } else {
      this.#endRow()
      if (++this.#fastStreak >= 2) {
        this.#isPoor = false
        this.#isLate &&= this.#lastLateAt !== undefined && at - this.#lastLateAt < lateHold
      }
    }
    if (isAlone(send)) this.#countAlone(answer, at)
    else if (!send.isSpoiled) this.#waitingAnswers.push(answer)
  }

  #countAlone({ at, took, isLate, row }: Answer, now: number): void {
    this.#aloneAnswers = this.#aloneAnswers.filter(other => at - other.at <= keepAloneFor)
    this.#aloneAnswers.push({ at, took })
    if (!isLate) return
    this.#lastLateAt = Math.max(this.#lastLateAt ?? at, at)
    if (now - this.#lastLateAt < lateHold) this.#isLate = true
    if (row === this.#row) this.#strike()
  }

  #strike(): void {
    if (++this.#strikes >= 2) this.#isPoor = true
  }

  #endRow(): void {
    this.#strikes = 0
    this.#row++
  }
}
