import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import type { S } from '#src/l10n/s.ts'
import { editObject } from '#src/library/edits/edit_object.ts'
import { EditedObject } from '#src/library/edits/edited_object.ts'
import { Newest } from '#src/library/edits/newest.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { ContentSource } from '#src/records/content_source.ts'
import { Playlist } from './playlist.ts'
import { reportedFolderName, reportFolderEvent } from './playlist_analytics.ts'
import { StoredPlaylistFolders } from './stored_playlist_folders.ts'

export type PlaylistFolderChild = Playlist | PlaylistFolder

type StoringCore = Pick<ObjectCore, 'store'>

/** A playlist folder with the edits made on the phone. Only `PlaylistManager.getOrCreatePlaylistFolder` makes one. */
export class PlaylistFolder extends EditedObject<PlaylistFolderData> {
  #isGone = false

  /** Fails with a `PlaylistFolderNotFound` when the server has no folders. */
  static getRootFolderId({ store }: StoringCore): string {
    return StoredPlaylistFolders.root(store.box(PlaylistFolderData)).playlistFolderId
  }

  /** None when the server has no folders. */
  static findRootFolderId(core: StoringCore): string | undefined {
    try {
      return PlaylistFolder.getRootFolderId(core)
    } catch {
      return undefined
    }
  }

  static hasRootFolder(core: StoringCore): boolean {
    return PlaylistFolder.findRootFolderId(core) !== undefined
  }

  override get objectId(): string {
    return this.data.playlistFolderId
  }

  override get objectType() {
    return 'playlistFolder' as const
  }

  get isRootFolder(): boolean {
    return this.objectId === PlaylistFolder.getRootFolderId(this.core)
  }

  /** The streaming service that it belongs to. */
  get service(): 'tidal' | 'qobuz' | 'kkbox' | undefined {
    const { folderType } = this.data
    return folderType === 'tidal' || folderType === 'qobuz' || folderType === 'kkbox' ? folderType : undefined
  }

  get isStreamingFolder(): boolean {
    return this.service !== undefined
  }

  /** Whether tracks from there must first be found in the catalogue of the folder's service. */
  needsMatchingFor(source: ContentSource): boolean {
    return this.isStreamingFolder && this.service !== source
  }

  /** On the phone, for good. */
  get isDeleted(): boolean {
    return this.#isGone || Newest.ofType(this.pendingMutations, 'deletePlaylistFolder') !== undefined
  }

  /** The server has it no more. */
  markAsGone(): void {
    this.#isGone = true
    this.notifyListeners()
  }

  /** A profile's own folder is named after it. */
  getName(s: Pick<S, 'xsPlaylists'>): string {
    const { name, folderType } = this.data
    const newName = Newest.ofType(this.pendingMutations, 'changePlaylistFolderName')?.name
    return newName ?? (folderType === 'profile' ? s.xsPlaylists(name.split(' ')[0]!) : name)
  }

  /** The folder that holds it; none for the root. */
  get parentId(): string | undefined {
    return (Newest.ofType(this.pendingMutations, 'changePlaylistFolderParent') ?? this.data).parentId
  }

  /** The folders that one passes on the way to it, from the outermost, and itself. */
  get path(): readonly PlaylistFolder[] {
    const passed = new Set<PlaylistFolder>()
    // Two phones can have put folders into each other.
    for (let folder: PlaylistFolder | undefined = this; folder && !passed.has(folder); ) {
      passed.add(folder)
      folder =
        folder.parentId === undefined
          ? undefined
          : this.core.playlistManager.getPlaylistFolder(folder.parentId)
    }
    return [...passed].reverse()
  }

  /** Folders first. */
  get children(): readonly PlaylistFolderChild[] {
    return this.core.playlistManager.playlistFolderChildrenCache.getChildren(this.objectId)
  }

  /** All that is below it: each folder is followed by what it holds. */
  get descendants(): PlaylistFolderChild[] {
    // Two phones can have put folders into each other.
    const found = new Set<PlaylistFolderChild>([this])
    const addChildrenOf = (folder: PlaylistFolder) => {
      for (const child of folder.children) {
        if (found.has(child)) continue
        found.add(child)
        if (child instanceof PlaylistFolder) addChildrenOf(child)
      }
    }
    addChildrenOf(this)
    return [...found].slice(1)
  }

  changeName(name: string): void {
    editObject(this, 'changePlaylistFolderName', { name })
    this.core.playlistManager.notifyListeners()
  }

  moveToFolder(folderId: string): void {
    const { parentId } = this
    editObject(this, 'changePlaylistFolderParent', { parentId: folderId })
    this.#tellFolders(parentId, folderId)
  }

  /** What it holds stays as it is until the server has decided. */
  delete(): void {
    const { parentId, core, data } = this
    const playlistCount = this.descendants.filter(child => child instanceof Playlist).length
    editObject(this, 'deletePlaylistFolder')
    this.#tellFolders(parentId)
    core.playlistManager.notifyChangedPlaylistFolders([])
    reportFolderEvent('playlist_folder_deleted', data, reportedFolderName(parentId, core.store), {
      playlist_count: playlistCount,
    })
  }

  #tellFolders(...folderIds: (string | undefined)[]): void {
    const changed = folderIds.filter(id => id !== undefined)
    this.core.playlistManager.updatePlaylistFolderChildrenCacheFor(changed)
  }
}
