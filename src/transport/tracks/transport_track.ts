import * as z from 'zod'
import { clock, delay } from '#common/clock.ts'
import { type JsonObject, orElse } from '#common/json_records.ts'
import type { PlayMode } from '#src/engine/engine_types.ts'
import { PlayFeedback } from '#src/engine/play_feedback.ts'
import type { PlayFeedbackType } from '#src/engine/play_feedback_type.ts'
import type { PlayParameters } from '#src/engine/play_parameters.ts'
import { tilog, transportLog } from '#src/engine/transport_loggers.ts'
import type { Track } from '#src/library/objects/track.ts'
import { type PlayActionAgent, playActionAgents } from '#src/records/play_action_agent.ts'
import type { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import { isTransportError, type TrackFailure, TransportError } from '../transport_errors.ts'
import { StoredTrack } from './stored_track.ts'
import { addTrackParameters, cacheAddress, type TrackPlayer } from './track_parameters.ts'
import type { TransportItem } from './transport_item.ts'

/** What is known of a track when it comes into the queue. */
export interface TransportTrackFields {
  readonly track: Track
  readonly profileId: string
  readonly sourceId?: string | undefined
  readonly sourceObjectType: string
  readonly agent: PlayActionAgent
  readonly sourcePlaylistItemId?: string | undefined
}

/** Gives a track of the library by its id, if there still is one. */
export type TrackReader = (trackId: string) => Track | Promise<Track | undefined> | undefined

/** Makes a stored track again; none when the library has no such track any more. */
export type TransportTrackReader = (json: JsonObject) => Promise<TransportTrack | undefined>

const StoredPlay = StoredTrack.extend({ apt: orElse(z.int(), () => 0) })

/** Where to ask how tracks are played. */
export interface MediaAddressCache {
  getCached(
    track: TransportTrack,
    mayTakeOver: boolean,
  ): Promise<{ readonly payload: PlaybackSessionData; readonly info: JsonObject }>
}

/** In milliseconds. */
const shortestFailure = 200
/** As empty texts of the engine arrive. */
const noDetails = { key: '\0', value: '\0', reason: '\0' }

/** Milliseconds for which an answer about the track's file holds. */
const downloadAnswerHolds = 6000

/** A track in the play queue, with who put it there and from what. */
export class TransportTrack {
  readonly track: Track
  /** Of whoever queued it. */
  readonly profileId: string
  /** The album, playlist or mix that it was played from, as the play request named it. */
  readonly sourceId: string | undefined
  readonly sourceObjectType: string
  readonly agent: PlayActionAgent
  readonly sourcePlaylistItemId: string | undefined
  /** It has been heard for at least half a minute. */
  played = false
  /** Milliseconds that it was heard, kept by the play history. */
  apt = 0
  /** Another device has reported this play. */
  resumedFromContinueListening = false
  payload: PlaybackSessionData | undefined
  /** What the server said along with the media address. */
  info: JsonObject | undefined
  failure: TrackFailure | undefined
  #item: TransportItem | undefined
  #index = 0
  #downloaded: { readonly answer: boolean; readonly checkedAt: number } | undefined

  constructor(fields: TransportTrackFields) {
    this.track = fields.track
    this.profileId = fields.profileId
    this.sourceId = fields.sourceId
    this.sourceObjectType = fields.sourceObjectType
    this.agent = fields.agent
    this.sourcePlaylistItemId = fields.sourcePlaylistItemId
  }

  static fromStored(stored: StoredTrack, track: Track): TransportTrack {
    const { pid: profileId, sid: sourceId, sot: sourceObjectType, st: agent, spi } = stored
    const fields = { track, profileId, sourceId, sourceObjectType, agent, sourcePlaylistItemId: spi }
    return Object.assign(new TransportTrack(fields), { played: stored['p?'] })
  }

  /** None when the track can't be had any more. */
  static async fromJson(json: JsonObject, readTrack: TrackReader): Promise<TransportTrack | undefined> {
    const stored = StoredPlay.parse(json)
    const track = await readTrack(stored.id)
    if (track) return Object.assign(TransportTrack.fromStored(stored, track), { apt: stored.apt })
    transportLog.severe(`error constucting TransportTrack with trackId ${stored.id}`)
    return undefined
  }

  /** For the play history; the queue stores tracks with their entries. */
  toJson(): JsonObject {
    return {
      id: this.trackId,
      'p?': this.played,
      pid: this.profileId,
      sid: this.sourceId ?? null,
      sot: this.sourceObjectType,
      st: playActionAgents.indexOf(this.agent),
      apt: this.apt,
      spi: this.sourcePlaylistItemId ?? null,
    }
  }

  /** Its entry in the queue. */
  get item(): TransportItem {
    if (!this.#item) throw new Error(`${this} is in no entry yet`)
    return this.#item
  }

  /** Among the tracks of its entry. */
  get index(): number {
    return this.#index
  }

  placeIn(item: TransportItem, index: number): void {
    if (this.#item) throw new Error(`${this} is in an entry already`)
    this.#item = item
    this.#index = index
  }

  get trackId(): string {
    return this.track.id
  }

  /** The same music, whoever queued it. */
  equals(other: unknown): boolean {
    return other instanceof TransportTrack && other.trackId === this.trackId
  }

  get nextSibling(): TransportTrack | undefined {
    return this.item.tracks[this.index + 1]
  }

  get isAvailableForPlayback(): boolean {
    return this.track.isAvailableForPlayback
  }

  /** Asked at every step of playing, while the answer takes a look at the disk. */
  get isDownloadedSync(): boolean {
    const now = clock.elapsed()
    if (!this.#downloaded || now - this.#downloaded.checkedAt >= downloadAnswerHolds)
      this.#downloaded = { answer: this.track.isDownloadedSync, checkedAt: now }
    return this.#downloaded.answer
  }

  // — Playing it —

  /** Finds out how it is played. A failure, always a `TransportError`, takes long enough not to be asked for in a rush. */
  async fetchMediaURL(cache: MediaAddressCache, { mayTakeOver = false } = {}): Promise<void> {
    tilog.fine(`ttrack prefetchMediaURL track '${this.track.state.title}' ${this.trackId}`)
    const startedAt = clock.elapsed()
    const takenMs = () => Math.trunc(clock.elapsed() - startedAt)
    try {
      const { payload, info } = await cache.getCached(this, mayTakeOver)
      this.payload = payload
      this.info = info
      tilog.fine(`ttrack prefetchMediaURL url query took:${takenMs()}ms`)
    } catch (error) {
      this.payload = undefined
      tilog.fine(`ttrack prefetchMediaURL url query took:${takenMs()}ms`)
      await delay(Math.max(shortestFailure - takenMs(), 0))
      throw isTransportError(error) ? error : TransportError.metadataUnknownError
    }
  }

  /** So that the cache has it when it is wanted. */
  async prefetchMediaURL(cache: MediaAddressCache): Promise<void> {
    await cache.getCached(this, true)
  }

  /** The request says which slot, from where, and whether to try what the engine has kept. */
  play(
    player: TrackPlayer,
    mode: PlayMode,
    parameters: PlayParameters,
    feedback: (feedback: PlayFeedback) => void,
  ): void {
    // What the engine would say, so that the slot is taken at once.
    const tell = (type: PlayFeedbackType, isLastMessage = false) =>
      feedback(new PlayFeedback({ type, isLastMessage, id: parameters.requestId, ...noDetails }))
    tell('Loading')
    if (!this.payload && parameters.mediaUrl !== cacheAddress) {
      tilog.severe('ttrack play called with null media url')
      return tell('StoppedOpenFailed', true)
    }
    addTrackParameters(parameters, this, player)
    const { title, lengthSeconds, album } = this.track.state
    tilog.info(
      `ttrack play ${this.trackId} ${title} :${lengthSeconds} ${mode} startPaused:${parameters.startPaused} seek:${parameters.seekMs} album: ${album.title}`,
    )
    player.engine.play(mode, parameters, feedback)
  }

  toString(): string {
    const { title } = this.track.state
    const facts = `${title} u:${this.payload ? 1 : 0} who:${this.agent}`
    const count = this.#item?.tracks.length
    if (count === undefined) return `TT[?/? ${facts}]`
    return count === 1 ? `TT[${facts}]` : `TT[${this.#index}/${count} ${facts}]`
  }
}
