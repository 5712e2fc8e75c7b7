import { anyOf, oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'

/**
 * Which playlist folder holds what, by the server's word and by the edits made since, at the time at which it is made. Two
 * phones that had not heard of each other can leave playlists in a folder that is gone, and folders in each other: what has
 * no way up to the root lies in it.
 */
export class PlaylistFolderTree {
  readonly #store: Store
  readonly #rootId: string | undefined
  /** Where each folder lies, also those that are to be deleted. */
  readonly #parentIds: Map<string, string | undefined>
  readonly #folders: Map<string | undefined, string[]>
  /** Playlists that were made, moved or deleted on the phone, and where those are that are left. */
  readonly #edited: ReadonlySet<string>
  readonly #arrived: Map<string | undefined, string[]>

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

    const deleted = this.#lastEdits('deletePlaylistFolder')
    const shown = [...this.#parentIds.keys()].filter(id => id !== rootId && !deleted.has(id))
    this.#folders = Map.groupBy(shown, id => this.#holderOf(this.#parentIds.get(id)))

    const edited = this.#lastEdits('createPlaylist', 'changePlaylistParent', 'deletePlaylist')
    this.#edited = new Set(edited.keys())
    const left = [...edited].filter(([, { mutationType }]) => mutationType !== 'deletePlaylist')
    this.#arrived = Map.groupBy(
      left.map(([id]) => id),
      id => this.#holderOf(edited.get(id)!.parentId),
    )
  }

  foldersIn(folderId: string): readonly string[] {
    return this.#folders.get(folderId) ?? []
  }

  playlistsIn(folderId: string): readonly string[] {
    const stored = this.#storedPlaylistsIn(folderId).filter(id => !this.#edited.has(id))
    return [...stored, ...(this.#arrived.get(folderId) ?? [])]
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

  #lastEdits(...types: MutationType[]): Map<string, PendingMutation> {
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
