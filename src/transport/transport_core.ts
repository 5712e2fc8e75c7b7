/*
 * Declares, as types only, the part of the application's core that the transport and its helpers
 * may use. It widens PlaybackCore and picks single members from larger services, so a test can
 * supply a small object and a new dependency has to be named here first.
 */
import type { JsonObject } from '#common/json_records.ts'
import type { PlaybackRelay } from '#src/connectivity/playback_relay.ts'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import type { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import type { ArtworkCache } from '#src/library/images/artwork_cache.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { TarnMobileService } from '#src/server_api/tarn_mobile_service.ts'
import type { PlaybackCore } from './playback_core.ts'

/** What the transport needs of the `Core`, with what those need who play for it. */
export interface TransportCore extends PlaybackCore {
  readonly profileManager: Pick<ObjectCore['profileManager'], 'selectedProfile'>
  readonly availabilityManager: ObjectCore['availabilityManager']
  readonly objects: Pick<ObjectCore['objects'], 'readObject'>
  /**
   * The template type takes in whatever members of the service begin with tarnRadio, so a new one
   * is available here without being listed.
   */
  readonly api: PlaybackCore['api'] &
    Pick<
      TarnMobileService,
      | 'profileId'
      | 'confirmDeviceTakeover'
      | 'dropDeviceTakeover'
      | Extract<keyof TarnMobileService, `tarnRadio${string}`>
    >
  readonly connectivity: PlaybackCore['connectivity'] &
    Pick<
      MainConnectivityPort,
      'status' | 'statusChanges' | 'screenChanges' | 'cacheScope' | 'probeAfterFailure'
    >
  readonly cache: { readonly artworkCache: Pick<ArtworkCache, 'getImageData'> }
  readonly connectivityAppStart: { readonly playbackRelay: Pick<PlaybackRelay, 'report'> }
  /**
   * May be undefined, so users have to check before reading the settings.
   */
  readonly dspPresetsManager: (NonNullable<PlaybackCore['dspPresetsManager']> & DspPresets) | undefined
}

interface DspPresets {
  readonly playbackSettingsNotifier: {
    readonly playbackSettings: { encodeForPlaybackEngine(): JsonObject }
  }
  /** Makes one for a device that has none. */
  getPresetFor(device: AudioOutputDevice): unknown
}
