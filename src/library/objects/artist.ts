/*
 * Wraps an artist's metadata, which serves as its state unchanged, in an object that can be
 * marked, played and kept for later. New metadata is combined with the earlier state by
 * `withNews`, and the getters read the current state each time.
 */
import { ListenLaterObject } from '#src/library/listen_later/listen_later_object.ts'
import { Markable } from '#src/library/marks/markable.ts'
import { Playable } from '#src/library/play_requests/playable.ts'
import type { ArtistMetadata } from '#src/records/metadata.ts'
import { LibraryObject } from './library_object.ts'
import type { ObjectCore } from './object_core.ts'
import { withNews } from './with_news.ts'

export type ArtistState = ArtistMetadata

export class Artist extends ListenLaterObject(
  Playable(Markable(LibraryObject<ArtistState, ArtistMetadata>)),
) {
  override get objectType() {
    return 'artist' as const
  }

  constructor(core: ObjectCore, metadata: ArtistMetadata) {
    super(core, metadata)
  }

  override get id(): string {
    return this.state.artistId
  }

  /** As the artist's own language has it. */
  get localizedName(): string {
    // Falls back to `name` just for a null or undefined `nativeName`; an empty one would be shown
    // as it is.
    return this.state.nativeName ?? this.state.name
  }

  get source(): string | undefined {
    return this.state.source
  }

  playArtist(): void {
    this.core.transport.playArtist(this.profileId, this.objectId, this.localizedName)
    // The play is recorded after the transport has been called, so if that throws, nothing is
    // recorded.
    this.recordPlay('play')
  }

  protected override get recentDetails() {
    return { localizedName: this.localizedName }
  }

  protected override updated(metadata: ArtistMetadata, before: Partial<ArtistState>): ArtistState {
    return withNews(before, metadata)
  }

  override toString(): string {
    return `Artist[id=${this.id}, name=${this.state.name}]`
  }
}
