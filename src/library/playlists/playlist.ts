/*
 * Shows one playlist as its stored record with the phone's pending edits laid over it. The getters
 * for name, entries and folder take the newest pending edit and fall back to `data` where there is
 * none. The changing methods pass an edit to `editObject` instead of writing to `data`, then have
 * the playlist manager refresh folders or call listeners, and report to analytics last. Values
 * from before the change must therefore be read before `editObject` runs.
 */
import { random } from '#common/random.ts'
import { di } from '#common/service_locator.ts'
import type { PlaylistData } from '#src/database/playlist_data.ts'
import { editObject } from '#src/library/edits/edit_object.ts'
import { EditedObject } from '#src/library/edits/edited_object.ts'
import { Newest } from '#src/library/edits/newest.ts'
import { Downloadable } from '#src/library/objects/downloadable.ts'
import type { Track } from '#src/library/objects/track.ts'
import { Playable } from '#src/library/play_requests/playable.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import { type PlaylistType, playlistTypeFrom } from '#src/records/playlist_type.ts'
import { reportedFolderName, reportPlaylistEvent } from './playlist_analytics.ts'

/**
 * `itunes` isn't among them, so an iTunes playlist has its own flag but doesn't count as
 * streaming.
 */
const streamingTypes: readonly PlaylistType[] = ['tidal', 'qobuz', 'kkbox']

/** A playlist with the edits made on the phone. Only `PlaylistManager.getOrCreatePlaylist` makes one that is to be changed. */
export class Playlist extends Downloadable(Playable(EditedObject<PlaylistData>)) {
  /** For good. */
  isDeleted = false

  override get objectId(): string {
    return this.data.playlistId
  }

  override get objectType() {
    return 'playlist' as const
  }

  get name(): string {
    return Newest.ofType(this.pendingMutations, 'changePlaylistName')?.name ?? this.data.name
  }

  getName(): string {
    return this.name
  }

  get items(): readonly PlaylistItem[] {
    return Newest.items<PlaylistItem>(this.pendingMutations) ?? this.data.items
  }

  /** The playlist folder that holds it. */
  get parentId(): string | undefined {
    // The record is chosen first and `parentId` read from it after, so a pending move without a
    // parent gives undefined, not the stored folder.
    return (Newest.ofType(this.pendingMutations, 'changePlaylistParent') ?? this.data).parentId
  }

  /**
   * A type that `playlistTypeFrom` doesn't know counts as an own playlist, `tarn`.
   */
  get type(): PlaylistType {
    return playlistTypeFrom(this.data.type) ?? 'tarn'
  }

  get fromTidal(): boolean {
    return this.type === 'tidal'
  }

  get fromQobuz(): boolean {
    return this.type === 'qobuz'
  }

  get fromKkbox(): boolean {
    return this.type === 'kkbox'
  }

  get fromItunes(): boolean {
    return this.type === 'itunes'
  }

  get isStreamingPlaylist(): boolean {
    return streamingTypes.includes(this.type)
  }

  get isDownloadSupported(): boolean {
    return this.data.isDownloadSupported
  }

  /** What the list of downloads is filtered by. */
  get downloadableFilterKeys(): readonly string[] {
    return [this.name]
  }

  /** The tracks of a service's playlist are only known to the server. */
  override get isAvailableForPlayback(): boolean {
    // KKBOX playlists pass even with an `itemCount` of 0; an entryless Tidal or Qobuz one passes
    // with 12, but not with 0.
    if (this.items.length > 0 || this.fromKkbox) return true
    return (this.fromTidal || this.fromQobuz) && this.data.itemCount > 0
  }

  /** In their order; what can't be found isn't there. */
  async getTracks(): Promise<Track[]> {
    const { items, core, type } = this
    // An ordinary playlist without entries doesn't ask the server: it goes on below and gives an
    // empty list.
    if (items.length === 0 && (type === 'tarnEditorial' || this.isStreamingPlaylist)) {
      const { browseSettings } = di.get(PreferencesManager)
      const answer = await core.api.getPlaylistTracks(this.objectId, browseSettings)
      return 'data' in answer ? answer.data : []
    }
    // `Promise.all` keeps the order of the entries, whichever read ends first; if one read
    // rejects, so does the whole call.
    const tracks = await Promise.all(
      items.map(({ trackId }) => core.objects.readObject('track', trackId, { fetchOnDemand: true })),
    )
    return tracks.filter(track => track !== undefined)
  }

