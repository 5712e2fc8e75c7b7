/*
 * Brings the phone's stored library and the development server's into the same shape, so that a
 * test can compare them directly. Each side is read into named sections of plain entries, which
 * then pass through one function that removes differences of order. A section or field changed on
 * one side has to change on the other, in the same position.
 */
import type { DevServer } from '#dev_server/start.ts'
import type { EntityClass } from '#platform/object_store/model.ts'
import type { Store } from '#platform/object_store/store.ts'
import { ListenLaterItem } from '#src/database/listen_later_item.ts'
import { AlbumRating, BannedItem, Favorite, LibraryItem } from '#src/database/marks.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { Profile } from '#src/database/profile.ts'
import { RecentData } from '#src/database/recent_data.ts'
import { TagData } from '#src/database/tag_data.ts'

/** The whole library in one form, wherever it is. */
export type ComparedLibrary = Record<string, unknown[]>
/**
 * Entries become JSON text and are sorted, so the order of storage does not count: [2, 1] and [1,
 * 2] come out alike as sections. Order within an entry, such as the tracks of a playlist, still
 * does.
 */
const sorted = (library: ComparedLibrary): ComparedLibrary =>
  Object.fromEntries(
    Object.entries(library).map(([name, entries]) => [
      name,
      entries.map(entry => JSON.stringify(entry)).sort(),
    ]),
  )

/** What the phone has stored, with the edits that the server has confirmed. */
export function libraryOf(store: Store): ComparedLibrary {
  const all = <T extends object>(type: EntityClass<T>) => store.box(type).getAll()
  const keys = (type: EntityClass<Favorite>) => all(type).map(({ key }) => key)
  // Most entries are arrays, in which JSON writes undefined as null, so a missing parent or rating
  // reads the same on both sides.
  return sorted({
    profiles: all(Profile).map(({ profileId, name }) => [profileId, name]),
    favorite: keys(Favorite),
    library: keys(LibraryItem),
    banned: keys(BannedItem),
    ratings: all(AlbumRating).map(({ key, rating }) => [key, rating ?? null]),
    later: all(ListenLaterItem).map(({ objectId, profileId, status }) => [objectId, profileId, status]),
    tags: all(TagData).map(({ tagId, name, items }) => [tagId, name, items.map(item => item.objectId)]),
    playlists: all(PlaylistData).map(({ playlistId, name, parentId, items, modificationTime }) => [
      playlistId,
      name,
      parentId ?? null,
      items.map(({ playlistItemId, trackId }) => [playlistItemId, trackId]),
      modificationTime,
    ]),
    folders: all(PlaylistFolderData).map(({ playlistFolderId, name, parentId }) => [
      playlistFolderId,
      name,
      parentId ?? null,
    ]),
    recents: all(RecentData).map(({ recentId }) => recentId),
  })
}

/**
 * Reads the server's data with the same section names and field order as libraryOf, on which the
 * comparison rests.
 */
export function libraryOfServer({ musicServer }: DevServer): ComparedLibrary {
  const { all } = musicServer.userData
  // The server holds all kinds of marks in one collection, where the phone has a box for each. The
  // text must be spelled like the phone's keys: profile 'me' and object 'a' give 'me-a'. The
  // object's type is not part of it.
  const marked = (kind: string) =>
    all.markers.values
      .filter(({ marker }) => marker === kind)
      .map(({ profileId, objectId }) => `${profileId}-${objectId}`)
  // Ratings need the same joined key as the marks, here made of profile and album.
  return sorted({
    profiles: all.profiles.values.map(({ profileId, name }) => [profileId, name]),
    favorite: marked('favorite'),
    library: marked('library'),
    banned: marked('banned'),
    ratings: all.albumRatings.values.map(({ profileId, albumId, rating }) => [
      `${profileId}-${albumId}`,
      rating,
    ]),
    later: all.listenLaterItems.values.map(({ objectId, profileId, status }) => [
      objectId,
      profileId,
      status,
    ]),
    tags: all.tags.values.map(({ tagId, name, items }) => [tagId, name, items.map(item => item.objectId)]),
    playlists: all.playlists.values.map(({ playlistId, name, parentId, items, modificationTime }) => [
      playlistId,
      name,
      parentId,
      items.map(({ playlistItemId, trackId }) => [playlistItemId, trackId]),
      modificationTime,
    ]),
    folders: all.playlistFolders.values.map(({ playlistFolderId, name, parentId }) => [
      playlistFolderId,
      name,
      parentId,
    ]),
    recents: all.recents.values.map(({ recentId }) => recentId),
  })
}
