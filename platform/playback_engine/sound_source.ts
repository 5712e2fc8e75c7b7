/*
 * Turns a play record into sound that can be read, whichever way its `mediaUrl` points. `open`
 * tells a cache entry, a local path, a radio station and a download apart, in that order. All but
 * the station pass through `playable`, which can ask the cache for a draft to write to. A download
 * is collected in such a draft as well, and goes into the cache if the record names a track.
 */
import { open } from 'node:fs/promises'
import { isAbsolute } from 'node:path'
import { text } from 'node:stream/consumers'
import { clock } from '#common/clock.ts'
import type { EngineHttp } from './engine_http.ts'
import type { PlayRecord } from './engine_library.ts'
import { playable, type ReadableSound } from './formats/playable.ts'
import { isPlaylist, withSegments } from './hls.ts'
import { IncomingBytes, type IncomingSound } from './incoming_bytes.ts'
import { MediaFailure } from './media_failure.ts'
import { segmentedSound } from './segmented_sound.ts'
import { FileBytes, type SoundBytes } from './sound_bytes.ts'
import { Station } from './station.ts'
import type { CachedFacts, StreamCache } from './stream_cache.ts'

export interface SoundSource {
  readonly bytes: SoundBytes
  /**
   * True for a `cache:` address alone; a file named by its absolute path counts as not cached.
   */
  readonly isFromCache: boolean
  /** As they came with the request, or with the one that brought the sound into the cache. */
  readonly facts: CachedFacts
  /** What the sound is, if the bytes are a translation. */
  readonly codec?: string | undefined
}

/**
 * After `cache:` comes a quality, after `hls:` the text of a playlist itself rather than its
 * address.
 */
const cachePrefix = 'cache:'
const playlistPrefix = 'hls:'

/** Neither in the cache nor in a file. */
export const isFarAway = ({ mediaUrl }: PlayRecord): boolean =>
  !mediaUrl.startsWith(cachePrefix) && !isAbsolute(mediaUrl)

/** Finds the sound of a request: in the cache, in a file, or at an address. */
export class SoundSources {
  readonly #http: EngineHttp
  readonly #cache: StreamCache

  constructor(http: EngineHttp, cache: StreamCache) {
    this.#http = http
    this.#cache = cache
  }

  /** Fails with a `MediaFailure`. The address is as old as `askedAt`, on the phone's clock, or older. */
  async open(
    record: PlayRecord,
    signal: AbortSignal,
    onTitle: (title: string) => void,
    askedAt = clock.elapsed(),
  ): Promise<SoundSource> {
    const { mediaUrl, trackId, isRadioStream } = record
    const { signalPath, contentSource, albumPeakDb, albumGainDb, trackPeakDb, trackGainDb } = record
    // Picked one by one, as these are what the cache stores beside the bytes, without the rest of
    // the record.
    const facts = { signalPath, contentSource, albumPeakDb, albumGainDb, trackPeakDb, trackGainDb }
    if (mediaUrl.startsWith(cachePrefix)) {
      // One colon at the end is dropped: `cache:high:` with the track `42` looks for `42-high`.
      const quality = mediaUrl.slice(cachePrefix.length).replace(/:$/, '')
      const cached = await this.#cache.find(`${trackId}-${quality}`)
      if (!cached) throw new MediaFailure('stoppedOpenFailed', 'cache', 'Not in the cache')
      return { ...(await this.#inFile(cached.path)), isFromCache: true, facts: cached.facts }
    }
    // Tested before `isRadioStream`, so a path is opened as a file whatever that flag says.
    if (isAbsolute(mediaUrl)) return { ...(await this.#inFile(mediaUrl)), isFromCache: false, facts }
    if (isRadioStream) {
      // A station tunes in again by itself, so it takes the caller's signal and needs no draft.
      const bytes = await new Station(this.#http, mediaUrl, signal, onTitle).open()
      return { bytes, isFromCache: false, facts }
    }
    const bytes = await this.#download(record, signal, facts, askedAt)
    return { ...(await this.#playable(bytes)), isFromCache: false, facts }
  }

  async #inFile(path: string): Promise<ReadableSound> {
    // A cached file that was removed after `find` also fails here, as `file` and not as `cache`.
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
    grantedAt: number,
  ): Promise<SoundBytes> {
    // A second way to stop: `abort` below ends the requests of this download while the caller's
    // signal stays untouched.
    const ending = new AbortController()
    const both = AbortSignal.any([signal, ending.signal])
    const common = {
      grantedAt,
      // The cache renames the draft to its own path, so true tells that the file has moved.
      // Without a track id there is nothing to file it under, and it stays where it is.
      keep: async (path: string) => {
        if (trackId) await this.#cache.keep(trackId, path, facts)
        return trackId !== ''
      },
      abort: () => ending.abort(),
    }
    const incoming = mediaUrl.startsWith(playlistPrefix)
      ? await segmentedSound(this.#http, { text: mediaUrl.slice(playlistPrefix.length) }, both)
      : await this.#at(mediaUrl, both)
    return new IncomingBytes(this.#cache.newDraft(), { ...common, ...incoming })
  }

  async #at(address: string, signal: AbortSignal): Promise<IncomingSound> {
    const wanted = { address, mayTakeLong: true }
    const first = await this.#http.get(wanted, signal)
    const { head, takesRanges } = first
    if (isPlaylist(first, address)) {
      // This uses up the answer's body. The list goes on with the address of the answer, not with
      // the one asked for.
      const list = { text: await text(first.chunks), address: head.url.href }
      return segmentedSound(this.#http, await withSegments(this.#http, list, signal), signal)
    }
    // A missing header becomes NaN and then an undefined size, while `0` remains a known size of
    // 0.
    const size = Number(head.header('content-length') ?? Number.NaN)
    // `from` exists only where the server takes ranges. Such a request ends with the whole
    // download or with its own `leaving`, whichever comes first.
    return {
      chunks: this.#http.bytes(wanted, first, signal),
      size: Number.isNaN(size) ? undefined : size,
      from: takesRanges
        ? (start, leaving = signal) => this.#http.from(start, address, AbortSignal.any([signal, leaving]))
        : undefined,
    }
  }
}
