import type { ThermalStatus } from '#src/bits/remote_config.ts'

/** How many requests a stage of the downloads has. */
export interface DownloadFlowQueueState {
  /** Those that wait. */
  readonly queueSize: number
  /** Those in progress. */
  readonly ongoingSize: number
}

/** What the worker is doing, for developers and for who wants to know whether anything is on its way. */
export interface DownloadFlowState {
  readonly paused: boolean
  readonly connection:
    | {
        readonly state: string
        readonly baseUrl: string | undefined
        readonly connectivityResult: string
      }
    | undefined
  readonly entityStage: DownloadFlowQueueState
  readonly imageStage: DownloadFlowQueueState
  readonly detailsPageStage: DownloadFlowQueueState
  readonly downloadStage: DownloadFlowQueueState
  /** In bytes: with less free space nothing is downloaded. */
  readonly storageThreshold: number
  /** In bytes. */
  readonly freeDiskSpace: number | undefined
  readonly thermalStatus: ThermalStatus
  /** Covers that are still to be kept. */
  readonly pendingImages: number
}

const empty: DownloadFlowQueueState = { queueSize: 0, ongoingSize: 0 }

/** Until the worker has said anything. */
export const initialDownloadFlowState: DownloadFlowState = {
  paused: false,
  connection: undefined,
  entityStage: empty,
  imageStage: empty,
  detailsPageStage: empty,
  downloadStage: empty,
  storageThreshold: 0,
  freeDiskSpace: undefined,
  thermalStatus: 'none',
  pendingImages: 0,
}

const hasRequests = ({ queueSize, ongoingSize }: DownloadFlowQueueState) => queueSize > 0 || ongoingSize > 0

/** Pages and covers don't count. */
export const hasActiveDownloads = ({ entityStage, downloadStage }: DownloadFlowState): boolean =>
  hasRequests(entityStage) || hasRequests(downloadStage)

/** By their object ids. */
export interface DownloadQueueItems {
  readonly currentItemId: string | undefined
  /** In the order in which they will come. */
  readonly queuedItemIds: readonly string[]
}
