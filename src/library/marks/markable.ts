/*
 * Mixes favourite, ban and library marks into a library object's class. The getters ask the core's
 * managers by object id each time, so the object keeps no copy that could go stale. A change is
 * first put among the manager's pending marks and then handed to `editObject` under its mutation
 * name.
 */
import { editObject } from '#src/library/edits/edit_object.ts'
import type { EditOptions } from '#src/library/edits/mutations_manager.ts'
import type { ClassOf, ModelObject } from '#src/library/objects/model_object.ts'

/** The marks of the selected profile. Each change shows at once, and reaches the server with a synchronisation. */
export interface Markable {
  readonly isFavorite: boolean
  readonly isBanned: boolean
  readonly isInLibrary: boolean
  markAsFavorite(): void
  unMarkAsFavorite(options?: EditOptions): void
  markAsBanned(): void
  unMarkAsBanned(options?: EditOptions): void
  addToLibrary(): void
  removeFromLibrary(): void
}

export function Markable<Base extends ClassOf<ModelObject>>(base: Base) {
  abstract class Marked extends base implements Markable {
    get isFavorite(): boolean {
      return this.core.favoriteManager.isFavorite(this.objectId)
    }

    get isBanned(): boolean {
      return this.core.banManager.isBanned(this.objectId)
    }

    get isInLibrary(): boolean {
      return this.core.libraryManager.isInLibrary(this.objectId)
    }

    markAsFavorite(): void {
      this.core.favoriteManager.pendingAddFavorite(this.profileId, this.objectId)
      editObject(this, 'favorite')
    }

    unMarkAsFavorite(options?: EditOptions): void {
      // The pending mark becomes `false` rather than being deleted: with a synced `true`
      // underneath, a deleted entry would show the favourite again.
      this.core.favoriteManager.pendingRemoveFavorite(this.profileId, this.objectId)
      editObject(this, 'unFavorite', {}, options)
    }

    markAsBanned(): void {
      this.core.banManager.pendingBanItem(this.profileId, this.objectId)
      editObject(this, 'ban')
    }

    unMarkAsBanned(options?: EditOptions): void {
      this.core.banManager.pendingUnBanItem(this.profileId, this.objectId)
      editObject(this, 'unBan', {}, options)
    }

    addToLibrary(): void {
      this.core.libraryManager.pendingAddToLibrary(this.profileId, this.objectId)
      editObject(this, 'addToLibrary')
      // Comes after the pending mark is set, so whoever reacts by asking `isInLibrary` gets the
      // new answer.
      this.core.recentManager.notifyChanged()
    }

    removeFromLibrary(): void {
      this.core.libraryManager.pendingRemoveFromLibrary(this.profileId, this.objectId)
      editObject(this, 'removeFromLibrary')
      this.core.recentManager.notifyChanged()
    }
  }
  return Marked
}
