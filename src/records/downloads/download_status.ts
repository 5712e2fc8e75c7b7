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

const isOneOf =
  (...members: DownloadStatus[]) =>
  (status: DownloadStatus | undefined): boolean =>
    status !== undefined && members.includes(status)

export const isEnqueued = isOneOf('pending', 'enqueued', 'conversionEnqueued')
export const isPaused = isOneOf('paused', 'conversionPaused')
export const isInProgress = isOneOf('inProgress', 'conversionInProgress')
/** Its tracks are fetched again in another quality. */
export const isConversionStatus = isOneOf(
  'waitingToConvert',
  'conversionEnqueued',
  'conversionPaused',
  'conversionInProgress',
)

/** What an item of this status becomes when it waits in the queue. */
export const enqueuedTransitionValue = (status: DownloadStatus): DownloadStatus =>
  isConversionStatus(status) ? 'conversionEnqueued' : 'enqueued'

/** What an item of this status becomes when its tracks are being transferred. */
export const inProgressTransitionValue = (status: DownloadStatus): DownloadStatus =>
  isConversionStatus(status) ? 'conversionInProgress' : 'inProgress'

/** How far a single track has come. */
export const TrackDownloadStatus = z.enum([
  'pending',
  'waitingToConvert',
  'enqueued',
  'inProgress',
  'completed',
])
export type TrackDownloadStatus = z.infer<typeof TrackDownloadStatus>
