/*
 * Describes the edits that phones send and applies them to the server's user data. The schema
 * picks the shape by `mutationType`, and applyEdit then handles each kind in one switch. Lists in
 * playlists and tags are merged instead of overwritten, because several phones may have changed
 * them without knowing of each other. Marks on albums spread to the tracks, artists and works on
 * them. Edits that name a playlist, folder or tag no longer there are dropped without an error,
 * since a phone may send them late.
 */
import { z } from 'zod'
import type { Album, Track } from '../library/library.ts'
import { mergeEntries } from './merge_entries.ts'
import type { MusicServer } from './music_server.ts'
import { stationsById } from './stations.ts'
import { listenLaterKey, type Marker, marker, playlistItem, tagItem, type UserData } from './user_data.ts'

const text = z.string()
/**
 * Reads a pair of fields named after `what`: with 'Name' these are oldName and newName. Null means
 * that the phone left the field alone and becomes undefined. That keeps it apart from a change
 * whose new value is null, as when a playlist leaves its folder.
 */
const change = <T extends z.ZodType>(value: T, what: string) =>
  z
    .object({ [`old${what}`]: value, [`new${what}`]: value })
    .nullable()
    .transform(entry => {
      if (!entry) return undefined
      return { old: entry[`old${what}`] as z.infer<T>, value: entry[`new${what}`] as z.infer<T> }
    })

const mutation = z.object({ timestamp: text })
const mark = mutation.extend(marker.shape)
const folder = mutation.extend({
  contentLocation: z.object({ locationId: text, relativePath: text }),
  profileId: text,
})
const later = mutation.extend({ profileId: text, objectId: text, objectType: text })
const download = mutation.extend({
  profileId: text,
  item: z.object({ objectType: text, objectId: text }).nullish(),
})
/**
 * The literal is what the union below tells the edits apart by, so no two of them may share one.
 */
const kind = <T extends string>(mutationType: T) => ({ mutationType: z.literal(mutationType) })

/** An edit made on a phone, as that tells of it. */
export const Mutation = z.discriminatedUnion('mutationType', [
  mark.extend(kind('addMarker')),
  mark.extend(kind('removeMarker')),
  mutation.extend({ ...kind('albumRating'), albumId: text, profileId: text, rating: z.number().nullable() }),
  mutation.extend({
    ...kind('createPlaylist'),
    playlistId: text,
    name: text,
    items: z.array(playlistItem),
    profileId: text,
    parentId: text.nullable(),
    focusFilterBlob: text.nullable(),
  }),
  mutation.extend({
    ...kind('editPlaylist'),
    playlistId: text,
    name: change(text, 'Name'),
    profileId: change(text, 'ProfileId'),
    items: change(z.array(playlistItem), 'Items'),
    parentId: change(text.nullable(), 'ParentId'),
  }),
  mutation.extend({ ...kind('deletePlaylist'), playlistId: text }),
  mutation.extend({
    ...kind('createPlaylistFolder'),
    playlistFolderId: text,
    name: text,
    parentId: text.nullable(),
  }),
  mutation.extend({
    ...kind('editPlaylistFolder'),
    playlistFolderId: text,
    name: change(text, 'Name'),
    parentId: change(text.nullable(), 'ParentId'),
  }),
  mutation.extend({ ...kind('deletePlaylistFolder'), playlistFolderId: text }),
  folder.extend({ ...kind('favoriteFolder'), isFavorite: z.boolean() }),
  folder.extend({ ...kind('banFolder'), isBanned: z.boolean() }),
  mutation.extend({
    ...kind('createTag'),
    tagId: text,
    name: text,
    items: z.array(tagItem),
    profileId: text,
  }),
  mutation.extend({
    ...kind('editTag'),
    tagId: text,
    name: change(text, 'Name'),
    profileId: change(text, 'ProfileId'),
    items: change(z.array(tagItem), 'Items'),
  }),
  mutation.extend({ ...kind('deleteTag'), tagId: text }),
  mutation.extend({
    ...kind('recent'),
    profileId: text,
    type: text,
    objectType: text,
    objectId: text.nullable(),
    text: text.nullable(),
  }),
  mutation.extend({ ...kind('deleteRecent'), recentId: text, profileId: text }),
  later.extend(kind('addListenLaterItem')),
  later.extend(kind('removeListenLaterItem')),
  z.looseObject({
    ...kind('playHistory'),
    timestamp: text,
    profileId: text,
    trackId: text,
    playedSeconds: z.number(),
  }),
  download.extend({ ...kind('downloadCompleted'), downloadMode: text, downloadSizeBytes: z.number() }),
  download.extend(kind('downloadRemoved')),
])
export type Mutation = z.infer<typeof Mutation>

