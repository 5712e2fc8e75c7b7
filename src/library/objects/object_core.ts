import type { Listenable } from '#common/change_notifier.ts'
import type { JsonObject } from '#common/json_records.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { ConnectivityStatus } from '#src/connectivity/network/answers/screen_answer.ts'
import type { MutationsManager } from '#src/library/edits/mutations_manager.ts'
import type { ListenLaterManager } from '#src/library/listen_later/listen_later_manager.ts'
import type { AlbumRatingManager } from '#src/library/marks/album_rating_manager.ts'
import type { BanManager } from '#src/library/marks/ban_manager.ts'
import type { FavoriteManager } from '#src/library/marks/favorite_manager.ts'
import type { LibraryManager } from '#src/library/marks/library_manager.ts'
import type { PlaylistManager } from '#src/library/playlists/playlist_manager.ts'
import type { RecentManager } from '#src/library/recents/recent_manager.ts'
import type { TagManager } from '#src/library/tags/tag_manager.ts'
import type { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { PlayActionAgent } from '#src/records/play_action_agent.ts'
import type { ContentApi } from './content_api.ts'
import type { CoreObjectsManager } from './core_objects_manager.ts'
import type { Downloadable } from './downloadable.ts'
import type { ModelObject } from './model_object.ts'
import type { Track } from './track.ts'

/**
 * What library objects and their behaviours need of the `Core` that they belong to. The owner of a behaviour adds here
 * what it calls; the `Core` has all of it.
 */
export interface ObjectCore {
  readonly store: Store
  /**
   * Can be listened to as well as read. The selected profile may be undefined, so code that can't
   * go on without one should use selectedProfileId below.
   */
  readonly profileManager: Listenable & {
    readonly selectedProfile: { readonly profileId: string } | undefined
  }
  readonly locationManager: { isAvailable(locationId: string): boolean }
  /** Follows the network and the user's wish to be offline. */
  readonly availabilityManager: { readonly hasConnectivity: boolean }
  /**
   * Kept apart from hasConnectivity above: this is a status with named values, not a yes or no.
   */
  readonly connectivity: { readonly status: ConnectivityStatus }
  readonly api: ContentApi
  readonly objects: CoreObjectsManager
  /** The folder with the files of downloaded tracks. */
  readonly mediaDirectory: string
  /**
   * Starting and cancelling take the object itself, which must be both downloadable and a model
   * object. Removal takes an id, so it can be asked for without the object at hand.
   */
  readonly downloadManager: {
    readonly downloadDataCache: { requestNotifyDownloadStatus(item: Downloadable & ModelObject): void }
    download(item: Downloadable & ModelObject): Promise<void>
    /** False when there was none. */
    cancelDownload(item: Downloadable & ModelObject): Promise<boolean>
    removeDownloadedItem(itemId: string): Promise<void>
  }
  /**
   * The parameters count as well as the path: the same page can be cached for one profile and not
   * for another.
   */
  readonly pageCache: { isCached(path: string, parameters: JsonObject): boolean }
  readonly mutationsManager: Pick<MutationsManager, 'handleMutation'>
  readonly favoriteManager: FavoriteManager
  readonly libraryManager: LibraryManager
  readonly banManager: BanManager
  readonly albumRatingManager: AlbumRatingManager
  readonly listenLaterManager: ListenLaterManager
  readonly recentManager: RecentManager
  readonly playlistManager: PlaylistManager
  readonly tagManager: TagManager
  /**
   * These calls return nothing, so a caller can't wait for playback to start or learn from a
   * result whether it did.
   */
  readonly transport: {
    playTracks(
      sourceObjectId: string | undefined,
      action: PlayAction,
      sourceObjectType: string,
      tracks: readonly TrackWithSourcePlaylistItemId[],
      options?: { mixId?: string | undefined; playActionAgent?: PlayActionAgent },
    ): void
    playArtist(profileId: string, artistId: string, name: string): void
    playArtistRadio(mode: 'user', profileId: string, artistId: string): void
    playGenreRadio(mode: 'user', profileId: string, genreId: string): void
    playAlbumRadio(profileId: string, albumId: string): void
    playTrackRadio(profileId: string, trackId: string): void
    clear(mode: 'upcoming'): void
    /**
     * The stream may be undefined, but it has to be passed explicitly.
     */
    playRadioStream(stationInfo: StationInfo, radioStream: RadioStream | undefined): void
  }
}

/** A track to be played, with the entry of the playlist that it comes from. */
export interface TrackWithSourcePlaylistItemId {
  readonly track: Track
  /**
   * Names the entry rather than the track, because a track id can't tell two entries with the same
   * track apart.
   */
  readonly sourcePlaylistItemId?: string | undefined
}

/**
 * Asks for nothing but the profile manager, so a partial core will do. The profile is read at each
 * call, so a caller that keeps the id won't notice when another profile is selected.
 */
export function selectedProfileId({ profileManager }: Pick<ObjectCore, 'profileManager'>): string {
  if (!profileManager.selectedProfile) throw new Error('No profile is selected')
  return profileManager.selectedProfile.profileId
}
