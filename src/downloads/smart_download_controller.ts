export type SmartDownloadUpdateRequestResult =
  | 'updatesReceived'
  | 'noUpdatesExist'
  | 'intervalNotExpired'
  | 'profileNotSelectedFailure'
  | 'notEnabled'
  | 'prohibitedByEnvironmentRules'
  | 'generalFailure'
  | 'notInitialized'

/** Keeps music on the phone that the server chooses. It chooses none yet. */
export class SmartDownloadController {
  readonly hasUpdateIntervalExpired: boolean = false
  /** In milliseconds; none before the first update. */
  readonly timeToUpdate: number | undefined

  async requestUpdate(_options: { forceUpdate?: boolean } = {}): Promise<SmartDownloadUpdateRequestResult> {
    return 'notEnabled'
  }
}
