import { setImmediate } from 'node:timers/promises'
import { oneOf } from '#platform/object_store/conditions.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'
import { PlaylistFolder, type PlaylistFolderChild } from './playlist_folder.ts'
import { StoredPlaylistFolders } from './stored_playlist_folders.ts'
import { folderOfCreation, playlistOfCreation } from './unsynced_playlists.ts'

/** How the playlists or the folders in a folder are found. */
interface ChildKind {
  readonly creation: MutationType
  readonly move: MutationType
  readonly deletion: MutationType
  /** The ids of stored ones. */
  readonly within: (parentId: string) => string[]
  readonly stored: (id: string) => PlaylistFolderChild | undefined
  readonly made: (creation: PendingMutation) => PlaylistFolderChild
}

/** Long playlists take long to read; the screen gets its turn after so many. */
const mostTogether = 20

/** What each playlist folder holds, by the server's word and by the edits made since. */
export class PlaylistFolderChildrenCache {
  readonly #core: ObjectCore
  readonly #children = new Map<string, readonly PlaylistFolderChild[]>()

  constructor(core: ObjectCore) {
    this.#core = core
  }

  getChildren(folderId: string): readonly PlaylistFolderChild[] {
    return this.#children.get(folderId) ?? this.updateCacheFor(folderId)
  }

  updateCacheFor(folderId: string): readonly PlaylistFolderChild[] {
    const { store, playlistManager } = this.#core
    const folders = store.box(PlaylistFolderData)
    const children = [
      ...this.#find(folderId, {
        creation: 'createPlaylistFolder',
        move: 'changePlaylistFolderParent',
        deletion: 'deletePlaylistFolder',
        within: parentId => folders.query({ parentId }).values('playlistFolderId'),
        stored(id) {
          const data = StoredPlaylistFolders.get(id, folders)
          return data && playlistManager.getOrCreatePlaylistFolder(data)
        },
        made: creation => playlistManager.getOrCreatePlaylistFolder(folderOfCreation(creation)),
      }),
      ...this.#find(folderId, {
        creation: 'createPlaylist',
        move: 'changePlaylistParent',
        deletion: 'deletePlaylist',
        within: parentId => this.#playlistIdsIn(parentId),
        stored: id => playlistManager.getStoredPlaylist(id),
        made: creation => playlistManager.getOrCreatePlaylist(playlistOfCreation(creation)),
      }),
    ]
    this.#children.set(folderId, children)
    return children
  }

  /** Prepares all folders, each after the one that holds it; other work can go on between them. */
  async warmCache(): Promise<void> {
    if (!PlaylistFolder.hasRootFolder(this.#core)) return
    const waiting = [PlaylistFolder.getRootFolderId(this.#core)]
    const seen = new Set(waiting)
    for (const folderId of waiting) {
      await setImmediate()
      if (this.#core.store.isClosed) return
      for (const [index, playlistId] of this.#playlistIdsIn(folderId).entries()) {
        this.#core.playlistManager.getStoredPlaylist(playlistId)
        if (index % mostTogether < mostTogether - 1) continue
        await setImmediate()
        if (this.#core.store.isClosed) return
      }
      for (const child of this.updateCacheFor(folderId)) {
        if (!(child instanceof PlaylistFolder) || seen.has(child.objectId)) continue
        seen.add(child.objectId)
        waiting.push(child.objectId)
      }
    }
  }

  #playlistIdsIn(parentId: string): string[] {
    return this.#core.store.box(PlaylistData).query({ parentId }).values('playlistId')
  }

  /** Those that are stored there and haven't left, and then those that were made there or moved there on the phone. */
  #find(folderId: string, kind: ChildKind): PlaylistFolderChild[] {
    const edits = this.#core.store
      .box(PendingMutation)
      .query({ dbMutationType: oneOf([kind.creation, kind.move, kind.deletion]) })
      .find()
    const lastPlace = new Map(edits.map(edit => [edit.objectId, edit]))
    const isHere = (id: string) => {
      const place = lastPlace.get(id)
      return !place || (place.mutationType !== kind.deletion && place.parentId === folderId)
    }
    const stored = new Set(kind.within(folderId).filter(isHere))
    const arrived = [...lastPlace.keys()].filter(id => !stored.has(id) && isHere(id))
    const made = (id: string) => {
      const creation = edits.find(edit => edit.objectId === id && edit.mutationType === kind.creation)
      return creation && kind.made(creation)
    }
    return [...stored, ...arrived].flatMap(id => kind.stored(id) ?? made(id) ?? [])
  }
}
