import { ChangeNotifier } from '#common/change_notifier.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { TextFilter } from '#common/text_filter.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import type { S } from '#src/l10n/s.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { lacksEntries } from '#src/records/collection_items.ts'
import { Playlist } from './playlist.ts'
import { PlaylistFolder, type PlaylistFolderChild } from './playlist_folder.ts'
import { PlaylistFolderChildrenCache } from './playlist_folder_children_cache.ts'
import { type PlaylistOrder, playlistNameKey, sortedPlaylists } from './playlist_order.ts'
import { StoredPlaylistFolders } from './stored_playlist_folders.ts'
import { StoredPlaylists } from './stored_playlists.ts'
import { folderOfCreation, playlistOfCreation } from './unsynced_playlists.ts'

export interface PlaylistBrowseSpec extends PlaylistOrder {
  /** A part of the names to be listed. */
  readonly filter?: string | undefined
}

/** What a folder is asked for. */
export type PlaylistFolderBrowseReturnType = 'foldersOnly' | 'playlistsOnly' | 'all'

export interface PlaylistFolderBrowseSpec extends PlaylistBrowseSpec {
  /** The root unless it says otherwise. */
  readonly playlistFolderId?: string | undefined
  /** All unless it says otherwise. */
  readonly returnType?: PlaylistFolderBrowseReturnType | undefined
}

/** Finds and lists playlists and playlist folders. There is one object for each id, which all who show it share. */
export abstract class PlaylistLookup extends ChangeNotifier {
  readonly playlistFolderChildrenCache: PlaylistFolderChildrenCache
  protected readonly core: ObjectCore
  readonly #playlists = new Map<string, Playlist>()
  readonly #folders = new Map<string, PlaylistFolder>()

  /** Asks the `Core` for nothing before the first call. */
  constructor(core: ObjectCore) {
    super()
    this.core = core
    this.playlistFolderChildrenCache = new PlaylistFolderChildrenCache(core)
  }

  /** Editorial playlists aren't kept. */
  getOrCreatePlaylist(record: PlaylistData): Playlist {
    if (record.type === 'tarnEditorial') return new Playlist(this.core, record)
    const { playlistId } = record
    const known = this.#playlists.get(playlistId)
    const data = record.id === 0 ? this.#withStored(record) : record
    if (!known) {
      const playlist = new Playlist(this.core, data)
      this.#playlists.set(playlistId, playlist)
      return playlist
    }
    const hasNews =
      (known.data.items.length === 0 && data.items.length > 0) ||
      (known.data.imageUris.length === 0 && data.imageUris.length > 0) ||
      known.data.coverImageUri !== data.coverImageUri
    if (hasNews) known.reload(data)
    return known
  }

  /** Those of streaming services may be known from pages alone. */
  getPlaylist(playlistId: string): Playlist | undefined {
    const known = this.#playlists.get(playlistId)
    if (known?.isStreamingPlaylist) return known
    const creation = this.#creations('createPlaylist', playlistId)[0]
    const data = creation
      ? playlistOfCreation(creation)
      : StoredPlaylists.get(playlistId, this.core.store.box(PlaylistData))
    if (data) return this.getOrCreatePlaylist(data)
    // One made on the phone may be on its way back from the server.
    return known?.data.id === 0 && !known.isDeleted ? known : undefined
  }

  /** `notifyChanged` keeps those up to date that are known already, and long ones take long to read. */
  getStoredPlaylist(playlistId: string): Playlist | undefined {
    const known = this.#playlists.get(playlistId)
    if (known) return known
    const data = StoredPlaylists.get(playlistId, this.core.store.box(PlaylistData))
    return data && this.getOrCreatePlaylist(data)
  }

  getOrCreatePlaylistFolder(data: PlaylistFolderData): PlaylistFolder {
    return this.#folders.getOrInsertComputed(data.playlistFolderId, () => new PlaylistFolder(this.core, data))
  }

  getPlaylistFolder(folderId: string): PlaylistFolder | undefined {
    const creation = this.#creations('createPlaylistFolder', folderId)[0]
    const data = creation
      ? folderOfCreation(creation)
      : StoredPlaylistFolders.get(folderId, this.core.store.box(PlaylistFolderData))
    return data && this.getOrCreatePlaylistFolder(data)
  }

  /** Where the playlist is. None on servers without folders, and where another phone has deleted the folder. */
  folderOf({ parentId }: Playlist): PlaylistFolder | undefined {
    const folderId = parentId ?? PlaylistFolder.findRootFolderId(this.core)
    return folderId === undefined ? undefined : this.getPlaylistFolder(folderId)
  }

  /** All playlists, of whatever folder. */
  browsePlaylists({ filter = '', ...order }: PlaylistBrowseSpec = {}): Playlist[] {
    const { store } = this.core
    const mutations = store.box(PendingMutation)
    const deletedIds = new Set(mutations.query({ dbMutationType: 'deletePlaylist' }).values('objectId'))
    const wanted = filter.toLowerCase()
    const playlists = store
      .box(PlaylistData)
      .query()
      .values('playlistId')
      .flatMap(id => this.getStoredPlaylist(id) ?? [])
      .concat(
        this.#creations('createPlaylist').map(edit => this.getOrCreatePlaylist(playlistOfCreation(edit))),
      )
      .filter(
        playlist =>
          !playlist.isDeleted &&
          !deletedIds.has(playlist.objectId) &&
          (!filter || playlist.name.toLowerCase().includes(wanted)),
      )
    // Each name is looked up among the edits, which takes a fraction of the time together.
    return store.runInTransaction('read', () => sortedPlaylists([...new Set(playlists)], order))
  }

