import { text } from 'node:stream/consumers'
import { clock, delay, TimeoutError } from '#common/clock.ts'
import { NetworkFailure } from '../http/failures.ts'
import { createHttpClient, type HttpClientAnswer } from '../http/http_client.ts'
import { afterTunnel, isInTunnel, othersAnswer } from './after_tunnel.ts'
import { begun } from './chunks.ts'
import { type CallHeaders, type FirstAnswer, firstAnswer, type Place, withinASecond } from './first_answer.ts'
import { MediaFailure } from './media_failure.ts'
import { patience, second } from './patience.ts'

/** In a row, of answers that bring nothing more. */
const mostFutile = 5

/** An answer that has begun to come, with all of its bytes. */
export interface Coming {
  readonly head: Pick<HttpClientAnswer, 'url' | 'header'>
  /** Only what was asked for comes, where that was a part. */
  readonly isPart: boolean
  /** The rest can be had from any place on. */
  readonly takesRanges: boolean
  readonly chunks: AsyncGenerator<Uint8Array>
  /** Nobody needs it. */
  drop(): void
}

/** What is asked for: all of it, or the bytes from `start` to before `end`. */
export interface Wanted {
  readonly address: string
  readonly headers?: CallHeaders | undefined
  readonly start?: number | undefined
  readonly end?: number | undefined
  /** Its server may have to convert it, and send the first of it long after the answer. */
  readonly mayTakeLong?: boolean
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
  #servers: readonly string[] = []

  setSchemeExpansion(scheme: string, expansion: string): void {
    this.#expansions.set(scheme, expansion)
    const server = normal(expansion)
    if (/^https?:.*\/$/.test(server)) this.#servers = [...this.#servers.filter(one => one !== server), server]
  }

  /**
   * Any answer but a good one is a `MediaFailure`, as is what somebody else answers, such as a hotel that wants a sign-in
   * first. With `secondCall`, a server that doesn't answer is called once more after that time.
   */
  async get(wanted: Wanted, signal: AbortSignal, secondCall?: number): Promise<Coming> {
    const answer = await this.#ask(wanted, signal, secondCall)
    try {
      return await this.#begin(answer, wanted)
    } catch (error) {
      if (signal.aborted || !isInTunnel(error)) throw error
      // It was cut before the first of it came.
      return this.getAgain(wanted, signal)
    }
  }

  /** The same of a server that has answered before: it is asked until there is a way to it again. */
  getAgain(wanted: Wanted, signal: AbortSignal): Promise<Coming> {
    return afterTunnel(() => this.#tryAgain(wanted, signal), signal)
  }

  /** All of a list. */
  async text(address: string, signal: AbortSignal, secondCall?: number): Promise<string> {
    return text((await this.get({ address }, signal, secondCall)).chunks)
  }

  /** All that is wanted, of which this is the first answer. Where it breaks off, it goes on as soon as there is a way. */
  async *bytes(wanted: Wanted, first: Coming, signal: AbortSignal): AsyncGenerator<Uint8Array> {
    const { start = 0, end = Number.POSITIVE_INFINITY } = wanted
    let at = start
    let coming = first
    /** So much comes before that, where the server gives everything. */
    let known = first.isPart ? 0 : start
    let askedAt = clock.elapsed()
    for (let futile = 0; ; futile++) {
      try {
        for await (const chunk of coming.chunks) {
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
        throw notToBeHad()
      } catch (error) {
        if (signal.aborted || futile === mostFutile) throw error
      }
      await delay(Math.max(0, askedAt + patience.retry - clock.elapsed()), signal)
      askedAt = clock.elapsed()
      // A server would refuse what comes after the last byte, which may be all that is missing.
      const from = Math.max(start, at - 1)
      coming = await this.#rest({ ...wanted, start: from }, first, signal)
      known = coming.isPart ? at - from : at
    }
  }

  /** What stands from this place on. Fails where the server gives everything instead. */
  async from(start: number, address: string, signal: AbortSignal): Promise<AsyncIterable<Uint8Array>> {
    const wanted = { address, start }
    const coming = await this.getAgain(wanted, signal)
    if (coming.isPart) return this.bytes(wanted, coming, signal)
    coming.drop()
    throw notToBeHad()
  }

  close(): void {
    this.#client.close(true)
  }

  /** Whoever gives everything must give as much as there was before. */
  #rest(wanted: Wanted & { start: number }, first: Coming, signal: AbortSignal): Promise<Coming> {
    return afterTunnel(async () => {
      const coming = await this.#tryAgain(wanted, signal)
      const [size, firstSize] = [coming, first].map(one => !one.isPart && one.head.header('content-length'))
      if (!size || !firstSize || size === firstSize) return coming
      coming.drop()
      // Whoever has more than was there before has converted it anew, and will do so each time.
      if (Number(size) > wanted.start) throw new MediaFailure('stoppedOpenFailed', 'size', 'It has changed')
      throw notToBeHad()
    }, signal)
  }

  async #tryAgain(wanted: Wanted, signal: AbortSignal): Promise<Coming> {
    return this.#begin(await this.#ask(wanted, signal, patience.secondCall), wanted)
  }

