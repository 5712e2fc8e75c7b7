import type { ObjectId } from '#src/records/object_id.ts'
import type { StateCore } from './base_core_object_state_manager.ts'
import { MarkManager } from './mark_manager.ts'

/** How the selected profile rates albums. */
export class AlbumRatingManager extends MarkManager<number> {
  constructor(core: StateCore) {
    super(core, { entity: 'AlbumRating', edits: { updateRating: ({ rating }) => rating } })
  }

  rating(albumId: string): number | undefined {
    return this.markOf(albumId)
  }

  updateRating(profileId: string | undefined, album: ObjectId, rating: number | undefined): void {
    if (profileId === this.profileId) this.setSynced(album, rating)
  }

  /** To be called when the server's ratings are about to be taken over. Edits that it hasn't heard of stay. */
  clearPendingRatings(): void {
    this.loadPendingMutations()
  }
}
