import * as z from 'zod'
import { type JsonObject, jsonObject, orNone } from '#common/json_records.ts'
import { random } from '#common/random.ts'
import { pq2log } from '#src/engine/transport_loggers.ts'
import { playActionAgents } from '#src/records/play_action_agent.ts'
import { StoredTrack } from './stored_track.ts'
import { type TrackReader, TransportTrack } from './transport_track.ts'

const StoredItem = z.object({
  currentTrackIndex: z.int(),
  transportItemId: orNone(z.string()),
  /** The fields of each track, named by its index, a point and the field. */
  tracks: jsonObject,
})
const trackFields = Object.keys(StoredTrack.shape)

/** Where in the queue an entry is; `None` when it is in none. */
export type QueuePosition = 'History' | 'Current' | 'Upcoming' | 'None'

/** An entry of the play queue: tracks that belong together, such as the movements of one performance. */
export class TransportItem {
  queuePosition: QueuePosition = 'None'
  /** The same after a restart. */
  readonly transportItemId: string
  readonly tracks: readonly TransportTrack[] = []
  /** The one that plays, or will when the entry's turn comes. */
  currentTrackIndex = 0
  #stored:
    | { readonly currentTrackIndex: number; readonly playedCount: number; readonly text: string }
    | undefined

  constructor({ transportItemId = random.uuid() }: { transportItemId?: string | undefined } = {}) {
    this.transportItemId = transportItemId
  }

  static of(tracks: readonly TransportTrack[]): TransportItem {
    const item = new TransportItem()
    for (const track of tracks) item.append(track)
    return item
  }

  /** None when one of its tracks can't be had any more, or when the JSON makes no sense. */
  static async fromJson(json: unknown, readTrack: TrackReader): Promise<TransportItem | undefined> {
    try {
      const { currentTrackIndex, transportItemId, tracks } = StoredItem.parse(json)
      const item = new TransportItem({ transportItemId })
      item.currentTrackIndex = currentTrackIndex
      for (let index = 0; Object.hasOwn(tracks, `${index}.id`); index++) {
        const fields = trackFields.map(field => [field, tracks[`${index}.${field}`]])
        const stored = StoredTrack.parse(Object.fromEntries(fields))
        const track = await readTrack(stored.id)
        if (!track) throw new Error(`no track ${stored.id}`)
        item.append(TransportTrack.fromStored(stored, track))
      }
      return item
    } catch (error) {
      pq2log.severe(() => `error deserializing track ${JSON.stringify(json)}: ${error}`)
      return undefined
    }
  }

  /** Remembered, since most entries of a long queue are stored many times as they are. */
  get jsonText(): string {
    const playedCount = this.tracks.reduce((count, { played }) => count + Number(played), 0)
    const { currentTrackIndex } = this
    if (this.#stored?.currentTrackIndex !== currentTrackIndex || this.#stored.playedCount !== playedCount)
      this.#stored = { currentTrackIndex, playedCount, text: JSON.stringify(this.#toJson()) }
    return this.#stored.text
  }

  #toJson(): JsonObject {
    const tracks: JsonObject = {}
    for (const [index, track] of this.tracks.entries()) {
      tracks[`${index}.id`] = track.trackId
      tracks[`${index}.p?`] = track.played
      tracks[`${index}.pid`] = track.profileId
      tracks[`${index}.sid`] = track.sourceId ?? null
      tracks[`${index}.sot`] = track.sourceObjectType
      tracks[`${index}.st`] = playActionAgents.indexOf(track.agent)
      tracks[`${index}.spi`] = track.sourcePlaylistItemId ?? null
    }
    const { currentTrackIndex, transportItemId } = this
    return { currentTrackIndex, transportItemId, tracks }
  }

  append(track: TransportTrack): void {
    track.placeIn(this, this.tracks.length)
    ;(this.tracks as TransportTrack[]).push(track)
  }

  get currentTrack(): TransportTrack | undefined {
    return this.tracks[this.currentTrackIndex]
  }

  /** An entry of its own with the same tracks, from the beginning. */
  clone(): TransportItem {
    return TransportItem.of(this.tracks.map(track => new TransportTrack(track)))
  }

  /** The same for entries with the same tracks. */
  get itemHash(): string {
    return this.tracks.map(({ trackId }) => `!!${trackId}`).join('')
  }

  /** Something of what is left of it can be played now. */
  get hasAvailableTracks(): boolean {
    return this.tracks.some((track, index) => index >= this.currentTrackIndex && track.isAvailableForPlayback)
  }

  get cursorInLastTrack(): boolean {
    return this.currentTrackIndex >= this.tracks.length - 1
  }

  toString(): string {
    return `TItem[${this.queuePosition} ${this.currentTrackIndex}/${this.tracks.length} ${this.currentTrack}]`
  }
}
