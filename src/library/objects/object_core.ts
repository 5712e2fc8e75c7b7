import type { JsonObject } from '#common/json_records.ts'
import type { ContentApi } from './content_api.ts'
import type { CoreObjectsManager } from './core_objects_manager.ts'

/**
 * What library objects and their behaviours need of the `Core` that they belong to. The owner of a behaviour adds here
 * what it calls; the `Core` has all of it.
 */
export interface ObjectCore {
  readonly profileManager: { readonly selectedProfile: { readonly profileId: string } | undefined }
  readonly locationManager: { isAvailable(locationId: string): boolean }
  /** Follows the network and the user's wish to be offline. */
  readonly availabilityManager: { readonly hasConnectivity: boolean }
  readonly connectivity: {
    /** "available" when requests to the server may go now. */
    readonly status: string
  }
  readonly api: ContentApi
  readonly objects: CoreObjectsManager
  readonly pageCache: { isCached(path: string, parameters: JsonObject): Promise<boolean> }
}
