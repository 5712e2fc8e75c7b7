import { existsSync } from 'node:fs'
import { readdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { safeFileName, tempFilePath, temporaryPrefix, trackFilePath } from '#src/database/track_files.ts'
import type { DownloadableRemovalReason } from '#src/records/downloads/downloadable_removal_reason.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { DownloadMutations } from '../download_mutations.ts'

interface RemovalOptions {
  readonly itemIds: readonly string[]
  readonly removalReason: DownloadableRemovalReason
  readonly mediaDir: string
  readonly store: Store
  /** Asked only when there is something to remove. Fails when none is selected. */
  profileId(): string
  /** Resolves when nothing is written for these tracks any more. */
  cancelTransfers(trackIds: readonly string[]): Promise<void>
}

export interface Removal {
  readonly items: readonly ObjectId[]
  /** Tracks that nothing else needs. */
  readonly trackIds: readonly string[]
  /** Items that had a track in common with the removed ones, and those themselves. */
  readonly affectedItemIds: readonly string[]
}

/**
 * Forgets items and the tracks that only they needed. The records go first, all at once: files that nobody knows any
 * more are found by `deleteUnknownFiles` if this is cut off.
 */
export async function removeDownloadedItems(options: RemovalOptions): Promise<Removal> {
  const { cancelTransfers, itemIds, mediaDir, removalReason, store } = options
  const itemBox = store.box(DownloadableEntity)
  const trackBox = store.box(TrackDownloadEntity)
  const itemsNow = () => itemBox.query({ objectId: oneOf(itemIds) }).find()
  const tracksOf = (items: readonly DownloadableEntity[]) =>
    trackBox.query({ trackId: oneOf(items.flatMap(({ requestedTrackIds }) => requestedTrackIds)) }).find()

  const found = itemsNow()
  if (found.length === 0) return { items: [], trackIds: [], affectedItemIds: [] }
  const profileId = options.profileId()
  const unfinished = tracksOf(found).filter(({ dbStatus }) => dbStatus !== 'completed')
  await cancelTransfers(unfinished.map(({ trackId }) => trackId))

  const removal = store.runInTransaction('write', () => {
    const items = itemsNow()
    const tracks = tracksOf(items)
    const affectedItemIds = [...new Set(tracks.flatMap(({ referencedBy }) => referencedBy))]
    const removed = new Set(items.map(({ objectId }) => objectId))
    for (const track of tracks) track.referencedBy = track.referencedBy.filter(id => !removed.has(id))
    const orphans = tracks.filter(({ referencedBy }) => referencedBy.length === 0)
    store.box(PendingMutation).putMany(
      items.map(({ objectId, objectType, requestContext: downloadMode = 'manual' }) =>
        DownloadMutations.markDownloadAsRemovedMutation({
          ...{ objectId, objectType, profileId, downloadMode, removalReason },
        }),
      ),
    )
    trackBox.removeMany(orphans.map(({ id }) => id))
    trackBox.putMany(tracks.filter(({ referencedBy }) => referencedBy.length > 0))
    itemBox.removeMany(items.map(({ id }) => id))
    return {
      items: items.map(({ objectId, objectType }) => ({ objectId, objectType })),
      trackIds: orphans.map(({ trackId }) => trackId),
      affectedItemIds,
    }
  })
  for (const trackId of removal.trackIds) {
    const path = trackFilePath(mediaDir, trackId)
    await rm(path, { force: true })
    await rm(tempFilePath(path), { force: true })
  }
  return removal
}

/** What outlasts a logout is noted there, and the store doesn't know it meanwhile. */
export const persistedDownloadsPath = (mediaDir: string): string =>
  join(dirname(mediaDir), 'persisted_downloads.json')

/** Clears up behind transfers and removals that were cut off. Gives how many files nobody knew. */
export async function deleteUnknownFiles(mediaDir: string, store: Store): Promise<number> {
  if (existsSync(persistedDownloadsPath(mediaDir))) return 0
  // The files first: a track that comes meanwhile has its record before its file.
  const entries = await readdir(mediaDir, { withFileTypes: true }).catch(() => [])
  const trackIds = store.box(TrackDownloadEntity).query().values('trackId')
  const known = new Set(trackIds.flatMap(id => [id, safeFileName(id)]))
  const isUnknown = (name: string) =>
    name.startsWith(temporaryPrefix) || !(name.startsWith('.') || known.has(name))
  const unknown = entries.filter(entry => entry.isFile() && isUnknown(entry.name))
  for (const { name } of unknown) await rm(join(mediaDir, name), { force: true })
  return unknown.length
}
