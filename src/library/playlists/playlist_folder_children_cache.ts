import { setImmediate } from 'node:timers/promises'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { PlaylistFolder, type PlaylistFolderChild } from './playlist_folder.ts'
import { PlaylistFolderTree } from './playlist_folder_tree.ts'

/** Long playlists take long to read; the screen gets its turn after so many. */
const mostTogether = 20

/** What each playlist folder holds, folders first. */
export class PlaylistFolderChildrenCache {
  readonly #core: ObjectCore
  readonly #children = new Map<string, readonly PlaylistFolderChild[]>()
  /** As of the last change: there may be a thousand folders, and it takes all of them to know what one holds. */
  #tree: PlaylistFolderTree | undefined

  constructor(core: ObjectCore) {
    this.#core = core
  }

  getChildren(folderId: string): readonly PlaylistFolderChild[] {
    return this.#children.get(folderId) ?? this.#read(folderId)
  }

  /** After something has come to these folders or left them, or they have come or gone themselves. */
  update(folderIds: readonly string[]): void {
    this.#tree = undefined
    // What this phone has moved, and another one deleted, was in a folder of which nobody tells.
    this.#children.clear()
    // What is in a folder that has gone shows in the root.
    const rootId = PlaylistFolder.findRootFolderId(this.#core)
    for (const folderId of new Set([...folderIds, rootId])) if (folderId !== undefined) this.#read(folderId)
  }

  #read(folderId: string): readonly PlaylistFolderChild[] {
    const { playlistManager } = this.#core
    const tree = this.#readTree()
    const children = [
      ...tree.foldersIn(folderId).map(id => playlistManager.getPlaylistFolder(id)),
      ...tree
        .playlistsIn(folderId)
        .map(id => playlistManager.getStoredPlaylist(id) ?? playlistManager.getPlaylist(id)),
    ].filter(child => child !== undefined)
    this.#children.set(folderId, children)
    return children
  }

  /** Prepares all folders, each after the one that holds it; other work can go on between them. */
  async warmCache(): Promise<void> {
    const rootId = PlaylistFolder.findRootFolderId(this.#core)
    if (rootId === undefined) return
    const waiting = [rootId]
    const seen = new Set(waiting)
    for (const folderId of waiting) {
      await setImmediate()
      if (this.#core.store.isClosed) return
      for (const [index, playlistId] of this.#readTree().playlistsIn(folderId).entries()) {
        this.#core.playlistManager.getStoredPlaylist(playlistId)
        if (index % mostTogether < mostTogether - 1) continue
        await setImmediate()
        if (this.#core.store.isClosed) return
      }
      for (const child of this.#read(folderId)) {
        if (!(child instanceof PlaylistFolder) || seen.has(child.objectId)) continue
        seen.add(child.objectId)
        waiting.push(child.objectId)
      }
    }
  }

  #readTree(): PlaylistFolderTree {
    this.#tree ??= new PlaylistFolderTree(this.#core.store, PlaylistFolder.findRootFolderId(this.#core))
    return this.#tree
  }
}
