import type { ObjectCore, TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { ModelObjectType } from '#src/records/model_object_type.ts'
import type { PlayAction } from '#src/records/play_action.ts'

/** What the user pointed at when asking to play: a banned track plays when it was chosen itself. */
export type PlayRequestContextHint =
  'explicit' | 'explicitGrouped' | 'leadingExplicit' | 'leadingExplicitGrouped'

/** What the tracks were taken from. */
interface PlayableDefinition {
  readonly objectId?: string | undefined
  /** The name of a `ModelObjectType`. */
  readonly objectType?: string | undefined
}

interface PlayTracksOptions {
  readonly sourceObjectId?: string | undefined
  readonly sourceObjectType?: string | undefined
  readonly playRequestContextHint?: PlayRequestContextHint | undefined
  readonly voiceAssistantAidedRequest?: boolean | undefined
}

/** Has tracks played, without those that the user has banned, unless they were asked for by themselves. */
export class PlayRequestManager {
  readonly #core: Pick<ObjectCore, 'banManager' | 'transport'>

  constructor(core: Pick<ObjectCore, 'banManager' | 'transport'>) {
    this.#core = core
  }

  /** Under the name of what they are from, if that is known. */
  playTracks(
    action: PlayAction,
    offered: readonly TrackWithSourcePlaylistItemId[],
    options: PlayTracksOptions = {},
  ): void {
    const { sourceObjectId: objectId, sourceObjectType: objectType, playRequestContextHint } = options
    const tracks =
      action === 'startRadio'
        ? offered
        : this.allowedTracks({ objectId, objectType }, offered, playRequestContextHint)
    this.#core.transport.playTracks(objectId, action, objectType ?? 'track', tracks, {
      mixId: objectType === 'playableMix' ? objectId : undefined,
      playActionAgent: options.voiceAssistantAidedRequest ? 'voiceAssistant' : 'user',
    })
  }

  /** Those of the tracks that will play, except as a radio. */
  allowedTracks(
    { objectId, objectType }: PlayableDefinition,
    tracks: readonly TrackWithSourcePlaylistItemId[],
    hint: PlayRequestContextHint | undefined,
  ): readonly TrackWithSourcePlaylistItemId[] {
    if (objectType !== undefined && !ModelObjectType.safeParse(objectType).success) {
      Loggers.playback.warning(`Unexpected object type ${objectType} in _playableTracksForObject`)
    }
    // Whoever put a track into a playlist wants to hear it there, and a mix plays as it was made.
    if (objectType === 'playlist' || objectType === 'playableMix') return tracks
    const { banManager } = this.#core
    const allowed = () => tracks.filter(({ track }) => !banManager.isBanned(track.id))
    if (objectType !== 'album' || objectId === undefined) return hint === 'explicit' ? tracks : allowed()
    const isChosen = hint === 'explicitGrouped' || hint === 'leadingExplicitGrouped'
    return isChosen || !banManager.isBanned(objectId) ? allowed() : []
  }
}
