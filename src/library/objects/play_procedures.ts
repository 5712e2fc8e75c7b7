import { di } from '#common/service_locator.ts'
import { retryIndefinitely } from '#src/connectivity/services/retry_indefinitely.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { Album } from './album.ts'
import type { Artist } from './artist.ts'
import type { Playable, PlayablePlaylist, PlayRequestContextHint } from './behaviours.ts'
import type { ContentAnswer } from './content_api.ts'
import type { Folder } from './folder.ts'
import type { ObjectCore } from './object_core.ts'
import type { PlayableGenre } from './playable_genre.ts'
import { PlayableMix } from './playable_mix.ts'
import { PlayableStation } from './playable_station.ts'
import type { Track } from './track.ts'

/** The tracks of what the user wants to hear can't be had, and the screen has to say so. */
export class TrackRequestFailureEvent extends Event<undefined> {
  constructor() {
    super('playback.trackRequest.failure')
  }
}

export interface PlayRequest {
  readonly core: ObjectCore
  readonly action: PlayAction
  /** Those at hand; empty when they must be fetched. */
  readonly tracks: readonly Track[]
  /** The view in which it was asked for. */
  readonly context: { readonly mounted: boolean }
  readonly playRequestContextHint: PlayRequestContextHint | undefined
  /** The album or playlist that a track was chosen in, which then plays instead of it. */
  readonly playableContainer: Playable | undefined
  /** The entry of a playlist that a track was chosen by. */
  readonly sourcePlaylistItemId: string | undefined
  /** Of the folder browser. */
  readonly textFilter: string | undefined
  /** To be asked once the tracks are there: the user may want to hear something else by now. */
  readonly isWanted: () => boolean
}

/** What can be played, by its kind. */
export interface PlayTargets {
  album: Album
  track: Track
  artist: Artist
  genre: PlayableGenre
  station: Station
  playlist: PlayablePlaylist
  folder: Folder
  mix: Mix
}
export type PlayType = keyof PlayTargets

interface Procedure<Target> {
  readonly actions: readonly PlayAction[]
  play(target: Target, request: PlayRequest): unknown
}

const fromHere: Partial<Record<PlayAction, PlayAction>> = {
  playFromHere: 'playNow',
  queueFromHere: 'queue',
  addNextFromHere: 'addNext',
}
/** The tracks of such an action have been chosen already. */
export const convertFromHerePlayAction = (action: PlayAction): PlayAction => fromHere[action] ?? action

const browseSettings = () => di.get(PreferencesManager).browseSettings

async function tracksOf(answer: Promise<ContentAnswer<Track[]>>): Promise<readonly Track[]> {
  const result = await answer
  return 'data' in result ? result.data : []
}

async function albumTracks(album: Album): Promise<readonly Track[]> {
  try {
    return await album.getTracks({ useCacheAsFallback: true })
  } catch (error) {
    Loggers.playback.warning(`no tracks of ${album.id}`, error)
    bus.emit(new TrackRequestFailureEvent())
    return []
  }
}

export const listActions: readonly PlayAction[] = ['playNow', 'shuffle', 'addNext', 'queue']
const trackActions: readonly PlayAction[] = [
  'playFromHere',
  'addNextFromHere',
  'queueFromHere',
  'playNow',
  'addNext',
  'queue',
  'startRadio',
]

/** How each kind is played, and by which actions; others do nothing. An empty request would stop what is playing. */
export const procedures: { readonly [Type in PlayType]: Procedure<PlayTargets[Type]> } = {
  album: {
    actions: [...listActions, 'startRadio'],
    async play(album, { action, tracks: given, playRequestContextHint, isWanted }) {
      if (action === 'startRadio') return album.startRadio()
      const tracks = given.length > 0 ? given : await albumTracks(album)
      if (tracks.length > 0 && isWanted()) album.play(action, tracks, { playRequestContextHint })
    },
  },

  track: {
    actions: trackActions,
    play(track, { action, tracks, playableContainer, sourcePlaylistItemId, playRequestContextHint }) {
      if (tracks.length === 0) return
      if (action === 'startRadio') return track.startRadio()
      const player = playableContainer ?? track
      player.play(convertFromHerePlayAction(action), tracks, { sourcePlaylistItemId, playRequestContextHint })
    },
  },

  artist: {
    actions: ['playNow', 'startRadio'],
    play: (artist, { action }) => (action === 'startRadio' ? artist.startRadio() : artist.playArtist()),
  },

  genre: { actions: ['startRadio'], play: genre => genre.startRadio() },

  station: {
    actions: [...trackActions, 'shuffle'],
    async play({ stationId }, { core, isWanted }) {
      const info = await retryIndefinitely(() => core.api.getStationInfo(stationId))
      if (isWanted()) new PlayableStation(core, info).startLiveRadio(info)
    },
  },

  playlist: {
    actions: listActions,
    async play(playlist, { action, playRequestContextHint, isWanted }) {
      const { items } = playlist
      if (items.length > 0) {
        const trackIds = items.map(({ trackId }) => trackId)
        return playlist.playAll(action, trackIds, items, { playRequestContextHint })
      }
      const tracks = await playlist.getTracks()
      if (tracks.length > 0 && isWanted()) playlist.play(action, tracks, { playRequestContextHint })
    },
  },

  folder: {
    actions: listActions,
    async play({ item }, { core, action, tracks: given, textFilter, context, isWanted }) {
      // The server shuffles, since it sends only a part of a large folder.
      const request = () =>
        core.api.getFolderTracks(browseSettings(), item.contentLocation, textFilter, {
          shuffle: action === 'shuffle',
        })
      const tracks = given.length > 0 ? given : await tracksOf(request())
      if (context.mounted && isWanted()) tracks[0]?.play(action, tracks)
    },
  },

  mix: {
    actions: listActions,
    async play(mix, { core, action, tracks: given, playRequestContextHint, isWanted }) {
      const tracks =
        given.length > 0 ? given : await tracksOf(core.api.getMixTracks(mix.mixId, browseSettings()))
      if (tracks.length > 0 && isWanted())
        new PlayableMix(core, mix).play(action, tracks, { playRequestContextHint })
    },
  },
}
