import { setImmediate } from 'node:timers/promises'
import { oneOf } from '#platform/object_store/conditions.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'
import { PlaylistFolder, type PlaylistFolderChild } from './playlist_folder.ts'
import { StoredPlaylistFolders } from './stored_playlist_folders.ts'
import { StoredPlaylists } from './stored_playlists.ts'
import { folderOfCreation, playlistOfCreation } from './unsynced_playlists.ts'

/** How the playlists or the folders in a folder are found. */
interface ChildKind<Data> {
  readonly creation: MutationType
  readonly move: MutationType
  readonly deletion: MutationType
  readonly idOf: (data: Data) => string
  /** Stored ones. */
  readonly within: (parentId: string) => Data[]
  readonly get: (id: string) => Data | undefined
  readonly made: (creation: PendingMutation) => Data
}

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
    const folderBox = store.box(PlaylistFolderData)
    const folders = this.#find(folderId, {
      creation: 'createPlaylistFolder',
      move: 'changePlaylistFolderParent',
      deletion: 'deletePlaylistFolder',
      idOf: ({ playlistFolderId }) => playlistFolderId,
      within: parentId => folderBox.query({ parentId }).find(),
      get: id => StoredPlaylistFolders.get(id, folderBox),
      made: folderOfCreation,
    })
    const playlistBox = store.box(PlaylistData)
    const playlists = this.#find(folderId, {
      creation: 'createPlaylist',
      move: 'changePlaylistParent',
      deletion: 'deletePlaylist',
      idOf: ({ playlistId }) => playlistId,
      within: parentId => playlistBox.query({ parentId }).find(),
      get: id => StoredPlaylists.get(id, playlistBox),
      made: playlistOfCreation,
    })
    const children = [
      ...folders.map(folder => playlistManager.getOrCreatePlaylistFolder(folder)),
      ...playlists.map(playlist => playlistManager.getOrCreatePlaylist(playlist)),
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
      for (const child of this.updateCacheFor(folderId)) {
        if (!(child instanceof PlaylistFolder) || seen.has(child.objectId)) continue
        seen.add(child.objectId)
        waiting.push(child.objectId)
      }
    }
  }

  /** Those that are stored there and haven't left, and then those that were made there or moved there on the phone. */
  #find<Data>(folderId: string, kind: ChildKind<Data>): Data[] {
    const edits = this.#core.store
      .box(PendingMutation)
      .query({ dbMutationType: oneOf([kind.creation, kind.move, kind.deletion]) })
      .find()
    const lastPlace = new Map(edits.map(edit => [edit.objectId, edit]))
    const isHere = (id: string) => {
      const place = lastPlace.get(id)
      return !place || (place.mutationType !== kind.deletion && place.parentId === folderId)
    }
    const stored = kind.within(folderId).filter(data => isHere(kind.idOf(data)))
    const known = new Set(stored.map(kind.idOf))
    const arrived = [...lastPlace.keys()].filter(id => !known.has(id) && isHere(id))
    const made = (id: string) => {
      const creation = edits.find(edit => edit.objectId === id && edit.mutationType === kind.creation)
      return creation && kind.made(creation)
    }
    return [...stored, ...arrived.map(id => kind.get(id) ?? made(id)).filter(data => data !== undefined)]
  }
}
