import type { Core } from '#src/core/core.ts'
import { PlayBehavior } from '#src/library/objects/play_behavior.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { LiveShowTrackMenu, TrackMenu } from '#src/ui/menus/object_menus.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { withObject } from '../with_object.ts'

export interface TrackRowActionsOptions {
  /** What a tap does; it plays the track now unless told otherwise. */
  playAction?: PlayAction | undefined
  /** Those that `playFromHere` plays. */
  tracksFromHere?: readonly Track[] | undefined
  /** The tag whose page the track stands on. */
  withinTag?: Tag | undefined
}

/** What rows and tiles of tracks do. Of a track that is gone nothing is played or shown. */
export const TrackRowActions = {
  play(context: ViewContext, core: Core, trackId: string, options: TrackRowActionsOptions = {}): void {
    const { playAction = 'playNow', tracksFromHere = [] } = options
    if (playAction === 'playFromHere' && tracksFromHere.length > 0) {
      PlayBehavior.fromTracks(core, tracksFromHere).play(context, playAction)
      return
    }
    withObject(core, 'track', trackId, track => {
      if (track.isAvailableForPlayback)
        new PlayBehavior(core, track, { tracks: [track] }).play(context, playAction)
    })
  },

  showMenu(context: ViewContext, core: Core, trackId: string, { withinTag }: TrackRowActionsOptions = {}) {
    withObject(core, 'track', trackId, track => {
      if (track.state.album.showData) LiveShowTrackMenu.show(context, track)
      else TrackMenu.show(context, track, { withinTag })
    })
  },
}
