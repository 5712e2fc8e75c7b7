import { text } from 'node:stream/consumers'
import { delay, TimeoutError } from '#common/clock.ts'
import { NetworkFailure } from '../http/failures.ts'
import { createHttpClient, type HttpClientAnswer } from '../http/http_client.ts'
import { afterTunnel, othersAnswer } from './after_tunnel.ts'
import { type CallHeaders, firstAnswer, longestWait, second, withinASecond } from './first_answer.ts'
import { MediaFailure } from './media_failure.ts'

/** In milliseconds: so long nothing more may come, from a server that would begin anew, and from one that goes on anywhere. */
const longestSilence = 10 * second
const shortSilence = 4 * second
/** The same once the server has moved: the phone may have left the network over which it comes. */
const silenceAfterMove = second
/** In a row, of answers that bring nothing more. */
const mostFutile = 5

/** What is asked for: all of it, or the bytes from `start` to before `end`. */
export interface Wanted {
  readonly address: string
  readonly headers?: CallHeaders | undefined
  readonly start?: number | undefined
  readonly end?: number | undefined
}

/**
 * The engine's calls over the network. The application tells where the music server is, which moves when the phone leaves
 * home: whatever has an address of the server, from any time, is asked for where it is now.
 */
export class EngineHttp {
  readonly #client = createHttpClient()
  /** What the schemes stand for that the application has explained. */
  readonly #expansions = new Map<string, string>()
  /** Where the server has been, now at the end. */
  #places: readonly string[] = []
  /** Where it was when these were asked for. */
  readonly #placesThen = new WeakMap<HttpClientAnswer, string | undefined>()

  setSchemeExpansion(scheme: string, expansion: string): void {
    this.#expansions.set(scheme, expansion)
    if (/^https?:.*\/$/.test(expansion))
      this.#places = [...this.#places.filter(place => place !== expansion), expansion]
  }

  /** Any answer but a good one is a `MediaFailure`. */
  async get(wanted: Wanted, signal: AbortSignal): Promise<HttpClientAnswer> {
    const { address, start = 0, end } = wanted
    const isPart = start > 0 || end !== undefined
    const range = isPart && { range: `bytes=${start}-${end === undefined ? '' : end - 1}` }
    const headers = { ...wanted.headers, ...range }
    let place: string | undefined
    const addressNow = () => {
      place = this.#place
      return this.#presentPlaceOf(address)
    }
    let answer: HttpClientAnswer
    try {
      answer = await firstAnswer(this.#client, addressNow, headers, signal)
      this.#placesThen.set(answer, place)
    } catch (error) {
      if (signal.aborted) throw error
      const isConnectivity = error instanceof NetworkFailure || error instanceof TimeoutError
      const code = error instanceof NetworkFailure ? error.kind : (error as Error).name
      throw new MediaFailure('stoppedOpenFailed', code, String(error), isConnectivity)
    }
    if (answer.status < 300) return answer
    answer.body.destroy()
    throw new MediaFailure('stoppedOpenFailed', `HTTP ${answer.status}`, answer.reason)
  }

  async text(address: string, signal: AbortSignal): Promise<string> {
    return this.textOf(await this.get({ address }, signal))
  }

  /** All of a list, which fails as any sound does when nothing more comes. */
  textOf(answer: HttpClientAnswer): Promise<string> {
    return text(this.flow(answer))
  }

  /** An answer as it comes. Fails when nothing more does, as on a way over a network that the phone has left. */
  async *flow(
    answer: HttpClientAnswer,
    { first = longestSilence, later = longestSilence } = {},
  ): AsyncGenerator<Uint8Array> {
    const { body } = answer
    const place = this.#placesThen.get(answer)
    const chunks: AsyncIterator<Uint8Array> = body[Symbol.asyncIterator]()
    try {
      for (let limit = first; ; limit = later) {
        const coming = chunks.next()
        let step = await withinASecond(coming)
        for (let silence = second; !step; silence += second) {
          if (silence >= (place === this.#place ? limit : silenceAfterMove))
            throw new TimeoutError('Nothing more comes')
          step = await withinASecond(coming)
        }
        if (step.done) return
        yield step.value
      }
    } finally {
      body.destroy()
    }
  }

  /** All that is wanted, of which this is the first answer. Where it breaks off, it goes on as soon as there is a way. */
  async *bytes(wanted: Wanted, first: HttpClientAnswer, signal: AbortSignal): AsyncGenerator<Uint8Array> {
    const { start = 0, end = Number.POSITIVE_INFINITY } = wanted
    const later = takesRanges(first) ? shortSilence : longestSilence
    let at = start
    let answer = first
    for (let futile = 0; ; futile++) {
      /** So much comes before it, where the server gives everything. */
      let known = answer.status === 206 ? 0 : at
      // A server may have to convert the sound before it has the first of it.
      const patience = { first: known === at ? longestWait : longestSilence, later }
      try {
        for await (const chunk of this.flow(answer, patience)) {
          const skipped = Math.min(known, chunk.length)
          known -= skipped
          const more = chunk.subarray(skipped, skipped + end - at)
          if (more.length === 0) continue
          futile = 0
          at += more.length
          yield more
          if (at === end) return
        }
        if (known === 0) return
        throw notToBeHad(answer)
      } catch (error) {
        if (signal.aborted || futile === mostFutile) throw error
      }
      if (futile > 0) await delay(second, signal)
      answer = await this.#rest({ ...wanted, start: at }, signal, first)
    }
  }

  /** What stands from this place on. Fails where the server gives everything instead. */
  async from(start: number, address: string, signal: AbortSignal): Promise<AsyncIterable<Uint8Array>> {
    const wanted = { address, start }
    const answer = await this.#rest(wanted, signal)
    if (answer.status !== 206) throw notToBeHad(answer)
    return this.bytes(wanted, answer, signal)
  }

  close(): void {
    this.#client.close(true)
  }

  #rest(wanted: Wanted, signal: AbortSignal, first?: HttpClientAnswer): Promise<HttpClientAnswer> {
    return afterTunnel(async () => {
      const answer = await this.get(wanted, signal)
      if (answer.status === 206 || !first || isLike(answer, first)) return answer
      throw notToBeHad(answer)
    }, signal)
  }

  get #place(): string | undefined {
    return this.#places.at(-1)
  }

  #presentPlaceOf(address: string): string {
    const colon = address.indexOf(':')
    const expansion = this.#expansions.get(address.slice(0, colon))
    if (expansion !== undefined) return expansion + address.slice(colon + 1)
    const place = this.#places.find(earlier => address.startsWith(earlier))
    return place === undefined ? address : this.#place + address.slice(place.length)
  }
}

const isLike = (answer: HttpClientAnswer, first: HttpClientAnswer): boolean =>
  ['content-length', 'content-type'].every(name => answer.header(name) === first.header(name))

/** Somebody else has answered, or the server has something else there by now. */
function notToBeHad(answer: HttpClientAnswer): MediaFailure {
  answer.body.destroy()
  return new MediaFailure('stoppedOpenFailed', othersAnswer, 'The rest is not to be had')
}

export const takesRanges = (answer: HttpClientAnswer): boolean =>
  answer.status === 206 || answer.header('accept-ranges')?.trim() === 'bytes'
