import { open } from 'node:fs/promises'
import { isAbsolute } from 'node:path'
import { text } from 'node:stream/consumers'
import { begun } from './chunks.ts'
import type { EngineHttp } from './engine_http.ts'
import type { PlayRecord } from './engine_library.ts'
import { playable, type ReadableSound } from './formats/playable.ts'
import { hlsChunks, isPlaylist, type PlaylistSource, withSegments } from './hls.ts'
import { type Incoming, IncomingBytes } from './incoming_bytes.ts'
import { MediaFailure } from './media_failure.ts'
import { readPlaylist } from './playlist.ts'
import { everythingFrom, FileBytes, type SoundBytes } from './sound_bytes.ts'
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

/** Neither in the cache nor in a file. */
export const isFarAway = ({ mediaUrl }: PlayRecord): boolean =>
  !mediaUrl.startsWith(cachePrefix) && !isAbsolute(mediaUrl)

type IncomingSound = Pick<Incoming, 'chunks' | 'size' | 'part' | 'from' | 'later'>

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
        ? (start, leaving = signal) => this.#http.from(start, address, AbortSignal.any([signal, leaving]))
        : undefined,
    }
  }

  async #segmented(list: PlaylistSource, signal: AbortSignal): Promise<IncomingSound> {
    const { segments } = readPlaylist(list.text, list.address)
    /** Where the segments begin that have come, in bytes, by their numbers. */
    const places = new Map<number, number>()
    let size = 0
    const onSegment = (sequence: number) => void places.set(sequence, size)
    const all = hlsChunks(this.#http, list, signal, { onSegment })
    const counted = async function* () {
      for await (const chunk of all) {
        yield chunk
        size += chunk.length
      }
    }
    return {
      chunks: await begun(counted()),
      size: undefined,
      part: () => (places.size - 1) / segments.length,
      later: seconds => {
        const number = segments.findIndex(({ end }) => seconds < end)
        const [last, segment] = [segments[number - 1], segments[number]]
        // Without a map, what a file begins with stands in its first range alone.
        const isHeadless = segment?.range && !segment.map
        // What comes next is here soon.
        if (!last || !segment || places.has(last.sequence) || isHeadless) return undefined
        const chunks = (here: SoundBytes, leaving: AbortSignal) => {
          const onSegment = (sequence: number) => {
            // The first one needs the file's head before it.
            const place = sequence === segment.sequence ? undefined : places.get(sequence)
            return place === undefined ? undefined : everythingFrom(here, place)
          }
          return hlsChunks(this.#http, list, AbortSignal.any([signal, leaving]), { last, onSegment })
        }
        return { begin: segment.begin, chunks }
      },
    }
  }
}
