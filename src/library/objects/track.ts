/*
 * Represents a track of the library, putting together behaviours for playing, marking, downloading
 * and listening later around its metadata. Whether it can be played depends on the metadata and on
 * a remembered reachability, which updateAvailability works out anew and tells listeners about.
 */
import { TrackPlayHistory } from '#src/library/edits/track_play_history.ts'
import { ListenLaterObject } from '#src/library/listen_later/listen_later_object.ts'
import { Markable } from '#src/library/marks/markable.ts'
import { Playable } from '#src/library/play_requests/playable.ts'
import type { TrackMetadata } from '#src/records/metadata.ts'
import { DownloadableTrack } from './downloadable.ts'
import { MediaObject } from './media_object.ts'
import type { ObjectCore } from './object_core.ts'
import { withNews } from './with_news.ts'

export type TrackState = TrackMetadata

export class Track extends ListenLaterObject(
  DownloadableTrack(TrackPlayHistory(Playable(Markable(MediaObject<TrackState, TrackMetadata>)))),
) {
  /** Its files can be had: from the server or, without a network, on the phone. */
  #isReachable = false

  constructor(core: ObjectCore, metadata: TrackMetadata) {
    super(core, metadata)
    // Needs the core and the state, so it can only follow super.
    this.updateAvailability()
  }

  override get id(): string {
    return this.state.trackId
  }

  override get objectType() {
    return 'track' as const
  }

  get lengthSeconds(): number | undefined {
    return this.state.lengthSeconds
  }

  /** Its place on the album, across discs. */
  get looseOrderingKey(): number {
    // Disc 2, track 5 gives 2005, which sorts after disc 1, track 12 with 1012. The order holds as
    // long as track numbers stay below 1000.
    return this.state.mediaNumber * 1000 + this.state.trackNumber
  }

  override get isAvailableForPlayback(): boolean {
    // A downloaded track stays playable even when its location is unavailable.
    return this.state.isAvailableForPlayback && (this.#isReachable || this.isDownloadedSync)
  }

  /** Also after its file has gone. */
  updateAvailability(hasConnectivity = this.core.availabilityManager.hasConnectivity): void {
    const { locationId } = this.state
    const isReachable = hasConnectivity
      ? locationId === '' || this.core.locationManager.isAvailable(locationId)
      : this.isDownloadedSync
    // Listeners are told only of a real change, so repeated calls cost them nothing.
    if (isReachable === this.#isReachable) return
    this.#isReachable = isReachable
    this.notifyListeners()
  }

  protected override updated(metadata: TrackMetadata, before: Partial<TrackState>): TrackState {
    // withNews keeps old values where the news has none; the disc image is set apart, so that a
    // missing one clears the old.
    return { ...withNews(before, metadata), discImageUri: metadata.discImageUri }
  }

  override toString(): string {
    const { title, album } = this.state
    return `Track[id=${this.id}, title=${title}, album=${album.title}, albumArtist=${album.albumArtist}]`
  }
}
