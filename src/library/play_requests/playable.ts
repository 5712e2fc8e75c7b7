import type { ClassOf, ModelObject } from '#src/library/objects/model_object.ts'
import type { Track } from '#src/library/objects/track.ts'
import { type RecentActivity, recordRecent } from '#src/library/recents/record_recent.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import { RecentMutationObjectType, type RecentMutationType } from '#src/records/edits/recent_mutation_type.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { type PlayRequestContextHint, PlayRequestManager } from './play_request_manager.ts'
import { type PlayAllOutcome, PlayShuffleAllHelper } from './play_shuffle_all_helper.ts'

export interface PlayOptions {
  playRequestContextHint?: PlayRequestContextHint | undefined
  /** Of the only track, when that was taken from a playlist. */
  sourcePlaylistItemId?: string | undefined
  voiceAssistant?: boolean
  /** Where all of it was asked for; for analytics. */
  playAllBrowser?: string | undefined
}

/** What can be played: albums, tracks, artists, playlists, and genres, stations and mixes with their `Core`. */
export interface Playable extends ModelObject {
  readonly isAvailableForPlayback: boolean
  play(action: PlayAction, tracks: readonly Track[], options?: PlayOptions): void
  /** Of playlists, without having all the tracks. Resolves when music is about to play. */
  playAll(
    action: PlayAction,
    trackIds: readonly string[],
    items?: readonly PlaylistItem[],
    options?: Omit<PlayOptions, 'sourcePlaylistItemId'>,
  ): Promise<PlayAllOutcome>
  /** Of albums, tracks, artists and genres; others fail. */
  startRadio(): void
}

/** The behaviour of what people choose to hear: it plays under its own name, and becomes recent. */
export function Playable<Base extends ClassOf<ModelObject>>(base: Base) {
  abstract class Played extends base implements Playable {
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
      if (action === 'playNow' || action === 'shuffle') this.recordPlay('play')
    }

    playAll(
      action: PlayAction,
      trackIds: readonly string[],
      items: readonly PlaylistItem[] = [],
      {
        playRequestContextHint,
        voiceAssistant,
        playAllBrowser = 'PlaylistDetailPage',
      }: Omit<PlayOptions, 'sourcePlaylistItemId'> = {},
    ): Promise<PlayAllOutcome> {
      if (this.objectType !== 'playlist') return Promise.resolve('noPlayableTracks')
      const outcome = PlayShuffleAllHelper.startAll(this.core, {
        itemCount: items.length || trackIds.length,
        itemType: 'playlist',
        playAllBrowser,
        shuffle: action === 'shuffle',
        playAction: action,
        trackIds,
        trackRefs: items,
        sourceObjectId: this.objectId,
        playRequestContextHint,
        voiceAssistant,
      })
      this.recordPlay('play')
      return outcome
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
      this.recordPlay('radio')
    }

    /** The server knows no recents of other kinds, such as mixes. */
    protected recordPlay(type: RecentMutationType): void {
      const { core, objectId, profileId, recentDetails } = this
      const { success, data: objectType } = RecentMutationObjectType.safeParse(this.objectType)
      if (success) recordRecent(core, { type, objectId, objectType, profileId, ...recentDetails })
    }

    /** How the phone shows it as recent before the server knows of it. */
    protected get recentDetails(): Pick<RecentActivity, 'localizedName' | 'extraData'> {
      return {}
    }
  }
  return Played
}
