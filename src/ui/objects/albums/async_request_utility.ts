import { di } from '#common/service_locator.ts'
import { play, trackList } from '#src/library/kinds/play.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/** Asks the server for the tracks of albums that the phone may not know. */
export const AsyncRequestUtility = {
  /** In the order of the albums, without those that the server doesn't give; fails if it gives nothing at all. */
  async requestAllTracksForAlbumsById(
    { api }: Pick<ObjectCore, 'api'>,
    albumIds: readonly string[],
  ): Promise<Track[]> {
    const { browseSettings } = di.get(PreferencesManager)
    const answers = await Promise.all(albumIds.map(id => api.getAlbumTracks(id, browseSettings)))
    const tracks = answers.flatMap(answer => ('data' in answer ? answer.data : []))
    const failure = answers.find(answer => 'error' in answer)
    if (failure && tracks.length === 0) throw failure.error
    return tracks
  },

  async playAllTracksForAlbumsById(
    context: ViewContext,
    core: ObjectCore,
    albumIds: readonly string[],
  ): Promise<void> {
    try {
      const tracks = AsyncRequestUtility.requestAllTracksForAlbumsById(core, albumIds)
      await play(core, { ...trackList(tracks), action: 'playNow' })
    } catch {
      CommonToasts.trackRequestForPlaybackFailure(context)
    }
  },
}
