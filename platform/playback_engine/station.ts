import { text } from 'node:stream/consumers'
import { clock, delay } from '#common/clock.ts'
import { othersAnswer, untilThere } from './after_tunnel.ts'
import { begun } from './chunks.ts'
import type { Coming, EngineHttp } from './engine_http.ts'
import { oggPages } from './formats/ogg.ts'
import { hlsChunks, isPlaylist, withSegments } from './hls.ts'
import { withoutTitles } from './icy.ts'
import { LiveBytes } from './live_bytes.ts'
import { MediaFailure } from './media_failure.ts'
import { patience } from './patience.ts'
import { firstListed, isSegmented } from './playlist.ts'

/** That lead from one to the next before there is a station. */
const mostLists = 3
/**
 * In bytes: so much of a beginning tells a recorded show, which comes anew as it was, from a station, which has gone on
 * meanwhile. An advertisement for whoever tunes in, or the head of a file, is shorter, and less than the least says nothing.
 */
const tellingMost = 1024 * 1024
const tellingLeast = 64 * 1024

/** A radio station. It ends when its listener leaves: where it breaks off or hangs up, it is tuned in to again. */
export class Station {
  readonly #http: EngineHttp
  readonly #address: string
  readonly #signal: AbortSignal
  readonly #onTitle: (title: string) => void
  readonly #ending = new AbortController()
  /** Ends the search for the station by a page that was loaded anew meanwhile. */
  #searching = new AbortController()
  #tunedInAt = Number.NEGATIVE_INFINITY
  /** It told no length when it was opened. */
  #isEndless = false
  /** What was heard first, where that has come to its end in good order: it may be a recorded show. */
  #beginning: Buffer | undefined
  /** It began otherwise the next time. */
  #isLive = false

  constructor(http: EngineHttp, address: string, signal: AbortSignal, onTitle: (title: string) => void) {
    this.#http = http
    this.#address = address
    this.#signal = AbortSignal.any([signal, this.#ending.signal])
    this.#onTitle = onTitle
  }

  /** Fails where it can't be had now. */
  async open(): Promise<LiveBytes> {
    return new LiveBytes(await this.#tuneIn(this.#signal), this.#tuneInAgain, () => this.#ending.abort())
  }

  readonly #tuneInAgain = async (): Promise<AsyncIterable<Uint8Array>> => {
    this.#searching.abort()
    this.#searching = new AbortController()
    const signal = AbortSignal.any([this.#signal, this.#searching.signal])
    const found = await untilThere(async () => {
      // Also one that hangs up at once isn't asked more often.
      await delay(this.#tunedInAt + patience.retry - clock.elapsed(), signal)
      return begun(await this.#tuneIn(signal, patience.secondCall))
    }, signal)
    // That is heard on, whoever searches next.
    this.#searching = new AbortController()
    return found
  }

  #tuneIn(signal: AbortSignal, secondCall?: number): Promise<AsyncGenerator<Uint8Array>> {
    this.#tunedInAt = clock.elapsed()
    return this.#soundAt(this.#address, signal, secondCall, mostLists)
  }

  /** The address may be that of a list, which names the real one. */
  async #soundAt(
    address: string,
    signal: AbortSignal,
    secondCall: number | undefined,
    listsLeft: number,
  ): Promise<AsyncGenerator<Uint8Array>> {
    const wanted = { address, headers: { 'icy-metadata': '1' } }
    const first = await this.#http.get(wanted, signal, secondCall)
    if (!isPlaylist(first, address)) return this.#soundOf(first)
    const list = { text: await text(first.chunks), address: first.head.url.href }
    if (isSegmented(list.text))
      return hlsChunks(this.#http, await withSegments(this.#http, list, signal), signal)
    const listed = firstListed(list.text, list.address)
    if (!listed || listsLeft === 0)
      throw new MediaFailure('stoppedOpenFailed', 'playlist', 'The list leads to no station')
    return this.#soundAt(listed, signal, secondCall, listsLeft - 1)
  }

  #soundOf({ head, chunks, drop }: Coming): AsyncGenerator<Uint8Array> {
    const isRecorded = head.header('content-length') !== undefined
    if (isRecorded && this.#isEndless) {
      drop()
      throw new MediaFailure('stoppedOpenFailed', othersAnswer, 'That is no station')
    }
    this.#isEndless = !isRecorded
    const interval = Number.parseInt(head.header('icy-metaint') ?? '', 10)
    const sound = interval > 0 ? withoutTitles(chunks, interval, this.#onTitle) : chunks
    const live = isRecorded ? sound : this.#unended(sound)
    return /ogg|opus/i.test(head.header('content-type') ?? '') ? oggPages(live) : live
  }

  /** Fails where it ends: the station has only hung up. A recorded show that begins anew ends before that. */
  async *#unended(sound: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array> {
    const earlier = this.#beginning
    const parts: Uint8Array[] = []
    let length = 0
    for await (const chunk of sound) {
      const at = length
      length += chunk.length
      if (at < tellingMost && !this.#isLive) parts.push(chunk)
      if (!earlier || this.#isLive) {
        yield chunk
        continue
      }
      const same = earlier.subarray(at, length)
      this.#isLive = !same.equals(chunk.subarray(0, same.length))
      if (this.#isLive) yield* parts
      else if (length >= earlier.length) return
    }
    if (!earlier && length >= tellingLeast)
      this.#beginning = Buffer.concat(parts, Math.min(length, tellingMost))
    throw new MediaFailure('stoppedOpenFailed', 'hungUp', 'The station has hung up', true)
  }
}
