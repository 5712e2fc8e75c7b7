import type { RecentData } from '#src/database/recent_data.ts'
import { subjectOf } from '#src/library/recents/recent_facts.ts'
import { Recent } from '#src/server_answers/recent.ts'

/** A stored recent, as far as it can be read. */
export interface RecentEntry extends Pick<RecentData, 'recentId' | 'time' | 'type' | 'profileId'> {
  readonly recent: Recent | undefined
  readonly objectType: string | undefined
  readonly objectId: string | undefined
  readonly bytes: number
}

export function recentEntryOf(stored: RecentData): RecentEntry {
  const { recentId, time, type, profileId, dbRecent = '' } = stored
  const recent = Recent.safeParse(stored.recent).data
  const subject = recent && subjectOf(recent)
  const objectType = subject?.objectType
  const objectId = objectType === 'text' ? undefined : subject?.objectId
  return { recentId, time, type, profileId, recent, objectType, objectId, bytes: Buffer.byteLength(dbRecent) }
}

/** How often there is each of them, in the order in which they first come. */
export function countEach(texts: Iterable<string>): ReadonlyMap<string, number> {
  const counts = new Map<string, number>()
  for (const text of texts) counts.set(text, (counts.get(text) ?? 0) + 1)
  return counts
}
