import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { retryIndefinitely } from '#src/connectivity/services/retry_indefinitely.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { type LibraryThings, libraryKinds } from '#src/library/kinds/library_kinds.ts'
import { type PlayRequest, play, trackList } from '#src/library/kinds/play.ts'
import type { PlayRequestContextHint } from '#src/library/play_requests/play_request_manager.ts'
import type { Playable } from '#src/library/play_requests/playable.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { PlayActionPreferences } from '#src/preferences/play_action_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { ModelObjectType } from '#src/records/model_object_type.ts'
import { PlayAction } from '#src/records/play_action.ts'
import type { Album } from './album.ts'
import type { Artist } from './artist.ts'
import type { Folder } from './folder.ts'
import type { ModelObject } from './model_object.ts'
import type { ObjectCore } from './object_core.ts'
import type { PlayableGenre } from './playable_genre.ts'
import { Track } from './track.ts'

/** The tracks of what the user wants to hear can't be had, and the screen has to say so. */
export class TrackRequestFailureEvent extends Event<undefined> {
  constructor() {
    super('playback.trackRequest.failure')
  }
}

/** What can be played, by its kind. */
interface PlayTargets {
  album: Album
  track: Track
  artist: Artist
  genre: PlayableGenre
  station: Station
  playlist: Playlist
  folder: Folder
  mix: Mix
}
type PlayType = Exclude<ModelObjectType, 'composition' | 'tag' | 'playlistFolder' | 'playableMix'>

const listActions: readonly PlayAction[] = ['playNow', 'shuffle', 'addNext', 'queue']
const withoutRadio = (actions: readonly PlayAction[]) => actions.filter(action => action !== 'startRadio')

interface ActionsOf<Target> {
  /** Others do nothing. */
  readonly accepted: readonly PlayAction[]
  /** For menus, in their order. */
  offered(target: Target, chosen: PlayActionPreferences, tracks: readonly Track[]): readonly PlayAction[]
}

const playActions: { readonly [Type in PlayType]: ActionsOf<PlayTargets[Type]> } = {
  album: {
    accepted: [...listActions, 'startRadio'],
    offered: ({ isLiveShow }, { albumPlayActions }) =>
      isLiveShow ? withoutRadio(albumPlayActions) : albumPlayActions,
  },
  track: {
    accepted: PlayAction.options.filter(action => action !== 'shuffle'),
    offered: ({ state }, { trackPlayActions }, tracks) =>
      state.album.showData || tracks.length > 1 ? withoutRadio(trackPlayActions) : trackPlayActions,
  },
  artist: {
    accepted: ['playNow', 'startRadio'],
    offered: (_, { artistPlayActions }) => artistPlayActions,
  },
  genre: { accepted: ['startRadio'], offered: () => ['startRadio'] },
  station: { accepted: PlayAction.options, offered: () => ['startRadio'] },
  playlist: { accepted: listActions, offered: (_, { playlistPlayActions }) => playlistPlayActions },
  folder: { accepted: listActions, offered: () => listActions },
  mix: { accepted: listActions, offered: (_, { playlistPlayActions }) => playlistPlayActions },
}
const isPlayType = (type: ModelObjectType): type is PlayType => Object.hasOwn(playActions, type)

/** A composition, a tag or a playlist folder has no play actions, but may be asked for them. */
type Target = PlayTargets[PlayType] | ModelObject

/** Mixes and stations are plain records, which don't say it themselves. */
export function objectTypeOf(target: Target): ModelObjectType {
  if ('objectType' in target) return target.objectType
  return 'mixId' in target ? 'mix' : 'station'
}

export interface PlayBehaviorOptions {
  /** Those at hand; otherwise they are looked for. */
  readonly tracks?: readonly Track[]
  /** The album or playlist that a track was chosen in, which then plays instead of it. */
  readonly playableContainer?: Playable | undefined
  /** The entry of a playlist that a track was chosen by. */
  readonly sourcePlaylistItemId?: string | undefined
  /** Of the folder browser. */
  readonly textFilter?: string | undefined
}

/** The view in which it was asked for. */
interface PlayContext {
  readonly mounted: boolean
}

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
    const type = objectTypeOf(target)
    return isPlayType(type) ? playActions[type].offered(target as never, this.#preferences, this.tracks) : []
  }

  /** Always true, at once: the tracks may first have to be fetched. Fails for a kind that can't be played. */
  play(
    context: PlayContext,
    action: PlayAction,
    { playRequestContextHint }: { playRequestContextHint?: PlayRequestContextHint | undefined } = {},
  ): boolean {
    const target = this.modelObject
    if (!target) return true
    const type = objectTypeOf(target)
    if (!isPlayType(type)) throw new Error(`cannot play type ModelObjectType.${type}`)
    if (!playActions[type].accepted.includes(action)) return true
    const { playableContainer: container, sourcePlaylistItemId } = this.#options
    const playing = play(this.core, {
      ...this.#inLibrary(type, target, action, context),
      container,
      options: { playRequestContextHint, sourcePlaylistItemId },
    })
    const onFailure = (error: unknown) => {
      Loggers.playback.warning(`no tracks of this ${type}`, error)
      if (type === 'album') bus.emit(new TrackRequestFailureEvent())
      // The transport hears of them as of those without a track that can be played.
      if (type === 'album' || type === 'mix')
        libraryKinds[type].playable?.(target as never, this.core).play(action, [], { playRequestContextHint })
    }
    unawaited(playing.catch(onFailure), `playing of ${type}`)
    return true
  }

  /** What the library knows it as. */
  #inLibrary(
    type: PlayType,
    target: Target,
    action: PlayAction,
    context: PlayContext,
  ): Pick<PlayRequest, 'kind' | 'find' | 'findTracks' | 'action'> {
    const { api } = this.core
    switch (type) {
      case 'genre':
        return { kind: type, find: () => (target as PlayableGenre).genre, action }
      case 'station': {
        const { stationId } = target as Station
        const find = () => retryIndefinitely(() => api.getStationInfo(stationId))
        return { kind: type, find, action: 'startRadio' }
      }
      case 'folder': {
        const tracks =
          this.tracks.length > 0 ? this.tracks : this.#folderTracks(target as Folder, action, context)
        return { ...trackList(tracks), action }
      }
      default: {
        const findTracks = () => (this.tracks.length > 0 ? this.tracks : undefined)
        return { kind: type, find: () => target as LibraryThings[typeof type], findTracks, action }
      }
    }
  }

  /** The server shuffles, since it sends only a part of a large folder. None when the folder's page has gone by then. */
  async #folderTracks({ item }: Folder, action: PlayAction, context: PlayContext): Promise<readonly Track[]> {
    const { browseSettings } = di.get(PreferencesManager)
    const { textFilter } = this.#options
    const shuffle = action === 'shuffle'
    const answer = await this.core.api.getFolderTracks(browseSettings, item.contentLocation, textFilter, {
      shuffle,
    })
    return context.mounted && 'data' in answer ? answer.data : []
  }
}