  /** The user wants it no more, or the server doesn't have it. */
  markAsGone(): void {
    // Set before the listeners are called, so that they find the playlist deleted.
    this.isDeleted = true
    this.notifyListeners()
  }

  delete(): void {
    const { parentId, core, data } = this
    editObject(this, 'deletePlaylist')
    this.markAsGone()
    this.#tellFolders(parentId)
    // An empty list reloads no playlist and just calls the listeners; without an argument, all
    // known ones would be gone through.
    core.playlistManager.notifyChanged([])
    reportPlaylistEvent('playlist_deleted', data, data.itemCount)
  }

  changeName(name: string): void {
    const { data } = this
    editObject(this, 'changePlaylistName', { name })
    this.core.playlistManager.notifyListeners()
    // `data` lacks the pending name, so the new one is laid over it for the report.
    reportPlaylistEvent('playlist_renamed', { ...data, name }, this.items.length, {
      playlist_old_name: data.name,
    })
  }

  moveToFolder(folderId: string): void {
    // Read before the edit: afterwards the getter would give the new folder, and the report would
    // name it as the origin too.
    const { parentId, data, core } = this
    editObject(this, 'changePlaylistParent', { parentId: folderId })
    this.#tellFolders(parentId, folderId)
    reportPlaylistEvent('playlist_moved', data, this.items.length, {
      playlist_folder_destination: reportedFolderName(folderId, core.store),
      playlist_folder_origin: reportedFolderName(parentId, core.store),
    })
  }

  addItems(trackIds: readonly string[]): void {
    // Every entry gets an id of its own, so a track that is added twice can be removed once.
    const added = trackIds.map(trackId => ({ playlistItemId: `local:${random.uuid()}`, trackId }))
    const items = [...this.items, ...added]
    this.#changeItems(items)
    reportPlaylistEvent('playlist_tracks_added', this.data, items.length, {
      playlist_item_added_count: added.length,
    })
  }

  removeItem(playlistItemId: string): void {
    // Goes by the entry's id, not the track's, so other entries of the same track stay.
    const items = this.items.filter(item => item.playlistItemId !== playlistItemId)
    this.#changeItems(items)
    this.core.playlistManager.notifyChanged([this.objectId])
    reportPlaylistEvent('playlist_tracks_removed', this.data, items.length, {
      playlist_item_removed_count: 1,
    })
  }

  /** With all items in their new order. */
  reorderItems(items: readonly PlaylistItem[]): void {
    const ids = new Set(items.map(({ playlistItemId }) => playlistItemId))
    // What has come since the user saw the list isn't taken out of it.
    const before = this.items.filter(({ playlistItemId }) => ids.has(playlistItemId))
    // With [a, b, c, d] now and [c, a, b] given, `before` is [a, b, c]: d is in neither list, so
    // the edit doesn't read as its removal.
    this.#changeItems(items, before)
    reportPlaylistEvent('playlist_tracks_reordered', this.data, items.length)
  }

  override toString(): string {
    return `Playlist[id=${this.objectId}, name=${this.name}, itemCount=${this.data.itemCount}]`
  }

  /**
   * The default for `before` is evaluated on the call, ahead of the edit, so it is still the old
   * list. Both lists are copied, so the edit doesn't share an array with the caller.
   */
  #changeItems(items: readonly PlaylistItem[], before = this.items): void {
    editObject(this, 'updatePlaylistItems', { items: [...items], itemsBefore: [...before] })
  }

  #tellFolders(...folderIds: (string | undefined)[]): void {
    // A playlist without a known folder gives undefined here. Even an empty list is of use, as the
    // cache then still rereads the root.
    const changed = folderIds.filter(id => id !== undefined)
    this.core.playlistManager.updatePlaylistFolderChildrenCacheFor(changed)
  }
}
