import { random } from '#common/random.ts'
import { TransportTrack } from './transport_track.ts'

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

  constructor({ transportItemId = random.uuid() }: { transportItemId?: string | undefined } = {}) {
    this.transportItemId = transportItemId
  }

  static of(tracks: readonly TransportTrack[]): TransportItem {
    const item = new TransportItem()
    for (const track of tracks) item.append(track)
    return item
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
    return TransportItem.of(
      this.tracks.map(track => Object.assign(new TransportTrack(track), { apt: track.apt })),
    )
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
    return this.currentTrackIndex === this.tracks.length - 1
  }

  toString(): string {
    return `TItem[${this.queuePosition} ${this.currentTrackIndex}/${this.tracks.length} ${this.currentTrack}]`
  }
}
