import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { latestWish } from '#src/library/play_requests/latest_wish.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ModelObjectType } from '#src/records/model_object_type.ts'
import { type PlayAction, playActionFacts } from '#src/records/play_action.ts'
import type { PlayRequestContextHint } from './behaviours.ts'
import type { ModelObject } from './model_object.ts'
import type { ObjectCore } from './object_core.ts'
import {
  convertFromHerePlayAction,
  listActions,
  type PlayRequest,
  type PlayTargets,
  type PlayType,
  procedures,
} from './play_procedures.ts'
import { Track } from './track.ts'

/** A composition, a tag or a playlist folder has no play actions, but may be asked for them. */
type Target = PlayTargets[PlayType] | ModelObject

/** Mixes and stations are plain records, which don't say it themselves. */
export function objectTypeOf(target: Target): ModelObjectType {
  if ('objectType' in target) return target.objectType
  return 'mixId' in target ? 'mix' : 'station'
}

export type PlayBehaviorOptions = Partial<
  Pick<PlayRequest, 'tracks' | 'playableContainer' | 'sourcePlaylistItemId' | 'textFilter'>
>

const withoutRadio = (actions: readonly PlayAction[]) => actions.filter(action => action !== 'startRadio')

/** What can be done to play one object or a list of tracks, and the way to do it. */
export class PlayBehavior {
  readonly core: ObjectCore
  readonly tracks: readonly Track[]
  readonly #target: Target | undefined
  readonly #options: PlayBehaviorOptions
  readonly #preferences = di.get(PreferencesManager).playActionPreferences

  constructor(core: ObjectCore, modelObject: Target | undefined, options: PlayBehaviorOptions = {}) {
    this.core = core
    this.tracks = options.tracks ?? (modelObject instanceof Track ? [modelObject] : [])
    this.#target = modelObject
    this.#options = options
  }

  static fromTracks(core: ObjectCore, tracks: readonly Track[]): PlayBehavior {
    return new PlayBehavior(core, undefined, { tracks })
  }

  get modelObject(): Target | undefined {
    return this.#target ?? this.tracks[0]
  }

  /** For menus, in their order. */
  getPlayActionOptions(): readonly PlayAction[] {
    const target = this.#target
    if (!target || ('isAvailableForPlayback' in target && target.isAvailableForPlayback === false)) return []
    const { albumPlayActions, trackPlayActions, artistPlayActions, playlistPlayActions } = this.#preferences
    switch (objectTypeOf(target)) {
      case 'album':
        return (target as PlayTargets['album']).isLiveShow ? withoutRadio(albumPlayActions) : albumPlayActions
      case 'track': {
        const isLiveShow = (target as Track).state.album.showData !== undefined
        return isLiveShow || this.tracks.length > 1 ? withoutRadio(trackPlayActions) : trackPlayActions
      }
      case 'artist':
        return artistPlayActions
      case 'genre':
      case 'station':
        return ['startRadio']
      case 'playlist':
      case 'mix':
        return playlistPlayActions
      case 'folder':
        return listActions
      default:
        return []
    }
  }

  /** Always true, at once: the tracks may first have to be fetched. Fails for a kind that can't be played. */
  play(
    context: PlayRequest['context'],
    action: PlayAction,
    options: { playRequestContextHint?: PlayRequestContextHint | undefined } = {},
  ): boolean {
    const target = this.modelObject
    if (!target) return true
    const type = objectTypeOf(target)
    if (!Object.hasOwn(procedures, type)) throw new Error(`cannot play type ModelObjectType.${type}`)
    const { actions, play } = procedures[type as PlayType]
    if (!actions.includes(action)) return true
    const request: Omit<PlayRequest, 'isWanted'> = {
      core: this.core,
      action,
      context,
      tracks: this.tracks,
      playRequestContextHint: options.playRequestContextHint,
      playableContainer: this.#options.playableContainer,
      sourcePlaylistItemId: this.#options.sourcePlaylistItemId,
      textFilter: this.#options.textFilter,
    }
    const start = async (isWanted: () => boolean) => {
      await play(target as never, { ...request, isWanted })
    }
    const isNow = playActionFacts[action].priority === 'now'
    unawaited(isNow ? latestWish(start, undefined) : start(() => true), `playing of ${type}`)
    return true
  }

  convertFromHerePlayAction(action: PlayAction): PlayAction {
    return convertFromHerePlayAction(action)
  }
}