/** The one object that a recent names, in the form in which the phone reads it back. */
function recentObject(server: MusicServer, objectType: string, id: string, words: string | null) {
  // Undefined means that there is nothing to show, and the caller then records no recent. That
  // happens for an unknown track, playlist, tag or station, for a search without words and for a
  // kind not listed here.
  const { userData } = server
  switch (objectType) {
    case 'text':
      return words ? { text: words } : undefined
    case 'track': {
      const track = server.library.tracks.get(id)
      return track && { track: { trackId: id }, album: { albumId: track.albumId } }
    }
    case 'album':
    case 'artist':
    case 'composition':
      // Not looked up in the library: 'album' with the id x simply gives { album: { albumId: x }
      // }.
      return { [objectType]: { [`${objectType}Id`]: id } }
    case 'genre':
      return { genre: { name: id, parentGenre: null, localizedName: id, imageUri: null } }
    case 'playlist':
      return userData.all.playlists.get(id) && { playlist: userData.all.playlists.get(id) }
    case 'tag':
      return userData.all.tags.get(id) && { tag: userData.all.tags.get(id) }
    case 'station': {
      const found = stationsById.get(id)
      return found && { station: found.station }
    }
  }
  return undefined
}

type PlaylistItem = z.infer<typeof playlistItem>
type TagItem = z.infer<typeof tagItem>

/** An entry gets its id here; phones know a new one by its track until they have heard of that. */
const playlistMarks = [
  (one: PlaylistItem, other: PlaylistItem) =>
    one.playlistItemId !== null && one.playlistItemId === other.playlistItemId,
  (one: PlaylistItem, other: PlaylistItem) =>
    one.trackId === other.trackId && (one.playlistItemId === null || other.playlistItemId === null),
]
/**
 * A tag's entries have no ids of their own, so the object's kind and id together identify them,
 * and one way to match is enough.
 */
const tagMarks = [
  (one: TagItem, other: TagItem) => one.objectId === other.objectId && one.objectType === other.objectType,
]

function changed<Entry>(
  now: Entry[],
  change: { old: Entry[]; value: Entry[] } | undefined,
  marks: Parameters<typeof mergeEntries<Entry>>[1],
): Entry[] {
  // Without a change the current list stays as it is. Otherwise the merge gets three lists: what
  // the phone started from, what it made of that, and what the server has now.
  return change ? mergeEntries({ before: change.old, after: change.value, now }, marks) : now
}

/**
 * The entries of a new list. A phone that hasn't heard the answer tells of it again, with what was changed there since;
 * by then others may have changed it too.
 */
function created<Entry>(
  { creations }: UserData,
  id: string,
  { items, now }: { items: Entry[]; now: Entry[] | undefined },
  marks: Parameters<typeof mergeEntries<Entry>>[1],
): Entry[] {
  // For a list that doesn't exist yet, everything sent is new. For a repeated one, the base is
  // what the phone sent last time: if it sent a and b, somebody else added c, and it now sends a,
  // b and d, then only d is the phone's own change and c isn't mistaken for something it deleted.
  const before = now ? ((creations.get(id) ?? []) as Entry[]) : []
  // Has to come after the base is read, or the new items would be compared with themselves and no
  // change would be found.
  creations.set(id, items)
  return mergeEntries({ before, after: items, now: now ?? [] }, marks)
}

/** What is in a library with a track: its artists and its work, too. */
export const inLibraryWith = ({ id, artistIds, composerIds, compositionId }: Track) =>
  new Map<string, Marker['objectType']>([
    [id, 'track'],
    ...[...artistIds, ...composerIds].map(artistId => [artistId, 'artist'] as const),
    ...(compositionId ? [[compositionId, 'composition'] as const] : []),
  ])

