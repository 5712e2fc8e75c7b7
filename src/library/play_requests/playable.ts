import { type JsonObject, toJson } from '#common/json_records.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Playable as PlayableObject, PlayOptions } from '#src/library/objects/behaviours.ts'
import type { ClassOf, ModelObject } from '#src/library/objects/model_object.ts'
import type { PlayableGenre } from '#src/library/objects/playable_genre.ts'
import type { PlayableStation } from '#src/library/objects/playable_station.ts'
import type { Track } from '#src/library/objects/track.ts'
import { recordRecent } from '#src/library/recents/record_recent.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import { RecentMutationObjectType, type RecentMutationType } from '#src/records/edits/recent_mutation_type.ts'
import { type RadioStream, Station, type StationInfo } from '#src/records/live_radio.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { PlayRequestManager } from './play_request_manager.ts'
import { type PlayAllOutcome, PlayShuffleAllHelper } from './play_shuffle_all_helper.ts'

/** How the phone shows such a recent before the server knows of it. */
function recentDetails(object: ModelObject): { localizedName?: string | undefined; extraData?: JsonObject } {
  switch (object.objectType) {
    case 'artist':
      return { localizedName: (object as Artist).localizedName }
    case 'genre':
      return { localizedName: (object as PlayableGenre).genre.localizedName }
    case 'station':
      return { extraData: toJson(Station, (object as PlayableStation).stationInfo.station) }
    default:
      return {}
  }
}

/** The server knows no recents of other kinds, such as mixes. */
function recordPlay(object: ModelObject, type: RecentMutationType): void {
  const { core, objectId, profileId } = object
  const { success, data: objectType } = RecentMutationObjectType.safeParse(object.objectType)
  if (success) recordRecent(core, { type, objectId, objectType, profileId, ...recentDetails(object) })
}

/** The behaviour of what people choose to hear: it plays under its own name, and becomes recent. */
export function Playable<Base extends ClassOf<ModelObject>>(base: Base) {
  abstract class Played extends base implements PlayableObject {
    get isAvailableForPlayback(): boolean {
      return true
    }

    play(
      action: PlayAction,
      tracks: readonly Track[],
      { sourcePlaylistItemId, playRequestContextHint, voiceAssistant }: PlayOptions = {},
    ): void {
      const offered = tracks.map(track =>
        sourcePlaylistItemId !== undefined && tracks.length === 1
          ? { track, sourcePlaylistItemId }
          : { track },
      )
      new PlayRequestManager(this.core).playTracks(action, offered, {
        sourceObjectId: this.objectId,
        sourceObjectType: this.objectType,
        playRequestContextHint,
        voiceAssistantAidedRequest: voiceAssistant,
      })
      if (action === 'playNow' || action === 'shuffle') recordPlay(this, 'play')
    }

    playAll(
      action: PlayAction,
      trackIds: readonly string[],
      items: readonly PlaylistItem[] = [],
      { playRequestContextHint, voiceAssistant }: Omit<PlayOptions, 'sourcePlaylistItemId'> = {},
    ): Promise<PlayAllOutcome> {
      if (this.objectType !== 'playlist') return Promise.resolve('noPlayableTracks')
      const outcome = PlayShuffleAllHelper.startAll(this.core, {
        itemCount: items.length || trackIds.length,
        itemType: 'playlist',
        playAllBrowser: 'PlaylistDetailPage',
        shuffle: action === 'shuffle',
        playAction: action,
        trackIds,
        trackRefs: items,
        sourceObjectId: this.objectId,
        playRequestContextHint,
        voiceAssistant,
      })
      recordPlay(this, 'play')
      return outcome
    }

    playArtist(): void {
      const { localizedName } = this as unknown as Artist
      this.core.transport.playArtist(this.profileId, this.objectId, localizedName)
      recordPlay(this, 'play')
    }

    startRadio(): void {
      const { profileId, objectId } = this
      const { transport } = this.core
      switch (this.objectType) {
        case 'album':
          transport.playAlbumRadio(profileId, objectId)
          break
        case 'track':
          transport.playTrackRadio(profileId, objectId)
          break
        case 'artist':
          transport.playArtistRadio('user', profileId, objectId)
          break
        case 'genre':
          transport.playGenreRadio('user', profileId, objectId)
          break
        default:
          throw new Error(`can't start radio on ${this.objectType}`)
      }
      recordPlay(this, 'radio')
    }

    startLiveRadio(
      stationInfo: StationInfo,
      { radioStream }: { radioStream?: RadioStream | undefined } = {},
    ): void {
      this.core.transport.playRadioStream(stationInfo, radioStream)
      recordPlay(this, 'play')
    }
  }
  return Played
}
