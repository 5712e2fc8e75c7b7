import * as z from 'zod'

/** How far an album or playlist has come. */
export const DownloadStatus = z.enum([
  'pending',
  'enqueued',
  'conversionEnqueued',
  'paused',
  'conversionPaused',
  'inProgress',
  'conversionInProgress',
  'completed',
  'initializing',
  'waitingToConvert',
  'failed',
])
export type DownloadStatus = z.infer<typeof DownloadStatus>

/** How far a single track has come. */
export const TrackDownloadStatus = z.enum([
  'pending',
  'waitingToConvert',
  'enqueued',
  'inProgress',
  'completed',
])
export type TrackDownloadStatus = z.infer<typeof TrackDownloadStatus>
