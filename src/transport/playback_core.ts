import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import type { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import type { TarnMobileService } from '#src/server_api/tarn_mobile_service.ts'
import type { StreamingQualityManager } from '#src/transport/streaming_quality_manager.ts'
import type { ReportingCore } from './analytics/playback_analytics.ts'

/** What playing needs of a server's `Core`. */
export interface PlaybackCore extends ReportingCore {
  readonly api: Pick<
    TarnMobileService,
    'getPlaybackInfo' | 'getPlaybackUris' | 'takeDeviceTakeover' | 'transformPlaybackUri'
  >
  readonly connectivity: Pick<MainConnectivityPort, 'read' | 'endpointToUseChanges'>
  readonly disposer: CoreDisposer
  /** Where the files of downloaded tracks are. */
  readonly mediaDirectory: string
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
