import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { type JsonObject, orElse } from '#common/json_records.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { PlaybackSessionData } from '#src/playback/playback_session_data.ts'
import { transportLog } from '#src/playback/transport_loggers.ts'
import { type PlayActionAgent, playActionAgents } from './play_action_agent.ts'
import { StoredTrack } from './stored_track.ts'
import type { TrackFailure } from './transport_errors.ts'
import type { TransportItem } from './transport_item.ts'

/** One play of a track, for the history. */
export interface PlaybackReport {
  readonly contextId: string | undefined
  readonly contextType: string
  readonly endedAt: Date | undefined
  readonly format: string | undefined
  readonly playedHow: string
  readonly playedSeconds: number
  /** The stretches that were heard, each from "start" to "end", in seconds. */
  readonly ranges: readonly Readonly<Record<string, number>>[] | undefined
  readonly startedAt: Date | undefined
}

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
  #place: { readonly item: TransportItem; readonly index: number } | undefined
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
    transportLog.error(`error constucting TransportTrack with trackId ${stored.id}`)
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
    return this.#knownPlace.item
  }

  /** Among the tracks of its entry. */
  get index(): number {
    return this.#knownPlace.index
  }

  get #knownPlace() {
    if (!this.#place) throw new Error(`${this} is in no entry yet`)
    return this.#place
  }

  placeIn(item: TransportItem, index: number): void {
    if (this.#place) throw new Error(`${this} is in an entry already`)
    this.#place = { item, index }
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

  toString(): string {
    const { title } = this.track.state
    const facts = `${title} u:${this.payload ? 1 : 0} who:${this.agent}`
    if (!this.#place) return `TT[?/? ${facts}]`
    const { item, index } = this.#place
    return item.tracks.length === 1 ? `TT[${facts}]` : `TT[${index}/${item.tracks.length} ${facts}]`
  }
}
