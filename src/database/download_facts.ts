import { isEqual } from '#common/equality.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import {
  type DownloadableRequestContextType,
  requestContextTypeOf,
} from '#src/records/downloads/downloadable_request_context_type.ts'
import { DownloadableEntity } from './downloadable_entity.ts'
import { type DownloadedTrackFormat, TrackDownloadEntity } from './track_download_entity.ts'

/** What the records say of the download of an album or a playlist. */
export interface DownloadFacts {
  /** None when nobody wants it on the phone. */
  readonly status: DownloadStatus | undefined
  /** 1 for all of it. May go beyond, since sizes are estimates. */
  readonly progress: number
  readonly finishedTracks: number
  /** Of finished tracks, in bytes. */
  readonly downloadedSize: number
  readonly completedAt: Date | undefined
  readonly requestContextType: DownloadableRequestContextType
  /** The different ones of its tracks; none stands for tracks that tell nothing of theirs. */
  readonly formats: readonly (DownloadedTrackFormat | undefined)[]
  /** That of most of its tracks. */
  readonly quality: DownloadQualityLevel | undefined
}

const nothing: DownloadFacts = {
  status: undefined,
  progress: 0,
  finishedTracks: 0,
  downloadedSize: 0,
  completedAt: undefined,
  requestContextType: 'manual',
  formats: [],
  quality: undefined,
}

export function downloadFactsOf(objectId: string, store: Store): DownloadFacts {
  const item = store.box(DownloadableEntity).query({ objectId }).findFirst()
  if (!item) return nothing
  // By their names: to look for the item in the records of all tracks would take longer the more there are.
  const requested = store
    .box(TrackDownloadEntity)
    .query({ trackId: oneOf(item.requestedTrackIds) })
    .find()
  const referencing = requested.filter(({ referencedBy }) => referencedBy.includes(objectId))
  const finished = referencing.filter(({ dbStatus }) => dbStatus === 'completed')
  const isComplete = item.dbStatus === 'completed'
  return {
    status: item.status,
    progress: isComplete ? 1 : progressOf(referencing),
    finishedTracks: (isComplete && item.requestedTrackIds.length) || finished.length,
    downloadedSize: finished.reduce((sum, { downloadedSize }) => sum + downloadedSize, 0),
    completedAt: isComplete ? dateOf(item.completedAt ?? item.requestedAt) : undefined,
    requestContextType: requestContextTypeOf(item.requestContext),
    formats: formatsOf(requested),
    quality: commonestQuality(requested),
  }
}

/** The same in a queue for background work. */
export const readDownloadFacts = threadFunction(import.meta.url, 'readDownloadFacts', downloadFactsOf)

function progressOf(tracks: readonly TrackDownloadEntity[]): number {
  const size = tracks.reduce((sum, { fileSize = 0 }) => sum + fileSize, 0)
  return size > 0 ? tracks.reduce((sum, { downloadedSize }) => sum + downloadedSize, 0) / size : 0
}

function dateOf(text: string): Date | undefined {
  const date = new Date(text)
  return Number.isNaN(date.getTime()) ? undefined : date
}

function formatsOf(tracks: readonly TrackDownloadEntity[]): (DownloadedTrackFormat | undefined)[] {
  const formats: (DownloadedTrackFormat | undefined)[] = []
  for (const { downloadedFormat } of tracks) {
    if (!formats.some(format => isEqual(format, downloadedFormat))) formats.push(downloadedFormat)
  }
  return formats
}

function commonestQuality(tracks: readonly TrackDownloadEntity[]): DownloadQualityLevel | undefined {
  const counts = new Map<DownloadQualityLevel | undefined, number>()
  for (const { quality } of tracks) counts.set(quality, (counts.get(quality) ?? 0) + 1)
  return [...counts].sort(([, one], [, other]) => one - other).at(-1)?.[0]
}