  async #ask(wanted: Wanted, signal: AbortSignal, secondCall: number | undefined): Promise<FirstAnswer> {
    const { address, start = 0, end } = wanted
    const asksForPart = start > 0 || end !== undefined
    const range = asksForPart && { range: `bytes=${start}-${end === undefined ? '' : end - 1}` }
    const headers = { ...wanted.headers, ...range }
    try {
      return await firstAnswer(this.#client, () => this.#placeOf(address), headers, signal, secondCall)
    } catch (error) {
      throw signal.aborted ? error : failureOf(error)
    }
  }

  async #begin({ answer, place }: FirstAnswer, { mayTakeLong }: Wanted): Promise<Coming> {
    try {
      const chunks = await begun(this.#flow(answer, place.server, mayTakeLong))
      return {
        head: answer,
        isPart: answer.status === 206,
        takesRanges: takesRanges(answer),
        chunks,
        drop: () => void answer.body.destroy(),
      }
    } catch (error) {
      throw failureOf(error)
    }
  }

  /** As it comes. Fails when nothing more does, as over a network that the phone has left. */
  async *#flow(
    answer: HttpClientAnswer,
    server: string | undefined,
    mayTakeLong = false,
  ): AsyncGenerator<Uint8Array> {
    const kind = takesRanges(answer) ? 'ofPart' : 'ofWhole'
    const limit = (usual: number) => () => (server === this.#server ? usual : patience.moreOnOldWay[kind])
    const chunks: AsyncIterator<Uint8Array> = answer.body[Symbol.asyncIterator]()
    try {
      const first = mayTakeLong && answer.status !== 206 ? patience.answer : patience.more
      const beginning = await inTime(chunks.next(), limit(first))
      if (!beginning.done && isWebPage(beginning.value)) throw notToBeHad()
      for (let step = beginning; !step.done; step = await inTime(chunks.next(), limit(patience.more)))
        yield step.value
    } finally {
      answer.body.destroy()
    }
  }

  get #server(): string | undefined {
    return this.#servers.at(-1)
  }

  #placeOf(address: string): Place {
    const server = this.#server
    const colon = address.indexOf(':')
    const expansion = this.#expansions.get(address.slice(0, colon))
    if (expansion !== undefined) return { address: expansion + address.slice(colon + 1), server }
    const whole = normal(address)
    const then = this.#servers.find(one => whole.startsWith(one))
    return { address: then === undefined ? address : server + whole.slice(then.length), server }
  }
}

function failureOf(error: unknown): MediaFailure {
  if (error instanceof MediaFailure) return error
  const code = error instanceof NetworkFailure ? error.kind : (error as Error).name
  return new MediaFailure('stoppedOpenFailed', code, String(error), isInTunnel(error))
}

/** Fails when it takes longer than `limit` says, which may change meanwhile. */
async function inTime<T>(coming: Promise<T>, limit: () => number): Promise<T> {
  for (let waited = second; ; waited += second) {
    const come = await withinASecond(coming)
    if (come) return come
    if (waited >= limit()) throw new TimeoutError('Nothing more comes')
  }
}

/** Without the usual port, say. */
const normal = (address: string): string => URL.parse(address)?.href ?? address

const isWebPage = (beginning: Uint8Array): boolean =>
  /^\s*<(?:!doctype|!--|\?xml|html|head|script|meta)/i.test(
    Buffer.from(beginning.subarray(0, 100)).toString('latin1'),
  )

const notToBeHad = () => new MediaFailure('stoppedOpenFailed', othersAnswer, 'That is not to be had')

const takesRanges = (answer: HttpClientAnswer): boolean =>
  answer.status === 206 || answer.header('accept-ranges')?.trim() === 'bytes'
