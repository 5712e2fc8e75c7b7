import { editObject } from '#src/library/edits/edit_object.ts'
import type { EditOptions, Markable as MarkableObject } from '#src/library/objects/behaviours.ts'
import type { ClassOf, ModelObject } from '#src/library/objects/model_object.ts'

export function Markable<Base extends ClassOf<ModelObject>>(base: Base) {
  abstract class Marked extends base implements MarkableObject {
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
