import { TimeoutError, withTimeout } from '#common/clock.ts'
import type { HttpClient, HttpClientAnswer } from '../http/http_client.ts'

export type CallHeaders = Readonly<Record<string, string>>

/** In milliseconds, as all times here: so often somebody who waits looks whether something else has become better. */
export const second = 1000
/** So long a server may take to answer. Whoever waits for music is told sooner, by the application. */
export const longestWait = 60 * second
/**
 * So long after one call there is another beside it. While no connection stands, packets may have been lost; one that stands
 * leads to a slow server, or nowhere any more.
 */
const knocksAgainAfter = second
const callsAgainAfter = 10 * second
const mostCalls = 10

/** None when it takes longer. */
export const withinASecond = <T>(coming: Promise<T>): Promise<T | undefined> =>
  withTimeout(coming, second).catch(error => {
    if (!(error instanceof TimeoutError)) throw error
    return undefined
  })

/** The first answer to several calls for the same. `addressNow` is asked before each: the server may move meanwhile. */
export async function firstAnswer(
  client: HttpClient,
  addressNow: () => string,
  headers: CallHeaders,
  signal: AbortSignal,
): Promise<HttpClientAnswer> {
  const calls: Call[] = []
  try {
    for (let waited = 0; waited < longestWait; waited += second) {
      const address = addressNow()
      // Where it was, nobody may answer any more.
      if (calls.at(-1)?.address !== address) for (const call of calls.splice(0)) call.end()
      const last = calls.at(-1)
      if (!last || waited - last.madeAt >= (last.isConnected ? callsAgainAfter : knocksAgainAfter))
        calls.push(new Call(client, address, headers, signal, waited))
      if (calls.length > mostCalls) calls.shift()?.end()
      const first = await withinASecond(
        Promise.race(calls.map(async call => ({ call, answer: await call.answer }))),
      )
      if (!first) continue
      calls.splice(calls.indexOf(first.call), 1)
      return first.answer
    }
    throw new TimeoutError('There was no answer')
  } finally {
    for (const call of calls) call.end()
  }
}

class Call {
  readonly address: string
  /** After so much of the waiting. */
  readonly madeAt: number
  readonly answer: Promise<HttpClientAnswer>
  isConnected = false
  readonly #ending = new AbortController()

  constructor(
    client: HttpClient,
    address: string,
    headers: CallHeaders,
    signal: AbortSignal,
    madeAt: number,
  ) {
    this.address = address
    this.madeAt = madeAt
    this.answer = this.#make(client, headers, AbortSignal.any([signal, this.#ending.signal]))
  }

  end(): void {
    this.#ending.abort()
  }

  async #make(client: HttpClient, headers: CallHeaders, signal: AbortSignal): Promise<HttpClientAnswer> {
    const call = await client.open('GET', this.address, signal)
    this.isConnected = true
    for (const [name, value] of Object.entries(headers)) call.setHeader(name, value)
    return call.send()
  }
}
