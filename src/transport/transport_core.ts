import type { Store } from '#platform/object_store/store.ts'
import type { ArtworkCache } from '#src/app/caches/artwork_cache.ts'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import type { CoreDisposer } from '#src/core/core_disposer.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { API } from '#src/server_api/api.ts'

/** The user's consent to end the playing on another device, which holds for a short while. */
export interface DeviceTakeoverConsent {
  confirmDeviceTakeover(): void
  deviceTakeoverDeadline: Date | undefined
}

/** What the transport and those who play for it need of the `Core`. Whoever needs more adds it here. */
export interface TransportCore {
  readonly profileManager: ObjectCore['profileManager']
  readonly objects: Pick<ObjectCore['objects'], 'readObject'>
  readonly api: Pick<API, 'profileId' | Extract<keyof API, `tarnRadio${string}`>>
  readonly connectivity: Pick<
    MainConnectivityPort,
    'status' | 'statusChanges' | 'screenChanges' | 'cacheScope' | 'probeAfterFailure'
  >
  readonly store: Store
  readonly artworkCache: Pick<ArtworkCache, 'getImageData'>
  readonly disposer: CoreDisposer
  /** By which the connectivity layer knows whether music plays. */
  readonly playbackRelay: { report(isPlaying: boolean): void }
  readonly mobileService: DeviceTakeoverConsent
}