/** An album comes into somebody's library, and leaves it, with all that is on no other one there. */
function marksOf({ library, userData }: MusicServer, mark: Marker): Marker[] {
  // Favorites, bans and marks on anything but an album concern that one object alone; only an
  // album in a library brings others along.
  const album = mark.marker === 'library' ? library.albums.get(mark.objectId) : undefined
  if (!album) return [mark]
  const isOwned = ({ id }: Album) => userData.isMarked('library', id, mark.profileId)
  // The album itself is left out, so the result doesn't depend on whether it is marked at this
  // moment. Adding and removing thus work out the same list.
  const others = [...library.albums.values()].filter(other => other !== album && isOwned(other))
  const thingsOn = (on: Album) => library.tracksOf(on).flatMap(track => [...inLibraryWith(track)])
  // Keyed by id, so an artist on ten tracks of the album appears once.
  const things = new Map(thingsOn(album))
  // What another album of this profile shares is struck out. With two albums by one artist in the
  // library, removing the first unmarks its tracks but leaves the artist, whom the second still
  // needs. When an album is added, shared things get no new mark either.
  for (const other of others) for (const [id] of thingsOn(other)) things.delete(id)
  return [mark, ...[...things].map(([objectId, objectType]): Marker => ({ ...mark, objectType, objectId }))]
}

