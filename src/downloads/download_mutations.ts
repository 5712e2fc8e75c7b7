import { PendingMutation } from '#src/database/pending_mutation.ts'
import type { ObjectType } from '#src/records/object_id.ts'

interface DownloadedObject {
  readonly objectId: string
  readonly objectType: ObjectType
  readonly profileId: string
  /** What wanted the download: "manual", unless the request says otherwise. */
  readonly downloadMode: string
}

const about = ({ objectId, objectType }: DownloadedObject) => ({ item: { objectType, objectId } })

/** What the server is to hear of downloads. Whoever has some to report stores them together. */
export const DownloadMutations = {
  markDownloadAsCompletedMutation: (
    object: DownloadedObject & { readonly downloadQuality: string; readonly downloadSizeBytes: number },
  ): PendingMutation =>
    new PendingMutation({ ...object, ...about(object), mutationType: 'downloadCompleted' }),

  markDownloadAsRemovedMutation: (
    object: DownloadedObject & { readonly removalReason: string | undefined },
  ): PendingMutation => new PendingMutation({ ...object, ...about(object), mutationType: 'downloadRemoved' }),
}
