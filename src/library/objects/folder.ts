/*
 * Wraps a folder item and turns banning and favouring it into pending mutations. The static
 * methods differ only in the mutation type they pass to `#edit`, which builds the record for the
 * selected profile and hands it to the mutations manager.
 */
import { PendingMutation } from '#src/database/pending_mutation.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'
import type { FolderItem } from '#src/records/folder_records.ts'
import type { ObjectCore } from './object_core.ts'

/**
 * Just the two managers an edit needs, so a caller doesn't have to own a whole `ObjectCore`.
 */
type EditingCore = Pick<ObjectCore, 'profileManager' | 'mutationsManager'>

/** A folder of one of the server's storage locations. */
export class Folder {
  readonly item: FolderItem

  constructor(item: FolderItem) {
    this.item = item
  }

  /**
   * Location `7` with path `Jazz/Live` gives `7/Jazz/Live`; the location keeps equal paths apart.
   */
  get objectId(): string {
    const { locationId, relativePath } = this.item.contentLocation
    return `${locationId}/${relativePath}`
  }

  get objectType() {
    return 'folder' as const
  }

  static markAsBanned(core: EditingCore, folder: Folder): Promise<void> {
    return folder.#edit(core, 'banFolder')
  }

  static markAsFavorite(core: EditingCore, folder: Folder): Promise<void> {
    return folder.#edit(core, 'favoriteFolder')
  }

  static unMarkAsFavorite(core: EditingCore, folder: Folder): Promise<void> {
    return folder.#edit(core, 'unFavoriteFolder')
  }

  /** Such edits name the place alone. */
  async #edit({ profileManager, mutationsManager }: EditingCore, mutationType: MutationType): Promise<void> {
    const mutation = new PendingMutation({
      objectId: '',
      objectType: '',
      profileId: profileManager.selectedProfile?.profileId ?? '',
      contentLocation: this.item.contentLocation,
      mutationType,
    })
    // Awaited, so a failure in handling reaches whoever marked the folder.
    await mutationsManager.handleMutation(mutation)
  }
}
