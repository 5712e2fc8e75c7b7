/*
 * Stores the tag, playlist and playlist folder sections of a synchronisation answer and queues the
 * events that tell of them. Additions are written first, then updates, then removals, all through
 * the LibraryWriter, which sends the queued events once a slice is stored and forgets them when it
 * fails. Playlists and folders collect the folders they affect in one FolderIds that the caller
 * hands in. Playlists have to be applied before folders, or the folder event would miss the
 * folders whose playlists have changed.
 */
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import { downloadsOfDeletedPlaylists } from '#src/downloads/download_queries.ts'
import { StoredPlaylistFolders } from '#src/library/playlists/stored_playlist_folders.ts'
import { StoredPlaylists } from '#src/library/playlists/stored_playlists.ts'
import { StoredTags } from '#src/library/tags/stored_tags.ts'
import type { Section } from '../sync_response.ts'
import type { LibraryWriter } from './library_writer.ts'

const numbersOf = ({
  added,
  updated,
  removed,
}: Record<'added' | 'updated' | 'removed', readonly unknown[]>) =>
  `${added.length} added, ${updated.length} updated, ${removed.length} removed`

export async function applyTags(writer: LibraryWriter, tags: Section<'tags'> | undefined): Promise<void> {
  const { events, logger, store } = writer
  if (!tags) return logger.info('no tags to handle')
  const { added, updated, removed } = tags
  logger.info(`handling tags: ${numbersOf(tags)}`)
  const box = store.box(TagData)
  await writer.put(TagData, added)
  await writer.write(updated, tag => {
    // An update for a tag that isn't stored is kept as a new one. Playlists and folders differ:
    // there such an update is skipped.
    if (StoredTags.get(tag.tagId, box)) StoredTags.updateTag(tag, box)
    else box.put(tag)
  })
  await writer.write(removed, tagId => StoredTags.removeTag(tagId, box))
  if (added.length + updated.length + removed.length === 0) return
  // Removed tags are named too: with t1 added, t2 updated and t3 removed, tagIds is t1, t2, t3.
  events.add('tagsChanged', { tagIds: [...added, ...updated].map(({ tagId }) => tagId).concat(removed) })
  events.send()
}

export async function applyPlaylists(
  writer: LibraryWriter,
  playlists: Section<'playlists'> | undefined,
  touched: FolderIds,
): Promise<void> {
  const { events, logger, store } = writer
  if (!playlists) return logger.info('no playlists to handle')
  const { added, updated, removed } = playlists
  logger.info(`handling playlists: ${numbersOf(playlists)}`)
  const box = store.box(PlaylistData)
  await writer.put(PlaylistData, added)
  touched.add(...added.map(({ parentId }) => parentId))
  await writer.write(updated, playlist => {
    const stored = StoredPlaylists.get(playlist.playlistId, box)
    if (!stored) return
    // The event needs the track list from before the update, so it is worked out from the row read
    // above, in the same transaction as the write.
    tellOfDownloadedTracks(writer, stored, playlist)
    StoredPlaylists.updatePlaylist(playlist, box)
    // Relies on `stored` still holding the old parent after updatePlaylist. A move from folder f1
    // to no folder touches f1 alone, as FolderIds drops undefined.
    if (stored.parentId !== playlist.parentId) touched.add(stored.parentId, playlist.parentId)
  })
  await writer.write(removed, playlistId => {
    const stored = StoredPlaylists.get(playlistId, box)
    if (!stored) return
    // A removal brings only an id, so the parent has to be taken from the stored row.
    touched.add(stored.parentId)
    box.remove(stored.id)
  })
  // These ids come from the answer and not from what was written, so an updated playlist that
  // isn't stored is named as well.
  const changed = [...added, ...updated].map(({ playlistId }) => playlistId).concat(removed)
  if (removed.length > 0) events.add('removedPlaylists', removed)
  if (changed.length > 0) events.add('playlistsChanged', { playlistIds: changed })
  events.send()
}

/** Downloads of playlists that it doesn't have would take up space unseen. */
export function tellOfCompleteLibrary({ events, store }: LibraryWriter): void {
  // Only queues its events; sending them is left to the caller.
  const gone = downloadsOfDeletedPlaylists(store)
  if (gone.length > 0) events.add('removedPlaylists', gone)
  events.add('libraryComplete')
}

function tellOfDownloadedTracks(
  { events, store }: LibraryWriter,
  before: PlaylistData,
  { playlistId, items }: PlaylistData,
): void {
  // A playlist without a DownloadableEntity raises no event.
  if (store.box(DownloadableEntity).query({ objectId: playlistId }).findIds().length === 0) return
  const old = new Set(before.items.map(({ trackId }) => trackId))
  const now = new Set(items.map(({ trackId }) => trackId))
  // With tracks a, b before and b, c now, c is added and a is removed. A mere change of order
  // still queues the event, with both lists empty.
  events.add('downloadedPlaylistTracksChanged', {
    playlistId,
    addedTracks: [...now.difference(old)],
    removedTracks: [...old.difference(now)],
  })
}

export async function applyPlaylistFolders(
  writer: LibraryWriter,
  folders: Section<'playlistFolders'> | undefined,
  touched: FolderIds,
): Promise<void> {
  const { events, logger, store } = writer
  if (!folders) return logger.info('no playlist folders to handle')
  const { added, updated, removed } = folders
  logger.info(`handling playlist folders: ${numbersOf(folders)}`)
  const box = store.box(PlaylistFolderData)
  await writer.put(PlaylistFolderData, added)
  touched.add(...added.map(({ playlistFolderId }) => playlistFolderId))
  touched.add(...added.map(({ parentId }) => parentId))
  // Updated and removed folders count as touched even if they turn out not to be stored; their
  // parents are added only when a stored row shows them.
  touched.add(...updated.map(({ playlistFolderId }) => playlistFolderId))
  await writer.write(updated, folder => {
    const stored = StoredPlaylistFolders.get(folder.playlistFolderId, box)
    if (!stored) return
    StoredPlaylistFolders.updatePlaylistFolder(folder, box)
    if (stored.parentId !== folder.parentId) touched.add(stored.parentId, folder.parentId)
  })
  touched.add(...removed)
  await writer.write(removed, playlistFolderId => {
    const stored = StoredPlaylistFolders.get(playlistFolderId, box)
    if (!stored) return
    touched.add(stored.parentId)
    box.remove(stored.id)
  })
  // `touched` also holds what applyPlaylists has put in, so this event can go out when the three
  // folder lists are empty.
  if (touched.ids.size > 0) events.add('playlistFoldersChanged', { playlistFolderIds: [...touched.ids] })
  if (removed.length > 0) events.add('removedPlaylistFolders', removed)
  events.send()
}

/** The playlist folders that have changed, or whose content has. */
export class FolderIds {
  /**
   * A set, so that a folder losing one playlist and gaining another is told of once.
   */
  readonly ids = new Set<string>()

  add(...ids: readonly (string | undefined)[]): void {
    for (const id of ids) if (id !== undefined) this.ids.add(id)
  }
}
