import type { ObjectId } from '#src/records/object_id.ts'
import type { StateCore } from './base_core_object_state_manager.ts'
import { MarkManager } from './mark_manager.ts'

/** What the selected profile doesn't want to hear. */
export class BanManager extends MarkManager<boolean> {
  constructor(core: StateCore) {
    super(core, { entity: 'BannedItem', edits: { ban: () => true, unBan: () => false } })
  }

  isBanned(objectId: string): boolean {
    return this.markOf(objectId) === true
  }

  pendingBanItem(profileId: string | undefined, objectId: string): void {
    this.setPending(profileId, objectId, true)
  }

  pendingUnBanItem(profileId: string | undefined, objectId: string): void {
    this.setPending(profileId, objectId, false)
  }

  banItem(profileId: string | undefined, object: ObjectId): void {
    if (profileId === this.profileId) this.setSynced(object, true)
  }

  unBanItem(profileId: string | undefined, object: ObjectId): void {
    if (profileId === this.profileId) this.setSynced(object, false)
  }

  /** To be called when the server's marks are about to be taken over. Edits that it hasn't heard of stay. */
  clearPendingBans(): void {
    this.loadPendingMutations()
  }
}
