import { ChangeNotifier } from '#common/change_notifier.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'

/** Hands out playlists and playlist folders: one object for each id, which all who show it share. */
export class PlaylistManager extends ChangeNotifier {
  readonly #core: ObjectCore

  /** Asks the `Core` for nothing before the first call. */
  constructor(core: ObjectCore) {
    super()
    this.#core = core
  }

  /** After a synchronisation has stored these playlists. */
  notifyChanged(_playlistIds: readonly string[]): void {
    throw new Error(`Not written yet ${this.#core}`)
  }

  /** After a synchronisation has stored these folders. */
  notifyChangedPlaylistFolders(_folderIds: readonly string[]): void {
    throw new Error('Not written yet')
  }

  /** After a synchronisation has changed what is in these folders. */
  updatePlaylistFolderChildrenCacheFor(_folderIds: readonly string[]): void {
    throw new Error('Not written yet')
  }

  /** Prepares the lists of all folders, folder by folder. */
  async warmPlaylistFolderChildrenCache(): Promise<void> {
    throw new Error('Not written yet')
  }
}
