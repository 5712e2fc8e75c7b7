import { timeFrom } from '#common/iso_time.ts'
import { toJson } from '#common/json_records.ts'
import type { Store } from '#platform/object_store/store.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { RecentData } from '#src/database/recent_data.ts'
import { Recent } from '#src/server_answers/recent.ts'
import { isSameRecent } from './recent_facts.ts'

/**
 * Whoever deletes a recent wants to see no more of it. The server may know it from several times, and from an edit of which
 * the phone hasn't heard back, so only when it is told does it show what is to be deleted there.
 */
export const deletionOf = (recent: Recent, profileId: string): PendingMutation =>
  new PendingMutation({
    mutationType: 'deleteRecent',
    type: 'search',
    objectId: recent.recentId,
    objectType: 'recent',
    profileId,
    extraData: toJson(Recent, recent),
  })

/** Tells which recents a deletion is about: not those that have come since. */
export function isDeletedBy({
  extraData,
  objectId,
  timestamp,
}: PendingMutation): (recent: Recent) => boolean {
  const deleted = Recent.safeParse(extraData).data
  // Of an older version of the application.
  if (!deleted) return ({ recentId }) => recentId === objectId
  const until = Math.max(timeFrom(timestamp), timeFrom(deleted.time))
  return recent => isSameRecent(recent, deleted) && timeFrom(recent.time) <= until
}

/** Those of the stored ones that a deletion is about. */
export const deletedRecentIds = (deletion: PendingMutation, store: Store): string[] =>
  store
    .box(RecentData)
    .query()
    .find()
    .flatMap(({ recent }) => Recent.safeParse(recent).data ?? [])
    .filter(isDeletedBy(deletion))
    .map(({ recentId }) => recentId)
