import { anyOf, oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'

/**
 * Which playlist folder holds what, by the server's word and by the edits made since. Two phones that had not heard of each
 * other can leave playlists in a folder that is gone, and folders in each other: what has no way up to the root lies in it.
 */
export class PlaylistFolderTree {
  readonly #store: Store
  readonly #rootId: string | undefined
  /** Where each folder lies, also those that are to be deleted. */
  readonly #parentIds: Map<string, string | undefined>

  constructor(store: Store, rootId: string | undefined) {
    this.#store = store
    this.#rootId = rootId
    const stored = store.box(PlaylistFolderData).query().find()
    const edits = this.#lastEdits('createPlaylistFolder', 'changePlaylistFolderParent').values()
    this.#parentIds = new Map([
      ...stored.map(({ playlistFolderId, parentId }) => [playlistFolderId, parentId] as const),
      ...edits.map(({ objectId, parentId }) => [objectId, parentId] as const),
    ])
    for (const id of this.#parentIds.keys()) if (this.#isInItself(id)) this.#parentIds.set(id, rootId)
  }

  foldersIn(folderId: string): string[] {
    const deleted = this.#lastEdits('deletePlaylistFolder')
    return [...this.#parentIds]
      .filter(([id, parentId]) => id !== this.#rootId && this.#holderOf(parentId) === folderId)
      .map(([id]) => id)
      .filter(id => !deleted.has(id))
  }

  playlistsIn(folderId: string): string[] {
    const edits = this.#lastEdits('createPlaylist', 'changePlaylistParent', 'deletePlaylist')
    const arrived = [...edits.values()].filter(
      ({ mutationType, parentId }) =>
        mutationType !== 'deletePlaylist' && this.#holderOf(parentId) === folderId,
    )
    return [
      ...this.#storedPlaylistsIn(folderId).filter(id => !edits.has(id)),
      ...arrived.map(({ objectId }) => objectId),
    ]
  }

  #holderOf(parentId: string | undefined): string | undefined {
    return parentId !== undefined && this.#parentIds.has(parentId) ? parentId : this.#rootId
  }

  #storedPlaylistsIn(folderId: string): string[] {
    const playlists = this.#store.box(PlaylistData)
    if (folderId !== this.#rootId) return playlists.query({ parentId: folderId }).values('playlistId')
    const parentIds = new Set(playlists.query().values('parentId'))
    const held = [...parentIds].filter(parentId => this.#holderOf(parentId) === folderId)
    return playlists.query(anyOf({ parentId: undefined }, { parentId: oneOf(held) })).values('playlistId')
  }

  #lastEdits(...types: PendingMutation['mutationType'][]): Map<string, PendingMutation> {
    const edits = this.#store.box(PendingMutation).query({ dbMutationType: oneOf(types) })
    return new Map(edits.find().map(edit => [edit.objectId, edit]))
  }

  #isInItself(folderId: string): boolean {
    const passed = new Set<string | undefined>()
    let parentId = this.#parentIds.get(folderId)
    while (parentId !== undefined && parentId !== folderId && !passed.has(parentId)) {
      passed.add(parentId)
      parentId = this.#parentIds.get(parentId)
    }
    return parentId === folderId
  }
}
