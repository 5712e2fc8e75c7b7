import { delay, TimeoutError, withTimeout } from '#common/clock.ts'
import type { HttpClient, HttpClientAnswer } from '../http/http_client.ts'
import { MediaFailure } from './media_failure.ts'
import { patience, second } from './patience.ts'

export type CallHeaders = Readonly<Record<string, string>>

/** Where something is to be had just now. */
export interface Place {
  readonly address: string
  /** Where the music server is: it moves when the phone comes into another network. */
  readonly server: string | undefined
}

export interface FirstAnswer {
  readonly answer: HttpClientAnswer
  readonly place: Place
}

/** Of connections that don't stand yet. */
const mostCalls = 10

/** None when it takes longer. */
export const withinASecond = <T>(coming: Promise<T>): Promise<T | undefined> =>
  withTimeout(coming, second).catch(error => {
    if (!(error instanceof TimeoutError)) throw error
    return undefined
  })

/**
 * The first good answer to several calls for the same. There is another one each second until a connection stands, since
 * packets may have been lost, when the phone has come into another network, and once after `secondCall`.
 */
export async function firstAnswer(
  client: HttpClient,
  placeNow: () => Place,
  headers: CallHeaders,
  signal: AbortSignal,
  secondCall: number | undefined,
): Promise<FirstAnswer> {
  let calls: Call[] = []
  try {
    for (let waited = 0; waited < patience.answer; waited += second) {
      const place = placeNow()
      // Where it was, nobody may answer any more.
      if (calls.at(-1)?.place.address !== place.address) for (const call of calls.splice(0)) call.end()
      const isAsked = () => calls.some(call => call.state === 'asks' && call.place.server === place.server)
      const isSecond = waited === secondCall && isAsked()
      // At the end of a tunnel, all of them come through in the same moment, of which one is enough.
      const mayAsk = () => isSecond || !isAsked()
      if (mayAsk()) {
        // Beside a second call, the oldest may be the one that asks.
        if (!isSecond && calls.length === mostCalls) calls.shift()?.end()
        calls.push(new Call(client, place, headers, signal, mayAsk))
      }
      const first = await withinASecond(Promise.race(calls.map(call => call.outcome)))
      if (!first) continue
      calls.splice(calls.indexOf(first.call), 1)
      if ('answer' in first) return { answer: first.answer, place: first.call.place }
      // A server may refuse only the second of two calls.
      const isRefused = first.error instanceof MediaFailure && !isAsked()
      if (isRefused || calls.length === 0) throw first.error
      // One that was cut says nothing of those that came too late. Another one asks.
      calls = calls.filter(({ state }) => state !== 'tooLate')
      await delay(second, signal)
    }
    throw new TimeoutError('There was no answer')
  } finally {
    for (const call of calls) call.end()
  }
}

class Call {
  readonly place: Place
  readonly outcome: Promise<{ call: Call; answer: HttpClientAnswer } | { call: Call; error: unknown }>
  state: 'connects' | 'asks' | 'tooLate' = 'connects'
  readonly #ending = new AbortController()

  /** `mayAsk` tells once the connection stands. */
  constructor(
    client: HttpClient,
    place: Place,
    headers: CallHeaders,
    signal: AbortSignal,
    mayAsk: () => boolean,
  ) {
    this.place = place
    this.outcome = this.#make(client, headers, AbortSignal.any([signal, this.#ending.signal]), mayAsk).then(
      answer => ({ call: this, answer }),
      error => ({ call: this, error }),
    )
  }

  end(): void {
    this.#ending.abort()
  }

  async #make(
    client: HttpClient,
    headers: CallHeaders,
    signal: AbortSignal,
    mayAsk: () => boolean,
  ): Promise<HttpClientAnswer> {
    const call = await client.open('GET', this.place.address, signal)
    this.state = mayAsk() ? 'asks' : 'tooLate'
    if (this.state === 'tooLate') {
      call.abort()
      return new Promise(() => {})
    }
    for (const [name, value] of Object.entries(headers)) call.setHeader(name, value)
    const answer = await call.send()
    if (answer.status < 300) return answer
    answer.body.destroy()
    throw new MediaFailure('stoppedOpenFailed', `HTTP ${answer.status}`, answer.reason)
  }
}
