import type { DownloadCore, DownloadManager } from './download_manager.ts'

export type SmartDownloadUpdateRequestResult =
  | 'updatesReceived'
  | 'noUpdatesExist'
  | 'intervalNotExpired'
  | 'profileNotSelectedFailure'
  | 'notEnabled'
  | 'prohibitedByEnvironmentRules'
  | 'generalFailure'
  | 'notInitialized'

export type SmartDownloadState = 'idle' | 'active' | 'paused' | 'forciblyPaused'

/** Keeps music on the phone that the server chooses. It chooses none yet. */
export class SmartDownloadController {
  readonly state: SmartDownloadState = 'idle'
  readonly hasUpdateIntervalExpired: boolean = false
  /** In milliseconds; none before the first update. */
  readonly timeToUpdate: number | undefined

  // biome-ignore lint/complexity/noUselessConstructor: what it will need
  constructor(_core: DownloadCore, _downloads: DownloadManager) {}

  /** When the manager begins. */
  init(): void {}

  dispose(): void {}

  async requestUpdate(_options: { forceUpdate?: boolean } = {}): Promise<SmartDownloadUpdateRequestResult> {
    return 'notEnabled'
  }
}
