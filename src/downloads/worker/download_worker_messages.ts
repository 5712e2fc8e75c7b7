import type { AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import type { ThermalStatus } from '#src/bits/remote_config.ts'
import type { ConnectivityIsolateParams } from '#src/connectivity/workers/connectivity_isolate_shell.ts'
import type { DownloadItemRequest } from '#src/records/downloads/download_item_request.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import type { DownloadableRemovalReason } from '#src/records/downloads/downloadable_removal_reason.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import type { DownloadFlowState, DownloadQueueItems } from '../download_flow_state.ts'
import type { PauseReason } from '../pause_reason.ts'

/** What the worker starts with. */
export interface DownloadManagerIsolateParams extends ConnectivityIsolateParams {
  /** Directory of the store. */
  readonly storeDir: string
  readonly mediaDir: string
  readonly imageCacheDir: string
  readonly quality: DownloadQualityLevel
  /** The free space that must be left. */
  readonly outOfStorageThresholdBytes: number
  readonly maxAcceptableThermalState: ThermalStatus
  /** Without the application's screen. */
  readonly isBackgroundExecution: boolean
  /** In bytes, as last read; 0 when it wasn't. */
  readonly freeDiskSpace: number
  readonly isAppBackgrounded: boolean
  readonly thermalStatus: ThermalStatus
}

/** What the manager asks of the worker, by the message's type. Everything is answered, most of it with nothing. */
export interface DownloadCommands {
  download_item: DownloadItemRequest
  /** Albums, by their ids, for the user. */
  download_all: readonly string[]
  notify_app_backgrounded: boolean
  cancel_download_of_tracks: readonly string[]
  set_user_pause: boolean
  /** Answered when nothing is written any more. */
  set_moving_media: boolean
  change_quality: DownloadQualityLevel
  /** They have changed. */
  reload_preferences: undefined
  /** Ends the worker, so nobody must wait for an answer. */
  prepare_for_closing: undefined
  /** "manual" or "smart"; none for everything. Answered when it is done. */
  cancel_all: string | undefined
  update_thermal_status: ThermalStatus
  /** Answered when it is done. */
  remove_downloaded_items: {
    readonly itemIds: readonly string[]
    readonly removalReason: DownloadableRemovalReason
  }
  /** Answered with a boolean. */
  has_download_work: undefined
  /** In bytes. */
  free_disk_space: number
}

/** What the worker tells the manager, by the message's type. */
export interface DownloadReports {
  mark_item_with_download_status: {
    readonly objectId: string
    readonly overwrite: boolean
    readonly status: DownloadStatus
  }
  /** Tracks whose status should be looked at again. */
  mark_tracks_as_downloaded: readonly string[]
  /** Properties of the event about a track's transfer, whether it succeeded or not. */
  download_analytics: AnalyticsProperties
  analytics_event: { readonly type: string; readonly properties: Readonly<Record<string, string>> }
  removed_download_items_notification: readonly ObjectId[]
  /** Tracks, by their ids. */
  removed_download_tracks_notification: readonly string[]
  /** Items, by their ids. */
  download_items_to_update_notification: readonly string[]
  download_progress: undefined
  item_download_complete: {
    readonly item: ObjectId
    /** Of all its tracks, in bytes. */
    readonly size: number
    /** Smart downloads that still wait. */
    readonly queuedSmartRequests: number
    readonly requestContext: string | undefined
  }
  /** After the last attempt. */
  item_download_failed: {
    readonly item: ObjectId
    readonly queuedSmartRequests: number
    readonly requestContext: string | undefined
  }
  download_queue_state: { readonly queuedSmartRequests: number; readonly queuedRequests: number }
  download_flow_state: DownloadFlowState
  /** An album's id. The only report whose answer the worker waits for: when the cover is kept. */
  cache_album_image: string
  pause_state_notification: { readonly isPaused: boolean; readonly reason: PauseReason | undefined }
  download_queue_items: DownloadQueueItems
  /** Items whose records have changed, by their ids. */
  cache_update_request: readonly string[]
  /** Items that must be in the data cache. */
  cache_update_request_by_object_id: readonly ObjectId[]
}

export type SendReport = <K extends keyof DownloadReports>(
  type: K,
  ...payload: DownloadReports[K] extends undefined ? [] : [payload: DownloadReports[K]]
) => void
