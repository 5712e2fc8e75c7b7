import { existsSync, rmSync, statSync } from 'node:fs'
import { readdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { differs, oneOf } from '#platform/object_store/conditions.ts'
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
  /** Resolves when nothing is written for these items and tracks any more. */
  cancelTransfers(trackIds: readonly string[], itemIds: readonly string[]): Promise<void>
}

/** The user has no part in these. What the user has made their own since it was chosen for removal stays. */
const smartReasons: ReadonlySet<DownloadableRemovalReason> = new Set([
  'content_rotation',
  'cancel_pending_smart_download',
])
const mayRemove = ({ requestContext }: DownloadableEntity, reason: DownloadableRemovalReason): boolean =>
  requestContext === 'smart' || !smartReasons.has(reason)

export interface Removal {
  readonly items: readonly ObjectId[]
  /** Tracks that nothing else needs. */
  readonly trackIds: readonly string[]
  /** Items that had a track in common with the removed ones, and those themselves. */
  readonly affectedItemIds: readonly string[]
}

/**
 * Forgets items and the tracks that only they needed. The records of an item go first, all at once: files that nobody
 * knows any more are found by `deleteUnknownFiles` if this is cut off.
 */
export async function removeDownloadedItems(options: RemovalOptions): Promise<Removal> {
  const { cancelTransfers, itemIds, mediaDir, store } = options
  const found = store
    .box(DownloadableEntity)
    .query({ objectId: oneOf(itemIds) })
    .find()
    .filter(item => mayRemove(item, options.removalReason))
  if (found.length === 0) return { items: [], trackIds: [], affectedItemIds: [] }
  const profileId = options.profileId()
  const trackIds = [...new Set(found.flatMap(({ requestedTrackIds }) => requestedTrackIds))]
  const unfinished = { trackId: oneOf(trackIds), dbStatus: differs('completed') }
  await cancelTransfers(
    store.box(TrackDownloadEntity).query(unfinished).values('trackId'),
    found.map(({ objectId }) => objectId),
  )

  const items: ObjectId[] = []
  const orphans: string[] = []
  const affected = new Set<string>()
  for (const { objectId } of found) {
    await nextTurn()
    const removed = store.runInTransaction('write', () => removeRecords(objectId, profileId, options))
    if (!removed) continue
    items.push(removed.item)
    for (const id of removed.affectedItemIds) affected.add(id)
    orphans.push(...removed.trackIds)
    await deleteTrackFiles(removed.trackIds, mediaDir, store)
  }
  return { items, trackIds: orphans, affectedItemIds: [...affected] }
}

/** Of tracks whose records have gone. One that something else has wanted since then keeps its files. */
export async function deleteTrackFiles(
  trackIds: readonly string[],
  mediaDir: string,
  store: Store,
): Promise<void> {
  for (const trackId of trackIds) {
    if (store.box(TrackDownloadEntity).query({ trackId }).count() > 0) continue
    const path = trackFilePath(mediaDir, trackId)
    await rm(path, { force: true })
    await rm(tempFilePath(path), { force: true })
  }
}

function removeRecords(objectId: string, profileId: string, { removalReason, store }: RemovalOptions) {
  const items = store.box(DownloadableEntity)
  const item = items.query({ objectId }).findFirst()
  if (!item || !mayRemove(item, removalReason)) return undefined
  const { objectType, requestContext: downloadMode = 'manual' } = item
  const trackBox = store.box(TrackDownloadEntity)
  const tracks = trackBox.query({ trackId: oneOf(item.requestedTrackIds) }).find()
  const affectedItemIds = tracks.flatMap(({ referencedBy }) => referencedBy)
  for (const track of tracks) track.referencedBy = track.referencedBy.filter(id => id !== objectId)
  const orphans = tracks.filter(({ referencedBy }) => referencedBy.length === 0)
  store.box(PendingMutation).put(
    DownloadMutations.markDownloadAsRemovedMutation({
      ...{ objectId, objectType, profileId, downloadMode, removalReason },
    }),
  )
  trackBox.removeMany(orphans.map(({ id }) => id))
  trackBox.putMany(tracks.filter(({ referencedBy }) => referencedBy.length > 0))
  items.remove(item.id)
  return { item: { objectId, objectType }, trackIds: orphans.map(({ trackId }) => trackId), affectedItemIds }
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

const checkedAtATime = 500

/**
 * Completed tracks whose files are gone or cut short, as after a power cut or on a bad card, are to come again. Gives them
 * as they are now.
 */
export async function reopenLostTracks(mediaDir: string, store: Store): Promise<TrackDownloadEntity[]> {
  const tracks = store.box(TrackDownloadEntity)
  const isLost = ({ trackId, downloadedSize }: TrackDownloadEntity) => {
    const file = statSync(trackFilePath(mediaDir, trackId), { throwIfNoEntry: false })
    return !file || file.size < downloadedSize
  }
  const completed = tracks.query({ dbStatus: 'completed' }).values('trackId')
  const reopened: TrackDownloadEntity[] = []
  for (let start = 0; start < completed.length; start += checkedAtATime) {
    await nextTurn()
    const trackId = oneOf(completed.slice(start, start + checkedAtATime))
    const lost = tracks.query({ trackId, dbStatus: 'completed' }).find().filter(isLost)
    // A card that isn't in the phone may come back.
    if (!existsSync(mediaDir)) break
    if (lost.length === 0) continue
    for (const track of lost) {
      Object.assign(track, { dbStatus: 'pending', downloadedSize: 0 })
      // What is left of it would be played instead of what the server has.
      rmSync(trackFilePath(mediaDir, track.trackId), { force: true })
    }
    tracks.putMany(lost)
    reopened.push(...lost)
  }
  return reopened
}
