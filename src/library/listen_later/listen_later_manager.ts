import type { ListenLaterItem } from '#src/database/listen_later_item.ts'
import { BaseCoreObjectStateManager } from '#src/library/base_core_object_state_manager.ts'
import type { ObjectIdProfile } from '#src/library/records/listen_later_json.ts'

/** What the selected profile wants to hear later. */
export class ListenLaterManager extends BaseCoreObjectStateManager {
  async loadState(): Promise<void> {
    throw new Error('Not written yet')
  }

  loadPendingMutations(): void {
    throw new Error('Not written yet')
  }

  /** To be called when the server's list is about to be taken over. Edits that it hasn't heard of stay. */
  clearPendingItems(): void {
    throw new Error('Not written yet')
  }

  updateListenLaterItem(_item: ListenLaterItem): void {
    throw new Error('Not written yet')
  }

  removeListenLaterItem(_entry: ObjectIdProfile): void {
    throw new Error('Not written yet')
  }
}
