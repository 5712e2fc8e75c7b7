import { clock } from '#common/clock.ts'
import type { JsonObject } from '#common/json_records.ts'
import { pdrlog } from '#src/engine/transport_loggers.ts'
import type { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import { PlaybackDataRetrieverTarnMobile } from './playback_data_retriever_tarn_mobile.ts'

/** Addresses are signed for a short while only. */
const keptFor = 30_000

/** How a track is played, and what it took to find out. */
export interface RetrievedPlaybackData {
  readonly type: 'cached' | 'http' | 'downloaded'
  readonly payload: PlaybackSessionData
  readonly info: JsonObject
}

interface CacheEntry {
  readonly answer: RetrievedPlaybackData
  readonly createdAt: number
}

interface Retrieval {
  readonly answer: Promise<RetrievedPlaybackData>
  readonly mayTakeOver: boolean
}

/** Finds out how tracks are played, and remembers it for a moment. */
export class PlaybackDataRetrieverCache {
  readonly #core: PlaybackCore
  readonly #entries = new Map<string, CacheEntry>()
  readonly #inFlight = new Map<string, Retrieval>()

  constructor(core: PlaybackCore) {
    this.#core = core
  }

  /**
   * Fails with a `TransportError`. Who may end the playing on another device doesn't wait for somebody who may not.
   */
  getCached(track: TransportTrack, mayTakeOver: boolean): Promise<RetrievedPlaybackData> {
    const key = `${track.trackId} - ${this.#core.streamingQualityManager.getQuality()}`
    pdrlog.fine(`PlaybackDataRetrieverCache ${track}; key:${key}`)
    this.#dropExpired()
    const entry = this.#entries.get(key)
    if (entry) {
      pdrlog.fine(`PlaybackDataRetrieverCache key:${key} --> found item`)
      return Promise.resolve({ ...entry.answer, type: 'cached' })
    }
    const ongoing = this.#inFlight.get(key)
    if (ongoing && (ongoing.mayTakeOver || !mayTakeOver)) {
      pdrlog.fine(`!!!3 PlaybackDataRetrieverCache key:${key} --> found ongoing item`)
      return ongoing.answer
    }
    return this.#retrieve(key, track, mayTakeOver)
  }

  #retrieve(key: string, track: TransportTrack, mayTakeOver: boolean): Promise<RetrievedPlaybackData> {
    const { promise, resolve, reject } = Promise.withResolvers<RetrievedPlaybackData>()
    const retrieval = { answer: promise, mayTakeOver }
    this.#inFlight.set(key, retrieval)
    const retriever = new PlaybackDataRetrieverTarnMobile(
      this.#core,
      track,
      result => {
        if ('error' in result) reject(result.error)
        else {
          const type = result.info['type'] === 'downloaded' ? 'downloaded' : 'http'
          const answer = { type, payload: result.psd, info: result.info } as const
          // A file is found at once, and may be gone the next time.
          if (type === 'http') this.#entries.set(key, { answer, createdAt: clock.elapsed() })
          resolve(answer)
        }
        if (this.#inFlight.get(key) === retrieval) this.#inFlight.delete(key)
      },
      mayTakeOver,
    )
    retriever.start()
    return promise
  }

  /** Its address has led nowhere: whoever tries again gets another one. */
  forget(payload: PlaybackSessionData | undefined): void {
    for (const [key, { answer }] of this.#entries) if (answer.payload === payload) this.#entries.delete(key)
  }

  #dropExpired(): void {
    for (const [key, { createdAt }] of this.#entries)
      if (clock.elapsed() - createdAt > keptFor) this.#entries.delete(key)
  }
}
