import type { Playable, PlayRequestContextHint } from '#src/library/objects/behaviours.ts'
import type { ObjectCore, TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { ModelObjectType } from '#src/records/model_object_type.ts'
import type { PlayAction } from '#src/records/play_action.ts'

/** What the tracks were taken from. */
interface PlayableDefinition {
  readonly objectId?: string | undefined
  /** The name of a `ModelObjectType`. */
  readonly objectType?: string | undefined
}

interface PlayRequestOptions {
  readonly playRequestContextHint?: PlayRequestContextHint | undefined
  readonly voiceAssistant?: boolean
}

/** Has tracks played, without those that the user has banned, unless they were asked for by themselves. */
export class PlayRequestManager {
  readonly #core: Pick<ObjectCore, 'banManager' | 'transport'>

  constructor(core: Pick<ObjectCore, 'banManager' | 'transport'>) {
    this.#core = core
  }

  playObject(
    action: PlayAction,
    object: Playable,
    tracks: readonly TrackWithSourcePlaylistItemId[],
    options: PlayRequestOptions = {},
  ): void {
    this.#play(action, object, tracks, options)
  }

  /** For those who have only tracks, and perhaps know where they are from. */
  playTracks(
    action: PlayAction,
    tracks: readonly TrackWithSourcePlaylistItemId[],
    {
      sourceObjectId,
      sourceObjectType,
      voiceAssistantAidedRequest = false,
      playRequestContextHint,
    }: {
      sourceObjectId?: string | undefined
      sourceObjectType?: string | undefined
      voiceAssistantAidedRequest?: boolean
      playRequestContextHint?: PlayRequestContextHint | undefined
    } = {},
  ): void {
    const source = { objectId: sourceObjectId, objectType: sourceObjectType }
    this.#play(action, source, tracks, { playRequestContextHint, voiceAssistant: voiceAssistantAidedRequest })
  }

  #play(
    action: PlayAction,
    source: PlayableDefinition,
    offered: readonly TrackWithSourcePlaylistItemId[],
    { playRequestContextHint, voiceAssistant }: PlayRequestOptions,
  ): void {
    const tracks =
      action === 'startRadio' ? offered : this.allowedTracks(source, offered, playRequestContextHint)
    this.#core.transport.playTracks(source.objectId, action, source.objectType ?? 'track', tracks, {
      playActionAgent: voiceAssistant ? 'voiceAssistant' : 'user',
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
    // Whoever put a track into a playlist wants to hear it there.
    if (objectType === 'playlist') return tracks
    const { banManager } = this.#core
    const allowed = () => tracks.filter(({ track }) => !banManager.isBanned(track.id))
    if (objectType !== 'album' || objectId === undefined) return hint === 'explicit' ? tracks : allowed()
    const isChosen = hint === 'explicitGrouped' || hint === 'leadingExplicitGrouped'
    return isChosen || !banManager.isBanned(objectId) ? allowed() : []
  }
}
