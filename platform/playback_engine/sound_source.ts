import { open } from 'node:fs/promises'
import { isAbsolute } from 'node:path'
import { text } from 'node:stream/consumers'
import { begun } from './chunks.ts'
import type { EngineHttp } from './engine_http.ts'
import type { PlayRecord } from './engine_library.ts'
import { playable, type ReadableSound } from './formats/playable.ts'
import { hlsChunks, isPlaylist, type PlaylistSource, withSegments } from './hls.ts'
import { MediaFailure } from './media_failure.ts'
import { readPlaylist } from './playlist.ts'
import { FileBytes, type Incoming, IncomingBytes, type SoundBytes } from './sound_bytes.ts'
import { Station } from './station.ts'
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

type IncomingSound = Pick<Incoming, 'chunks' | 'size' | 'from' | 'later'>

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
    if (isRadioStream) {
      const bytes = await new Station(this.#http, mediaUrl, signal, onTitle).open()
      return { bytes, isFromCache: false, facts }
    }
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
    const incoming = mediaUrl.startsWith(playlistPrefix)
      ? await this.#segmented({ text: mediaUrl.slice(playlistPrefix.length) }, both)
      : await this.#at(mediaUrl, both)
    return new IncomingBytes(this.#cache.newDraft(), { ...common, ...incoming })
  }

  async #at(address: string, signal: AbortSignal): Promise<IncomingSound> {
    const wanted = { address, mayTakeLong: true }
    const first = await this.#http.get(wanted, signal)
    const { head, takesRanges } = first
    if (isPlaylist(first, address)) {
      const list = { text: await text(first.chunks), address: head.url.href }
      return this.#segmented(await withSegments(this.#http, list, signal), signal)
    }
    const size = Number(head.header('content-length') ?? Number.NaN)
    return {
      chunks: this.#http.bytes(wanted, first, signal),
      size: Number.isNaN(size) ? undefined : size,
      from: takesRanges
        ? (start, leaving) => this.#http.from(start, address, AbortSignal.any([signal, leaving]))
        : undefined,
    }
  }

  async #segmented(list: PlaylistSource, signal: AbortSignal): Promise<IncomingSound> {
    const { segments } = readPlaylist(list.text, list.address)
    let come = 0
    const onSegment = () => {
      come++
    }
    return {
      chunks: await begun(hlsChunks(this.#http, list, signal, { onSegment })),
      size: undefined,
      later: seconds => {
        const number = segments.findIndex(({ end }) => seconds < end)
        const [last, segment] = [segments[number - 1], segments[number]]
        // What comes next is here soon.
        if (!last || !segment || number <= come) return undefined
        const chunks = (leaving: AbortSignal) =>
          hlsChunks(this.#http, list, AbortSignal.any([signal, leaving]), { last })
        return { begin: segment.begin, chunks }
      },
    }
  }
}
