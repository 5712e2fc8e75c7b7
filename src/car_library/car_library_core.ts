/*
 * Narrows the core to what the car library uses, so its classes can be given less than the whole.
 * CarLibraryClient, for one, posts through connectivity, reads browser pages through api and ties
 * its listeners to disposer.
 */
import type { AppConnectivityPort } from '#src/connectivity/launch/app_connectivity_port.ts'
import type { DownloadManager } from '#src/downloads/download_manager.ts'
import type { ArtworkCache } from '#src/library/images/artwork_cache.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import type { TarnMobileService } from '#src/server_api/tarn_mobile_service.ts'

/** What cars and voices need of the `Core` to read its library. */
export interface CarLibraryCore extends ObjectCore {
  readonly api: TarnMobileService
  /**
   * Narrowed to the one method that CarPictures calls.
   */
  readonly cache: { readonly artworkCache: Pick<ArtworkCache, 'getImageData'> }
  readonly connectivity: AppConnectivityPort
  readonly disposer: CoreDisposer
  readonly downloadManager: DownloadManager
  readonly flags: { readonly enableBoxSets: boolean; readonly enableFocus: boolean }
}
