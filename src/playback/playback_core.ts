import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import type { CoreDisposer } from '#src/core/core_disposer.ts'
import type { StreamingQualityLevel } from '#src/preferences/streaming_quality_level.ts'
import type { API } from '#src/server_api/api.ts'
import type { ApiResponse } from '#src/server_api/api_response.ts'
import type { DeviceTakeover } from '#src/server_api/playback_addresses.ts'
import type { AudioOutputDevice } from './audio_output_device.ts'
import type { ReportingCore } from './playback_analytics.ts'
import type { StreamingQualityManager } from './streaming_quality_manager.ts'

/** Where the sound of a track is to be had. */
export interface MediaAddresses {
  /** Best first. A refusal fails with the service's own word for it. */
  getPlaybackUris(
    quality: StreamingQualityLevel,
    playbackTrackId: string,
    deviceTakeover: DeviceTakeover,
  ): Promise<ApiResponse<string[]>>
  /** Whether the user agreed just now to end the playing on another device; good for one request. */
  takeDeviceTakeover(): DeviceTakeover
  /** The address, or a playlist's text, with the server's addresses in full. */
  transformPlaybackUri(address: string): Promise<string>
}

/** What playing needs of a server's `Core`. */
export interface PlaybackCore extends ReportingCore {
  readonly api: Pick<API, 'getPlaybackInfo'>
  readonly connectivity: Pick<MainConnectivityPort, 'read' | 'endpointToUseChanges'>
  readonly disposer: CoreDisposer
  /** Where the files of downloaded tracks are. */
  readonly mediaDirectory: string
  readonly mobileService: MediaAddresses
  readonly streamingQualityManager: Pick<StreamingQualityManager, 'getQuality'>
  /** None until a profile is selected. */
  readonly dspPresetsManager:
    | { readonly selectedPreset: { readonly name: string }; readonly currentDevice: AudioOutputDevice }
    | undefined
  /** What is remembered of how well playing goes, to know when to ask for a review. */
  readonly reviewReadiness:
    | { recordProblem(): void; recordTrackPlayed(lengthSeconds: number, playedSeconds: number): void }
    | undefined
  /** Holds the library's synchronisation up for a moment. */
  preventSync(): void
}
