import type { Readable } from 'node:stream'
import { text } from 'node:stream/consumers'
import { clock, delay, TimeoutError, withTimeout } from '#common/clock.ts'
import { NetworkFailure } from '../http/failures.ts'
import { createHttpClient, type HttpClientAnswer } from '../http/http_client.ts'
import { MediaFailure } from './media_failure.ts'

/** Of answers in a row that bring nothing more. */
const mostResumptions = 5
const resumeAfter = 1000
/** In milliseconds: so long there may be no way to a server, and others may answer for one that is away. */
const longestTunnel = 600_000
const longestOutage = 60_000
/**
 * In milliseconds: so long a server may take to answer, and one that has answered before, to send more. Whoever waits for
 * music is told sooner, by the application.
 */
const longestWait = 60_000
const longestSilence = 10_000

/** The engine's calls over the network. An address may begin with a scheme that the application has explained. */
export class EngineHttp {
  readonly #client = createHttpClient()
  readonly #expansions = new Map<string, string>()

  setSchemeExpansion(scheme: string, expansion: string): void {
    this.#expansions.set(scheme, expansion)
  }

  /** Any answer but a good one is a `MediaFailure`. */
  async get(
    address: string,
    signal: AbortSignal,
    headers: Readonly<Record<string, string>> = {},
    patience = longestWait,
  ): Promise<HttpClientAnswer> {
    const waiting = new AbortController()
    const limit = clock.after(patience, () => waiting.abort())
    let answer: HttpClientAnswer
    try {
      const both = AbortSignal.any([signal, waiting.signal])
      const call = await this.#client.open('GET', this.#expanded(address), both)
      for (const [name, value] of Object.entries(headers)) call.setHeader(name, value)
      answer = await call.send()
    } catch (error) {
      if (signal.aborted) throw error
      const kind = error instanceof NetworkFailure ? error.kind : 'address'
      throw new MediaFailure('stoppedOpenFailed', kind, String(error), error instanceof NetworkFailure)
    } finally {
      limit.cancel()
    }
    if (answer.status < 300) return answer
    answer.body.destroy()
    throw new MediaFailure('stoppedOpenFailed', `HTTP ${answer.status}`, answer.reason)
  }

  async text(address: string, signal: AbortSignal, patience?: number): Promise<string> {
    return textOf(await this.get(address, signal, {}, patience))
  }

  /** The rest of an answer; where the connection is cut, it goes on from there once there is a way again. */
  async *whole(
    address: string,
    first: HttpClientAnswer,
    signal: AbortSignal,
    received = 0,
  ): AsyncGenerator<Uint8Array> {
    let answer = first
    /** So much comes once more, where the server gives everything. */
    let known = 0
    for (let resumptions = 0; ; resumptions++) {
      try {
        for await (const chunk of flowing(answer.body)) {
          const more = chunk.subarray(known)
          known -= chunk.length - more.length
          if (more.length === 0) continue
          resumptions = 0
          received += more.length
          yield more
        }
        return
      } catch (error) {
        if (signal.aborted || resumptions === mostResumptions) throw error
      }
      await delay(resumeAfter, signal)
      answer = await this.#rest(received, address, signal)
      if (answer.status === 206) known = 0
      else if (sizeOf(answer) === sizeOf(first)) known = received
      else throw notToBeHad(answer)
    }
  }

  /** What stands from this place on. Fails where the server gives everything instead. */
  async from(start: number, address: string, signal: AbortSignal): Promise<AsyncIterable<Uint8Array>> {
    const answer = await this.#rest(start, address, signal)
    if (answer.status !== 206) throw notToBeHad(answer)
    return this.whole(address, answer, signal, start)
  }

  close(): void {
    this.#client.close(true)
  }

  #rest(start: number, address: string, signal: AbortSignal): Promise<HttpClientAnswer> {
    const headers = { range: `bytes=${start}-` }
    return afterTunnel(patience => this.get(address, signal, headers, patience), signal)
  }

  #expanded(address: string): string {
    const colon = address.indexOf(':')
    const expansion = this.#expansions.get(address.slice(0, colon))
    return expansion === undefined ? address : expansion + address.slice(colon + 1)
  }
}

const sizeOf = (answer: HttpClientAnswer) => answer.header('content-length')

function notToBeHad(answer: HttpClientAnswer): MediaFailure {
  answer.body.destroy()
  return new MediaFailure('stoppedOpenFailed', 'range', 'The rest is not to be had')
}

export const takesRanges = (answer: HttpClientAnswer): boolean =>
  answer.status === 206 || answer.header('accept-ranges')?.trim() === 'bytes'

/** Fails when nothing more comes, as on a way that leads over a network that the phone has left. */
export async function* flowing(body: Readable): AsyncGenerator<Uint8Array> {
  const chunks: AsyncIterator<Uint8Array> = body[Symbol.asyncIterator]()
  try {
    for (;;) {
      const { done, value } = await withTimeout(chunks.next(), longestSilence, 'The rest of a sound')
      if (done) return
      yield value
    }
  } finally {
    body.destroy()
  }
}

/** All of a list, which fails as any sound does when nothing more comes. */
export const textOf = (answer: HttpClientAnswer): Promise<string> => text(flowing(answer.body))

/** Asks until there is a way to the server again, as after a tunnel. What a server refuses that is there has failed. */
export async function afterTunnel<T>(ask: (patience: number) => Promise<T>, signal: AbortSignal): Promise<T> {
  const tunnelEnd = clock.elapsed() + longestTunnel
  let outageEnd = Number.POSITIVE_INFINITY
  for (;;) {
    try {
      return await ask(longestSilence)
    } catch (error) {
      const now = clock.elapsed()
      if (isInTunnel(error)) outageEnd = Number.POSITIVE_INFINITY
      else if (isOutage(error)) outageEnd = Math.min(outageEnd, now + longestOutage)
      else throw error
      if (signal.aborted || now > Math.min(tunnelEnd, outageEnd)) throw error
    }
    await delay(resumeAfter, signal)
  }
}

const isInTunnel = (error: unknown): boolean =>
  error instanceof MediaFailure
    ? error.isConnectivity
    : error instanceof NetworkFailure || error instanceof TimeoutError

/** Others answer for a server that can't be reached. */
const isOutage = (error: unknown): boolean =>
  error instanceof MediaFailure && /^HTTP 50[234]$/.test(error.code)