export function applyEdit(server: MusicServer, edit: Mutation): void {
  const { userData } = server
  const { all } = userData
  switch (edit.mutationType) {
    case 'addMarker':
    case 'removeMarker': {
      const { objectType, objectId, marker, profileId } = edit
      const isAdded = edit.mutationType === 'addMarker'
      for (const entry of marksOf(server, { objectType, objectId, marker, profileId })) {
        if (isAdded) userData.mark(entry)
        else userData.unmark(entry)
      }
      // Recorded once for the album and not for each thing that came with it. The recent belongs
      // to no profile, and both it and the import carry the time of the edit, not that of its
      // arrival.
      if (isAdded && marker === 'library' && objectType === 'album') {
        const album = { albumId: objectId }
        userData.addRecent({ profileId: null, type: 'add_to_library', album }, edit.timestamp)
        userData.noteImport(objectId, edit.timestamp)
      }
      return
    }
    case 'albumRating': {
      const { albumId, profileId, rating } = edit
      // A rating of null is stored like any other and replaces the earlier one; the entry isn't
      // removed.
      return all.albumRatings.set(`${profileId} ${albumId}`, { albumId, profileId, rating })
    }
    case 'createPlaylist': {
      const { playlistId, name, items, profileId, parentId, focusFilterBlob } = edit
      // Undefined if the playlist is new, which is how `created` tells a first message from a
      // repeated one.
      const now = all.playlists.get(playlistId)?.items
      return userData.setPlaylist({
        playlistId,
        name,
        items: created(userData, playlistId, { items, now }, playlistMarks),
        profileId,
        parentId,
        focusFilterBlob,
        curatedBy: null,
        coverImageUri: null,
        type: 'tarn',
        canEdit: true,
        canDelete: true,
        isDownloadSupported: true,
      })
    }
    case 'editPlaylist': {
      const old = all.playlists.get(edit.playlistId)
      // An edit that arrives after the deletion must not bring the playlist back.
      if (!old) return
      // Names and profiles can't be null, so `??` is enough for them. A parent can be: null is a
      // valid new place, and `??` would take it for no change and leave the playlist in its old
      // folder. Hence the check on the change itself. Rights, cover and type come from the old
      // entry.
      return userData.setPlaylist({
        ...old,
        name: edit.name?.value ?? old.name,
        profileId: edit.profileId?.value ?? old.profileId,
        items: changed(old.items, edit.items, playlistMarks),
        parentId: edit.parentId ? edit.parentId.value : old.parentId,
      })
    }
    case 'deletePlaylist':
      return all.playlists.remove(edit.playlistId)
    case 'createPlaylistFolder': {
      const { playlistFolderId, name, parentId } = edit
      // Unlike a playlist, a folder has no list to merge, so a repeated creation just sets name
      // and parent again.
      return userData.setFolder({ playlistFolderId, name, parentId })
    }
    case 'editPlaylistFolder': {
      const old = all.playlistFolders.get(edit.playlistFolderId)
      if (!old) return
      const name = edit.name?.value ?? old.name
      // Checks the change and not its value, as with playlists, so that a folder can be moved to
      // no parent.
      const parentId = edit.parentId ? edit.parentId.value : old.parentId
      return userData.setFolder({ ...old, name, parentId })
    }
    case 'deletePlaylistFolder':
      return removeFolder(userData, edit.playlistFolderId)
    case 'favoriteFolder':
    case 'banFolder': {
      const isFavorite = edit.mutationType === 'favoriteFolder'
      const entry = {
        ...edit.contentLocation,
        profileId: edit.profileId,
        mark: isFavorite ? 'favorite' : 'banned',
      } as const
      // The key is made of location, path, profile and mark, in the order of the fields above, so
      // that order must stay. As the mark is part of it, a folder's favorite and its ban are two
      // entries, and setting one doesn't lift the other.
      const key = Object.values(entry).join(' ')
      const isSet = edit.mutationType === 'favoriteFolder' ? edit.isFavorite : edit.isBanned
      return isSet ? all.folderMarks.set(key, entry) : all.folderMarks.remove(key)
    }
    case 'createTag': {
      const { tagId, name, items, profileId } = edit
      const now = all.tags.get(tagId)?.items
      return userData.setTag({
        tagId,
        name,
        items: created(userData, tagId, { items, now }, tagMarks),
        profileId,
      })
    }
    case 'editTag': {
      const old = all.tags.get(edit.tagId)
      if (!old) return
      // The fields are listed one by one, so anything else the old tag may carry isn't passed on.
      return userData.setTag({
        tagId: old.tagId,
        name: edit.name?.value ?? old.name,
        profileId: edit.profileId?.value ?? old.profileId,
        items: changed(old.items, edit.items, tagMarks),
      })
    }
    case 'deleteTag':
      return all.tags.remove(edit.tagId)
    case 'recent': {
      const object = recentObject(server, edit.objectType, edit.objectId ?? '', edit.text)
      // If the object can't be found, the edit has no effect.
      if (object)
        userData.addRecent({ profileId: edit.profileId, type: edit.type, ...object }, edit.timestamp)
      return
    }
    case 'deleteRecent':
      return all.recents.remove(edit.recentId)
    case 'addListenLaterItem': {
      const { profileId, objectId, objectType, timestamp } = edit
      // Adding the same object again replaces the entry and brings its time up to date, because
      // the time is not what the removal below finds it by.
      const item = { profileId, objectId, objectType, timestamp, status: 'listenLater' } as const
      return all.listenLaterItems.set(listenLaterKey(item), item)
    }
    case 'removeListenLaterItem':
      return all.listenLaterItems.remove(listenLaterKey(edit))
    case 'playHistory': {
      // The schema lets further fields through, and all but the mutation type are kept with the
      // play.
      const { mutationType, ...entry } = edit
      return userData.addPlay(entry)
    }
    case 'downloadCompleted': {
      const { item, profileId, downloadMode, downloadSizeBytes: bytes } = edit
      // Kept under the object's id alone, so a later report on the same object replaces the
      // earlier one. The smart download reads the size and `isSmart` from here to decide what can
      // be given up.
      if (item)
        server.downloads.set(item.objectId, { ...item, profileId, bytes, isSmart: downloadMode === 'smart' })
      return
    }
    case 'downloadRemoved':
      return void server.downloads.delete(edit.item?.objectId ?? '')
  }
}

/** What lies in a folder goes with it. Two phones can have put folders into each other. */
function removeFolder(userData: UserData, id: string): void {
  const { playlists, playlistFolders } = userData.all
  // The folder goes before its contents, which ends the recursion when two folders lie in each
  // other: with A in B and B in A, A is removed, B is found inside it and removed, and then A is
  // no longer there to be found again.
  playlistFolders.remove(id)
  for (const playlist of playlists.values) if (playlist.parentId === id) playlists.remove(playlist.playlistId)
  for (const inner of playlistFolders.values)
    if (inner.parentId === id) removeFolder(userData, inner.playlistFolderId)
}
