import { utcNow } from '#common/utc_time.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { inProgressTransitionValue } from '#src/records/downloads/download_status.ts'

/** What the item asks for and has no whole file of, whether one is on its way or nobody has noted it down. */
export function missingTracks({ requestedTrackIds }: DownloadableEntity, store: Store): string[] {
  const finished = { trackId: oneOf(requestedTrackIds), dbStatus: 'completed' }
  const isThere = new Set(store.box(TrackDownloadEntity).query(finished).values('trackId'))
  return requestedTrackIds.filter(id => !isThere.has(id))
}

/**
 * Notes that a track's file is whole and in its place, and completes the items that had only waited for it. None when
 * nobody wants the track any more.
 */
export function completeDownload(
  store: Store,
  trackId: string,
  downloadedSize: number,
): TrackDownloadEntity | undefined {
  return store.runInTransaction('write', () => {
    const tracks = store.box(TrackDownloadEntity)
    // As it is now: items may have come and gone during the transfer.
    const track = tracks.query({ trackId }).findFirst()
    if (!track) return undefined
    track.status = 'completed'
    track.downloadedSize = downloadedSize
    track.completedAt = utcNow()
    Loggers.dbOperation.fine(() => `Mark mark track as completed ${trackId}`)
    tracks.put(track)
    const items = store.box(DownloadableEntity).query({ objectId: oneOf(track.referencedBy) })
    for (const item of items.find()) maybeCompleteDownload(store, item)
    return track
  })
}

/** One of the item's tracks is complete, so it is in progress at least. */
function maybeCompleteDownload(store: Store, item: DownloadableEntity): void {
  const before = item.status
  item.status = inProgressTransitionValue(before)
  if (missingTracks(item, store).length === 0) {
    item.status = 'completed'
    item.completedAt = utcNow()
  }
  if (item.status === before) return
  store.box(DownloadableEntity).put(item)
  Loggers.dbOperation.fine(() => `Update ${item.objectType} download status: DownloadStatus.${item.status}`)
}
