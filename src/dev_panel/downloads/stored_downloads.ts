import { FileSize } from '#common/file_size.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { DiskUsage } from '#src/downloads/storage/disk_usage.ts'
import { CoreObjectStates } from '#src/library/objects/stored_states.ts'
import type { DownloadableRequestContextType } from '#src/records/downloads/downloadable_request_context_type.ts'
import { packRows } from './packed_rows.ts'

// Asked of all records of the downloads, which may be very many, in another thread.

export interface ListedItem {
  readonly objectId: string
  readonly objectType: string
  readonly requestContext: string | undefined
  readonly status: string
  /** Of an album. */
  readonly title: string | undefined
}

/** What is on the phone or to come, the tracks as rows. Those that the phone knows nothing of are left out. */
export const listDownloads = threadFunction(import.meta.url, 'listDownloads', (store: Store) => {
  const states = store.box(CoreObjectState)
  const titleOf = (objectId: string) =>
    CoreObjectStates.get(objectId, states)?.metadata?.['title'] as string | undefined
  const items = store
    .box(DownloadableEntity)
    .getAll()
    .map(({ objectId, objectType, requestContext, dbStatus }): ListedItem => {
      return { objectId, objectType, requestContext, status: dbStatus, title: titleOf(objectId) }
    })
  const tracks = store
    .box(TrackDownloadEntity)
    .getAll()
    .flatMap(({ trackId, referencedBy }) => {
      const title = titleOf(trackId)
      return title === undefined ? [] : [[title, referencedBy.join(', '), trackId]]
    })
  return { items, tracks: packRows(tracks) }
})

/** All files of the downloads, as rows. */
export const listFiles = threadFunction(import.meta.url, 'listFiles', async (directory: string) => {
  const files = await DiskUsage.filesBelow(directory)
  return packRows(files.map(({ path, size }) => [path, FileSize.getReadableSize(size)]))
})

export interface CompletedDownloads {
  /** In bytes. */
  readonly size: number
  readonly albums: number
  readonly playlists: number
  readonly tracks: number
}

function completedOf(context: DownloadableRequestContextType, store: Store): CompletedDownloads {
  const completed = store
    .box(DownloadableEntity)
    .query({ dbStatus: 'completed', requestContext: context })
    .find()
  const trackIds = new Set(completed.flatMap(({ requestedTrackIds }) => requestedTrackIds))
  const tracks = store
    .box(TrackDownloadEntity)
    .query({ trackId: oneOf([...trackIds]) })
    .find()
  const countOf = (type: string) => completed.filter(({ objectType }) => objectType === type).length
  return {
    size: tracks.reduce((sum, { fileSize = 0 }) => sum + fileSize, 0),
    albums: countOf('album'),
    playlists: countOf('playlist'),
    tracks: trackIds.size,
  }
}

export type CompletedDownloadsByContext = Readonly<Record<DownloadableRequestContextType, CompletedDownloads>>

/** What is on the phone as a whole, by who wanted it. A track that several of them need counts once. */
export const countCompletedDownloads = threadFunction(
  import.meta.url,
  'countCompletedDownloads',
  (store: Store): CompletedDownloadsByContext => ({
    smart: completedOf('smart', store),
    manual: completedOf('manual', store),
  }),
)
