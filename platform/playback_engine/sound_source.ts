import { open } from 'node:fs/promises'
import { isAbsolute } from 'node:path'
import type { HttpClientAnswer } from '../http/http_client.ts'
import { afterTunnel, type EngineHttp, flowing, takesRanges, textOf } from './engine_http.ts'
import type { PlayRecord } from './engine_library.ts'
import { oggPages } from './formats/ogg.ts'
import { playable, type ReadableSound } from './formats/playable.ts'
import { bestVariant, firstListed, hlsChunks, isSegmented } from './hls.ts'
import { withoutTitles } from './icy.ts'
import { LiveBytes } from './live_bytes.ts'
import { MediaFailure } from './media_failure.ts'
import { FileBytes, IncomingBytes, type SoundBytes } from './sound_bytes.ts'
import type { CachedFacts, StreamCache } from './stream_cache.ts'

export interface SoundSource {
  readonly bytes: SoundBytes
  readonly isFromCache: boolean
  /** As they came with the request, or with the one that brought the sound into the cache. */
  readonly facts: CachedFacts
  /** What the sound is, if the bytes are a translation. */
  readonly codec?: string | undefined
}

const cachePrefix = 'cache:'
const playlistPrefix = 'hls:'
/** That lead from one to the next before there is a station. */
const mostLists = 3
const isPlaylist = (answer: HttpClientAnswer, address: string) =>
  /mpegurl/i.test(answer.header('content-type') ?? '') || /\.m3u8?(\?|$)/.test(address)

/** Finds the sound of a request: in the cache, in a file, or at an address. */
export class SoundSources {
  readonly #http: EngineHttp
  readonly #cache: StreamCache

  constructor(http: EngineHttp, cache: StreamCache) {
    this.#http = http
    this.#cache = cache
  }

  /** Fails with a `MediaFailure`. */
  async open(
    record: PlayRecord,
    signal: AbortSignal,
    onTitle: (title: string) => void,
  ): Promise<SoundSource> {
    const { mediaUrl, trackId, isRadioStream } = record
    const { signalPath, contentSource, albumPeakDb, albumGainDb, trackPeakDb, trackGainDb } = record
    const facts = { signalPath, contentSource, albumPeakDb, albumGainDb, trackPeakDb, trackGainDb }
    if (mediaUrl.startsWith(cachePrefix)) {
      const quality = mediaUrl.slice(cachePrefix.length).replace(/:$/, '')
      const cached = await this.#cache.find(`${trackId}-${quality}`)
      if (!cached) throw new MediaFailure('stoppedOpenFailed', 'cache', 'Not in the cache')
      return { ...(await this.#inFile(cached.path)), isFromCache: true, facts: cached.facts }
    }
    if (isAbsolute(mediaUrl)) return { ...(await this.#inFile(mediaUrl)), isFromCache: false, facts }
    if (isRadioStream)
      return { bytes: await this.#tuneIn(mediaUrl, signal, onTitle), isFromCache: false, facts }
    const bytes = await this.#download(record, signal, facts)
    return { ...(await this.#playable(bytes)), isFromCache: false, facts }
  }

  async #inFile(path: string): Promise<ReadableSound> {
    const file = await open(path).catch(error => {
      throw new MediaFailure('stoppedOpenFailed', 'file', String(error))
    })
    return this.#playable(new FileBytes(file))
  }

  #playable(bytes: SoundBytes): Promise<ReadableSound> {
    return playable(bytes, () => this.#cache.newDraft())
  }

  async #download(
    { mediaUrl, trackId }: PlayRecord,
    signal: AbortSignal,
    facts: CachedFacts,
  ): Promise<SoundBytes> {
    const ending = new AbortController()
    const both = AbortSignal.any([signal, ending.signal])
    const common = {
      keep: async (path: string) => {
        if (trackId) await this.#cache.keep(trackId, path, facts)
        return trackId !== ''
      },
      abort: () => ending.abort(),
    }
    const draft = this.#cache.newDraft()
    if (mediaUrl.startsWith(playlistPrefix)) {
      const chunks = await begun(hlsChunks(this.#http, mediaUrl.slice(playlistPrefix.length), both))
      return new IncomingBytes(draft, { ...common, chunks, size: undefined })
    }
    const answer = await this.#http.get(mediaUrl, both)
    if (isPlaylist(answer, mediaUrl)) {
      const chunks = await begun(await this.#segments(await textOf(answer), answer.url.href, both))
      return new IncomingBytes(draft, { ...common, chunks, size: undefined })
    }
    const size = Number(answer.header('content-length') ?? Number.NaN)
    return new IncomingBytes(draft, {
      ...common,
      chunks: this.#http.whole(mediaUrl, answer, both),
      size: Number.isNaN(size) ? undefined : size,
      from: takesRanges(answer)
        ? (start, leaving) => this.#http.from(start, mediaUrl, AbortSignal.any([both, leaving]))
        : undefined,
    })
  }

  async #tuneIn(address: string, signal: AbortSignal, onTitle: (title: string) => void): Promise<LiveBytes> {
    const ending = new AbortController()
    const both = AbortSignal.any([signal, ending.signal])
    const tuneIn = (patience?: number) => this.#stationAt(address, both, onTitle, patience)
    const tuneInAgain = () => afterTunnel(async patience => begun(await tuneIn(patience)), both)
    return new LiveBytes(await tuneIn(), tuneInAgain, () => ending.abort())
  }

  /** What a station sends. Its address may be that of a list, which names the real one. */
  async #stationAt(
    address: string,
    signal: AbortSignal,
    onTitle: (title: string) => void,
    patience?: number,
    listsLeft = mostLists,
  ): Promise<AsyncGenerator<Uint8Array>> {
    const answer = await this.#http.get(address, signal, { 'icy-metadata': '1' }, patience)
    if (!isPlaylist(answer, address)) {
      const interval = Number.parseInt(answer.header('icy-metaint') ?? '', 10)
      const body = flowing(answer.body)
      const sound = interval > 0 ? withoutTitles(body, interval, onTitle) : body
      return /ogg|opus/i.test(answer.header('content-type') ?? '') ? oggPages(sound) : sound
    }
    const text = await textOf(answer)
    if (isSegmented(text)) return this.#segments(text, answer.url.href, signal, patience)
    const listed = firstListed(text, answer.url.href)
    if (!listed || listsLeft === 0)
      throw new MediaFailure('stoppedOpenFailed', 'playlist', 'The list leads to no station')
    return this.#stationAt(listed, signal, onTitle, patience, listsLeft - 1)
  }

  /** Of a playlist that came from this address. */
  async #segments(
    text: string,
    address: string,
    signal: AbortSignal,
    patience?: number,
  ): Promise<AsyncGenerator<Uint8Array>> {
    const variant = bestVariant(text, address)
    const segments = variant ? await this.#http.text(variant, signal, patience) : text
    return hlsChunks(this.#http, segments, signal, variant ?? address, patience)
  }
}

/** Fails now when the first part can't be had, not only when somebody reads it. */
async function begun(chunks: AsyncGenerator<Uint8Array>): Promise<AsyncGenerator<Uint8Array>> {
  const first = await chunks.next()
  return (async function* () {
    if (first.done) return
    yield first.value
    yield* chunks
  })()
}
