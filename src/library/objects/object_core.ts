import type { JsonObject } from '#common/json_records.ts'
import type { ConnectivityStatus } from '#src/connectivity/network/answers/screen_answer.ts'
import type { PendingMutation } from '#src/database/pending_mutation.ts'
import type { PlayAction } from '#src/library/play_action.ts'
import type { PlayActionAgent } from '#src/transport/play_action_agent.ts'
import type { ContentApi } from './content_api.ts'
import type { CoreObjectsManager } from './core_objects_manager.ts'
import type { Track } from './track.ts'

/**
 * What library objects and their behaviours need of the `Core` that they belong to. The owner of a behaviour adds here
 * what it calls; the `Core` has all of it.
 */
export interface ObjectCore {
  readonly profileManager: { readonly selectedProfile: { readonly profileId: string } | undefined }
  readonly locationManager: { isAvailable(locationId: string): boolean }
  /** Follows the network and the user's wish to be offline. */
  readonly availabilityManager: { readonly hasConnectivity: boolean }
  readonly connectivity: { readonly status: ConnectivityStatus }
  readonly api: ContentApi
  readonly objects: CoreObjectsManager
  readonly pageCache: { isCached(path: string, parameters: JsonObject): Promise<boolean> }
  readonly mutationsManager: {
    /** Stores an edit, and has it synchronised. */
    handleMutation(mutation: PendingMutation): Promise<void>
  }
  readonly transport: {
    playTracks(
      sourceObjectId: string,
      action: PlayAction,
      sourceObjectType: string,
      tracks: readonly OfferedTrack[],
      options?: { mixId?: string; playActionAgent?: PlayActionAgent },
    ): void
  }
}

/** A track to be played, with the entry of the playlist that it comes from. */
export interface OfferedTrack {
  readonly track: Track
  readonly sourcePlaylistItemId?: string | undefined
}

export function selectedProfileId({ profileManager }: Pick<ObjectCore, 'profileManager'>): string {
  if (!profileManager.selectedProfile) throw new Error('No profile is selected')
  return profileManager.selectedProfile.profileId
}
