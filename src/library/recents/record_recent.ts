import type { JsonObject } from '#common/json_records.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { recordMutation } from '#src/library/edits/edit_object.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { RecentMutationObjectType, RecentMutationType } from '#src/records/edits/recent_mutation_type.ts'

export interface RecentActivity {
  readonly type: RecentMutationType
  readonly objectId: string
  readonly objectType: RecentMutationObjectType
  readonly profileId: string
  /** What was searched for. */
  readonly text?: string
  /** How the phone shows it until the server knows of it. */
  readonly localizedName?: string | undefined
  readonly extraData?: JsonObject | undefined
}

/** Lists something as recent, at once. */
export function recordRecent(
  core: Pick<ObjectCore, 'mutationsManager' | 'recentManager'>,
  activity: RecentActivity,
): void {
  recordMutation(core, new PendingMutation({ ...activity, mutationType: 'recent' }))
  core.recentManager.notifyChanged()
}
