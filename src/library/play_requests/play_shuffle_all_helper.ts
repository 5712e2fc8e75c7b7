import type { PlayRequestContextHint } from '#src/library/objects/behaviours.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { PlayAction } from '#src/library/play_action.ts'
import type { PlaylistItem } from '#src/library/records/collection_items.ts'
import { PlayRequestManager } from './play_request_manager.ts'

export interface PlayAllRequest {
  /** For analytics. */
  readonly itemCount: number
  readonly itemType: string
  /** Where it was asked for; for analytics. */
  readonly playAllBrowser: string
  readonly shuffle: boolean
  readonly playAction?: PlayAction
  readonly trackIds?: readonly string[]
  readonly trackRefs?: readonly PlaylistItem[]
  readonly sourceObjectId?: string
  readonly playRequestContextHint?: PlayRequestContextHint | undefined
}

/** Plays large collections. */
export const PlayShuffleAllHelper = {
  async playAll(core: ObjectCore, request: PlayAllRequest): Promise<void> {
    const { trackIds = [], trackRefs = [], itemType, ...options } = request
    const refs =
      trackRefs.length > 0 ? trackRefs : trackIds.map(trackId => ({ trackId, playlistItemId: undefined }))
    const read = await Promise.all(refs.map(({ trackId }) => core.objects.readObject('track', trackId)))
    const tracks = read.flatMap((track, index) =>
      track ? [{ track, sourcePlaylistItemId: refs[index]!.playlistItemId }] : [],
    )
    new PlayRequestManager(core).playTracks(request.playAction ?? 'playNow', tracks, {
      sourceObjectType: itemType,
      ...options,
    })
  },
}
