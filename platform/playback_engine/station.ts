import { clock, delay } from '#common/clock.ts'
import type { HttpClientAnswer } from '../http/http_client.ts'
import { untilThere } from './after_tunnel.ts'
import type { EngineHttp } from './engine_http.ts'
import { oggPages } from './formats/ogg.ts'
import { hlsChunks, isPlaylist, withSegments } from './hls.ts'
import { withoutTitles } from './icy.ts'
import { begun, LiveBytes } from './live_bytes.ts'
import { MediaFailure } from './media_failure.ts'
import { firstListed, isSegmented } from './playlist.ts'

/** That lead from one to the next before there is a station. */
const mostLists = 3
/** In milliseconds: also a station that hangs up at once isn't asked more often. */
const tunesInEvery = 1000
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
  #tunedInAt = Number.NEGATIVE_INFINITY
  /** How that began which has come to its end in good order. */
  #beginning: Buffer | undefined

  constructor(http: EngineHttp, address: string, signal: AbortSignal, onTitle: (title: string) => void) {
    this.#http = http
    this.#address = address
    this.#signal = AbortSignal.any([signal, this.#ending.signal])
    this.#onTitle = onTitle
  }

  /** Fails where it can't be had now. */
  async open(): Promise<LiveBytes> {
    return new LiveBytes(await this.#tuneIn(), this.#tuneInAgain, () => this.#ending.abort())
  }

  readonly #tuneInAgain = (): Promise<AsyncIterable<Uint8Array>> =>
    untilThere(async () => {
      await delay(this.#tunedInAt + tunesInEvery - clock.elapsed(), this.#signal)
      return begun(await this.#tuneIn())
    }, this.#signal)

  #tuneIn(): Promise<AsyncGenerator<Uint8Array>> {
    this.#tunedInAt = clock.elapsed()
    return this.#soundAt(this.#address, mostLists)
  }

  /** The address may be that of a list, which names the real one. */
  async #soundAt(address: string, listsLeft: number): Promise<AsyncGenerator<Uint8Array>> {
    const answer = await this.#http.get({ address, headers: { 'icy-metadata': '1' } }, this.#signal)
    if (!isPlaylist(answer, address)) return this.#soundOf(answer)
    const list = { text: await this.#http.textOf(answer), address: answer.url.href }
    if (isSegmented(list.text))
      return hlsChunks(this.#http, await withSegments(this.#http, list, this.#signal), this.#signal)
    const listed = firstListed(list.text, list.address)
    if (!listed || listsLeft === 0)
      throw new MediaFailure('stoppedOpenFailed', 'playlist', 'The list leads to no station')
    return this.#soundAt(listed, listsLeft - 1)
  }

  #soundOf(answer: HttpClientAnswer): AsyncGenerator<Uint8Array> {
    const interval = Number.parseInt(answer.header('icy-metaint') ?? '', 10)
    const body = this.#http.flow(answer)
    const sound = interval > 0 ? withoutTitles(body, interval, this.#onTitle) : body
    const isRecorded = answer.header('content-length') !== undefined
    const live = isRecorded ? sound : this.#unended(sound)
    return /ogg|opus/i.test(answer.header('content-type') ?? '') ? oggPages(live) : live
  }

  /** Fails where it ends: the station has only hung up. A recorded show that begins anew ends before that. */
  async *#unended(sound: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array> {
    const earlier = this.#beginning
    const parts: Uint8Array[] = []
    let length = 0
    let isAsBefore = earlier !== undefined
    for await (const chunk of sound) {
      const at = length
      length += chunk.length
      if (at < tellingMost) parts.push(chunk)
      if (!earlier || !isAsBefore) {
        yield chunk
        continue
      }
      const same = earlier.subarray(at, length)
      isAsBefore = same.equals(chunk.subarray(0, same.length))
      if (!isAsBefore) yield* parts
      else if (length >= earlier.length) return
    }
    if (!isAsBefore)
      this.#beginning =
        length < tellingLeast ? undefined : Buffer.concat(parts, Math.min(length, tellingMost))
    throw new MediaFailure('stoppedOpenFailed', 'hungUp', 'The station has hung up', true)
  }
}
