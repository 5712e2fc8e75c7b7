import { clock, delay } from '#common/clock.ts'
import { NetworkFailure } from '../http/failures.ts'
import { createHttpClient, type HttpClientAnswer } from '../http/http_client.ts'
import { MediaFailure } from './media_failure.ts'

const mostResumptions = 5
const resumeAfter = 1000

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
  ): Promise<HttpClientAnswer> {
    let answer: HttpClientAnswer
    try {
      const call = await this.#client.open('GET', this.#expanded(address), signal)
      for (const [name, value] of Object.entries(headers)) call.setHeader(name, value)
      answer = await call.send()
    } catch (error) {
      if (signal.aborted) throw error
      const kind = error instanceof NetworkFailure ? error.kind : 'address'
      throw new MediaFailure('stoppedOpenFailed', kind, String(error), error instanceof NetworkFailure)
    }
    if (answer.status < 300) return answer
    answer.body.destroy()
    throw new MediaFailure('stoppedOpenFailed', `HTTP ${answer.status}`, answer.reason)
  }

  async text(
    address: string,
    signal: AbortSignal,
    headers?: Readonly<Record<string, string>>,
  ): Promise<string> {
    const answer = await this.get(address, signal, headers)
    return answer.text()
  }

  /** The rest of an answer; where the connection is cut, it goes on from there, by another way if need be. */
  async *whole(
    address: string,
    first: HttpClientAnswer,
    signal: AbortSignal,
    received = 0,
  ): AsyncGenerator<Uint8Array> {
    let answer = first
    for (let resumptions = 0; ; resumptions++) {
      const began = clock.elapsed()
      try {
        for await (const chunk of answer.body) {
          received += (chunk as Uint8Array).length
          yield chunk as Uint8Array
        }
        return
      } catch (error) {
        if (clock.elapsed() - began > 10 * resumeAfter) resumptions = 0
        if (signal.aborted || resumptions === mostResumptions || !takesRanges(first)) throw error
      }
      await delay(resumeAfter, signal)
      answer = await this.from(received, address, signal)
    }
  }

  /** What stands from this place on. Fails where the server gives everything instead. */
  async from(start: number, address: string, signal: AbortSignal): Promise<HttpClientAnswer> {
    const answer = await this.get(address, signal, { range: `bytes=${start}-` })
    if (answer.status === 206) return answer
    answer.body.destroy()
    throw new MediaFailure('stoppedOpenFailed', 'range', 'The rest is not to be had')
  }

  close(): void {
    this.#client.close(true)
  }

  #expanded(address: string): string {
    const colon = address.indexOf(':')
    const expansion = this.#expansions.get(address.slice(0, colon))
    return expansion === undefined ? address : expansion + address.slice(colon + 1)
  }
}

export const takesRanges = (answer: HttpClientAnswer): boolean =>
  answer.status === 206 || answer.header('accept-ranges')?.trim() === 'bytes'
