import * as z from 'zod'
import { readableItems, readableListOf } from '#common/json_records.ts'
import { SyncMetadataObject } from '../sync_metadata_object.ts'
import type { DownloadQualityLevel } from './download_quality_level.ts'

export const EstimatedTrackDownloadSize = z.object({ trackId: z.string(), estimatedSizeBytes: z.number() })
export type EstimatedTrackDownloadSize = z.infer<typeof EstimatedTrackDownloadSize>

/** How large the files of an album or a playlist would be. */
export const EstimatedDownloadSize = z.object({ tracks: z.array(EstimatedTrackDownloadSize) })
export type EstimatedDownloadSize = z.infer<typeof EstimatedDownloadSize>

/** Asks the server to choose what should be on the phone. */
export interface SmartDownloadRequest {
  /** How far the library has been synchronised. */
  readonly token: string
  readonly availableStorageBytes: number
  readonly profileId: string
  readonly downloadQuality: DownloadQualityLevel
}

export const SmartDownloadResponse = z.object({
  // Without it, it is no answer: nothing may be removed for it.
  download: readableItems(SyncMetadataObject),
  remove: readableListOf(SyncMetadataObject),
})
export type SmartDownloadResponse = z.infer<typeof SmartDownloadResponse>