  /** What is in a folder, folders first; with a filter, the playlists in and below it. */
  browsePlaylistFolder(
    { playlistFolderId, returnType = 'all', ...spec }: PlaylistFolderBrowseSpec,
    s: Pick<S, 'xsPlaylists'>,
  ): PlaylistFolderChild[] {
    const folderId = playlistFolderId ?? PlaylistFolder.getRootFolderId(this.core)
    const listsPlaylists = returnType !== 'foldersOnly'
    if (spec.filter) {
      const found = listsPlaylists ? this.getAllPlaylistsInSubHierarchy(spec.filter, folderId) : []
      return sortedPlaylists(found, spec)
    }
    const folder = this.getPlaylistFolder(folderId)
    if (!folder) return this.browsePlaylists(spec)
    const folders = folder.children.filter(child => child instanceof PlaylistFolder)
    const sorted = sortedBy(
      folders.filter(({ data }) => data.isVisible),
      child => `${child.data.canEdit ? 1 : 0}${playlistNameKey(child.getName(s))}`,
    )
    const playlists = folder.children.filter(child => child instanceof Playlist)
    return [
      ...(returnType === 'playlistsOnly' ? [] : sorted),
      ...(listsPlaylists ? sortedPlaylists(playlists, spec) : []),
    ]
  }

  /** Also those in folders that aren't listed. */
  getAllPlaylistsInSubHierarchy(filter: string, folderId: string): Playlist[] {
    const textFilter = new TextFilter(filter)
    const below = this.getPlaylistFolder(folderId)?.descendants ?? []
    return below
      .filter(child => child instanceof Playlist)
      .filter(playlist => textFilter.matches(playlist.name))
  }

  /** After these playlists have been stored anew, or removed; all that are known unless it says otherwise. */
  notifyChanged(playlistIds: readonly string[] = [...this.#playlists.keys()]): void {
    const playlists = this.core.store.box(PlaylistData)
    for (const playlistId of playlistIds) {
      const playlist = this.#playlists.get(playlistId)
      if (!playlist) continue
      const data = StoredPlaylists.get(playlistId, playlists)
      if (data) {
        playlist.reload(data)
        bus.emit(new Event(`playlist.changed.${playlistId}`, data))
      } else if (playlist.data.id !== 0 && !playlist.isStreamingPlaylist) {
        // Others were never stored.
        this.#playlists.delete(playlistId)
        playlist.markAsGone()
      }
    }
    this.notifyListeners()
  }

  /** After these folders have been stored anew. */
  notifyChangedPlaylistFolders(folderIds: readonly string[]): void {
    const folders = this.core.store.box(PlaylistFolderData)
    for (const folderId of folderIds) {
      const data = StoredPlaylistFolders.get(folderId, folders)
      if (data) this.#folders.get(folderId)?.reload(data)
    }
    this.notifyListeners()
  }

  /** After these folders have been removed; all that are gone unless it says otherwise. */
  notifyRemovedPlaylistFolders(folderIds: readonly string[] = [...this.#folders.keys()]): void {
    const folders = this.core.store.box(PlaylistFolderData)
    for (const folderId of folderIds) {
      const folder = this.#folders.get(folderId)
      // Those made on the phone were never stored.
      if (!folder || folder.data.id === 0 || StoredPlaylistFolders.get(folderId, folders)) continue
      this.#folders.delete(folderId)
      folder.markAsGone()
    }
    this.notifyListeners()
  }

  /** After something has come to these folders or left them, or they have come or gone themselves. */
  updatePlaylistFolderChildrenCacheFor(folderIds: readonly string[]): void {
    this.playlistFolderChildrenCache.update(folderIds)
    this.notifyListeners()
  }

  /** What a page or a recent says may be older than what is stored, which may lack pictures and entries. */
  #withStored(record: PlaylistData): PlaylistData {
    const { playlistId, imageUris, coverImageUri } = record
    const known = this.#playlists.get(playlistId)?.data
    const stored = known?.id ? known : StoredPlaylists.get(playlistId, this.core.store.box(PlaylistData))
    if (!stored) {
      const items = lacksEntries(record) ? (known?.items ?? []) : record.items
      return new PlaylistData({ ...record, items })
    }
    return new PlaylistData({
      ...stored,
      items: lacksEntries(stored) ? record.items : stored.items,
      imageUris: stored.imageUris.length > 0 ? stored.imageUris : imageUris,
      coverImageUri: coverImageUri ?? stored.coverImageUri,
    })
  }

  #creations(type: 'createPlaylist' | 'createPlaylistFolder', objectId?: string): PendingMutation[] {
    const where = { dbMutationType: type, ...(objectId !== undefined && { objectId }) }
    return this.core.store.box(PendingMutation).query(where).find()
  }
}
